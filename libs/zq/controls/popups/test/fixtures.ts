import { expect } from 'vitest';
import { ZOrderUtils } from 'zqs/zqpopupcore';

export function find<E extends HTMLElement = HTMLElement>(selector: string): E {
  const element = document.querySelector<E>(selector);
  if (!element) throw new Error(`The page has no ${selector}`);
  return element;
}

/** What popups take of the page they must give back, whatever has become of them. */
export function expectNoTraces(): void {
  expect(ZOrderUtils.getDefaultLayer().innerHTML).toBe('');
  const placeholders = document.querySelectorAll('zq-surrogate, script[id$="_surrogate"]');
  expect([...placeholders]).toEqual([]);
  const hidden = document.querySelectorAll('[aria-hidden]:not(.zq-popup)');
  expect([...hidden]).toEqual([]);
  expect(document.documentElement.hasAttribute('data-zq-scroll-lock')).toBe(false);
}
