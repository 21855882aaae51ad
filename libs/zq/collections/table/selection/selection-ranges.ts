import { AllKeySetImpl, type KeySet, KeySetImpl, KeySetUtils } from 'zqs/zqkeyset';
import type { SelectionRange, SelectionRanges, TableSelection } from '../table-options';

/** Where the rows, or the columns, of a table are. */
export interface Places {
  /** -1 for a key that isn't there. */
  indexOf(key: unknown): number;
  keyAt(index: number): unknown;
}

type Axis = 'row' | 'column';
const AXES: Axis[] = ['row', 'column'];

function toRange(key: unknown, axis: Axis, { indexOf }: Places): SelectionRange {
  const place = { [axis]: key };
  const index = indexOf(key);
  const range = { startKey: place, endKey: place };
  return index < 0 ? range : { ...range, startIndex: { [axis]: index }, endIndex: { [axis]: index } };
}

/** Lists a selection range by range: the rows or, when none is selected, the columns. */
export function toRanges(selected: TableSelection, places: Record<Axis, Places>): SelectionRanges {
  for (const axis of AXES) {
    const keys = selected[axis] && KeySetUtils.toArray<unknown>(selected[axis] as KeySet);
    if (!keys?.length && !keys?.inverted) continue;
    const ranges = keys.map((key) => toRange(key, axis, places[axis]));
    return Object.assign([...ranges], { inverted: keys.inverted });
  }
  return Object.assign([], { inverted: false });
}

/** The keys of a range. One that ends at rows which aren't there yet gives nothing, unless it names a single one. */
function getKeys(
  { startKey, endKey, startIndex, endIndex }: SelectionRange,
  axis: Axis,
  places: Places,
): unknown[] {
  const [first, last] = [startKey?.[axis], endKey?.[axis] ?? startKey?.[axis]];
  const start = first == null ? (startIndex?.[axis] ?? -1) : places.indexOf(first);
  const end = last == null ? (endIndex?.[axis] ?? start) : places.indexOf(last);
  if (start < 0 || end < 0)
    return first != null && places.indexOf(first) === places.indexOf(last) ? [first] : [];
  const [from, to] = start < end ? [start, end] : [end, start];
  return Array.from({ length: to - from + 1 }, (_, i) => places.keyAt(from + i)).filter(
    (key) => key !== undefined,
  );
}

/** The selection that ranges stand for. */
export function toSelected(ranges: SelectionRanges, places: Record<Axis, Places>): Required<TableSelection> {
  const isAbout = (axis: Axis) =>
    ranges.some(({ startKey, startIndex }) => startKey?.[axis] != null || startIndex?.[axis] != null);
  const toKeySet = (axis: Axis): KeySet => {
    const keys = ranges.flatMap((range) => getKeys(range, axis, places[axis]));
    // Without any range it is the rows that are inverted.
    const isInverted = ranges.inverted && (axis === 'row' ? !isAbout('column') : isAbout('column'));
    return isInverted ? new AllKeySetImpl(keys) : new KeySetImpl(keys);
  };
  return { row: toKeySet('row'), column: toKeySet('column') as KeySet<string> };
}
