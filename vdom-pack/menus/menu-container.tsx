/*
 * Renders a menu that holds the focus itself and names its current item through
 * `aria-activedescendant`. Keys and pointer moves both end in `setCurrent`, which writes a ref for
 * the next event and state for the next render. The items get that state through the context;
 * choosing one by keyboard clicks its element, so both ways run the same handler.
 */
import type { ComponentChildren, RefObject } from 'preact';
import { useLayoutEffect, useMemo, useRef } from 'preact/hooks';
import { DomUtils } from 'zqs/zqdomutils';
import { getPressedKey, isPressedInside } from 'zqs/zqpressedkey';
import { TypeAhead } from 'zqs/zqtypeahead';
import { useCurrentKey } from '../focus/collection-focus';
import { hasFocus, restoreFocusAfterUnmount } from '../focus/tab-stops';
import { mergeProps } from '../input/merge-props';
import type { Handlers } from '../input/toggle';
import { classNames } from '../style/class-names';
import {
  type CloseDetail,
  extractKey,
  getItemKey,
  getItems,
  getKeyboardCloseProps,
  getMenuPointerDown,
  getPrevNextKey,
} from './item-keys';
import css from './menu.module.css';
import { MenuContext } from './menu-item';

export interface MenuContainerProps {
  /** What gets the focus back. */
  anchorRef?: RefObject<HTMLElement>;
  display: 'dropdown' | 'sheet';
  /** The menu wants to be closed. It never closes by itself. */
  onClose?(detail: CloseDetail): void;
  accessibleLabel?: string;
  children?: ComponentChildren;
}

/** The items with the keyboard that leads through them. The menu has the focus, and names the current item. */
export function MenuContainer({
  anchorRef,
  display,
  onClose,
  accessibleLabel,
  children,
}: MenuContainerProps) {
  const rootRef = useRef<HTMLDivElement>(null);
  const { currentKey, setCurrentKey } = useCurrentKey<string>();
  /** Keys may come faster than renders. */
  const latestKey = useRef<string>();
  const typeAhead = useMemo(() => new TypeAhead<Element>((item) => item.textContent ?? ''), []);

  // Null leaves the current item as it is, as when the pointer is between items or no text
  // matches.
  const setCurrent = (key: string | null) => {
    if (!key) return;
    latestKey.current = key;
    setCurrentKey(key);
  };
  // Items use their key as their `id` too, hence the lookup. Only the keyboard's way scrolls.
  const go = (key: string | null) => {
    setCurrent(key);
    if (key) document.getElementById(key)?.scrollIntoView({ block: 'nearest' });
  };

  // Runs once per mount. With null as the current key the position is -1, so the next item is (-1
  // + 1) % length, the first; an empty menu yields null.
  useLayoutEffect(() => {
    const root = rootRef.current!;
    const anchor = anchorRef?.current;
    // A pointer chooses where it is.
    if (!DomUtils.recentPointer()) go(getPrevNextKey(root, false, null)());
    root.focus({ preventScroll: true });
    // Gives the focus back only if the menu still has it, so that a user who has moved on
    // elsewhere isn't pulled back.
    return () => {
      if (anchor && hasFocus([root])) restoreFocusAfterUnmount(anchor);
    };
  }, []);

  const handleKeyDown = (event: KeyboardEvent) => {
    const root = rootRef.current!;
    const items = getItems(root);
    // Built anew for each key press from the ref, since `currentKey` may be a render behind. Of
    // three items, ArrowDown on the last gives (2 + 1) % 3 = 0, and ArrowUp on the first gives
    // `at(-1)`, the last.
    const steps: Record<string, () => string | null> = {
      ArrowDown: getPrevNextKey(root, false, latestKey.current),
      ArrowUp: getPrevNextKey(root, true, latestKey.current),
      Home: () => getItemKey(items[0]),
      End: () => getItemKey(items.at(-1)),
      // Enter and Space move nothing, but being listed keeps them from the type-ahead and stops
      // their default action. They choose on release.
      Enter: () => null,
      ' ': () => null,
    };
    const key = getPressedKey(event);
    const current = items.find((item) => getItemKey(item) === latestKey.current);
    if (Object.hasOwn(steps, key)) {
      go(steps[key]());
      event.preventDefault();
    } else go(getItemKey(typeAhead.find(event, items, current)));
  };
  const handleKeyUp = (event: KeyboardEvent) => {
    const isChosen =
      ['Enter', ' '].includes(getPressedKey(event)) && isPressedInside(rootRef.current!, event);
    // The click reaches the item's own `onClick`, which ignores a disabled item.
    if (isChosen && latestKey.current) document.getElementById(latestKey.current)?.click();
  };
  // Merged, not spread: two of these sets have an `onKeyDown`, and a spread would keep only the
  // later one.
  const handlers: Handlers = mergeProps<Handlers>(getKeyboardCloseProps(onClose), getMenuPointerDown(), {
    onKeyDown: handleKeyDown,
    onKeyUp: handleKeyUp,
    onPointerMove: ({ target }: PointerEvent) => setCurrent(extractKey(target)),
  });
  const state = {
    currentKey,
    isFocusRingVisible: !DomUtils.recentPointer(),
    dismiss: () => onClose?.({ reason: 'dismissed' }),
  };
  return (
    <MenuContext.Provider value={state}>
      <div
        ref={rootRef}
        role="menu"
        tabIndex={-1}
        class={classNames([css.menu, display === 'sheet' && classNames(['zq-floating', css.sheet])])}
        aria-label={accessibleLabel}
        aria-activedescendant={currentKey}
        {...handlers}
      >
        {children}
      </div>
    </MenuContext.Provider>
  );
}
