/*
 * Checks how the categories of an axis are indexed, placed and labelled, mostly without drawing an
 * axis. The cases build the axis info from a list of groups and read indexes, coordinates or label
 * texts from it. Coordinates are often turned back into values, where whole numbers are the
 * centres of categories and halves the borders between them. Small changes of offset, buffers or
 * viewport then decide how many labels fit and in what form.
 */
import { describe, expect, it, test } from 'vitest';
import type { AxisContent, AxisGroup, AxisOptions } from '../../axis/axis-options';
import type { LumoGroupAxisInfo } from '../../axis/group-axis';
import { getInfo, readLabels } from './make-axis';

const [Q1, Q2, Q4] = [
  { name: 'Q1', groups: [{ name: 'Jan' }, { name: 'Feb' }, { name: 'Mar' }] },
  { name: 'Q2', groups: [{ name: 'Apr' }, { name: 'May' }] },
  { name: 'Q4', groups: [] },
];
/**
 * Groups come in three shapes here: with months, as a plain string, and with an empty list. The
 * last two take one place each, so the axis has 3 + 2 + 1 + 1 = 7 places.
 */
const YEAR: AxisGroup[] = [Q1, Q2, 'Q3', Q4];

/**
 * Later arguments win: `content` can replace the offset, and `options` can replace the position,
 * the buffers or even the whole content.
 */
function getGroups(groups: AxisGroup[], content: AxisContent = {}, options: Partial<AxisOptions> = {}) {
  const common = { position: 'bottom', leftBuffer: 100, rightBuffer: 100, _isGroupAxis: true } as const;
  return getInfo<LumoGroupAxisInfo>({ ...common, _content: { groups, offset: 0.5, ...content }, ...options });
}

/**
 * Rounding to two decimals hides the small errors of going from value to coordinate and back.
 */
const toValues = (info: LumoGroupAxisInfo, coords: number[]) =>
  coords.map((coord) => Math.round(info.getUnboundedValAt(coord)! * 100) / 100);

describe('categories', () => {
  it('know what lies in them', () => {
    const info = getGroups(YEAR);
    // A triple holds the first and last place that a group covers and its position among its
    // siblings. Apr is therefore [3, 3, 0]: fourth on the axis, but first in Q2.
    const spans = info._levelsArray.map((level) =>
      level.map(({ start, end, position }) => [start, end, position]),
    );
    // Q3 and Q4 have nothing in them and so don't appear on the second level.
    expect(spans).toEqual([
      [
        [0, 2, 0],
        [3, 4, 1],
        [5, 5, 2],
        [6, 6, 3],
      ],
      [
        [0, 0, 0],
        [1, 1, 1],
        [2, 2, 2],
        [3, 3, 0],
        [4, 4, 1],
      ],
    ]);
    expect(info.getGroupCount()).toBe(7);
    expect(info.getItemsRange('Q2')).toEqual({ startIndex: 3, endIndex: 4, groupData: [Q2] });
    expect(info.getItemsRange(['Q2', 'May'])).toMatchObject({ startIndex: 4, endIndex: 4 });
    expect(info.getItemsRange('Q3')).toEqual({ startIndex: 5, endIndex: 5, groupData: ['Q3'] });
    // An unknown category gives the range of the whole axis with no group data. Its end of 7 is
    // the number of places, one past the last index.
    expect(info.getItemsRange('Q5')).toEqual({ startIndex: 0, endIndex: 7, groupData: [] });
  });

  it('are known by all that they lie in', () => {
    const info = getGroups(YEAR);
    // A category in another is given as its path, and an index past the end gives null.
    expect([0, 4, 5, 7].map((index) => info.getGroup(index))).toEqual([
      ['Q1', 'Jan'],
      ['Q2', 'May'],
      ['Q3'],
      null,
    ]);
    // The second argument is the level: 1 is Q2 among the quarters, while 3 is Apr among the
    // months.
    expect([info.getGroup(1, 0), info.getGroup(3, 1)]).toEqual([['Q2'], ['Q2', 'Apr']]);
    expect([info.getGroupIndex(['Q2', 'May']), info.getGroupIndex(['Q3']), info.getGroupIndex('x')]).toEqual([
      4, 5, -1,
    ]);
    expect(info.getIndexPath(1, 1)).toEqual([0, 1]);
  });

  it('have a key and a name', () => {
    // An id is the key where there is one, even if it is 0. Otherwise the name is. A group without
    // a name, or null, still takes a place and has an empty label.
    const info = getGroups([{ id: 7, name: '' }, { id: 0, name: 'A' }, 'B', {}, null]);
    expect([0, 1, 2, 3, 4].map((index) => info.getLabelAt(index))).toEqual(['', 'A', 'B', '', '']);
    expect([0, 1, 2].map((index) => info.getGroup(index))).toEqual([7, 0, 'B']);
    // Fractions go to the nearest place: 1.5 becomes 2, which is B, and -0.4 becomes 0, whose name
    // is empty. -0.6 falls on -1 and, like 9, lies outside, so both give null.
    expect([1.5, -0.4, -0.6, 9].map((index) => info.getLabelAt(index))).toEqual(['B', '', null, null]);
    // A key given as text also finds the numeric id.
    expect(info.getGroupIndex('7')).toBe(0);
  });
});

describe('the places of categories', () => {
  const FOUR = ['a', 'b', 'c', 'd'];

  it('have gridlines between them, or through them', () => {
    const between = getGroups(FOUR);
    expect(toValues(between, between.getMajorTickCoords())).toEqual([0.5, 1.5, 2.5]);
    const through = getGroups(FOUR, { isGridAtLabels: true });
    expect(toValues(through, through.getMajorTickCoords())).toEqual([0, 1, 2, 3]);
    const info = getGroups(YEAR);
    // Major lines part the quarters: Q1 ends after place 2, Q2 after 4 and Q3 after 5.
    expect(toValues(info, info.getMajorTickCoords())).toEqual([2.5, 4.5, 5.5]);
    // Minor lines part the months and also stand at the ends of Q1 and Q2. There is none at 5.5,
    // where neither neighbour has months.
    expect(toValues(info, info.getMinorTickCoords())).toEqual([0.5, 1.5, 2.5, 3.5, 4.5]);
    expect(between.getMinorTickCoords()).toEqual([]);
  });

  it('begin at the top of a circle, which has as many gridlines as categories', () => {
    const info = getGroups(FOUR, {}, { position: 'tangential', _radius: 50 });
    // Four categories share the circle, so each takes a quarter of it and the second lies at a
    // right angle to the first.
    expect(info.getCoordAt(1)).toBeCloseTo(Math.PI / 2);
    // The line at 3.5 parts d from a, which a straight axis doesn't need.
    expect(toValues(info, info.getMajorTickCoords())).toEqual([0.5, 1.5, 2.5, 3.5]);
  });

  it('may be of different widths', () => {
    const info = getGroups(['a', 'b', 'c'], { groupWidthRatios: [0.5, 1.5, 1] });
    const places = [-0.5, 0.5, 1.5, 2.5].map((value) => info.getCoordAt(value)!);
    // The ratios add up to 3 over a length of 400, so the widths are about 67, 200 and 133, and
    // the borders lie at 0, 67, 267 and 400.
    expect(places.map(Math.round)).toEqual([0, 67, 267, 400]);
    // Beyond the ends, the width of the outermost category carries on. 67 before the start is one
    // whole width of a, which gives -1.5, but 67 after the end is half a width of c, which gives
    // 3.
    expect(toValues(info, [...places, -67, 467])).toEqual([-0.5, 0.5, 1.5, 2.5, -1.5, 3]);
  });

  it('in sight are those that are labelled', () => {
    const groups = Array.from({ length: 1000 }, (_, i) => `G${i}`);
    const info = getGroups(groups, { offset: 0 }, { viewportMin: 500, viewportMax: 503 });
    expect(readLabels(info)).toEqual(['G500', 'G501', 'G502', 'G503']);
    // Four categories in sight have three borders between them.
    expect(info.getMajorTickCoords()).toHaveLength(3);
  });
});

describe('the labels of categories', () => {
  const long = ['Maintenance north', 'Quality assurance', 'Assembly line three'];

  // After the groups come the number of labels, the lines of the first one and whether they are
  // turned. The number equals that of the groups in each case, so none is left out.
  test.each<[string, string[], number, number, boolean]>([
    ['in one line', ['a', 'b', 'c'], 3, 1, false],
    ['in several lines', [...long, 'Paint'], 4, 2, false],
    ['turned', [...long, ...long, ...long], 9, 1, true],
    [
      'turned if they are longer than their lines',
      Array(6).fill('One of the many halls to the north'),
      6,
      1,
      true,
    ],
  ])('are written %s', (_, groups, count, lineCount, isRotated) => {
    const info = getGroups(groups);
    const labels = info.getLabels(info.getCtx())!;
    expect(labels).toHaveLength(count);
    // A label of a single line may have no getLineCount at all, which counts as 1.
    expect((labels[0] as { getLineCount?(): number }).getLineCount?.() ?? 1).toBe(lineCount);
    expect(info.isLabelRotated()).toBe(isRotated);
  });

  it('have as much room at the ends of the axis as between them', () => {
    // With an offset of 0 the first label is centred on the very start of the axis. Half of it
    // reaches into the buffer, so it need not be broken into lines.
    const info = getGroups(['Manufacturing', 'b', 'c', 'd', 'e'], { offset: 0 });
    expect(info.getLabels(info.getCtx())![0]).not.toHaveProperty('getLineCount');
  });

  it('are left out at equal distances, which stay while the user moves on', () => {
    const groups = Array.from({ length: 100 }, (_, i) => `Group ${i}`);
    const read = (viewportMin: number) => {
      const info = getGroups(groups, {}, { viewportMin, viewportMax: viewportMin + 50 });
      // "Group " has six characters, and what follows is the index.
      return readLabels(info).map((text) => Number(text?.slice(6)));
    };
    const [first, second] = read(0);
    expect(second - first).toBeGreaterThan(1);
    // Labels must stay on multiples of the same step after the view has moved by 7. Counting from
    // the edge of the view instead would make them jump while the user scrolls.
    expect(read(7).every((index) => index % (second - first) === 0)).toBe(true);
  });

  it('are left out in part where they may not be turned, and never cut at the ends', () => {
    const groups = [...long, ...long, ...long];
    // Without buffers, no label may reach past the ends of the axis.
    const options = { leftBuffer: 0, rightBuffer: 0, tickLabel: { rotation: 'none' } as never };
    const info = getGroups(groups, {}, options);
    const texts = readLabels(info);
    expect(texts.length).toBeLessThan(groups.length);
    // Each text that is left must be one of the full names, which rules out shortened ones.
    expect(groups).toEqual(expect.arrayContaining(texts));
    const boxes = info.GetLabelDims(info.getLabels(info.getCtx())!, info.getCtx().getStage(), 0);
    expect(boxes[0]!.x).toBeGreaterThanOrEqual(0);
  });

  it('need only their height beside the plot area', () => {
    const groups = Array.from({ length: 20 }, (_, i) => `Machine ${i}`);
    // Twenty labels share a height of 400, about 20 each. That is enough for a line of text, while
    // their widths don't compete here.
    const info = getInfo({ position: 'left', _isGroupAxis: true, _content: { groups } }, 100, 400);
    expect(readLabels(info)).toEqual(groups);
  });

  it('have lines between them as long as all have room', () => {
    const groups = Array.from({ length: 12 }, (_, i) => ({ name: `Assembly ${i}`, groups: ['a', 'b'] }));
    const read = (options: Partial<AxisOptions>) => {
      const info = getGroups(groups, {}, options);
      // The labels of the levels are asked for first, because where the lines start depends on
      // whether the labels had room.
      for (const level of info.getLevels()) info.getLabels(info.getCtx(), level);
      return info.getSeparatorStartLevel();
    };
    // The first view holds all 24 inner places, the second only places 4 to 11, which are four
    // groups of two.
    expect([read({}), read({ viewportMin: 3.5, viewportMax: 11.5 })]).toEqual([0, 1]);
  });

  it('are measured only as often as there may be room', () => {
    const info = getGroups(['a', 'b', 'c', 'd']);
    // Four categories on a length of 400 have 100 each. A threshold far above that forces labels
    // to be skipped, and one of 50 lets each stay.
    info._ROTATE_THRESHOLD = 1000;
    expect(info.getSkipIncrement()).toBe(5);
    // The flag makes the step coarser while the user zooms or scrolls. It stays set to the end, so
    // the last result shows that it changes nothing where there is room enough.
    info.Options._duringZoomAndScroll = true;
    expect(info.getSkipIncrement()).toBe(20);
    info._ROTATE_THRESHOLD = 50;
    expect(info.getSkipIncrement()).toBe(1);
  });
});
