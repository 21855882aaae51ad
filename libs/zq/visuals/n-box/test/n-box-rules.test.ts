/*
 * Holds the arithmetic and naming rules of the n-box to worked numbers, calling its functions
 * directly without rendering a chart. Small literal nodes, ids and boxes go in, and the results
 * are compared with figures that can be worked out by hand. Where no exact figure is practical, as
 * for squares and node layouts, properties such as staying inside the bounds are tested instead.
 * Groups and locators are also taken there and back, since selections and part names have to
 * survive both directions. Only the gradient test needs a toolkit context.
 */
import { describe, expect, it, test } from 'vitest';
import { CSSStyle, type LinearGradientFill, Point, Rect, Rectangle } from 'zqs/zqlumo-toolkit';
import { makeContext } from '../../engines/test/hands';
import { countNodes } from '../n-box-filters';
import { NBoxGrid } from '../n-box-grid';
import {
  _processOtherThreshold,
  getCategoryNode,
  getCategoryNodeLabels,
  getSelectionId,
  groupNodes,
  type NodeGroup,
  selectGroups,
  selectMembers,
} from '../n-box-groups';
import { countPlaces, getCellDims, getNodeWidth, layoutNodes, NODE_GAP } from '../n-box-layout';
import { toLocator, toSubId } from '../n-box-locators';
import { layoutGroups } from '../n-box-squares';
import { _createShadow, applyStyleToRect } from '../n-box-styles';

/**
 * Cells are numbered row by row, so row B with column 2 is 1 * 3 + 1 = 4. Row ids are strings and
 * column ids numbers, which lets a case such as the maximized column '1' show that ids match
 * across the two types.
 */
const [ROWS, COLUMNS] = [['A', 'B', 'C'].map((id) => ({ id })), [1, 2, 3].map((id) => ({ id }))];

describe('the grid', () => {
  test.each([
    { maximized: {}, minimized: [], cell: null },
    { maximized: { maximizedRow: 'B' }, minimized: [0, 1, 2, 6, 7, 8], cell: null },
    { maximized: { maximizedColumn: '1' }, minimized: [1, 2, 4, 5, 7, 8], cell: null },
    { maximized: { maximizedRow: 'B', maximizedColumn: 2 }, minimized: [0, 1, 2, 3, 5, 6, 7, 8], cell: 4 },
    { maximized: { maximizedRow: '' }, minimized: [], cell: null },
    { maximized: { maximizedRow: 'gone', maximizedColumn: 'gone' }, minimized: [], cell: null },
  ])('shrinks all but what is maximized: $maximized', ({ maximized, minimized, cell }) => {
    const grid = new NBoxGrid({ rows: ROWS, columns: COLUMNS, ...maximized });
    expect(grid.cells.flatMap((_, i) => (grid.isCellMinimized(i) ? [i] : []))).toEqual(minimized);
    expect(grid.getMaximizedCellIndex()).toBe(cell);
    for (const isRtl of [false, true]) {
      // Shrunk cells still take part in the sum, so whatever is maximized, the areas come to the
      // full 60000.
      const boxes = grid.cells.map((_, i) => getCellDims(grid, i, new Rectangle(5, 5, 300, 200), 0, isRtl));
      expect(boxes.reduce((area, { w, h }) => area + w * h, 0)).toBeCloseTo(300 * 200);
      // Cells 0 and 1 are neighbours in the first row, so their order in x turns round when
      // reading from the right.
      expect(boxes[0].x < boxes[1].x).toBe(!isRtl);
    }
  });

  it('has a row called 0, and no place for what names no row or column', () => {
    const grid = new NBoxGrid({ rows: [{ id: 0 }, { id: 1 }], columns: COLUMNS, maximizedRow: 0 });
    // An id of 0 is falsy; a plain truth test on it would lose the maximized row.
    expect(grid.maximizedRow).toBe(0);
    // Here -1 stands for no place, and the functions that take cell indices leave such nodes out.
    expect(grid.getCellIndex({ row: 1, column: 'gone' })).toBe(-1);
    expect(grid.getCellIndex({ row: '1', column: '2' })).toBe(4);
  });

  it('counts what is highlighted by all or any of the categories', () => {
    const nodes = [{ categories: ['a', 'b'] }, { categories: ['a'] }, {}];
    // The list gives the cell of each node, and 2 is the number of cells. The third node has -1
    // and so adds to neither total.
    const count = (highlightMatch: 'all' | 'any', ...highlightedCategories: string[]) =>
      countNodes(nodes, [0, 1, -1], 2, { highlightMatch, highlightedCategories });
    // Without categories there is no highlighted count at all, which differs from the zeros that
    // an unmatched category gives.
    expect(count('all')).toEqual({ total: [1, 1] });
    expect(count('all', 'a', 'b').highlighted).toEqual([1, 0]);
    expect(count('any', 'a', 'b').highlighted).toEqual([1, 1]);
    expect(count('any', 'c').highlighted).toEqual([0, 0]);
  });
});

describe('groups', () => {
  // The counter runs on from group to group, so no node is in two of them: sizes a: 2, b: 2 give
  // the indices 0, 1 and 2, 3.
  const makeGroups = (sizes: Record<string, number>) => {
    let next = 0;
    const groups = Object.entries(sizes).map(([id, size]): [string, NodeGroup] => [
      id,
      { id, nodeIndices: Array.from({ length: size }, () => next++) },
    ]);
    return new Map(groups);
  };
  // Ids differ from indices from the second node on, so mixing them up shows.
  const getId = (index: number) => index * 10;

  test.each([
    { limit: 1, sizes: { a: 1, b: 2 }, folded: ['a', 'b'] },
    { limit: 2, sizes: { a: 2, b: 2 }, folded: ['a', 'b'] },
    { limit: 2, sizes: { a: 1, b: 2 }, folded: ['b', 'other'] },
    // A group that is called so keeps its nodes.
    { limit: 2, sizes: { other: 5, a: 1, b: 2 }, folded: ['b', 'other'] },
  ])('fold when they are smaller than $limit: $sizes', ({ limit, sizes, folded }) => {
    const groups = makeGroups(sizes as unknown as Record<string, number>);
    const result = [..._processOtherThreshold(groups, limit).values()];
    expect(result.map(({ id }) => id)).toEqual(folded);
    // In the last case 5 + 1 + 2 = 8 nodes must remain. If the fold replaced the group already
    // called "other" instead of joining it, 5 of them would be gone.
    const count = Object.values(sizes).reduce((sum, size) => sum + size, 0);
    expect(result.flatMap(({ nodeIndices }) => nodeIndices)).toHaveLength(count);
  });

  it('are found by ids that hold colons themselves', () => {
    const nodes = [
      { row: 1, column: 1, color: 'red' },
      { row: 1, column: 1, groupCategory: 'x:y' },
      { row: 1, column: 1, groupCategory: 'hidden' },
    ];
    const options = { groupBehavior: 'withinCell', otherThreshold: 0 } as const;
    const groups = groupNodes(nodes, [12, 12, -1], options);
    // A group id is the cell index, a colon and the name. Without a category of its own, a node is
    // named by its attributes, and one that has no value, here indicatorColor, leaves just its
    // name. As names may hold colons too, only the first colon can part the two.
    expect(getCategoryNode(groups, '12:color:red;indicatorColor')?.nodeIndices).toEqual([0]);
    expect(getCategoryNode(groups, '12:x:y')?.nodeIndices).toEqual([1]);
    expect(getCategoryNode(groups, '12:hidden')).toBeNull();
    expect(getCategoryNode(groups, '3:x:y')).toBeNull();
  });

  it('may be called by numbers, also 0', () => {
    const nodes = [0, 5, 0].map((number) => ({
      row: 1,
      column: 1,
      groupCategory: number as unknown as string,
    }));
    const groups = groupNodes(nodes, [12, 12, 12], { groupBehavior: 'withinCell', otherThreshold: 0 });
    expect(['0', '5'].map((id) => getCategoryNode(groups, `12:${id}`)?.nodeIndices)).toEqual([[0, 2], [1]]);
    expect(getCategoryNodeLabels(nodes.slice(0, 1))).toEqual(['0']);
  });

  it('are called as people know them', () => {
    const node = { row: 1, column: 1, color: 'red' };
    const getLabels = (...members: object[]) =>
      getCategoryNodeLabels(
        members.map((member) => ({ ...node, ...member })),
        null,
        { p: 'P1' },
      );
    expect(getLabels({ groupCategory: 'Q', categories: ['p'] })).toEqual(['Q']);
    // Only categories shared by both members count, so r drops out. The order is that of the first
    // member, and q, having no label, is shown by its id.
    expect(getLabels({ categories: ['p', 'q', 'r'] }, { categories: ['q', 'p'] })).toEqual(['P1', 'q']);
    expect(getLabels({})).toEqual(['red']);
  });

  it('stand for their nodes while all of them are selected', () => {
    const groups = [...makeGroups({ a: 2, b: 2 }).values()];
    // A node may be called as a group is.
    const selected = selectGroups([0, 10, 20, 'b'], groups, getId);
    // Group a is whole with 0 and 10, so its own id replaces them, at the end. Group b lacks 30,
    // so 20 stays a single node, and 'b' is a node's id, not the group's.
    expect(selected).toEqual([20, 'b', getSelectionId(groups[0])]);
    // The 10 comes in twice, through group a and by itself, but goes out once. Numbers come before
    // strings, and '10' stays a string.
    expect(selectMembers([...selected, 10], groups, getId)).toEqual([0, 10, 20, 'b']);
    expect(selectMembers(['b', '10', 2], [], getId)).toEqual([2, '10', 'b']);
  });

  test.each([3, 40, 400])('find places of their own: %i', (count) => {
    const bounds = new Rectangle(10, 10, 300, 150);
    const sizes = Array.from({ length: count }, (_, i) => (i % 9) ** 2 + 1);
    // Only six different centres exist, so from 40 nodes on many squares want the same place. The
    // first lies on the left edge, where no square can be centred without sticking out.
    const centres = sizes.map((_, i) => new Point(10 + ((i * 50) % 300), 60));
    for (const area of [
      { bounds, sizes },
      { bounds, sizes, centres },
    ]) {
      const [squares] = layoutGroups([area]);
      // A layout that found no room gives an empty list, which would pass the two checks below
      // unnoticed.
      expect(squares).toHaveLength(count);
      const isOutside = squares.some(({ x, y, side }) => {
        const half = side / 2 - 0.01;
        return !bounds.containsPoint(x - half, y - half) || !bounds.containsPoint(x + half, y + half);
      });
      expect(isOutside).toBe(false);
      const overlap = squares.find((a, i) =>
        squares.some(
          (b, j) =>
            j > i && Math.max(Math.abs(a.x - b.x), Math.abs(a.y - b.y)) < (a.side + b.side) / 2 - 0.01,
        ),
      );
      expect(overlap).toBeUndefined();
    }
  });
});

test.each([
  { count: 3, hasLabels: true },
  { count: 12, hasLabels: true },
  { count: 60, hasLabels: false },
  { count: 5000, hasLabels: false },
])('$count nodes say as much as there is room for', ({ count, hasLabels }) => {
  const content = {
    hasIcons: true,
    hasIndicators: true,
    hasIndicatorIcons: false,
    labelWidth: 130,
    labelHeights: [44, 28],
  };
  const space = { w: 300, h: 200, count };
  const layout = layoutNodes([space], content);
  expect(layout.labelSectionWidth > 0).toBe(hasLabels);
  const { columns, rows } = countPlaces(space, layout);
  // For 5000 nodes there are just 60000 / 5000 = 12 square pixels each, so not all need a place.
  if (count < 1000) expect(columns * rows).toBeGreaterThanOrEqual(count);
  // There is one gap fewer than there are columns.
  expect(columns * (getNodeWidth(layout) + NODE_GAP) - NODE_GAP).toBeLessThanOrEqual(300);
});

test.each([
  ['2px 2px 4px rgba(0, 0, 0, .3)', { dx: 2, dy: 2, blur: 2, color: 'rgba(0, 0, 0, .3)' }],
  ['-1px 1px 6px 2px red', { dx: -1, dy: 1, blur: 3, color: 'red' }],
  ['#123 0.5px 3px 4px', { dx: 0, dy: 3, blur: 2, color: '#123' }],
  ['none', null],
])('reads the shadow "%s"', (text, shadow) => {
  // The blur is halved, so 4px gives 2. A fourth length is ignored, fractions are cut off, so
  // 0.5px gives 0, and the colour may come first.
  expect(_createShadow(text)).toEqual(shadow);
});

test.each([
  ['cell[a,b,c]', { subId: 'zq-nbox-cell', row: 'a', column: 'b,c' }],
  [
    'cell[a,b]#groupNode[color:#123456]',
    { subId: 'zq-nbox-group-node', row: 'a', column: 'b', groupCategory: 'color:#123456' },
  ],
  ['groupNode[color:#123456]', { subId: 'zq-nbox-group-node', groupCategory: 'color:#123456' }],
  ['cell[a,b]#overflow', { subId: 'zq-nbox-overflow', row: 'a', column: 'b' }],
  ['node[3]', { subId: 'zq-nbox-node', id: 30 }],
  ['dialog', { subId: 'zq-nbox-dialog' }],
  ['dialog#closeButton', { subId: 'zq-nbox-dialog-close-button' }],
  ['tooltip', { subId: 'zq-nbox-tooltip' }],
])('knows the part %s', (subId, locator) => {
  const nodes = {
    getNodeIndexFromId: (id: unknown) => Number(id) / 10,
    getNodeIdFromIndex: (index: number) => index * 10,
  };
  // Only the first comma parts row from column, so 'b,c' stays one column id. Node parts carry the
  // index, locators the id: 3 and 30.
  expect(toLocator(subId, nodes)).toEqual(locator);
  expect(toSubId(locator, nodes)).toBe(subId);
});

it('draws a gradient whose colours are as translucent as they say', () => {
  const rect = new Rect(makeContext('ltr'), 0, 0, 10, 10);
  applyStyleToRect(rect, new CSSStyle({ background: 'linear-gradient(rgba(255, 0, 0, 0.5), white)' }));
  const fill = rect.getFill() as LinearGradientFill;
  // The alpha stays in the colour, so the separate one must be 1, or the translucency would count
  // twice.
  expect([fill.getColors()[0], fill.getAlphas()[0]]).toEqual(['rgba(255, 0, 0, 0.5)', 1]);
});
