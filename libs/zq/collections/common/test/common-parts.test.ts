/*
 * Checks three helpers on their own: LoadingStatus against a fake clock, getWantedPosition against
 * a table of positions, and HeldEvents against real events of data providers. The tests make their
 * own instances and share only the constants for positions.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { DataProviderMutationEvent, DataProviderRefreshEvent } from 'zqs/zqdataprovider';
import { HeldEvents } from 'zqs/zqheldevents';
import { LoadingStatus } from 'zqs/zqloadingstatus';
import { getWantedPosition, type ItemNames } from 'zqs/zqscrollposition';

afterEach(() => vi.useRealTimers());

it('tells that rows are late since the first of several fetches', () => {
  vi.useFakeTimers();
  const status = new LoadingStatus('test-status', 'test-icon');
  const showSkeletons = vi.fn();
  // The calls come at 0, 60 and 120 ms, and the clock ends at 180. Counted from the first call,
  // the delay of 100 is over; counted anew from the last, it would end at 220 and nothing would
  // show yet.
  for (let i = 0; i < 3; i++) {
    status.show('Loading', 100, showSkeletons);
    vi.advanceTimersByTime(60);
  }
  expect(status.element.textContent).toBe('Loading');
  expect(showSkeletons).toHaveBeenCalledOnce();
  status.hide();
  status.show('Loading', 100);
  status.hide();
  vi.runAllTimers();
  expect(status.element.childElementCount).toBe(0);
});

interface CellPosition {
  x?: number;
  y?: number;
  rowKey?: string;
  rowIndex?: number;
  groupKey?: string | null;
  columnKey?: string;
  offsetX?: number;
  offsetY?: number;
}

/**
 * The key of a row outranks its index. The index and its group stand in one list, so a change of
 * either drops rowKey but keeps both of them.
 */
const NAMES: ItemNames<CellPosition> = { x: [['columnKey']], y: [['rowKey'], ['rowIndex', 'groupKey']] };
const REPORTED = {
  ...{ x: 120, columnKey: 'name', offsetX: 20 },
  ...{ y: 65, rowKey: 'c', rowIndex: 2, groupKey: 'g', offsetY: 5 },
};
/**
 * What is left of one axis when the other has changed: new pixels in y drop the members that name
 * the row, and offsetY with them, while those of the column stay.
 */
const ROW = { y: 65, rowKey: 'c', rowIndex: 2, groupKey: 'g', offsetY: 5 };
const COLUMN = { x: 120, columnKey: 'name', offsetX: 20 };

it.each<[string, CellPosition, CellPosition]>([
  ['nothing new', REPORTED, REPORTED],
  ['another key', { ...REPORTED, rowKey: 'd' }, { ...REPORTED, rowKey: 'd' }],
  [
    'another index',
    { ...REPORTED, rowIndex: 7 },
    { ...COLUMN, y: 65, rowIndex: 7, groupKey: 'g', offsetY: 5 },
  ],
  [
    'the top level',
    { ...REPORTED, groupKey: null },
    { ...COLUMN, y: 65, rowIndex: 2, groupKey: null, offsetY: 5 },
  ],
  ['other pixels from the top', { ...REPORTED, y: 300 }, { ...COLUMN, y: 300 }],
  ['other pixels from the start', { ...REPORTED, x: 0 }, { ...ROW, x: 0 }],
  ['only the item that is there', { rowKey: 'c' }, { rowKey: 'c' }],
])('goes by what is new in a scroll position: %s', (_, position, wanted) => {
  expect(getWantedPosition(position, REPORTED, NAMES)).toEqual(wanted);
});

it('holds the changes before a refresh of only the last rows, and drops those before one of all', () => {
  const mutation = new DataProviderMutationEvent({ remove: { keys: new Set([1]) } });
  const ofLast = new DataProviderRefreshEvent({ disregardAfterKey: 5 });
  const ofAll = new DataProviderRefreshEvent();
  const events = new HeldEvents();
  events.hold({ type: 'mutate', event: mutation });
  events.hold({ type: 'refresh', event: ofLast });
  expect(events.hasFullRefresh()).toBe(false);
  expect([events.take()?.event, events.take()?.event]).toEqual([mutation, ofLast]);
  events.hold({ type: 'mutate', event: mutation });
  events.hold({ type: 'refresh', event: ofAll });
  // The full refresh has thrown out the mutation that was held before it, so it comes first and
  // nothing follows.
  expect([events.take()?.event, events.take()]).toEqual([ofAll, undefined]);
});
