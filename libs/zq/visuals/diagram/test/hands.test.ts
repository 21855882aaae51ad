/*
 * Sends synthetic keyboard, mouse and drag events to a rendered diagram and checks what focus,
 * selection, drag data and drop marks come of them. The tests build on a small star of nodes
 * around "middle", except for the one about ports, which draws its own node. Events go through the
 * DOM rather than to handlers directly, so finding the node under an event is tested too. Their
 * order matters: a press comes before the drag or release that belongs to it.
 */
import { expect, test, vi } from 'vitest';
import type { DiagramOptions } from '../diagram-options';
import { makeDiagram } from './make-diagram';

/**
 * Upper left corners, not centres. The neighbours stand exactly 100 pixels from "middle", which
 * gives the offsets expected after dragging.
 */
const PLACES: Record<string, [number, number]> = {
  middle: [150, 150],
  right: [250, 150],
  below: [150, 250],
  left: [50, 150],
};

/**
 * Around "middle" the links leave to the right, go down, and come in from the left, so their
 * clockwise order is "out", "down", "in".
 */
const OPTIONS: Partial<DiagramOptions> = {
  nodes: Object.keys(PLACES).map((id) => ({ id })),
  links: [
    { id: 'out', startNode: 'middle', endNode: 'right' },
    { id: 'down', startNode: 'middle', endNode: 'below' },
    { id: 'in', startNode: 'left', endNode: 'middle' },
  ],
  layout: (context) => {
    for (const [id, [x, y]] of Object.entries(PLACES)) context.getNodeById(id)?.setPosition({ x, y });
  },
};

test('the keyboard goes from a node to its links, around it, and along one to its end', () => {
  const { diagram, context, render } = makeDiagram();
  render(OPTIONS);
  const manager = diagram.getEventManager()!;
  manager.setFocus(diagram.getNodeById('middle'));
  manager.setFocused(true);
  // Returns the id of whatever has the focus after the key, be it a node or a link. The event goes
  // to the container, so only the focus set before decides where a move starts.
  const press = (keyCode: number, altKey = false) => {
    const init = { keyCode, altKey, bubbles: true, cancelable: true };
    context.getContainer().dispatchEvent(new KeyboardEvent('keydown', init));
    return diagram.getKeyboardFocus()?.getId?.();
  };
  const [greater, down, up, left] = [190, 40, 38, 37];
  expect(press(greater, true)).toBe('out');
  // The links form a ring: after "in" the down key comes round to "out", and the up key goes back
  // from there to "in".
  expect([press(down), press(down), press(down), press(up)]).toEqual(['down', 'in', 'out', 'in']);
  // "in" ends at "middle", so the left key follows it against its direction to its start node.
  expect(press(left)).toBe('left');
});

test('selected nodes are dragged together, and come down where they are let go', () => {
  const drop = vi.fn((event: DragEvent) => event.preventDefault());
  const { diagram, context, render } = makeDiagram();
  const dataTypes = 'text/nodes';
  render({
    ...OPTIONS,
    selectionMode: 'multiple',
    selection: ['middle', 'below'],
    dnd: {
      drag: { nodes: { dataTypes } },
      drop: { background: { dataTypes, drop }, nodes: { dataTypes, drop } },
    },
  });
  // One object serves all events, so what is written at the start of the drag can be read
  // afterwards.
  const dataTransfer = new DataTransfer();
  const send = (type: string, id: string) => {
    const element = diagram.getNodeById(id)!.getElem();
    const { x, y, width, height } = element.getBoundingClientRect();
    const place = { clientX: x + width / 2, clientY: y + height / 2 };
    // The drag starts at the container, so its target does not tell which node is meant. The press
    // before it and the pointer's place do.
    const target = type === 'dragstart' ? context.getContainer() : element;
    target.dispatchEvent(new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer, ...place }));
  };
  send('mousedown', 'below');
  send('dragstart', 'below');
  // Offsets count from "middle" at 150, 150, so "below" at 150, 250 has 100 for y, although
  // "below" is the node that was grabbed.
  expect(JSON.parse(dataTransfer.getData(dataTypes))).toMatchObject([
    { id: 'middle', nodeOffset: { x: 0, y: 0 } },
    { id: 'below', nodeOffset: { x: 0, y: expect.closeTo(100) } },
  ]);
  send('drop', 'right');
  // "below" was grabbed at its centre and let go at the centre of "right", so it lands on 250,
  // 150. The place reported is that of the whole group, whose origin lies 100 higher: 250, 50.
  const [x, y] = PLACES.right;
  expect(drop.mock.lastCall).toMatchObject([
    {},
    { x: expect.closeTo(x), y: expect.closeTo(y - 100), dataContext: { id: 'right' } },
  ]);
});

test('of all that something is dragged over, only what lies under the pointer shows that it can be dropped', () => {
  const { diagram, render } = makeDiagram();
  const options = { dataTypes: 'text/nodes' };
  const ports = { ...options, selector: 'text' };
  const nodes = Object.keys(PLACES).map((id) => ({ id, label: id }));
  render({ ...OPTIONS, nodes, dnd: { drop: { nodes: options, links: options, ports } } });
  const dataTransfer = new DataTransfer();
  // The type has to be among those of the transfer to match the drop options; the list itself may
  // be empty.
  dataTransfer.setData('text/nodes', '[]');
  const send = (type: string, element: Element) =>
    element.dispatchEvent(new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer }));
  const getMarked = () => diagram.getElem().querySelectorAll('.zq-active-drop');
  const [middle, right] = ['middle', 'right'].map((id) => diagram.getNodeById(id)!.getElem());
  const [link, port] = [diagram.getLinkById('out')!.getElem(), right.querySelector('text')!];
  // No dragleave is sent between the steps, so each dragover has to take away the mark of the one
  // before. The port lies inside "right", and the mark must still move from one to the other.
  for (const element of [middle, link, port, right]) {
    send('dragover', element);
    expect(getMarked()).toHaveLength(1);
    expect(element.contains(getMarked()[0])).toBe(true);
  }
  send('drop', right);
  expect(getMarked()).toHaveLength(0);
});

test('whoever draws a link from a port drags no node along', () => {
  const { diagram, render } = makeDiagram();
  const port = document.createElementNS('http://www.w3.org/2000/svg', 'circle');
  port.setAttribute('r', '5');
  // Nodes and ports can both be dragged here, and the press on the circle bubbles up through the
  // node, so the port has to win.
  render({
    nodes: [{ id: 1 }],
    nodeContent: { renderer: () => port },
    dnd: {
      drag: { nodes: { dataTypes: 'text/nodes' }, ports: { dataTypes: 'text/port', selector: 'circle' } },
    },
  });
  port.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  expect(diagram.getNodeById(1)?.getDragFeedback()).toBeNull();
});

test('a click counts although new data have drawn its node anew meanwhile', () => {
  const { diagram, render } = makeDiagram();
  const show = (label: string) =>
    render({
      ...OPTIONS,
      nodes: Object.keys(PLACES).map((id) => ({ id, label })),
      selectionMode: 'single',
    });
  show('Old');
  // The place is taken once, before the second drawing, and holds for both as the layout does not
  // change.
  const { x, y } = diagram.getNodeById('right')!.GetIcon()!.getElem().getBoundingClientRect();
  const place = { clientX: x + 5, clientY: y + 10 };
  // Looks up the element anew each time, so the release reaches the newly drawn node and not the
  // one that was pressed. No click event is sent: press and release alone must select.
  const send = (type: string) =>
    document
      .elementFromPoint(place.clientX, place.clientY)
      ?.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, ...place }));
  send('mousedown');
  show('New');
  send('mouseup');
  expect(diagram.getSelectionHandler()?.getSelectedIds()).toEqual(['right']);
});
