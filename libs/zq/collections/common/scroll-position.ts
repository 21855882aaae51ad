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
 * How a collection calls the members of its positions that name an item, by axis. Those of the first list count before
 * the others. Members in one list say it together, such as an index and the group that it counts in.
 */
export interface ItemNames<P> {
  x?: (keyof P)[][];
  y?: (keyof P)[][];
}

/**
 * What somebody wants who has changed a position that the collection had reported: a new index or a new number of
 * pixels counts, though the key of the old position is still there.
 */
export function getWantedPosition<P extends Pick<ScrollPosition, 'x' | 'y' | 'offsetX' | 'offsetY'>>(
  position: P,
  reported: P | undefined,
  names: ItemNames<P>,
): P {
  if (!reported) return position;
  const isNew = (name: keyof P) =>
    position[name] !== undefined && !KeyUtils.equals(position[name], reported[name] ?? null);
  const outdated = (['x', 'y'] as const).flatMap((axis) => {
    const items = names[axis] ?? [];
    const latest = items.findIndex((members) => members.some(isNew));
    if (latest >= 0) return items.slice(0, latest).flat();
    // Pixels beyond the item go with it.
    return items.length > 0 && isNew(axis) ? [...items.flat(), axis === 'x' ? 'offsetX' : 'offsetY'] : [];
  });
  const wanted = { ...position };
  for (const name of outdated) delete wanted[name as keyof P];
  return wanted;
}
