const TEXT_FIELDS = 'input, select, textarea, [contenteditable]:not([contenteditable="false"])';

/** Whether the user may have entered something there. */
export function hasFields(item: HTMLElement): boolean {
  return item.querySelector(TEXT_FIELDS) !== null;
}

/** Whether the user types into the item or presses it, so that another one in its place would spoil that. */
export function isInHand(item: HTMLElement): boolean {
  const { activeElement } = document;
  const isEdited = item.contains(activeElement) && Boolean(activeElement?.matches(TEXT_FIELDS));
  return isEdited || item.matches(':active');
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
