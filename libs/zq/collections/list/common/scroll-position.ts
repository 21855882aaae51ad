import { KeyUtils } from 'zqs/zqcore-base';

/** Where a collection is scrolled to. The key counts before the index, and that before the pixels. */
export interface ScrollPosition<K = unknown> {
  /** Pixels from the start edge. */
  x?: number;
  /** Pixels from the top. */
  y?: number;
  /** The item at the top. */
  key?: K | null;
  /** The place of the item at the top, among all or among the children of `parent`. */
  index?: number;
  /** The key of the group that `index` counts in. */
  parent?: K | null;
  /** Pixels beyond what the other members say. */
  offsetX?: number;
  offsetY?: number;
}

/**
 * What somebody wants who has changed a position that the collection had reported: a new index or a new number of
 * pixels counts, though the key of the old position is still there.
 */
export function getWantedPosition<K>(
  position: ScrollPosition<K>,
  reported: ScrollPosition<K> | undefined,
): ScrollPosition<K> {
  const isSame = (name: keyof ScrollPosition) =>
    KeyUtils.equals(position[name] ?? null, reported?.[name] ?? null);
  if (!reported || !isSame('key')) return position;
  const { x, y, offsetX } = position;
  if (!isSame('index') || !isSame('parent')) return { ...position, key: null };
  return isSame('y') ? position : { x, y, offsetX };
}
