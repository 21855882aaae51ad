import { KeyUtils } from 'zqs/zqcore-base';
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

interface Found {
  keys: unknown[];
  /** What follows them, while it isn't there yet. */
  rest?: SelectionRange;
}

/** What a range holds. One that begins or ends with a key has to wait for that, unless it names nothing else. */
function find(range: SelectionRange, axis: Axis, { indexOf, keyAt }: Places): Found {
  const { startKey, endKey, startIndex, endIndex } = range;
  const [first, last] = [startKey?.[axis], endKey?.[axis] ?? startKey?.[axis]];
  if (first == null && startIndex?.[axis] == null) return { keys: [] };
  if (first != null && KeyUtils.equals(first, last)) return { keys: [first] };
  const start = first == null ? (startIndex?.[axis] ?? -1) : indexOf(first);
  const end = last == null ? (endIndex?.[axis] ?? start) : indexOf(last);
  if (start < 0 || end < 0) return { keys: [], rest: range };
  const to = Math.max(start, end);
  const keys: unknown[] = [];
  for (let i = Math.min(start, end); i <= to; i++) {
    const key = keyAt(i);
    if (key === undefined) return { keys, rest: { startIndex: { [axis]: i }, endIndex: { [axis]: to } } };
    keys.push(key);
  }
  return { keys };
}

/**
 * Lets ranges name each row or column that is there, so that it stays selected wherever it goes.
 * @returns nothing when nothing more can come into the ranges
 */
export function nameKeys(ranges: SelectionRanges, places: Record<Axis, Places>): SelectionRanges | undefined {
  const found = ranges.flatMap((range) => AXES.map((axis) => ({ axis, ...find(range, axis, places[axis]) })));
  if (!found.some(({ rest }) => rest)) return undefined;
  const named = found.flatMap(({ axis, keys, rest }) => [
    ...keys.map((key) => toRange(key, axis, places[axis])),
    ...(rest ? [rest] : []),
  ]);
  return Object.assign(named, { inverted: ranges.inverted });
}

/** The selection that ranges stand for. */
export function toSelected(ranges: SelectionRanges, places: Record<Axis, Places>): Required<TableSelection> {
  const isAbout = (axis: Axis) =>
    ranges.some(({ startKey, startIndex }) => startKey?.[axis] != null || startIndex?.[axis] != null);
  const toKeySet = (axis: Axis): KeySet => {
    const keys = ranges.flatMap((range) => find(range, axis, places[axis]).keys);
    // Without any range it is the rows that are inverted.
    const isInverted = ranges.inverted && (axis === 'row' ? !isAbout('column') : isAbout('column'));
    return isInverted ? new AllKeySetImpl(keys) : new KeySetImpl(keys);
  };
  return { row: toKeySet('row'), column: toKeySet('column') as KeySet<string> };
}
