/** What tests of lists and of tables have in common. */
import { vi } from 'vitest';
import { Logger } from 'zqs/zqlogger';
import { whenReady } from '../../test/page';

/** A collection hears of its scrolling only with the next frame. */
export async function whenScrolled(): Promise<void> {
  await new Promise(requestAnimationFrame);
  await whenReady();
}

/** Scrolls from the top to the end, as somebody does who reads, until no more rows come. */
export async function scrollThrough(scroller: HTMLElement): Promise<void> {
  const isAtEnd = () => scroller.scrollTop + scroller.clientHeight > scroller.scrollHeight - 2;
  scroller.scrollTop = 0;
  await whenScrolled();
  for (;;) {
    // A fetch may begin only once the page has taken in the last rows.
    if (isAtEnd()) await whenScrolled();
    if (isAtEnd()) return;
    scroller.scrollTop += scroller.clientHeight;
    await whenScrolled();
  }
}

/** Puts a field before a collection, as a filter, and answers what people enter there. */
export function addFilter(collection: Element, answer: (text: string) => unknown): HTMLInputElement {
  const filter = document.createElement('input');
  filter.addEventListener('change', () => answer(filter.value));
  collection.before(filter);
  return filter;
}

/** Collects the details of the events. */
export function listen(element: Element, type: string) {
  const listener = vi.fn();
  element.addEventListener(type, (event) => listener((event as CustomEvent).detail));
  return listener;
}

/** Collects what is logged as an error, which would fail the reader otherwise. */
export function catchErrors() {
  const error = vi.fn();
  Logger.option('writer', { error, warn: vi.fn(), info: vi.fn(), log: vi.fn() });
  return error;
}
