import type { Displayable } from '../scene/displayable';
import type { TipContent } from '../tooltips/tip-content';
import { TipWatch } from '../tooltips/tip-watch';
import type { InputEvent } from './event-info';
import { findDisplayable, type LogicalObject } from './logical-object';
import { ObjectEvents } from './object-events';

type TipInfo = { isDatatip: true; text: TipContent | true } | { isDatatip: false; text?: string | null };

const NO_TIP: TipInfo = { isDatatip: false };

/** Shows the tips of objects. */
export abstract class ObjectTips extends ObjectEvents {
  /** The note of who has shown a tip for an event. Managers around it leave that alone. */
  static readonly _EVENT_INFO_TOOLTIP_DISPLAYED_KEY = 'tooltipDisplayed';

  /** Whether the user has moved the pointer since the last key. */
  protected isPointing = false;
  readonly #watch = new TipWatch(this._context.getContainer(), (event) => {
    if (event?.type === 'keydown') this.isPointing = false;
    this.hideTooltip();
  });

  /**
   * Shows what an object has to say at a place on the page, or hides the tip when it is nothing.
   * @param target what the object may want to be described by
   */
  ProcessObjectTooltip(
    event: InputEvent | null,
    pageX: number,
    pageY: number,
    object: LogicalObject,
    target?: Displayable | null,
  ): void {
    if (this.IsTooltipOfOthers(event)) return;
    if (!this._processShowTooltip(target, object, pageX, pageY)) return;
    this.SetEventInfo(event, ObjectTips._EVENT_INFO_TOOLTIP_DISPLAYED_KEY, this);
  }

  IsTooltipOfOthers(event: InputEvent | null): boolean {
    const owner = this.GetEventInfo(event, ObjectTips._EVENT_INFO_TOOLTIP_DISPLAYED_KEY);
    return owner !== null && owner !== this;
  }

  /** Whether there is a tip now. */
  _processShowTooltip(
    target: Displayable | null | undefined,
    object: LogicalObject,
    pageX: number,
    pageY: number,
  ): boolean {
    const { x, y } = this._context.pageToStageCoords(pageX, pageY);
    const tip = this.getTooltipsEnabled(object) ? this._getTooltipInfo(target, object, x, y) : NO_TIP;
    if (!tip.text) {
      this.hideTooltip();
      return false;
    }
    const borderColor = object.getDatatipColor?.() ?? null;
    const manager = this._context.getTooltipManager();
    this.PrepareTooltip();
    if (tip.isDatatip) manager.showDatatip(pageX, pageY, tip.text, borderColor);
    else manager.showTooltip(pageX, pageY, tip.text, null, true, borderColor);
    this.#watch.start(target ?? findDisplayable(object));
    this.TooltipLaunched(tip.text, borderColor);
    this.DispatchElementEvent('tooltiplaunched');
    return true;
  }

  _getTooltipInfo(
    target: Displayable | null | undefined,
    object: LogicalObject,
    x: number,
    y: number,
  ): TipInfo {
    const datatip = object.getDatatip?.(target ?? null, x, y);
    if (datatip) return { text: datatip, isDatatip: true };
    return { text: object.getTooltip?.(target ?? null, x, y), isDatatip: false };
  }

  getTooltipsEnabled(_object?: LogicalObject): boolean {
    return true;
  }

  hideTooltip(): void {
    this._context.getTooltipManager().hideTooltip();
    this.#watch.stop();
    this.TooltipHidden();
  }

  /** Leaves a tip where it is while what it describes is drawn anew. */
  protected keepTooltip(): void {
    this.#watch.start(null);
  }

  /** Hides a tip that comes back as soon as all is drawn anew. */
  protected suspendTooltip(): void {
    this._context.getTooltipManager().suspendTooltip();
    this.#watch.stop();
    this.TooltipHidden();
  }

  /** Called before a tip appears. */
  PrepareTooltip(): void {}

  /** Called after a tip has appeared. */
  TooltipLaunched(_text: TipContent | true, _borderColor: string | null): void {}

  /** Called after the tip has been hidden. */
  TooltipHidden(): void {}

  DispatchElementEvent(type: string): void {
    this._context.getContainer().dispatchEvent(new Event(type, { bubbles: true }));
  }

  protected isTipShown(): boolean {
    return this.#watch.isWatching();
  }

  /** Hides a tip of this component, and of no other one in the drawing. */
  releaseTip(): void {
    if (this.isTipShown()) this.hideTooltip();
  }
}
