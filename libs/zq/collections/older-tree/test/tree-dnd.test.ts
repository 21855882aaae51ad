/*
 * Drives a `TreeDndContext` with real drag events on a small tree in the page and checks what
 * reaches the host, the page's callbacks and the DOM. `makeTree` replaces the page, the host and
 * the context together, so mocks and drag state start afresh with it. `fire` then sends single
 * events whose height on the node decides the place. Order matters: a drag of the tree's own nodes
 * needs `dragstart` first, and a drop lands only where an earlier `dragenter` or `dragover` has
 * set the reference.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import $ from 'zqs/zqjquery';
import { TreeDndContext, type TreeDndHost, type TreeDndOptions } from 'zqs/zqtree';
import { stopTime } from '../../../test/page';

/**
 * Both the labels' CSS height and the host's `_getNodeHeight` use it, so that pixel distances in
 * the tests match the rows.
 */
const HEIGHT = 20;
let context: TreeDndContext;
let host: TreeDndHost & { options: { dnd?: TreeDndOptions | null } };
const getNode = (id: string) => document.getElementById(id) as HTMLElement;

/** A tree of three nodes, the second of which is closed and the third open, or none at all. */
function makeTree(dnd: TreeDndOptions, isEmpty = false): void {
  const makeNode = (id: string, state: string, children = '') =>
    `<li id="${id}" class="zq-tree-node ${state}"><a style="display: block; height: ${HEIGHT}px">${id}</a>${children}</li>`;
  document.body.innerHTML = `<div id="tree" class="zq-tree"><ul style="margin: 0; padding: 0">${
    isEmpty
      ? ''
      : makeNode('a', 'zq-tree-leaf') +
        makeNode('b', 'zq-collapsed') +
        makeNode('c', 'zq-expanded', `<ul>${makeNode('d', 'zq-tree-leaf')}</ul>`)
  }</ul></div>`;
  host = {
    options: { dnd },
    _$container_ul: $('#tree > ul'),
    _getContainer: () => $('#tree'),
    _getContainerList: () => $('#tree ul'),
    getChildren: (node) => node.find('> ul > li'),
    getSelected: () => $('#tree .zq-selected'),
    _select: vi.fn(),
    expand: vi.fn(),
    _getNodeHeight: () => HEIGHT,
    _isRtl: () => false,
    _isLoaded: () => true,
    _isTheme: () => false,
    _getTheme: () => '',
    __getJson: (nodes) => nodes.get().map(({ id }) => id),
    _prepare_move: vi.fn(),
    _checkMove: () => true,
    _moveNode: vi.fn(),
  };
  // Comes last, since the constructor already looks up `#tree`, listens on it and marks its nodes
  // as draggable.
  context = new TreeDndContext(host);
}

function fire(type: string, id: string, distance = 5, dataTransfer = new DataTransfer()): DragEvent {
  const target = getNode(id);
  // The context subtracts the node's top again, so the default of 5 is under 20 and means
  // "inside".
  const clientY = target.getBoundingClientRect().top + distance;
  const event = new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer, clientY });
  target.dispatchEvent(event);
  return event;
}

/**
 * Makes new data for each event. Its type is none of the tree's internal ones, without which the
 * drag would be ignored.
 */
const FOREIGN = () => {
  const data = new DataTransfer();
  data.setData('text/machine', '{}');
  return data;
};

describe('the order of the nodes', () => {
  beforeEach(() => makeTree({ reorder: true }));

  // At 0 the pointer is still on the row; 20 is no longer below the height, so it means "after"
  // for the closed b but "first" for the open c.
  it.each([
    ['b', -1, 'before'],
    ['b', 0, 'inside'],
    ['b', HEIGHT, 'after'],
    ['c', HEIGHT, 'first'],
  ] as const)('changes by a drop on %s, %i pixels below its top', (id, distance, position) => {
    const { dataTransfer } = fire('dragstart', 'a');
    expect(dataTransfer!.types).toContain(TreeDndContext._DND_INTERNAL_DT_REORDER);
    expect(getNode('a').classList).toContain('zq-drag');
    expect(fire('dragover', id, distance).defaultPrevented).toBe(true);
    expect(fire('drop', id, distance).defaultPrevented).toBe(true);
    const [nodes, reference, ...details] = vi.mocked(host._moveNode).mock.calls[0];
    expect([nodes[0].id, reference[0].id, ...details]).toEqual(['a', id, position, false]);
    // The drop leaves a line marker in place; only the end of the drag takes it away.
    fire('dragend', 'a');
    expect(document.querySelector('.zq-drag, .zq-valid-drop, .zq-tree-marker')).toBeNull();
  });

  it('stays when the tree forbids it, or the page', () => {
    host._checkMove = () => false;
    fire('dragstart', 'a');
    expect(fire('dragover', 'b').defaultPrevented).toBe(false);
    // An answer of true tells the tree that the page has handled the drop, so it doesn't move the
    // node itself.
    makeTree({ reorder: true, drop: { drop: () => true } });
    fire('dragstart', 'a');
    fire('dragover', 'b');
    fire('drop', 'b');
    expect(host._moveNode).not.toHaveBeenCalled();
  });

  it('can be changed for all selected nodes at once, also when they go back to the page halfway', () => {
    for (const id of ['a', 'b']) getNode(id).classList.add('zq-selected');
    fire('dragstart', 'a');
    const image = context._dragImg!;
    // Two rows of 20 pixels give an image 40 high, placed at -80, so its bottom ends at about -40,
    // out of sight.
    expect([image.textContent, image.getBoundingClientRect().bottom + scrollY <= 0]).toEqual(['ab', true]);
    host.options.dnd = null;
    context.handleDnDOptionChange();
    // The copies in the image are draggable too, so the count reaches 0 only when the image has
    // gone as well.
    expect([
      image.isConnected,
      document.querySelectorAll('.zq-drag, .zq-draggable, [draggable]').length,
    ]).toEqual([false, 0]);
  });
});

describe('things from elsewhere', () => {
  it('are told to the page with their place, also in an empty tree', () => {
    const drop = vi.fn();
    const options = { drop: { dataTypes: 'text/Machine', drop } };
    makeTree(options);
    fire('dragenter', 'b', 5, FOREIGN());
    expect(fire('drop', 'b', 5, FOREIGN()).defaultPrevented).toBe(true);
    const { reference, ...details } = drop.mock.calls[0][1];
    expect([reference[0].id, details]).toEqual(['b', { position: 'inside', reorder: false }]);

    makeTree(options, true);
    expect(fire('dragenter', 'tree', 5, FOREIGN()).defaultPrevented).toBe(true);
    fire('drop', 'tree', 5, FOREIGN());
    // The temporary node served as the reference, but the page gets null and "first" in its stead.
    expect(drop.mock.calls[1][1]).toEqual({ reference: null, position: 'first', reorder: false });
    expect(document.querySelector('#tree li')).toBeNull();
  });

  it('are refused when the page takes in no such things', () => {
    makeTree({ reorder: true, drop: { dataTypes: 'text/order' } });
    expect(fire('dragover', 'b', 5, FOREIGN()).defaultPrevented).toBe(false);
    expect(document.querySelector('.zq-valid-drop')).toBeNull();
  });
});

it('opens a closed node on which the drag rests, once', () => {
  stopTime();
  makeTree({ reorder: true, openTimeout: 500 });
  fire('dragstart', 'a');
  fire('dragenter', 'b');
  // Entering c stops the timer that b started, and c, being open, starts none.
  fire('dragenter', 'c');
  vi.advanceTimersByTime(600);
  expect(host.expand).not.toHaveBeenCalled();
  fire('dragenter', 'b');
  // Still the same node, so the timer runs on instead of starting again.
  fire('dragover', 'b');
  vi.advanceTimersByTime(600);
  expect(host.expand).toHaveBeenCalledOnce();
  fire('dragend', 'a');
});
