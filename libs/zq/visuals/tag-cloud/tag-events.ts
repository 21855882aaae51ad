import { ItemEventManager, isEnterPress } from 'zqs/zqlumo-items';
import {
  type ComponentTouchEvent,
  EventManager,
  type InputEvent,
  type LogicalObject,
  type LumoKeyboardEvent,
  type LumoMouseEvent,
} from 'zqs/zqlumo-toolkit';
import type { TagCloud } from './tag-cloud';
import type { TagCloudOptions } from './tag-options';
import { LumoTagCloudObjPeer } from './tag-peer';

/** Opens the addresses of tags, besides what can be done with all items. */
export class LumoTagCloudEventManager extends ItemEventManager<TagCloud, TagCloudOptions> {
  override OnClick(event: LumoMouseEvent): void {
    super.OnClick(event);
    // With Control people add a tag to the selection.
    if (!event.ctrlKey) this.#openLink(this.GetLogicalObject(event.target));
  }

  override HandleTouchClickInternal(event: ComponentTouchEvent): boolean {
    this.#openLink(this.GetLogicalObject(event.target));
    return false;
  }

  override ProcessKeyboardEvent(event: LumoKeyboardEvent): boolean {
    if (!isEnterPress(event) || !this.#openLink(this.getFocus())) return super.ProcessKeyboardEvent(event);
    EventManager.consumeEvent(event);
    return true;
  }

  /** A link shows that it is one, also where nothing can be selected. */
  override ProcessRolloverEvent(event: InputEvent | null, object: LogicalObject, isOver: boolean): void {
    super.ProcessRolloverEvent(event, object, isOver);
    if (!(object instanceof LumoTagCloudObjPeer) || !object._linkCallback || object.isSelectable()) return;
    if (isOver) object.showHoverEffect();
    else object.hideHoverEffect();
  }

  protected override GetDragType(): string {
    return 'items';
  }

  #openLink(object?: LogicalObject | null): boolean {
    const open = object instanceof LumoTagCloudObjPeer ? object._linkCallback : null;
    open?.();
    return open !== null;
  }
}
