import { DomUtils } from 'zqs/zqdomutils';
import { isPressed } from 'zqs/zqmousepress';

const FIELDS = 'input, select, textarea, [contenteditable]:not([contenteditable="false"]), [role="combobox"]';

/** Whether the user may have entered something there. */
export function hasFields(item: HTMLElement): boolean {
  return item.querySelector(FIELDS) !== null;
}

/** Whether the user works in what was opened from the item, such as a menu or a calendar. */
export function hasOpenedPopup(item: HTMLElement): boolean {
  const { activeElement } = document;
  const isElsewhere = activeElement !== null && !item.contains(activeElement);
  return isElsewhere && DomUtils.isLogicalAncestorOrSelf(item, activeElement);
}

/** Whether the user is at a field or a popup of the item or presses it, so that another one in its place would spoil that. */
export function isInHand(item: HTMLElement): boolean {
  const { activeElement } = document;
  const isEdited = item.contains(activeElement) && Boolean(activeElement?.matches(FIELDS));
  return isEdited || hasOpenedPopup(item) || isPressed(item);
}

/** Resolves when the user has done with the item, and what a press does has been done. */
export function whenLetGo(item: HTMLElement): Promise<void> {
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  return new Promise((resolve) => {
    const check = () => {
      if (isInHand(item)) return;
      listening.abort();
      resolve();
    };
    for (const type of ['focusout', 'pointerup', 'pointercancel']) {
      document.addEventListener(type, () => setTimeout(check), options);
    }
  });
}
