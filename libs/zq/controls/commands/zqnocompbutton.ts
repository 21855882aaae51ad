import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import { getPressedKey } from 'zqs/zqpressedkey';

const KEYS = ['Enter', ' '];

/** Makes an element of the page focusable and lets Enter and Space click it, as they would a native button. */
export function setup(element: HTMLElement): void {
  DomUtils.makeFocusable({ element: $(element), applyHighlight: true });
  // What takes the focus inside the element has keys of its own.
  const isForButton = (event: KeyboardEvent) =>
    event.target === element && KEYS.includes(getPressedKey(event));
  element.addEventListener('keydown', (event) => {
    if (!isForButton(event)) return;
    element.classList.add('zq-active');
    // Space would scroll the page.
    if (getPressedKey(event) === ' ') event.preventDefault();
  });
  element.addEventListener('keyup', (event) => {
    // The key may have gone down elsewhere: its press closed a dialog, say, which gave the focus back here.
    if (!isForButton(event) || !element.classList.contains('zq-active')) return;
    element.classList.remove('zq-active');
    element.click();
  });
  element.addEventListener('blur', () => element.classList.remove('zq-active'));
}

export const NocompButtonUtils = { setup };
