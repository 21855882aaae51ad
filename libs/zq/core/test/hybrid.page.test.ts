/*
 * Checks that in a body with the class zq-hybrid a contextmenu event is cancelled over a paragraph
 * and goes through over an input.
 */
import { expect, it } from 'vitest';

it('keeps the native context menu to text fields in a hybrid page', async () => {
  document.body.className = 'zq-hybrid';
  document.body.innerHTML = '<p></p><input>';
  await import('zqs/zqdomutils');
  // dispatchEvent gives false once a listener has called preventDefault.
  const showsMenu = (selector: string) =>
    document
      .querySelector(selector)
      ?.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }));
  expect(showsMenu('p')).toBe(false);
  expect(showsMenu('input')).toBe(true);
});
