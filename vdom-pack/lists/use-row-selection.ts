/*
 * Turns what the user selects into new sets of keys, and puts off a range whose rows aren't all
 * held. Such a range waits in a ref while `onLoadRange` is asked for the missing rows, and each
 * new `data` tries it again. Any change that goes out first drops the one that waits.
 */
import type { RefObject } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { type SelectedKeys, selectKeys } from '../selection/keys';
import { type SelectionRange, useSelection } from '../selection/use-selection';
import { handleSelectionRange } from './data-state';
import type { ListProps } from './list';
import { findItem, SELECTOR } from './list-row';

/**
 * Shared by all renders, so that the default for `selectedKeys` keeps its identity.
 */
const NOTHING = selectKeys<never>();

type Settings<K, D> = Pick<
  ListProps<K, D>,
  'data' | 'selectionMode' | 'selectedKeys' | 'onSelectionChange' | 'onLoadRange'
> & { getCurrentKey(): K | undefined };

/** Lets the user select rows, also from one that is held to one that must be loaded first. */
export function useRowSelection<K, D>(
  root: RefObject<HTMLElement>,
  {
    data,
    selectionMode,
    selectedKeys = NOTHING,
    onSelectionChange,
    onLoadRange,
    getCurrentKey,
  }: Settings<K, D>,
) {
  /** The ends of a selection that waits for the rows between them. */
  const waiting = useRef<SelectionRange<K>>();
  // Forgets the waiting range before reporting, so that rows that arrive later can't replace a
  // newer choice.
  const change = (value: SelectedKeys<K>) => {
    waiting.current = undefined;
    onSelectionChange?.({ value });
  };
  // Returns an array of keys once it has selected them, otherwise what is still missing, or
  // undefined without `data`.
  const selectRange = (value: SelectionRange<K>) => {
    const keys = data && handleSelectionRange({ value }, data);
    if (Array.isArray(keys)) change(selectKeys(keys));
    return keys;
  };
  // Tries before giving up: the last rows to arrive may be the ones that complete the range.
  useLayoutEffect(() => {
    if (waiting.current) selectRange(waiting.current);
    // One of the ends has gone.
    if (data && data.data.length >= data.totalSize) waiting.current = undefined;
  }, [data]);

  const { selectionProps } = useSelection<K>({
    selectionMode,
    selectedKeys,
    getCurrentKey,
    getKey: (target) => findItem<K, D>(target, root.current!)?.metadata.key,
    isSelector: (target) => target.closest(SELECTOR) !== null,
    onSelectionChange: ({ value }) => change(value),
    onSelectionRange: ({ value }) => {
      const missing = selectRange(value);
      if (!missing || Array.isArray(missing)) return;
      waiting.current = value;
      onLoadRange?.(missing);
    },
  });
  return { selectedKeys, selectionProps };
}
