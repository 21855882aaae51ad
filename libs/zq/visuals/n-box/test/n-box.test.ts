/*
 * Binds a real `zq-n-box` in a browser page to Knockout observables, and compares what it shows
 * and writes back with what a page expects. The tests act on it as people do, by pointer, keys and
 * fingers, or as a page does, by writing new values into the view model. Then they wait, mostly
 * with `whenReady`, and read the document, the element's own methods or the observables. The
 * helpers look parts up at the time of the call, in the first n-box of the document, since parts
 * can be replaced when data change. One test renders the toolkit's `NBox` directly on a `Context`.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import { Logger } from 'zqs/zqlogger';
import { Context } from 'zqs/zqlumo-toolkit';
import 'zqs/zqnbox';
import { tap, touch } from '../../../test/fingers';
import { bind, takePointerAway, whenReady } from '../../../test/page';
import { NBox, type NBoxNode, type NBoxValue } from '../zqnbox-toolkit';

const ROWS = ['High', 'Low'].map((id) => ({ id, label: id }));
const COLUMNS = ['Few', 'Many'].map((id) => ({ id, label: id }));
/**
 * Three nodes share one cell, one is alone in another, and two cells stay empty. Categories and
 * groups cut across each other: North has 7 and 10, Mill has 7 and 8. Lathe has nodes in two
 * cells, so that groups within a cell and across cells differ.
 */
const NODES: NBoxNode[] = [
  { id: 7, row: 'High', column: 'Few', label: 'Ada', categories: ['North'], groupCategory: 'Mill' },
  { id: 8, row: 'High', column: 'Few', label: 'Bo', categories: ['South'], groupCategory: 'Mill' },
  { id: 9, row: 'High', column: 'Few', label: 'Cleo', categories: ['South'], groupCategory: 'Lathe' },
  { id: 10, row: 'Low', column: 'Many', label: 'Dan', categories: ['North'], groupCategory: 'Lathe' },
];

const getElement = () => document.querySelector('zq-n-box')!;
/**
 * The `!` only quiets the type checker. The result can be null at run time, and several tests
 * expect just that of parts that are not drawn.
 */
const find = (subId: string, parts: object = {}) =>
  getElement().getNodeBySubId({ subId: `zq-nbox-${subId}`, ...parts })!;
const getCell = (row: string, column: string) => find('cell', { row, column });
const getNode = (id: number) => find('node', { id });
/**
 * Groups across cells are found by their category alone; those within a cell need its row and
 * column in `place` too.
 */
const getGroup = (groupCategory: string, place = {}) => find('group-node', { groupCategory, ...place });
const getTexts = () => [...getElement().querySelectorAll('text')].map(({ textContent }) => textContent);
/**
 * The part that has the keyboard is the one the n-box names in `aria-activedescendant`. Without
 * that attribute the empty id finds nothing, and the result is null.
 */
const getActive = () => document.getElementById(getElement().getAttribute('aria-activedescendant') ?? '');
/**
 * Keys in one string follow each other without a wait between them. In such strings `[[` types a
 * single `[`, because one bracket alone opens the name of a key.
 */
const press = async (keys: string) => {
  await userEvent.keyboard(keys);
  await whenReady();
};

/**
 * Each call makes new observables, so no test sees the selection or the open cell of another. Rows
 * and columns are plain arrays, as no test changes them.
 */
function makeViewModel() {
  return {
    rows: ROWS,
    columns: COLUMNS,
    nodes: ko.observable(NODES),
    selection: ko.observable<unknown[]>([]),
    row: ko.observable<NBoxValue | null>(null),
    column: ko.observable<NBoxValue | null>(null),
    hidden: ko.observable<string[]>([]),
    behavior: ko.observable('none'),
  };
}

/**
 * Selection and the maximized row and column are bound with `{{}}`, so that the element can write
 * them back; `[[]]` only leads inwards. The fixed size matters to the tests that ask what has
 * room.
 */
function show(viewModel: object, attributes = '', mode = 'multiple'): Promise<HTMLElement> {
  return bind(
    `<zq-n-box rows="[[rows]]" columns="[[columns]]" nodes="[[nodes]]" selection="{{selection}}"
      selection-mode="${mode}" maximized-row="{{row}}" maximized-column="{{column}}" hidden-categories="[[hidden]]"
      group-behavior="[[behavior]]" style="width: 600px; height: 400px" ${attributes}></zq-n-box>`,
    viewModel,
  );
}

it('puts nodes into their cells, and tells of those that have none', async () => {
  const warn = vi.spyOn(Logger, 'warn').mockImplementation(() => {});
  const viewModel = makeViewModel();
  // The column of this node does not exist, so it has no cell to go to.
  viewModel.nodes([...NODES, { id: 11, row: 'High', column: 'gone', label: 'Eve' }]);
  await show(viewModel);
  expect(getTexts()).not.toContain('Eve');
  expect(getCell('High', 'Few').contains(getNode(9))).toBe(true);
  // The index counts the nodes that can be seen in the cell: Ada is 0, Bo is 1. Hiding South below
  // takes Bo and Cleo away and leaves a count of 1.
  expect(getElement().getCell('High', 'Few')?.getNode(1)).toMatchObject({ label: 'Bo', selected: false });
  viewModel.hidden(['South']);
  await whenReady();
  expect(getElement().getCell('High', 'Few')?.getNodeCount()).toBe(1);
  expect(getNode(8)).toBeNull();
  // By now the n-box has been drawn again for the hidden category, yet the warning about the lost
  // node has come once, not twice.
  expect(warn).toHaveBeenCalledOnce();
});

it('selects nodes by the ids that the page knows', async () => {
  const viewModel = makeViewModel();
  await show(viewModel);
  await userEvent.click(getNode(10));
  await userEvent.click(getNode(7), { modifiers: ['ControlOrMeta'] });
  // The ids come in the order of the nodes, not of the clicks: 10 was clicked first.
  expect(viewModel.selection()).toEqual([7, 10]);
  expect(getElement().getContextByNode(getNode(7))).toEqual({ subId: 'zq-nbox-node', id: 7 });
});

describe('a cell', () => {
  it('opens by a double click on it or its nodes, and closes in the same way', async () => {
    const viewModel = makeViewModel();
    viewModel.selection([7]);
    await show(viewModel);
    await userEvent.dblClick(getCell('Low', 'Few'));
    await whenReady();
    expect([viewModel.row(), viewModel.column()]).toEqual(['Low', 'Few']);
    // A double click holds two single clicks, and on an empty cell these must leave the selection
    // as it was.
    expect(viewModel.selection()).toEqual([7]);
    expect(getNode(10)).toBeNull();
    // Another one takes its place.
    await userEvent.dblClick(getCell('Low', 'Many'));
    await whenReady();
    expect([viewModel.row(), viewModel.column()]).toEqual(['Low', 'Many']);
    // Here the double click falls on a node inside the open cell, and it closes the cell just as
    // one on the cell itself would.
    await userEvent.dblClick(getNode(10));
    await whenReady();
    expect([viewModel.row(), viewModel.column()]).toEqual([null, null]);
  });

  it('has the keyboard at once when it is clicked, and when its node with the keyboard is hidden', async () => {
    const viewModel = makeViewModel();
    await show(viewModel);
    await userEvent.click(getCell('Low', 'Few'));
    await press('{Enter}');
    expect([viewModel.row(), viewModel.column()]).toEqual(['Low', 'Few']);
    await press('{Escape}');
    await userEvent.click(getNode(10));
    // Node 10 is in North, so the node that has the keyboard goes away. The keyboard must pass to
    // its cell, or Enter would have nothing to open.
    viewModel.hidden(['North']);
    await whenReady();
    await press('{Enter}');
    expect([viewModel.row(), viewModel.column()]).toEqual(['Low', 'Many']);
  });

  it('leads to the nodes that have no room', async () => {
    const viewModel = makeViewModel();
    // So many nodes cannot fit into a cell of this size, so the last one is not drawn, and a part
    // of its own stands for the rest.
    const nodes = Array.from({ length: 900 }, (_, id) => ({ id, row: 'Low', column: 'Few' }));
    viewModel.nodes(nodes);
    await show(viewModel);
    expect(getNode(899)).toBeNull();
    const overflow = find('overflow', { row: 'Low', column: 'Few' });
    // Some people click twice everywhere.
    await userEvent.dblClick(overflow);
    await whenReady();
    // The first click has opened the cell. The second must not count towards a double click on the
    // cell, which would close it again.
    expect(viewModel.row()).toBe('Low');
    expect(getNode(899)).not.toBeNull();
    // After that a true double click must still work, here on another cell.
    await userEvent.dblClick(getCell('High', 'Many'));
    await whenReady();
    expect(viewModel.row()).toBe('High');
  });
});

describe('a list of many nodes', () => {
  const getY = (id: number) => getNode(id).getBoundingClientRect().y;
  // Row and column are set before the element is bound, so the cell is open from the first drawing
  // on.
  const showList = async (nodes: NBoxNode[], attributes = '') => {
    const viewModel = makeViewModel();
    viewModel.nodes(nodes);
    viewModel.row('Low');
    viewModel.column('Few');
    await show(viewModel, attributes);
    return viewModel;
  };
  const many = Array.from({ length: 900 }, (_, id) => ({
    id,
    row: 'Low',
    column: 'Few',
    label: `Node ${id}`,
  }));

  it('draws those that people see or ask for, as they are', async () => {
    // No node is in the category `x`, so none stands out. That gives the comparison of opacity
    // below something to compare: a node drawn late must look like those drawn at first.
    const viewModel = await showList(many, 'highlighted-categories=\'["x"]\'');
    viewModel.selection([899]);
    await whenReady();
    expect(getTexts().length).toBeLessThan(200);
    // The list holds far fewer than 900 texts, but a node far down can still be asked for, and it
    // knows that it is selected.
    expect(getElement().getCell('Low', 'Few')?.getNode(899)).toMatchObject({ selected: true });
    expect(getNode(899).getAttribute('opacity')).toBe(getNode(0).getAttribute('opacity'));
    await userEvent.click(getNode(1));
    // Each step down also moves the selection. From node 1, thirty steps lead to 31 if the nodes
    // stand one below the other, and further if several stand side by side; both are greater than
    // 30.
    for (let i = 0; i < 30; i++) await press('{ArrowDown}');
    const [selected] = viewModel.selection();
    expect(selected).toBeGreaterThan(30);
    // New data leave the list where it is.
    const y = getY(Number(selected));
    viewModel.nodes([...many]);
    await whenReady();
    expect(getY(Number(selected))).toBeCloseTo(y);
  });

  it('scrolls with a finger, which selects nothing on its way, also while new data come', async () => {
    const viewModel = await showList(many);
    // The rectangle is a copy made before the scrolling, so `finger.y` keeps the place where the
    // node was at the start.
    const finger = getNode(3).getBoundingClientRect();
    await touch('Start', finger);
    for (const step of [1, 2, 3, 4]) {
      await touch('Move', { x: finger.x, y: finger.y - 20 * step });
      // A new array arrives in the middle of the gesture. The list must go on from where the
      // finger has brought it, not jump back or lose the touch.
      viewModel.nodes([...many]);
      await whenReady();
    }
    await touch('End');
    // Four moves of 20 pixels each make 80. The precision of 0 digits lets the place be off by
    // less than half a pixel.
    expect(getY(3)).toBeCloseTo(finger.y - 80, 0);
    expect(viewModel.selection()).toEqual([]);
  });
});

it('is gone through by keys, level by level', async () => {
  const viewModel = makeViewModel();
  await show(viewModel);
  await userEvent.tab();
  // Tab gives the keyboard to the first cell, High and Few, so one step down leads to Low and Few.
  await press('{ArrowDown}');
  expect(getActive()).toBe(getCell('Low', 'Few'));
  // The arrow goes to the cell on the right, and `[` goes down a level to its first node, which is
  // selected on arrival.
  await press('{ArrowRight}[[');
  expect(getActive()).toBe(getNode(10));
  expect(viewModel.selection()).toEqual([10]);
  await press('{Enter}');
  expect(viewModel.row()).toBe('Low');
  expect(getActive()).toBe(getNode(10));
  // `]` goes up a level, from the node to its cell, and leaves the selection alone.
  await press(']');
  expect(getActive()?.getAttribute('aria-label')).toBe('Low, Many, Maximized, Size: 1');
  expect(viewModel.selection()).toEqual([10]);
  // Escape closes the cell but keeps the keyboard on it, so that the arrow right after it starts
  // from Low and Many.
  await press('{Escape}{ArrowLeft}');
  expect(viewModel.row()).toBeNull();
  expect(getActive()).toBe(getCell('Low', 'Few'));
});

describe('groups', () => {
  it('are selected with all of their nodes, also after new data', async () => {
    const viewModel = makeViewModel();
    viewModel.behavior('acrossCells');
    await show(viewModel);
    await userEvent.click(getGroup('Mill'));
    expect(viewModel.selection()).toEqual([7, 8]);
    // The groups are made anew from the new array. Adding Lathe must still keep 7 and 8, and a
    // second click on Mill must know that the whole group is selected, to take it out.
    viewModel.nodes([...NODES]);
    await whenReady();
    await userEvent.click(getGroup('Lathe'), { modifiers: ['ControlOrMeta'] });
    expect(viewModel.selection()).toEqual([7, 8, 9, 10]);
    await userEvent.click(getGroup('Mill'), { modifiers: ['ControlOrMeta'] });
    expect(viewModel.selection()).toEqual([9, 10]);
  });

  it('list their nodes, which can be selected one by one', async () => {
    const viewModel = makeViewModel();
    viewModel.behavior('withinCell');
    await show(viewModel);
    const place = { row: 'High', column: 'Few' };
    await userEvent.dblClick(getGroup('Mill', place));
    await whenReady();
    expect(getTexts()).toContain('Mill (2)');
    expect(viewModel.selection()).toEqual([7, 8]);
    // The nodes in the open list take part in the selection one by one. Without 7 the group counts
    // as not selected, since only one of its two nodes is, while its size stays 2.
    await userEvent.click(getNode(7), { modifiers: ['ControlOrMeta'] });
    expect(viewModel.selection()).toEqual([8]);
    await userEvent.click(find('dialog-close-button'));
    await whenReady();
    expect(find('dialog')).toBeNull();
    expect(getElement().getCell('High', 'Few')?.getGroupNode('Mill')).toMatchObject({
      selected: false,
      size: 2,
    });
  });

  it.each(['single', 'multiple'])('list nodes of which a click selects one alone: %s', async (mode) => {
    const viewModel = makeViewModel();
    viewModel.behavior('acrossCells');
    await show(viewModel, '', mode);
    await userEvent.dblClick(getGroup('Lathe'));
    await whenReady();
    // A group is selected as a whole even where only one node may be, so two ids are right in both
    // modes. The plain click that follows replaces them by one.
    expect(viewModel.selection()).toEqual([9, 10]);
    await userEvent.click(getNode(10));
    expect(viewModel.selection()).toEqual([10]);
  });

  it('list nodes of which keys select one alone where only one may be', async () => {
    const viewModel = makeViewModel();
    viewModel.behavior('acrossCells');
    await show(viewModel, '', 'single');
    await userEvent.click(getGroup('Lathe'));
    await press('{Enter}');
    // The list must be open before `[` can lead into it, hence the wait between the two calls.
    // Node 9 is the first of Lathe, and the arrow goes to 10.
    await press('[[');
    expect(viewModel.selection()).toEqual([9]);
    await press('{ArrowRight}');
    expect(viewModel.selection()).toEqual([10]);
  });

  it('stay open while the page empties its data and fills them again', async () => {
    const viewModel = makeViewModel();
    viewModel.behavior('acrossCells');
    await show(viewModel);
    await userEvent.dblClick(getGroup('Lathe'));
    await whenReady();
    // With no nodes there is no group to list for a moment. The open list has to outlast that, and
    // to be there when the group comes back.
    for (const nodes of [[], NODES]) {
      viewModel.nodes(nodes);
      await whenReady();
    }
    expect(find('dialog')).not.toBeNull();
  });

  it('open by a finger, and by keys, which go on there and come back', async () => {
    const viewModel = makeViewModel();
    viewModel.behavior('acrossCells');
    await show(viewModel, '', 'none');
    const { x, y, width, height } = getGroup('Lathe').getBoundingClientRect();
    // With the selection mode `none` a single tap is enough to open the group. The touch falls on
    // its centre.
    await tap({ x: x + width / 2, y: y + height / 2 });
    await whenReady();
    expect(getTexts()).toContain('Lathe (2)');
    // The keys go to the element that has the focus, so it is given here and not left to the tap.
    getElement().focus();
    await press('{Escape}');
    expect(find('dialog')).toBeNull();
    // Enter opens Lathe again, which shows that Escape has put the keyboard back on the group that
    // the finger opened.
    await press('{Enter}');
    expect(getActive()).toBe(find('dialog'));
    await press('[[');
    expect(getActive()).toBe(getNode(9));
    await press('{Escape}');
    expect(getActive()).toBe(getGroup('Lathe'));
  });

  it('leave nothing open when they go', async () => {
    const viewModel = makeViewModel();
    viewModel.behavior('acrossCells');
    await show(viewModel);
    await userEvent.dblClick(getGroup('Lathe'));
    await whenReady();
    // Without groups the list has to close for good; groups that come back later must not bring it
    // with them.
    viewModel.behavior('none');
    await whenReady();
    viewModel.behavior('acrossCells');
    await whenReady();
    expect(find('dialog')).toBeNull();
  });
});

it.each(['none', 'auto', 'alphaFade'])(
  'shows what is true now, however it got there: %s',
  async (animation) => {
    const viewModel = makeViewModel();
    await show(viewModel, `animation-on-data-change="${animation}" style-defaults.animation-duration="50"`);
    // Together the steps lead back to the start: nothing maximized, grouped or hidden, and the
    // same nodes, only in reverse order. So the checks at the end can use `NODES`.
    const steps = [
      () => viewModel.row('High'),
      () => viewModel.behavior('withinCell'),
      () => viewModel.nodes(NODES.slice(1).map((node) => ({ ...node, column: 'Many' }))),
      () => viewModel.hidden(['North']),
      () => viewModel.behavior('none'),
      () => viewModel.column('Many'),
      () => viewModel.row(null),
      () => viewModel.nodes([...NODES].reverse()),
      () => viewModel.column(null),
      () => viewModel.hidden([]),
    ];
    for (const step of steps) {
      step();
      // Some come while the step before is still on its way.
      if (steps.indexOf(step) % 3 === 0) await new Promise(requestAnimationFrame);
      else await whenReady();
    }
    await whenReady();
    for (const { id, row, column } of NODES) {
      const [node, cell] = [getNode(Number(id)), getCell(String(row), String(column))];
      expect(cell.contains(node)).toBe(true);
      // A fade that was cut short would leave its `opacity` on the node.
      expect(node.getAttribute('opacity')).toBeNull();
      const [inner, outer] = [node, cell].map((part) => part.getBoundingClientRect());
      expect(inner.left >= outer.left && inner.bottom <= outer.bottom).toBe(true);
    }
    // Cells that an animation draws for a while must be gone: two rows by two columns make four.
    expect(getElement().querySelectorAll('.zq-nbox-cell')).toHaveLength(4);
  },
);

describe('live data', () => {
  // Swaps the two columns, so using it twice gives the first places again. Copies are made, as the
  // nodes in `NODES` are shared by the tests.
  const move = (nodes: NBoxNode[]) =>
    nodes.map((node) => ({ ...node, column: node.column === 'Few' ? 'Many' : 'Few' }));

  it('are there at once when they come faster than they can be animated', async () => {
    const viewModel = makeViewModel();
    // With such a duration no animation ends by itself during a test. If the last change were
    // animated, `whenReady` would not come back in time.
    await show(viewModel, 'animation-on-data-change="auto" style-defaults.animation-duration="1000000"');
    const isMoved = () => !getCell('High', 'Few').contains(getNode(7));
    // However busy the machine is.
    vi.useFakeTimers({ toFake: ['performance'] });
    try {
      for (const nodes of [move(NODES), NODES]) {
        const previous = getNode(7);
        viewModel.nodes(nodes);
        // A new element for node 7 tells that the change has been taken up. Waiting for the end of
        // its animation would take too long.
        await expect.poll(() => getNode(7)).not.toBe(previous);
      }
      viewModel.nodes(move(NODES));
      await whenReady();
    } finally {
      // Must also happen when a check fails, or the clock would stand still for the tests after
      // this one.
      vi.useRealTimers();
    }
    expect(isMoved()).toBe(true);
  });

  it('leave alone what a key has begun to move', async () => {
    const viewModel = makeViewModel();
    await show(viewModel, 'animation-on-data-change="auto" style-defaults.animation-duration="1000000"');
    await userEvent.tab();
    // Not `press`, which would wait for the end of an animation that does not end by itself.
    await userEvent.keyboard('{Enter}');
    await expect.poll(() => viewModel.row()).toBe('High');
    await expect.poll(() => getElement().querySelector('[opacity]')).not.toBeNull();
    // The next key ends it.
    await press('{ArrowRight}');
    expect(getElement().querySelector('[opacity]')).toBeNull();
  });

  it.each(['none', 'auto'])('let nodes stand out while the pointer is there: %s', async (animation) => {
    const viewModel = { ...makeViewModel(), highlighted: ko.observable<string[]>([]) };
    await show(
      viewModel,
      `highlighted-categories="{{highlighted}}" hover-behavior="dim" animation-on-data-change="${animation}"
       style-defaults.animation-duration="300"`,
    );
    const getDimmed = () => [7, 8, 9, 10].filter((id) => getNode(id).getAttribute('opacity'));
    // The pointer comes and goes while all is drawn anew.
    await userEvent.hover(getNode(7));
    // Node 10 moves to Low and Few while the first highlight is still under way. It is in North
    // like 7, so only 8 and 9 may be dimmed at the end.
    viewModel.nodes([...NODES.slice(0, 3), ...move(NODES.slice(3))]);
    await expect.poll(() => viewModel.highlighted()).toEqual(['North']);
    await expect.poll(getDimmed).toEqual([8, 9]);
    viewModel.nodes([...NODES]);
    await takePointerAway();
    viewModel.nodes([...NODES.slice(0, 3), ...move(NODES.slice(3))]);
    // The pointer left while the n-box was being drawn, and this must be noticed all the same;
    // otherwise the highlight would stay with no pointer there.
    await expect.poll(() => viewModel.highlighted()).toEqual([]);
    await expect.poll(getDimmed).toEqual([]);
  });
});

it('tells tests of its groups and of the list that is open', () => {
  const element = document.createElement('div');
  document.body.append(element);
  const context = new Context(element);
  const nbox = new NBox(context);
  context.getStage().addChild(nbox);
  // Without `groupCategory` the nodes are grouped by their looks: the first three are red, the
  // last one is blue. Only the second has a star.
  const nodes = NODES.map(({ groupCategory, ...node }, i) => ({
    ...node,
    color: i < 3 ? 'red' : 'blue',
    indicatorIcon: { shape: i === 1 ? 'star' : 'square', color: 'white' },
  }));
  // Names the group whose list is open by the attributes that its nodes share, here the red ones.
  const _drawer = { id: 'color:red;indicatorColor' };
  nbox.render({ rows: ROWS, columns: COLUMNS, nodes, groupBehavior: 'acrossCells', _drawer }, 600, 400);
  const automation = nbox.getAutomation();
  expect(automation.getGroupNode({ color: 'blue', indicatorColor: '' })).toMatchObject({
    size: 1,
    color: 'blue',
    indicatorIcon: { shape: 'square', color: 'white' },
  });
  // Its nodes have different ones.
  expect(automation.getGroupNode({ color: 'red', indicatorColor: '' })?.indicatorIcon).toBeNull();
  expect(automation.getDialog()).toMatchObject({ label: 'red', groupInfo: { color: 'red' } });
  // The index counts within the list: red has Ada, Bo and Cleo, so 2 is the last and 3 gives null.
  expect(automation.getDialogNode(2)).toMatchObject({ label: 'Cleo' });
  expect(automation.getDialogNode(3)).toBeNull();
  expect([automation.getData('row', 'gone'), automation.getData('rowCount')]).toEqual([null, 2]);
  nbox.destroy();
  context.destroy();
});

it('lets nodes be dragged to other cells, also in groups, but not behind an open list', async () => {
  const viewModel = makeViewModel();
  viewModel.behavior('acrossCells');
  const drop = vi.fn();
  const dnd = { drag: { nodes: { dataTypes: 'text/x' } }, drop: { cells: { dataTypes: 'text/x', drop } } };
  await show({ ...viewModel, dnd }, 'dnd="[[dnd]]"');
  const [group, cell] = [getGroup('Mill'), getCell('Low', 'Few')];
  await userEvent.hover(group);
  const dataTransfer = new DataTransfer();
  const drag = (target: Element, type: string) => {
    const { x, y } = target.getBoundingClientRect();
    // The point lies a little inside the corner of the target. The events must bubble to reach
    // listeners further up, and be cancelable so that a handler can accept a drop.
    const place = { clientX: x + 4, clientY: y + 4, bubbles: true, cancelable: true };
    const Constructor = type.startsWith('mouse') ? MouseEvent : DragEvent;
    target.dispatchEvent(new Constructor(type, { ...place, dataTransfer }));
  };
  // The drag start below goes to the element around the drawing and does not name a group. What is
  // dragged follows from where the mouse went down.
  drag(group, 'mousedown');
  drag(getElement().querySelector('svg')!.parentElement!, 'dragstart');
  const dropped = JSON.parse(dataTransfer.getData('text/x'));
  expect(dropped).toMatchObject([{ id: 7 }, { id: 8 }]);
  drag(cell, 'dragover');
  // While something is held over the cell, a second shape with this class marks it as the target;
  // the drop takes it away.
  expect(cell.querySelectorAll('.zq-nbox-cell')).toHaveLength(2);
  drag(cell, 'drop');
  expect(cell.querySelectorAll('.zq-nbox-cell')).toHaveLength(1);
  expect(drop).toHaveBeenCalledExactlyOnceWith(expect.anything(), { row: 'Low', column: 'Few' });
  await userEvent.dblClick(group);
  await whenReady();
  // The open list lies over the cells. A drop on it must not reach the cell behind, so the count
  // of calls stays at one.
  drag(find('dialog'), 'drop');
  expect(drop).toHaveBeenCalledOnce();
});

it('takes its nodes from rows and from elements', async () => {
  const data = new ArrayDataProvider([{ name: 'Ada', place: 'High' }], { keyAttributes: 'name' });
  await bind(
    `<zq-n-box rows="[[rows]]" columns="[[columns]]" data="[[data]]">
      <template slot="nodeTemplate" data-zq-as="row">
        <zq-n-box-node row="[[row.data.place]]" column="Few" label="[[row.data.name]]" icon.shape="star"></zq-n-box-node>
      </template></zq-n-box>
     <zq-n-box rows="[[rows]]" columns="[[columns]]" cell-content="counts">
      <zq-n-box-node row="Low" column="Few"></zq-n-box-node></zq-n-box>`,
    { rows: ROWS, columns: COLUMNS, data },
  );
  expect(getTexts()).toContain('Ada');
  // `getTexts` reads the first n-box alone, so the second one is looked up here. The counts come
  // row by row, so the third belongs to Low and Few, and the filter leaves the labels out.
  const texts = [...document.querySelectorAll('zq-n-box')[1].querySelectorAll('text')];
  expect(texts.map(({ textContent }) => textContent).filter((text) => /\d/.test(text))).toEqual([
    '0',
    '0',
    '1',
    '0',
  ]);
});

it('counts anew what stands out', async () => {
  const viewModel = { ...makeViewModel(), highlighted: ko.observable(['North']) };
  await show(viewModel, 'highlighted-categories="[[highlighted]]" cell-content="counts"');
  const getCounts = () => getTexts().filter((text) => text.includes('/'));
  // Each text gives the nodes that stand out and then all of the cell. In High and Few that is Ada
  // of three for North, and Bo and Cleo for South.
  expect(getCounts()).toEqual(['1/3', '0/0', '0/0', '1/1']);
  viewModel.highlighted(['South']);
  await whenReady();
  expect(getCounts()).toEqual(['2/3', '0/0', '0/0', '0/1']);
});

it('writes counts that the page gives as numbers, also 0', async () => {
  const count = ({ nodeCount }: { nodeCount: number }) => nodeCount * 2;
  await show({ ...makeViewModel(), count }, 'count-label="[[count]]" cell-content="counts"');
  // Twice the counts 3, 0, 0 and 1. A 0 that is taken for a missing label would not be written.
  expect(getTexts().filter((text) => /^\d$/.test(text ?? ''))).toEqual(['6', '0', '0', '2']);
});

it('draws nodes in the colours that the page has for all, with names that can be read on them', async () => {
  const defaults = ko.observable({ color: '#102030', indicatorColor: '#ff0000' });
  await show({ ...makeViewModel(), defaults }, 'style-defaults.node-defaults="[[defaults]]"');
  const getLook = () => {
    const name = getNode(7).querySelector('text')!;
    return [getComputedStyle(name).fill, getNode(7).querySelector('[fill="#ff0000"]') !== null];
  };
  // White is expected on the dark colour. On the light one below, the test only asks that no part
  // of the text colour is 255.
  expect(getLook()).toEqual(['rgb(255, 255, 255)', true]);
  defaults({ color: '#e0f0ff', indicatorColor: '' });
  await whenReady();
  expect(getLook()).toEqual([expect.not.stringContaining('255'), false]);
});

it('has counts in one size, in which all of them have room', async () => {
  const nodes = Array.from({ length: 333 }, (_, id) => ({
    id,
    row: 'Low',
    column: 'Few',
    categories: ['a'],
  }));
  const highlighted = ko.observable<string[]>([]);
  await show(
    { ...makeViewModel(), nodes, highlighted },
    'highlighted-categories="[[highlighted]]" cell-content="counts"',
  );
  // The texts grow after the first drawing, so their size must be found anew. The fullest cell
  // decides, and the short counts of the empty cells have to take the same size.
  highlighted(['a']);
  await whenReady();
  const counts = [...getElement().querySelectorAll('text')].filter(({ textContent }) =>
    textContent?.includes('/'),
  );
  // The third count is that of Low and Few, which has all 333 nodes and so the longest text.
  const [cell, count] = [getCell('Low', 'Few'), counts[2]].map((part) => part.getBoundingClientRect());
  expect(count.width).toBeLessThan(cell.width);
  expect(new Set(counts.map((text) => getComputedStyle(text).fontSize)).size).toBe(1);
});
