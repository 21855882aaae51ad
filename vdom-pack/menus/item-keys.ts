/** How the keyboard and the pointer find the items of a menu. */
import { getPressedKey } from 'zqs/zqpressedkey';

export const ITEM_KEY = 'data-zq-menu-item-key';

export type CloseDetail =
  | { reason: 'outsideClick'; target: EventTarget | null }
  /** By key, or since an item was chosen. */
  | { reason: 'dismissed' };

/** The items of a menu in their order. */
export function getItems(root: Element): HTMLElement[] {
  return [...root.querySelectorAll<HTMLElement>(`[${ITEM_KEY}]`)];
}

export function getItemKey(item?: Element | null): string | null {
  return item?.getAttribute(ITEM_KEY) || null;
}

/** The key of the item that an element belongs to. */
export function extractKey(target: EventTarget | null): string | null {
  return target instanceof Element ? getItemKey(target.closest(`[${ITEM_KEY}]`)) : null;
}

/** Gives the function that finds the item before or after the current one, around the ends of the menu. */
export function getPrevNextKey(
  root: Element | null,
  isPrev: boolean,
  currentKey: string | null | undefined,
): () => string | null {
  return () => {
    const items = root ? getItems(root) : [];
    const position = items.findIndex((item) => getItemKey(item) === currentKey);
    if (isPrev) return getItemKey(items.at(Math.max(position, 0) - 1));
    return getItemKey(items[(position + 1) % items.length]);
  };
}

/** Has Tab and Escape close a menu. Tab stays where the user came from. */
export function getKeyboardCloseProps(onClose?: (detail: CloseDetail) => void) {
  return {
    onKeyDown(event: KeyboardEvent) {
      const key = getPressedKey(event);
      if (key !== 'Tab' && key !== 'Escape') return;
      if (key === 'Tab') event.preventDefault();
      onClose?.({ reason: 'dismissed' });
    },
  };
}

/** Leaves the focus where it is when the user presses between the items. */
export function getMenuPointerDown() {
  return {
    onPointerDown(event: PointerEvent) {
      if (!extractKey(event.target)) event.preventDefault();
    },
  };
}
