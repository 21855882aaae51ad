import { ItemEventManager } from 'zqs/zqlumo-items';
import {
  type ComponentTouchEvent,
  EventManager,
  type LogicalObject,
  LumoKeyboardEvent,
  type LumoMouseEvent,
} from 'zqs/zqlumo-toolkit';
import type { NBox } from './n-box';
import { LumoNBoxCell } from './n-box-cell';
import { LumoNBoxNode } from './n-box-node';
import { NBoxObject } from './n-box-object';
import type { NBoxOptions } from './n-box-options';
import { getNodeContext } from './n-box-styles';

type Targeted = Pick<LumoMouseEvent, 'target'>;

/** They lead into things and out again. */
const ACTION_KEYS: number[] = [LumoKeyboardEvent.ENTER, LumoKeyboardEvent.ESCAPE];

/** Opens cells and groups, besides what can be done with all items. */
export class LumoNBoxEventManager extends ItemEventManager<NBox, NBoxOptions> {
  /** Whether each of the last two clicks has opened something. */
  #openings = [false, false];

  override _onClick(event: LumoMouseEvent): void {
    super._onClick(event);
    const cell = this.#find(event);
    if (!(cell instanceof LumoNBoxCell)) return;
    // Keys may come sooner than it is known that no second click follows.
    this.followClick(event, cell);
    this.UpdateActiveElement(cell);
  }

  override OnClick(event: LumoMouseEvent): void {
    const object = this.#find(event);
    if (object instanceof LumoNBoxCell) this.ProcessSelectionEventHelper(object, event.ctrlKey);
    else super.OnClick(event);
    // Last, since it may have all drawn anew.
    this.#click(event);
  }

  /** All of a group are selected when its list opens, and then people choose among them. */
  override OnClickInternal(event: LumoMouseEvent): void {
    const [handler, node] = [this.getSelectionHandler(), this.#find(event)];
    if (event.ctrlKey || !this._items.drawing.drawer || !(node instanceof LumoNBoxNode)) return;
    if (handler && node.isSelected() && handler.getSelectedIds().length > 1) handler.clearSelection();
  }

  /** A click on a cell ends the selection, but people want to keep that when they open the cell. */
  override IsDoubleClickable(event: LumoMouseEvent): boolean {
    return this.#find(event) instanceof LumoNBoxCell;
  }

  override OnDblClickInternal(event: LumoMouseEvent): void {
    // It was that cell both times, or there would be no double click.
    if (this.IsDoubleClickable(event)) this.#find(event)?.handleDoubleClick();
    else this.#doubleClick(event);
  }

  override HandleTouchClickInternal(event: ComponentTouchEvent): boolean {
    this.#click(event);
    return false;
  }

  override HandleTouchDblClickInternal(event: ComponentTouchEvent): void {
    this.#doubleClick(event);
  }

  /** What a finger does in a list that scrolls is scrolling, unless it rests. */
  override isTouchResponseTouchStart(): boolean {
    return !this._items.drawing.list?.hasScrollingContent() && super.isTouchResponseTouchStart();
  }

  /** There is no telling if a second tap follows. The selection ends beside the cells, or by a tap on each node. */
  override _processTouchSelectionClear(object?: LogicalObject): void {
    if (!(object instanceof LumoNBoxCell)) super._processTouchSelectionClear(object);
  }

  override ShowFocusEffect(event: LumoKeyboardEvent | null, object: LogicalObject): void {
    if (event && object instanceof LumoNBoxNode) object.scrollIntoView();
    super.ShowFocusEffect(event, object);
  }

  override ProcessKeyboardEvent(event: LumoKeyboardEvent): boolean {
    const focus = this.getFocus();
    const isAction = ACTION_KEYS.includes(event.keyCode) && event.type !== LumoKeyboardEvent.KEYUP;
    if (!isAction || !(focus instanceof NBoxObject)) return super.ProcessKeyboardEvent(event);
    // First, since the key may have all drawn anew.
    this.followKey();
    const isDone = focus.HandleKeyboardEvent(event);
    if (isDone) EventManager.consumeEvent(event);
    return isDone;
  }

  // Dragging

  protected override GetDragType(): string {
    return 'nodes';
  }

  /** Of all selected nodes that can be seen, be it only in a group. */
  override GetDragDataContexts(): object[] {
    const { data } = this._items.drawing;
    const indexes = (this._items.getOptions().selection ?? []).map((id) => data.getNodeIndex(id));
    return indexes
      .filter((index) => data.cellIndexes[index] >= 0)
      .map((index) => getNodeContext(data, data.nodes[index], data.getNodeId(index)));
  }

  override GetDropTargetType(event: LumoMouseEvent): string | null {
    return this.#findCell(event) ? 'cells' : null;
  }

  override GetDropEventPayload(event: LumoMouseEvent): object {
    const cell = this.#findCell(event)?.getData();
    return cell ? { row: cell.row, column: cell.column } : {};
  }

  override ShowDropEffect(event: LumoMouseEvent): void {
    this._items.__showDropSiteFeedback(this.#findCell(event));
  }

  override ShowRejectedDropEffect(): void {
    this.ClearDropEffect();
  }

  override ClearDropEffect(): void {
    this._items.__showDropSiteFeedback(null);
  }

  #click(event: Targeted): void {
    this.#openings = [this.#openings[1], this.#find(event)?.handleClick() ?? false];
  }

  /** People also click twice where once would do. By then something else lies there. */
  #doubleClick(event: Targeted): void {
    if (!this.#openings.includes(true)) this.#find(event)?.handleDoubleClick();
  }

  #findCell({ pageX, pageY }: LumoMouseEvent) {
    const { x, y } = this._items.stageToLocal(this.getCtx().pageToStageCoords(pageX, pageY));
    return this._items.__getCellUnderPoint(x, y);
  }

  #find({ target }: Targeted): NBoxObject | null {
    const object = this.GetLogicalObject(target);
    return object instanceof NBoxObject ? object : null;
  }
}
