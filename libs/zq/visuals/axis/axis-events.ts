/*
 * Turns keys, clicks, touches and drags on an axis into focus moves, drill events and drag data.
 * Enter, clicks and touches all end in processDrillEvent, which fires only for a drillable peer of
 * the axis and returns whether it did. Drags start only from labels of category axes.
 */
import {
  type ComponentTouchEvent,
  EventFactory,
  EventManager,
  KeyboardHandler,
  type LogicalObject,
  LumoKeyboardEvent,
  type LumoMouseEvent,
} from 'zqs/zqlumo-toolkit';
import type { LumoAxis } from './axis';
import { type AxisPartParams, LumoAxisObjPeer } from './axis-peer';

/** Leads the keyboard through the labels that there is more to see of. */
export class LumoAxisKeyboardHandler extends KeyboardHandler {
  constructor(
    eventManager: LumoAxisEventManager,
    private readonly axis: LumoAxis,
  ) {
    super(eventManager);
  }

  override processKeyDown(event: LumoKeyboardEvent): LogicalObject | null {
    const focus = this._eventManager.getFocus();
    if (event.keyCode === LumoKeyboardEvent.TAB) {
      // Whoever is at a label already goes on to what follows the axis.
      const first = focus?.isShowingKeyboardFocusEffect?.()
        ? null
        : this.getDefaultNavigable(this.axis.__getKeyboardObjects());
      // With no label to go to, the event isn't consumed, so Tab can still leave the axis.
      if (first) EventManager.consumeEvent(event);
      return first;
    }
    if (event.keyCode !== LumoKeyboardEvent.ENTER) return super.processKeyDown(event);
    // Enter is consumed whenever something has the focus, even if that doesn't drill.
    if (focus) {
      (this._eventManager as LumoAxisEventManager).processDrillEvent(focus);
      EventManager.consumeEvent(event);
    }
    return null;
  }

  /** Labels aren't selected. */
  override isSelectionEvent(): boolean {
    return false;
  }

  override isMultiSelectEvent(): boolean {
    return false;
  }
}

/** Lets people ask for what lies behind a category, and drag it to elsewhere. */
export class LumoAxisEventManager extends EventManager {
  constructor(private readonly axis: LumoAxis) {
    super(axis.getCtx(), axis.processEvent, axis, axis);
  }

  static getUIParams(
    type: AxisPartParams['type'],
    text: string,
    index: number | null = null,
    level: number | null = null,
  ): AxisPartParams {
    return { type, text, index, level };
  }

  override OnClick(event: LumoMouseEvent): void {
    super.OnClick(event);
    // Only a click that drilled is kept from handlers further out; others travel on.
    if (this.processDrillEvent(this.GetLogicalObject(event.target))) event.stopPropagation();
  }

  override HandleTouchClickInternal(event: ComponentTouchEvent): boolean {
    return this.processDrillEvent(this.GetLogicalObject(event.target));
  }

  processDrillEvent(object?: LogicalObject | null): boolean {
    // The instanceof test also turns away null and undefined, so callers pass on whatever
    // GetLogicalObject finds.
    if (!(object instanceof LumoAxisObjPeer) || !object.isDrillable()) return false;
    this.FireEvent(EventFactory.newChartDrillEvent(object.getId(), null, object.getGroup(), 'group'));
    return true;
  }

  override IsDragCandidate(object?: LogicalObject): boolean {
    // Before the first layout there may be no info. Comparing with true makes that a plain false.
    const isCategory = object instanceof LumoAxisObjPeer && this.axis.getInfo()?.isGroupAxis() === true;
    return isCategory && this.IsDragSupported('groups');
  }

  override GetDragSourceType(): string {
    return 'groups';
  }

  override GetDragDataContexts(): object[] {
    // The peer is looked up anew from the drag source; without one of the axis the list is empty.
    const object = this.DragSource?.getDragCandidate();
    if (!(object instanceof LumoAxisObjPeer)) return [];
    const { text } = object.getParams();
    return [{ id: object.getId(), group: object.getGroup(), label: text }];
  }
}
