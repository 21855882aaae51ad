/*
 * Dispatches mouse and drag events on items of a small scene and checks what the event manager
 * does with them: whether a drag may start, what data it carries, and whether a drop is accepted.
 * The manager subclass supplies fixed answers and records the drop effects, while the
 * application's side comes from dnd. A drag case presses an item first, because the press chooses
 * the candidate and makes the container draggable; the later drag events then go to the container.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { DomEventFactory, type LumoMouseEvent } from '../events/event-wrappers';
import { Container } from '../scene/container';
import type { LumoContext } from '../scene/rendering-context';
import { type Displayable, EventManager } from '../zqlumo-toolkit';
import { makeContext } from './make-context';
import { Item } from './make-item';

let context: LumoContext;
/**
 * The manager asks for its options through a function that reads this variable, so a case fills in
 * drag or drop for its own needs.
 */
let dnd: { drag?: object; drop?: object };
let effects: string[];

class Manager extends EventManager {
  override GetDragSourceType = () => 'items';
  override GetDragDataContexts = () => [{ id: this.DragSource?.getDragObject()?.getId?.() }];
  override GetDropOffset = () => ({ x: -4, y: 5 });
  override GetDropTargetType = () => 'plot';
  override GetDropEventPayload = () => ({ value: 7 });
  override ShowDropEffect = () => effects.push('welcome');
  override ShowRejectedDropEffect = () => effects.push('rejected');
  override ClearDropEffect = () => effects.push('clear');
}

class DraggableItem extends Item {
  getDragTransferable = () => this.getId();
  getDragFeedback = (): Displayable => this;
}

beforeEach(() => {
  context = makeContext();
  dnd = {};
  effects = [];
});

function makeScene() {
  const group = new Container(context);
  const manager = new Manager(context, null, null, { getOptions: () => ({ dnd }) });
  manager.addListeners(group);
  context.getStage().addChild(group);
  const items = [new DraggableItem(context, 'a', 20, 20), new Item(context, 'b', 60, 20)];
  for (const item of items) {
    manager.associate(item, item);
    group.addChild(item);
  }
  return { manager, items };
}

const wrap = (event: Event) => DomEventFactory.newEvent(event, context) as LumoMouseEvent;

function send(target: Element, type: string, dataTransfer = new DataTransfer()): DragEvent {
  // The point lies near item a; the drag offset expected in the first case, 10 and 13, measures 18
  // and 21 from 8, 8 on the stage. The event is returned so that callers can see whether it was
  // prevented.
  const { x: clientX, y: clientY } = context.stageToPageCoords(18, 21);
  const event = new DragEvent(type, { dataTransfer, clientX, clientY, bubbles: true, cancelable: true });
  target.dispatchEvent(event);
  return event;
}

describe('dragging an item', () => {
  it('carries what was made for it, under the names that the application gives', () => {
    dnd.drag = { items: { dataTypes: ['text/items', 'text/Copy'] } };
    const { items, manager } = makeScene();
    send(items[0].getElem(), 'mousedown');
    expect(context.getContainer().draggable).toBe(true);
    const event = send(context.getContainer(), 'dragstart');
    const { dataTransfer } = event;
    expect(event.defaultPrevented).toBe(false);
    // DataTransfer turns type names into lower case, hence text/copy. The two extra types carry
    // the drop offset along with the data, from where it is read back below.
    expect(dataTransfer?.types.toSorted()).toEqual([
      'text/_lumodropoffsetx',
      'text/_lumodropoffsety',
      'text/copy',
      'text/items',
    ]);
    expect(dataTransfer?.getData('text/items')).toBe('[{"id":"a"}]');
    expect(manager.GetTransferredDropOffset(wrap(event))).toEqual({ x: -4, y: 5 });
    expect(manager.DragSource?.getDragOffset(18, 21)).toEqual({ x: 10, y: 13 });
    send(context.getContainer(), 'dragend');
    expect(context.getContainer().draggable).toBe(false);
  });

  it('is told to the application, which may keep the item where it is', () => {
    const told: unknown[] = [];
    const dragStart = vi.fn((_event: Event, dragged: object) => told.push(dragged));
    const note = ({ type }: Event) => told.push(type);
    dnd.drag = { items: { dataTypes: 'text/items', dragStart, drag: note, dragEnd: note } };
    const { items } = makeScene();
    const container = context.getContainer();
    send(items[0].getElem(), 'mousedown');
    // The last drag comes after dragend and must not be told any more.
    for (const type of ['dragstart', 'drag', 'dragend', 'drag']) send(container, type);
    expect(told).toEqual([{ items: [{ id: 'a' }] }, 'drag', 'dragend']);
    // From now on the callback prevents the event, which calls the drag off. Until here it
    // returned a number, which did not.
    dragStart.mockImplementation((event) => event.preventDefault() as never);
    send(items[0].getElem(), 'mousedown');
    expect(send(container, 'dragstart').defaultPrevented).toBe(true);
  });

  it('is over when another press begins', () => {
    dnd.drag = { items: { dataTypes: 'text/items' } };
    const { items } = makeScene();
    send(items[0].getElem(), 'mousedown');
    send(items[1].getElem(), 'mousedown');
    expect(context.getContainer().draggable).toBe(false);
  });

  it('is for one of several components, whichever was pressed before', () => {
    dnd.drag = { items: { dataTypes: 'text/items' } };
    const [first, second] = [makeScene(), makeScene()];
    send(first.items[0].getElem(), 'mousedown');
    send(second.items[0].getElem(), 'mousedown');
    expect(first.manager.DragSource?.getDragCandidate()).toBeNull();
    // With one group inside the other, the press on the inner item bubbles to both managers. The
    // inner one has to claim it, and the outer one has to drop the candidate it had from the press
    // before.
    first.items[0].getParent()?.addChild(second.items[0].getParent());
    send(first.items[0].getElem(), 'mousedown');
    send(second.items[0].getElem(), 'mousedown');
    expect(first.manager.DragSource?.getDragCandidate()).toBeNull();
    expect(second.manager.DragSource?.getDragCandidate()).toBe(second.items[0]);
  });

  it('needs the leave of the application', () => {
    const { items } = makeScene();
    send(items[0].getElem(), 'mousedown');
    // The press alone gives no permission: without drag options the dragstart is prevented.
    expect(send(context.getContainer(), 'dragstart').defaultPrevented).toBe(true);
  });
});

describe('dropping', () => {
  const prevent = (event: Event) => event.preventDefault();

  // Type names match regardless of case. A callback accepts by preventing the event or, in the
  // older way, by returning false; returning true refuses even a matching type. On a custom
  // element that return value doesn't count, so the matching type decides.
  it.each([
    { name: 'the right kind', options: { dataTypes: 'text/Items' }, accepts: true },
    { name: 'another kind', options: { dataTypes: ['text/other'] }, accepts: false },
    { name: 'whatever a callback accepts', options: { dragOver: prevent }, accepts: true },
    {
      name: 'what an older callback refuses',
      options: { dataTypes: 'text/items', dragOver: () => true },
      accepts: false,
    },
    { name: 'what an older callback accepts', options: { dragOver: () => false }, accepts: true },
    {
      name: 'the right kind on an element',
      options: { dataTypes: 'text/items', dragOver: () => true },
      accepts: true,
      isElement: true,
    },
    { name: 'anything where nothing is said', options: undefined, accepts: false },
  ])('$name is possible: $accepts', ({ options, accepts, isElement = false }) => {
    context.isCustomElement = () => isElement;
    dnd.drop = { plot: options };
    const { items } = makeScene();
    const dataTransfer = new DataTransfer();
    dataTransfer.setData('text/items', '[]');
    expect(send(items[1].getElem(), 'dragover', dataTransfer).defaultPrevented).toBe(accepts);
    const relatedTarget = items[0].getElem();
    // Moving on to another item of the same component is no departure, so no clear is recorded
    // until the dragleave without a related target.
    items[1].getElem().dispatchEvent(new DragEvent('dragleave', { bubbles: true, relatedTarget }));
    expect(effects).toHaveLength(1);
    send(items[1].getElem(), 'dragleave', dataTransfer);
    expect(effects).toEqual([accepts ? 'welcome' : 'rejected', 'clear']);
  });

  it('tells the application where', () => {
    let payload: unknown;
    dnd.drop = { plot: { drop: (_event: Event, place: unknown) => (payload = place) } };
    send(makeScene().items[1].getElem(), 'drop');
    expect(payload).toEqual({ value: 7 });
  });
});
