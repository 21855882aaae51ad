import { getFocusableElementsInNode } from './zqkeyboardfocus-utils';
import { getPressedKey } from './zqpressedkey';

/** What browsers click by a key. Which radio button Space is meant for depends on how people have come there. */
const CLICKED: Record<string, string | undefined> = {
  ' ': 'button, input:not(:read-write, [readonly], [type=radio])',
  Enter: 'button, a[href]',
};

/** Whether a key writes something. */
export function isText(event: KeyboardEvent): boolean {
  return getPressedKey(event).length === 1 && !event.ctrlKey && !event.metaKey && !event.altKey;
}

/** Without the oldest name of the key: by that of Tab, Safari leads on itself, and people would go two steps. */
const copyKey = (event: KeyboardEvent) =>
  new KeyboardEvent(event.type, Object.defineProperty(event, 'keyIdentifier', { value: undefined }));

/**
 * Has what has the focus by now take a key that was pressed too early for it. Only keys from the user write and click by
 * themselves.
 * @param pasted what the key has brought from the clipboard
 * @returns whether the key is still free for what browsers do by it
 */
export function pressAgain(event: KeyboardEvent, pasted?: string): boolean {
  const isFree = document.activeElement?.dispatchEvent(copyKey(event)) ?? false;
  const focused = document.activeElement as HTMLElement | null;
  if (!isFree || !focused) return isFree;
  const key = getPressedKey(event);
  const clicked = CLICKED[key];
  // A key that is held clicks once.
  if (clicked && !event.repeat && focused.matches(clicked)) focused.click();
  // While something else has the focus, browsers write into the last field that had it.
  if (!focused.matches(':read-write')) return true;
  if (isText(event)) {
    // Number fields write their own sign by a key of the keypad.
    const isOwn = !focused.dispatchEvent(new KeyboardEvent('keypress', event));
    if (!isOwn) document.execCommand('insertText', false, event.key);
  } else if (pasted) document.execCommand('insertText', false, pasted);
  else if (key === 'Enter') document.execCommand('insertParagraph');
  else if (key === 'Backspace') document.execCommand('delete');
  else if (key === 'Delete') document.execCommand('forwardDelete');
  else if (key.toLowerCase() === 'a' && !event.altKey) document.execCommand('selectAll');
  return true;
}

/** The same for a key that was kept until now. Browsers no longer lead on by such a Tab themselves. */
export function pressKept(event: KeyboardEvent, pasted?: string): void {
  if (pressAgain(event, pasted) && getPressedKey(event) === 'Tab') goToNextTabStop(event.shiftKey);
}

/** Behind the last tab stop of the page, nothing has the focus. */
function goToNextTabStop(isBack: boolean): void {
  const from = document.activeElement as HTMLElement;
  const side = isBack ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING;
  const tabStops = getFocusableElementsInNode(document.body).filter(
    (tabStop) => from.compareDocumentPosition(tabStop) & side,
  );
  if (isBack) tabStops.reverse();
  // What a modal dialog covers doesn't take the focus.
  const next = tabStops.find((tabStop) => {
    tabStop.focus();
    return document.activeElement !== from;
  });
  if (!next) from.blur();
  else if (next instanceof HTMLInputElement) next.select();
}
