import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';

const ENTER = 13;

function isEnter({ key, keyCode }: KeyboardEvent): boolean {
  return key === 'Enter' || keyCode === ENTER;
}

/** Makes an element of the page focusable and lets Enter click it, as it would a native button. */
export function setup(element: HTMLElement): void {
  DomUtils.makeFocusable({ element: $(element), applyHighlight: true });
  element.addEventListener('keydown', (event) => {
    if (isEnter(event)) element.classList.add('zq-active');
  });
  element.addEventListener('keyup', (event) => {
    // The key may have gone down elsewhere: its press closed a dialog, say, which gave the focus back here.
    if (!isEnter(event) || !element.classList.contains('zq-active')) return;
    element.classList.remove('zq-active');
    element.click();
  });
  element.addEventListener('blur', () => element.classList.remove('zq-active'));
}

export const NocompButtonUtils = { setup };
