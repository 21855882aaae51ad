/*
 * Routes mouse, touch and keyboard input into one private check, which fires a drill event with
 * the id of the item that was hit. The callers say whether the gesture was a single or a double
 * one, and the check compares that with whether the item can be selected.
 */
import { ItemEventManager, isEnterPress } from 'zqs/zqlumo-items';
import {
  ComponentEventType,
  type ComponentTouchEvent,
  EventFactory,
  EventManager,
  type LogicalObject,
  type LumoKeyboardEvent,
  type LumoMouseEvent,
} from 'zqs/zqlumo-toolkit';
import type { PictoChart } from './picto-chart';
import { LumoPictoChartItem } from './picto-item';
import type { PictoChartOptions } from './picto-options';

/**
 * Lets people ask for what lies behind an item: by a click, or by a double click where a single one selects it. Enter
 * does so too.
 */
export class LumoPictoChartEventManager extends ItemEventManager<PictoChart, PictoChartOptions> {
  override OnClickInternal(event: LumoMouseEvent): void {
    this.#drill(this.GetLogicalObject(event.target), false);
  }

  override OnDblClickInternal(event: LumoMouseEvent): void {
    this.#drill(this.GetLogicalObject(event.target), true);
  }

  override HandleTouchClickInternal(event: ComponentTouchEvent): boolean {
    return this.#drill(this.GetLogicalObject(event.target), false);
  }

  override HandleTouchDblClickInternal(event: ComponentTouchEvent): void {
    this.#drill(this.GetLogicalObject(event.target), true);
  }

  override ProcessKeyboardEvent(event: LumoKeyboardEvent): boolean {
    const focus = this.getFocus();
    // At most one of the two calls can fire, because an item accepts just one of the two values.
    // Trying both lets Enter drill whether or not the item is selectable.
    const isDrill = isEnterPress(event) && (this.#drill(focus, false) || this.#drill(focus, true));
    // Enter on an item that cannot be drilled ends up here too, so the inherited handling still
    // gets it.
    if (!isDrill) return super.ProcessKeyboardEvent(event);
    EventManager.consumeEvent(event);
    return true;
  }

  #drill(object: LogicalObject | null | undefined, isDouble: boolean): boolean {
    if (!(object instanceof LumoPictoChartItem) || !object.isDrillable()) return false;
    // A selectable item passes only with isDouble true, any other only with false. A single click
    // on a selectable item thus leaves here with false and fires nothing.
    if (object.isSelectable() !== isDouble) return false;
    this.FireEvent(EventFactory.newEvent(ComponentEventType.DRILL, object.getId()));
    return true;
  }
}
