import type { RefObject } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { clamp } from 'zqs/zqcore-base';
import { DomUtils } from 'zqs/zqdomutils';
import { getActionableElementsInNode } from 'zqs/zqkeyboardfocus-utils';
import { getPressedKey, isPressedInside } from 'zqs/zqpressedkey';
import { useCollectionFocusRing, useCurrentKey, useTabbableModeSet } from '../focus/collection-focus';
import { mergeProps } from '../input/merge-props';
import { findControl } from '../selection/item-input';
import { findIndex, getItem, type Item } from './data-state';
import type { ListProps } from './list';
import { findItem, SELECTOR } from './list-row';
import type { VirtualizedCollection } from './virtualized-collection';

type Settings<K, D> = Pick<
  ListProps<K, D>,
  | 'data'
  | 'role'
  | 'currentKey'
  | 'onCurrentKeyChange'
  | 'onItemAction'
  | 'allowTabbableMode'
  | 'isVirtualized'
>;

/**
 * Leads the keyboard through the rows. The list has the focus and the arrow keys move the current row, until the user
 * works in a row: then Tab moves among its controls.
 */
export function useRowNavigation<K, D>(
  root: RefObject<HTMLElement>,
  collection: RefObject<VirtualizedCollection<K, D>>,
  { data, role, onItemAction, allowTabbableMode = true, isVirtualized = true, ...settings }: Settings<K, D>,
) {
  const { currentKey, setCurrentKey } = useCurrentKey(settings.currentKey, settings.onCurrentKeyChange);
  const { tabbableKey, isTabbable, setTabbableKey } = useTabbableModeSet<K>();
  const { showFocusRing, pendingFocusRingChange, focusRingProps } = useCollectionFocusRing();

  /**
   * The current row, also before it is rendered as such, since keys may be faster. Its index is where it was last, so
   * that it is found at once, and its neighbours when it is gone.
   */
  const latest = useRef({ key: currentKey, index: 0 }).current;
  latest.key = currentKey;
  const findCurrent = () => {
    const index = latest.key === undefined ? -1 : findIndex(data, latest.key, latest.index);
    if (index !== -1) latest.index = index;
    return index;
  };
  const currentIndex = findCurrent();
  /** A row that is to be current as soon as it is there. */
  const awaitedIndex = useRef<number>();
  const makeCurrent = (key: K) => {
    awaitedIndex.current = undefined;
    latest.key = key;
    setCurrentKey(key);
  };
  const tabbableIndex = tabbableKey === undefined ? -1 : findIndex(data, tabbableKey, latest.index);

  const findRowItem = ({ target }: Event) => findItem<K, D>(target as Element, root.current!);
  const isInList = (element: Element | null) => root.current?.contains(element) ?? false;

  const moveTo = (index: number) => {
    const item = getItem(data, index);
    setTabbableKey(undefined);
    if (item) {
      makeCurrent(item.metadata.key);
    } else {
      awaitedIndex.current = index;
      collection.current?.reveal(index);
    }
  };
  useLayoutEffect(() => {
    if (awaitedIndex.current !== undefined && getItem(data, awaitedIndex.current))
      moveTo(awaitedIndex.current);
  }, [data]);

  useLayoutEffect(() => {
    if (currentIndex !== -1) collection.current?.reveal(currentIndex, isInList(document.activeElement));
  }, [currentKey]);

  useLayoutEffect(() => {
    if (tabbableIndex === -1 || document.activeElement !== root.current) return;
    const row = collection.current?.getRow(tabbableIndex);
    const [control] = row ? getActionableElementsInNode(row) : [];
    if (control) control.focus();
    else setTabbableKey(undefined);
  }, [tabbableKey]);

  // A row may be taken away while the user works in it, or go to another place.
  const focused = document.activeElement as HTMLElement;
  const hadFocus = isInList(focused);
  useLayoutEffect(() => {
    const isLost = () => hadFocus && document.activeElement === document.body;
    if (isLost()) focused.focus({ preventScroll: true });
    if (isLost()) root.current?.focus({ preventScroll: true });
  });

  const getTargetIndex = (key: string): number | undefined => {
    const isGone = findCurrent() === -1;
    // Keys may be faster than the rows that they lead to.
    const index = awaitedIndex.current ?? latest.index;
    switch (key) {
      case 'ArrowDown':
        // The row after one that has gone stands in its place now.
        return isGone && awaitedIndex.current === undefined ? index : index + 1;
      case 'ArrowUp':
        return index - 1;
      case 'PageDown':
        return index + collection.current!.getPageSize();
      case 'PageUp':
        return index - collection.current!.getPageSize();
      case 'Home':
        return 0;
      case 'End':
        return data!.totalSize - 1;
    }
  };

  const act = (reason: 'click' | 'keyboard', item?: Item<K, D>) => {
    if (item) onItemAction?.({ reason, context: { data: item.data, metadata: item.metadata } });
  };

  /** The key that leads out of the row on its release. Controls in there use it to end something of their own. */
  const leadingKey = useRef<string>();
  const navigationProps = {
    onKeyDownCapture(event: KeyboardEvent) {
      // It may have been released elsewhere, and a control that uses it now may keep it from the list.
      if (!event.repeat && getPressedKey(event) === leadingKey.current) leadingKey.current = undefined;
    },
    onKeyDown(event: KeyboardEvent) {
      const key = getPressedKey(event);
      if (tabbableKey !== undefined && (key === 'Escape' || key === 'F2')) {
        // A key that is held may have closed something before.
        if (!event.repeat && !event.defaultPrevented) leadingKey.current = key;
        // What the list is in stays open.
        event.preventDefault();
        return;
      }
      if (event.target !== root.current || !data?.totalSize) return;
      const index = getTargetIndex(key);
      // Space opens the row, and would scroll.
      if (index !== undefined || (key === ' ' && onItemAction)) event.preventDefault();
      if (index === undefined) return;
      // A list that shows all that it holds never asks for more.
      const [first, end] = isVirtualized
        ? [0, data.totalSize]
        : [data.offset, data.offset + data.data.length];
      moveTo(clamp(index, first, end - 1));
    },
    onKeyUp(event: KeyboardEvent) {
      const key = getPressedKey(event);
      if (!isPressedInside(root.current!, event)) return;
      if (tabbableKey !== undefined && (key === 'Escape' || key === 'F2')) {
        if (key !== leadingKey.current) return;
        root.current?.focus();
        leadingKey.current = undefined;
      } else if (event.target === root.current) {
        if (key === 'F2' && allowTabbableMode) setTabbableKey(latest.key);
        if (key === 'Enter' || key === ' ') act('keyboard', getItem(data, findCurrent()));
      }
    },
    onFocusIn(event: FocusEvent) {
      const item = findRowItem(event);
      if (item && allowTabbableMode) {
        setTabbableKey(item.metadata.key);
        makeCurrent(item.metadata.key);
      } else if (event.target === root.current) {
        setTabbableKey(undefined);
        const isReached = !DomUtils.recentPointer() && role !== 'listbox' && currentKey === undefined;
        if (isReached && data?.totalSize) moveTo(collection.current!.getFirstVisibleIndex());
      }
    },
    onFocusOut({ relatedTarget }: FocusEvent) {
      // A control may have opened a list of its own.
      const isLeft =
        relatedTarget instanceof Element && !DomUtils.isLogicalAncestorOrSelf(root.current!, relatedTarget);
      if (isLeft) setTabbableKey(undefined);
    },
    onMouseDown(event: MouseEvent) {
      if (!(event.target as Element).closest(SELECTOR)) return;
      // The arrow keys go on with the list after a click on a checkbox.
      event.preventDefault();
      root.current?.focus({ preventScroll: true });
    },
    onClick(event: MouseEvent) {
      const item = findRowItem(event);
      if (!item) return;
      makeCurrent(item.metadata.key);
      // What lies around its check box ticks it, too.
      if ((event.target as Element).closest(SELECTOR)) return;
      if (findControl(event, (target) => findItem(target, root.current!)?.metadata.key)) return;
      // After work in the row a line of text takes the focus, but the arrow keys are to go on with the list.
      const { activeElement } = document;
      const isPressed = isInList(activeElement) && activeElement!.contains(event.target as Element);
      if (isPressed) root.current!.focus({ preventScroll: true });
      act('click', item);
    },
  };

  return {
    currentIndex,
    getCurrentKey: () => latest.key,
    isTabbable,
    /** The row that is there also when it is far from the others: where the focus is, or what screen readers read. */
    keptIndex: tabbableIndex === -1 ? currentIndex : tabbableIndex,
    isFocusRingVisible: showFocusRing && !pendingFocusRingChange,
    navigationProps: mergeProps<object>(focusRingProps, navigationProps),
  };
}
