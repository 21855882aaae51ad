import { KeyUtils } from 'zqs/zqcore-base';
import { ItemEventManager, isEnterPress } from 'zqs/zqlumo-items';
import {
  type ComponentTouchEvent,
  EventManager,
  type InputEvent,
  type LogicalObject,
  type LumoKeyboardEvent,
  type LumoMouseEvent,
} from 'zqs/zqlumo-toolkit';
import { LumoTreeNode } from './tree-node';
import type { TreeViewOptions } from './tree-options';
import type { LumoTreeView } from './tree-view';

/**
 * Leads people into nodes and out again. What can be selected is selected by a click and entered by a double click; all
 * else is entered by a click.
 */
export class LumoTreeEventManager<V extends LumoTreeView = LumoTreeView> extends ItemEventManager<
  V,
  TreeViewOptions
> {
  /** Whether the last click has left all in its place, so that a second one means the same node. */
  #isRepeatable = false;
  /** The node that the pointer is on, or that a finger has tapped last. */
  #pointed: LumoTreeNode | null = null;

  override OnMouseDown(event: LumoMouseEvent): void {
    // Nobody tells of a click on a button.
    if (event.getNativeEvent().detail <= 1) this.#isRepeatable = false;
    super.OnMouseDown(event);
  }

  override OnClick(event: LumoMouseEvent): void {
    const object = this.GetLogicalObject(event.target);
    if (event.getNativeEvent().detail > 1 && !this.#isRepeatable) return;
    const isLink = object instanceof LumoTreeNode && object.isLink(event.target);
    if (isLink) this.followClick(event, object);
    else super.OnClick(event);
    const isEntered = (isLink || !object?.isSelectable?.()) && this._processDrill(object, event.shiftKey);
    this.#isRepeatable = !isEntered;
  }

  override OnDblClickInternal(event: LumoMouseEvent): void {
    const object = this.GetLogicalObject(event.target);
    if (this.#isRepeatable && object?.isSelectable?.()) this._processDrill(object, event.shiftKey);
  }

  override HandleTouchClickInternal(event: ComponentTouchEvent): boolean {
    const object = this.GetLogicalObject(event.target);
    this.point(object);
    const isLink = object instanceof LumoTreeNode && object.isLink(event.target);
    if (!isLink && object?.isSelectable?.()) return false;
    return this._processDrill(object, false);
  }

  getPointed(): LumoTreeNode | null {
    return this.#pointed;
  }

  /** Lets only that node look as if the pointer were there. */
  point(object?: LogicalObject | null): void {
    this.#pointed?.hideHoverEffect();
    this.#pointed = object instanceof LumoTreeNode && !object.isArtificialRoot() ? object : null;
    this.#pointed?.showHoverEffect();
  }

  override HandleTouchDblClickInternal(event: ComponentTouchEvent): void {
    const object = this.GetLogicalObject(event.target);
    if (object?.isSelectable?.()) this._processDrill(object, false);
  }

  override ProcessKeyboardEvent(event: LumoKeyboardEvent): boolean {
    if (!isEnterPress(event)) return super.ProcessKeyboardEvent(event);
    const focus = this.getFocus();
    if (event.ctrlKey) {
      if (focus instanceof LumoTreeNode) focus.pressButton();
    } else if (event.shiftKey) {
      this._items.__drillUp();
    } else {
      this._processDrill(focus, false);
    }
    EventManager.consumeEvent(event);
    return true;
  }

  /** Every node shows that the pointer is there, also one that can't be selected. */
  override ProcessRolloverEvent(event: InputEvent | null, object: LogicalObject, isOver: boolean): void {
    super.ProcessRolloverEvent(event, object, isOver);
    // What the pointer leaves may have been drawn anew since.
    if (isOver) this.point(object);
    else if (KeyUtils.equals(object.getId?.(), this.#pointed?.getId())) this.point(null);
  }

  protected override GetDragType(): string {
    return 'nodes';
  }

  // Dropping

  override GetDropTargetType(event: LumoMouseEvent): string | null {
    return this.#findNode(event) ? 'nodes' : null;
  }

  /** The node that something is dropped on. */
  override GetDropEventPayload(event: LumoMouseEvent): unknown {
    return this.#findNode(event)?.getDataContext() ?? {};
  }

  override ShowDropEffect(event: LumoMouseEvent): void {
    this._items.__showDropSiteFeedback(this.#findNode(event));
  }

  override ShowRejectedDropEffect(): void {
    this.ClearDropEffect();
  }

  override ClearDropEffect(): void {
    this._items.__showDropSiteFeedback(null);
  }

  #findNode({ target }: LumoMouseEvent): LumoTreeNode | null {
    const object = this.GetLogicalObject(target);
    return object instanceof LumoTreeNode && !object.isArtificialRoot() ? object : null;
  }

  /** Whether the object leads somewhere. @param isUp out of it instead, if people are in it */
  _processDrill(object: LogicalObject | null | undefined, isUp: boolean): boolean {
    if (!(object instanceof LumoTreeNode) || !object.isDrillReplaceEnabled()) return false;
    if (!isUp) return this._items.__drill(object.getId());
    return object === this._items.getRootNode() && this._items.__drillUp();
  }
}
