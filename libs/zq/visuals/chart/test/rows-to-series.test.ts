/*
 * Checks how a flat list of rows is turned into the groups and series of a chart. `build` writes
 * rows in a short notation, passes them to `createGroupsAndSeries` with a minimal host, and
 * reduces each series to the ids of its items. These ids are the positions of the rows counted
 * from 1, so an expected list such as [null, 2] shows directly which row went where and which
 * group has none.
 */
import { describe, expect, it, vi } from 'vitest';
import { Logger } from 'zqs/zqlogger';
import { type ChartDataItem, createGroupsAndSeries, type RowsHost } from '../element/rows-to-series';

/**
 * Offers just what the conversion asks of its host. No template is ever found, so groups and
 * series come from the rows alone.
 */
const makeHost = (options: RowsHost['options']): RowsHost => ({
  options,
  _getRootElement: () => document.body,
  _TemplateHandler: { getTemplate: () => undefined, processNodeTemplate: () => ({}) },
});

const readId = (item: unknown) => (item as ChartDataItem | null)?.id ?? null;

/** Rows as "series/group", where a group within others is written "2023.Q1". */
function build(rows: string[], options: RowsHost['options'] = {}) {
  const items = rows.map((row, i): ChartDataItem => {
    const [seriesId, path] = row.split('/');
    const ids = path.split('.');
    // A path with several parts is passed as an array, a single group as a plain string, since
    // both forms are accepted as ids.
    return { id: i + 1, seriesId, groupId: ids.length > 1 ? ids : path, _itemData: row };
  });
  const { series, groups } = createGroupsAndSeries(makeHost(options), null, items, 'data');
  return { groups, series: Object.fromEntries(series.map(({ id, items }) => [id, items?.map(readId)])) };
}

describe('rows', () => {
  it('make series and groups in the order in which they are named', () => {
    // Series B has no row for x, so a null holds the place and keeps its second item aligned with
    // group y.
    const { series, groups } = build(['A/x', 'B/y', 'A/y']);
    expect(series).toEqual({ A: [1, 3], B: [null, 2] });
    expect(groups).toEqual([
      { id: 'x', name: 'x' },
      { id: 'y', name: 'y' },
    ]);
  });

  it('count once for each series and group', () => {
    expect(build(['A/x', 'A/x']).series).toEqual({ A: [1] });
  });

  // Points can share a group, so scatter keeps both rows of A and pads the other series to the
  // same length. Bars keep only the first row. The row without a series id forms a series of its
  // own with an empty name.
  it.each([
    ['scatter', [1, 2], [3, null]],
    ['bar', [1], [3]],
  ] as const)(
    'that name no group share one in each series, unless they are points: %s',
    (type, ...expected) => {
      const items = ['A', 'A', undefined].map((seriesId, i) => ({ id: i + 1, seriesId }));
      const { series } = createGroupsAndSeries(makeHost({ type }), null, items, 'data');
      expect(series.map(({ items }) => items?.map(readId))).toEqual(expected);
      expect(series.map(({ name }) => name)).toEqual(['A', '']);
    },
  );

  it('may lie in groups within groups, whose ids need only differ among neighbours', () => {
    // Q1 appears under both years and must not be merged. The items of a series run through the
    // innermost groups in order.
    const { series, groups } = build(['A/2023.Q1', 'A/2023.Q2', 'A/2024.Q1']);
    expect(series).toEqual({ A: [1, 2, 3] });
    expect(groups).toMatchObject([{ id: '2023', groups: [{ id: 'Q1' }, { id: 'Q2' }] }, { id: '2024' }]);
  });

  it('are left out where their group turns out to hold others', () => {
    const log = vi.spyOn(Logger, 'error').mockReturnValue(undefined);
    // The first row treats 2023 as a group without children, and the second one gives it a child.
    // Only the second can stay, and the loss is logged once.
    expect(build(['A/2023', 'A/2023.Q1']).series).toEqual({ A: [2] });
    expect(log).toHaveBeenCalledOnce();
  });

  it('follow comparators, level by level', () => {
    const { series, groups } = build(['A/x', 'B/x', 'B/y'], {
      groupComparator: (a, b) => String(b.ids).localeCompare(String(a.ids)),
      // B comes first with two rows against one. The null that fills up A in the result isn't
      // counted here, or both would have a length of 2 and A would stay in front.
      seriesComparator: (a, b) => b.items.length - a.items.length,
    });
    expect(groups).toMatchObject([{ id: 'y' }, { id: 'x' }]);
    expect(Object.entries(series)).toEqual([
      ['B', [3, 2]],
      ['A', [null, 1]],
    ]);
  });

  it('keep their groups when the series can’t be made', () => {
    const log = vi.spyOn(Logger, 'error').mockReturnValue(undefined);
    const seriesComparator = () => {
      // The error of the comparator must not escape: it is logged, and the groups, which were made
      // before, are still returned.
      throw new Error('no order');
    };
    const { series, groups } = build(['A/x', 'B/x'], { seriesComparator });
    expect(series).toEqual({});
    expect(groups).toHaveLength(1);
    expect(log).toHaveBeenCalledWith(expect.objectContaining({ message: 'no order' }));
  });
});
