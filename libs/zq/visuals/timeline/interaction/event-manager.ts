/*
 * Turns keys, drag events and marquee events into calls on one shared ItemDrag and on the
 * selection handler. A drag by keys begins at the focused item and then takes every key that
 * arrives until it is committed or cancelled. A drag by pointer runs through the browser's drag
 * events: the start, moves over the timeline, perhaps a drop that the page accepts, and the end,
 * which commits or cancels. As the ItemDrag is shared, only one drag can be on at a time. The drag
 * and the marquee rely on followRender being called after each drawing.
 */
import { ActionableMode } from 'zqs/zqactionablemode';
import { type PlacedMarqueeEvent, TimeComponentEventManager } from 'zqs/zqlumo-timecomponent';
import { type DragMode, readDragCommand, readDragMode } from 'zqs/zqlumo-timeviews';
import {
  EventManager,
  type LogicalObject,
  type LumoFocusEvent,
  type LumoKeyboardEvent,
  type LumoMouseEvent,
  MarqueeHandler,
  Rectangle,
} from 'zqs/zqlumo-toolkit';
import { LumoTimelineSeriesNode } from '../items/series-node';
import type { Timeline } from '../timeline';
import { ItemDrag } from './item-drag';

/** Pixels at either end of an item by which it is resized. */
const EDGE = 8;

/** What the element lets be dropped where. */
export const DROP_TARGET = 'items';

/** Lets people select, move and resize the items of a timeline, beside scrolling and zooming it. */
export class LumoTimelineEventManager extends TimeComponentEventManager {
  readonly #timeline: Timeline;
  readonly #drag: ItemDrag;
  /** The area for which there is a marquee now. */
  #marqueeArea = '';
  /** What was selected when a marquee began that adds to it. */
  #kept: unknown[] = [];
  /** Whether one has selected something that the page hasn't heard of yet. */
  #isSelecting = false;
  /**
   * Set by a drop that the page accepts, and read at the end of the drag to choose between commit
   * and cancel.
   */
  #hasDropped = false;
  /**
   * Set when keys cancel a drag, and cleared by the next key that is let go, whichever it is.
   */
  #hasCancelled = false;

  constructor(timeline: Timeline) {
    super(timeline);
    this.#timeline = timeline;
    this.#drag = new ItemDrag(timeline);
    const root = timeline.getCtx().getContainer();
    const focusItem = () => root.focus({ preventScroll: true });
    this.setActionableMode(new ActionableMode({ root, focusItem, leave() {} }));
  }

  isDragging(): boolean {
    return this.#drag.isOn();
  }

  isSelecting(): boolean {
    return this.#isSelecting;
  }

  /** Called when all has been drawn anew. */
  followRender(): void {
    this.#drag.followRender();
    this.#offerMarquee();
  }

  override destroy(): void {
    this.#drag.cancel();
    super.destroy();
  }

  // Keys

  override ProcessKeyboardEvent(event: LumoKeyboardEvent): boolean {
    // While an item is dragged by keys, even those without a command are consumed, so none of them
    // moves the focus or scrolls meanwhile.
    if (this.#drag.isByKeyboard()) {
      this.#dragByKey(event);
      EventManager.consumeEvent(event);
      return true;
    }
    if (!this.getFocus()?.isShowingKeyboardFocusEffect?.()) this.#timeline.bringFocusIntoView();
    // Read only after the call above, so that a focus moved by it counts.
    const focus = this.getFocus();
    const mode = readDragMode(event);
    // Without a place, start makes this a drag by keys. If it refuses, the key goes on to its
    // usual meaning.
    if (mode && focus instanceof LumoTimelineSeriesNode && this.#drag.start(focus, mode)) {
      EventManager.consumeEvent(event);
      return true;
    }
    return super.ProcessKeyboardEvent(event);
  }

  override ShowFocus(event: LumoKeyboardEvent | null = null): void {
    this.#timeline.bringFocusIntoView();
    super.ShowFocus(event);
  }

  /** Keys never lead to where nobody sees them. */
  override ShowFocusEffect(event: LumoKeyboardEvent | null, object: LogicalObject): void {
    if (event && object instanceof LumoTimelineSeriesNode) {
      this.#timeline.updateScrollForItemNavigation(object);
    }
    super.ShowFocusEffect(event, object);
  }

  override OnKeyUp(event: LumoKeyboardEvent): void {
    // Popups around the timeline close when Escape is let go.
    if (this.#hasCancelled) event.stopPropagation();
    this.#hasCancelled = false;
    super.OnKeyUp(event);
  }

  override OnBlur(event: LumoFocusEvent): void {
    // A drag by pointer goes on without focus, since its own end event finishes it.
    if (this.#drag.isByKeyboard()) this.#drag.cancel();
    super.OnBlur(event);
  }

  #dragByKey(event: LumoKeyboardEvent): void {
    const timeline = this.#timeline;
    const command = readDragCommand(event, timeline.isVertical(), timeline.isRTL());
    if (command?.type === 'step') this.#drag.step(command.steps);
    else if (command?.type === 'scale') this.#drag.changeScale(command.steps);
    else if (command?.type === 'commit') this.#drag.commit();
    else if (command?.type === 'cancel') {
      this.#hasCancelled = true;
      this.#drag.cancel();
    }
    // The tip tells the new times.
    const focus = this.getFocus();
    // Without an event, ShowFocusEffect doesn't scroll; a step has already done that itself.
    if (command && focus) this.ShowFocusEffect(null, focus);
  }

  // Drags of the pointer, which only items as wide as their time have

  override IsDragCandidate(object?: LogicalObject): boolean {
    if (!(object instanceof LumoTimelineSeriesNode) || !object.isDurationEvent()) return false;
    // Asking for one end is enough, as allows treats both kinds of resizing alike.
    return this.#drag.allows(object, 'move') || this.#drag.allows(object, 'resizeEnd');
  }

  override GetDragSourceType(event: LumoMouseEvent): DragMode | null {
    const item = this.DragSource?.getDragObject();
    if (!(item instanceof LumoTimelineSeriesNode) || !item.isDurationEvent()) return null;
    const { left, right } = item.getTargetElem()!.getBoundingClientRect();
    // The bounds of the element count from the window, pageX from the document, so the scroll
    // offset has to go.
    const x = event.pageX - window.scrollX;
    const [isLeft, isRight] = [x - left < EDGE, right - x < EDGE];
    // From left to right, an item from 100 to 200 grabbed at 105 gives resizeStart, at 195
    // resizeEnd; from right to left it is the reverse. In an item so narrow that both ends are
    // near, the left one wins. At 150 neither is near, and the edge worked out here isn't used.
    const edge = isLeft === this.#timeline.isRTL() ? 'resizeEnd' : 'resizeStart';
    return (isLeft || isRight) && this.#drag.allows(item, edge) ? edge : 'move';
  }

  override OnDndDragStart(event: LumoMouseEvent): void {
    super.OnDndDragStart(event);
    if (event.getNativeEvent().defaultPrevented) return;
    const [item, mode] = [this.DragSource?.getDragObject(), this.GetDragSourceType(event)];
    const { x } = this.getCtx().pageToStageCoords(event.pageX, event.pageY);
    // The x alone will do: in a vertical timeline getItemType never gives a duration event, so
    // nothing there can be dragged by pointer.
    const place = x - this.#timeline.getGraphicalAreaBounds().x;
    this.#hasDropped = false;
    // Preventing the default of a drag start keeps the browser from dragging at all, so no drag
    // goes on that ItemDrag doesn't know of.
    if (!mode || !this.#drag.start(item as LumoTimelineSeriesNode, mode, place)) event.preventDefault();
  }

  override OnDndDragEnd(event: LumoMouseEvent): void {
    super.OnDndDragEnd(event);
    this.hideTooltip();
    // The end comes after any drop. Without an accepted one, as when the item is let go elsewhere,
    // the items get their own times back.
    if (this.#hasDropped) this.#drag.commit();
    else this.#drag.cancel();
    this.#hasDropped = false;
  }

  override GetDropTargetType(): string | null {
    return this.#drag.isOn() ? DROP_TARGET : null;
  }

  override _handleDropTargetEvent(...args: Parameters<EventManager['_handleDropTargetEvent']>): void {
    super._handleDropTargetEvent(...args);
    const [event, type] = args;
    // A page accepts a drop by preventing its default, which can be told only once the base class
    // has handled the event.
    if (type === 'drop' && event.getNativeEvent().defaultPrevented) this.#hasDropped = this.#drag.isOn();
  }

  override ShowDropEffect(event: LumoMouseEvent): void {
    const item = this.#drag.getItem();
    if (!item) return;
    const { pageX, pageY } = event;
    // Follows before the tooltip is made, because that reads the times the item has just been
    // given.
    this.#drag.follow(this.getCtx().pageToStageCoords(pageX, pageY));
    this.ProcessObjectTooltip(event, pageX, pageY, item, item.bubble);
  }

  /** What can be dragged doesn't take the view along. */
  override _onMouseDragStart(event: LumoMouseEvent): boolean {
    return !this.IsDragCandidate(this.GetLogicalObject(event.target)) && super._onMouseDragStart(event);
  }

  // The marquee

  /** One that is being drawn stays when data comes in. */
  #offerMarquee(): void {
    const area = this.#timeline.getGraphicalAreaBounds();
    // The area as text tells whether anything has changed. Empty text stands for no marquee, which
    // is also the state at first, so a disabled one sets no handler.
    const key = this.#timeline.IsMarqueeEnabled() ? JSON.stringify(area) : '';
    if (key === this.#marqueeArea) return;
    this.#marqueeArea = key;
    this.setMarqueeSelectHandler(key ? new MarqueeHandler(this.#timeline, area, area, null, null) : null);
  }

  override ProcessMarqueeEvent({ subtype, ctrlKey, x, y, w, h }: PlacedMarqueeEvent): void {
    const handler = this.#timeline.getSelectionHandler();
    if (!handler) return;
    // Lowered before the selection event is fired, so isSelecting is already false by then.
    this.#isSelecting = subtype === 'move';
    if (subtype === 'start') this.#kept = ctrlKey ? handler.getSelectedIds() : [];
    else if (subtype === 'end') this.fireSelectionEvent();
    else {
      const area = new Rectangle(x ?? 0, y ?? 0, w ?? 0, h ?? 0);
      const items = this.#timeline.findItems(area);
      // Each move begins with the ids kept from the start, not with the outcome of the move
      // before.
      handler.processInitialSelections(this.#kept, this.#timeline.getSeenItems());
      handler.processGroupSelection(items, true);
    }
  }
}
