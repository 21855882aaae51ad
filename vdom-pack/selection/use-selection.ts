import { useRef } from 'preact/hooks';
import { getPressedKey } from 'zqs/zqpressedkey';
import { stringLiteralArray } from '../shared/lists';
import type { ValueUpdateDetail } from '../shared/types';
import { findControl, isMeantForItems, type KeyExtractor } from './item-input';
import { addKey, containsKey, isKeyGiven, removeKey, type SelectedKeys, selectKeys } from './keys';

export type SelectionMode = 'single' | 'multiple';

/** "replace" makes an item the whole selection, "toggle" adds it or takes it out. */
export type SelectionBehavior = 'replace' | 'toggle';
export const behaviors = stringLiteralArray<SelectionBehavior>(['replace', 'toggle']);

/** The keys of the two items that a range lies between, in any order. */
export interface SelectionRange<K> {
  start: K;
  end: K;
}

export interface SelectionSettings<K> {
  /** Without a mode nothing can be selected. */
  selectionMode?: SelectionMode;
  selectedKeys: SelectedKeys<K>;
  getKey: KeyExtractor<K>;
  /** The item that keys are meant for when the collection itself has the focus. Keys may be faster than renders. */
  getCurrentKey?(): K | undefined;
  /** Whether a click there adds the item to the selection or takes it out, as one on its checkbox does. */
  isSelector?(target: Element): boolean;
  onSelectionChange?(detail: ValueUpdateDetail<SelectedKeys<K>>): void;
  /** Hears that all between two items is to be selected, since only the collection knows what that is. */
  onSelectionRange?(detail: ValueUpdateDetail<SelectionRange<K>>): void;
}

/** A range needs an item to start from that is still selected. */
export function isShiftModeSupported<K>(
  { selectionMode, selectedKeys }: Pick<SelectionSettings<K>, 'selectionMode' | 'selectedKeys'>,
  behavior: SelectionBehavior,
  anchorKey: K | undefined,
): boolean {
  return (
    selectionMode === 'multiple' &&
    behavior !== 'toggle' &&
    isKeyGiven(anchorKey) &&
    containsKey(selectedKeys, anchorKey)
  );
}

/** What is selected once the user has acted on an item. */
export function select<K>(
  { selectionMode, selectedKeys }: Pick<SelectionSettings<K>, 'selectionMode' | 'selectedKeys'>,
  behavior: SelectionBehavior,
  key: K,
): SelectedKeys<K> {
  const isSelected = containsKey(selectedKeys, key);
  if (behavior === 'toggle' && isSelected) return removeKey(selectedKeys, key);
  if (behavior === 'toggle' && selectionMode === 'multiple') return addKey(selectedKeys, key);
  const isAlone = isSelected && !selectedKeys.all && selectedKeys.keys.size === 1;
  return isAlone ? selectedKeys : selectKeys([key]);
}

/**
 * Lets the user select items of a collection by click, Space and Enter, with Shift all from the item before, with
 * Control or Command one more. `selectionProps` go on the collection's root.
 */
export function useSelection<K>(settings: SelectionSettings<K>) {
  const { selectionMode, selectedKeys, getKey, isSelector } = settings;
  /** The item that was last acted on without Shift. */
  const anchorKey = useRef<K>();
  if (!selectionMode) return { selectionProps: {} };

  const act = (key: K, event: MouseEvent | KeyboardEvent, behavior: SelectionBehavior) => {
    const anchor = anchorKey.current;
    if (event.shiftKey && isShiftModeSupported(settings, behavior, anchor)) {
      settings.onSelectionRange?.({ value: { start: anchor as K, end: key } });
      return;
    }
    anchorKey.current = key;
    const value = select(settings, behavior, key);
    if (value !== selectedKeys) settings.onSelectionChange?.({ value });
  };
  const getBehavior = ({ ctrlKey, metaKey }: MouseEvent | KeyboardEvent): SelectionBehavior =>
    selectionMode === 'multiple' && (ctrlKey || metaKey) ? 'toggle' : 'replace';
  const isSelecting = (event: KeyboardEvent) =>
    ['Enter', ' '].includes(getPressedKey(event)) && isMeantForItems(event, getKey);

  const selectionProps = {
    onClick: (event: MouseEvent) => {
      const target = event.target as Element;
      const key = getKey(target);
      const isToggled = isSelector?.(target);
      if (!isKeyGiven(key) || (!isToggled && findControl(event, getKey))) return;
      act(key, event, isToggled ? 'toggle' : getBehavior(event));
      event.stopPropagation();
    },
    onKeyDown: (event: KeyboardEvent) => {
      // Space would scroll.
      if (isSelecting(event)) event.preventDefault();
    },
    onKeyUp: (event: KeyboardEvent) => {
      const key = getKey(event.target as Element) ?? settings.getCurrentKey?.();
      if (isSelecting(event) && isKeyGiven(key)) act(key, event, getBehavior(event));
    },
  };
  return { selectionProps };
}
