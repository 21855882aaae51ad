import {
  type ComponentCallback,
  type Context,
  CustomDatatipPeer,
  type Displayable,
  EventFactory,
  type KeyboardHandler,
  type LogicalObject,
  Path,
  PathUtils,
  Rectangle,
  SimpleObjPeer,
  type TipDataContext,
} from 'zqs/zqlumo-toolkit';
import { DrawnGauge } from './drawn-gauge';
import { describe, describeHost, describeSlider, describeValue } from './gauge-accessibility';
import { LumoGaugeAutomation } from './gauge-automation';
import { getColor, hasData, hasRange } from './gauge-data';
import { LumoGaugeEventManager } from './gauge-events';
import { LumoGaugeKeyboardHandler } from './gauge-keyboard';
import type { GaugeOptions } from './gauge-options';
import { adjustForStep, moveByStep } from './gauge-steps';
import { getFormattedMetricLabel, getTooltipString } from './gauge-texts';

/** What the renderer of the tip is told. */
export interface GaugeTipContext extends TipDataContext {
  component: unknown;
  /** The value as the gauge writes it. */
  label: string;
  color: string;
}

/** A change by the user that isn't complete yet. */
interface ValueEdit {
  oldValue?: number | null;
}

function writeBox({ x, y, w, h }: Rectangle): string {
  return PathUtils.roundedRectangle(x, y, w, h, 0, 0, 0, 0);
}

/**
 * What all gauges share: they tell what their value means, and let people change it if they may. Each kind says in
 * `Render` how it looks, and in `GetValueAt` which value lies under the pointer.
 */
export abstract class LumoGauge<O extends GaugeOptions = GaugeOptions> extends DrawnGauge<O> {
  type = '';
  /** Lies over the drawing and takes the pointer, so that a drag survives what is drawn anew. */
  readonly #overlay: Path | null = null;
  #edit: ValueEdit | null = null;
  #automation?: LumoGaugeAutomation;

  /** @param isStatic for a gauge that only draws, as a part of another one */
  constructor(
    context: Context,
    callback?: ComponentCallback | null,
    callbackObj?: unknown,
    private readonly isStatic = false,
  ) {
    super(context, callback, callbackObj);
    context.getStage().setCursor(null);
    if (isStatic) return;
    this.EventManager = this.CreateEventManager();
    this.EventManager.addListeners(this);
    this.EventManager.setKeyboardHandler(this.CreateKeyboardHandler(this.EventManager));
    this.setId(`gauge1000${Math.floor(Math.random() * 1_000_000_000)}`, true);
    this.#overlay = new Path(context);
    this.#overlay.setInvisibleFill();
    this.addChild(this.#overlay);
  }

  /** Whether it only draws, as a part of another gauge. */
  isPart(): boolean {
    return this.isStatic;
  }

  /** The value at a point of the gauge; null where there is none. */
  GetValueAt(_x: number, _y: number): number | null {
    return null;
  }

  CreateEventManager(): LumoGaugeEventManager {
    return new LumoGaugeEventManager(this);
  }

  CreateKeyboardHandler(eventManager: NonNullable<this['EventManager']>): KeyboardHandler {
    return new LumoGaugeKeyboardHandler(eventManager, this);
  }

  override SetOptions(options?: Partial<O> | null): void {
    const shownValue = this.Options?.value;
    super.SetOptions(options);
    this.#followApplication(shownValue);
  }

  // Tips

  /** What the pointer is over: the gauge is one thing. */
  __getLogicalObject(): LogicalObject {
    return this._getCustomTip() ?? new SimpleObjPeer(getTooltipString(this), null, getColor(this.Options));
  }

  _getCustomTip(): LogicalObject | null {
    const { tooltip, value, _widgetConstructor: component } = this.Options;
    if (!tooltip?.renderer) return null;
    const color = getColor(this.Options);
    const label = value == null ? '' : getFormattedMetricLabel(value, this);
    const dataContext: GaugeTipContext = { component, label, color };
    return new CustomDatatipPeer(this.context.getTooltipManager(), tooltip.renderer, color, dataContext);
  }

  // Editing

  /** Whether the pointer sets the value by what it is on. What stands beside that, such as a number, only tells of it. */
  __takesValue(target: Displayable | null): boolean {
    return target === this.#overlay;
  }

  IsInteractive(): boolean {
    return !this.Options.readOnly && hasRange(this.Options);
  }

  override isEditing(): boolean {
    return this.#edit !== null;
  }

  /** The user begins to change the value. What he began before goes on. */
  __startValueChange(): void {
    this.#edit ??= { oldValue: this.Options.value };
  }

  __processValueChangeMove(x: number, y: number): void {
    const pointed = this.#edit && this.GetValueAt(x, y);
    if (!this.#edit || pointed == null) return;
    const value = adjustForStep(this.Options, pointed);
    if (value !== this.Options.value) this.#showInput(value, this.#edit.oldValue);
  }

  __processValueChangeEnd(x: number, y: number): void {
    this.__processValueChangeMove(x, y);
    if (this.#edit) this._reportChange(this.#edit.oldValue, true);
    this.#edit = null;
  }

  /** Reports what the user has changed by keys, once he is done with it. */
  __commitValueChange(): void {
    const edit = this.#edit;
    this.#edit = null;
    if (edit && edit.oldValue !== this.Options.value) this._reportChange(edit.oldValue, true);
  }

  /** Brings back the value from before the change. */
  __cancelValueChange(): void {
    const edit = this.#edit;
    this.#edit = null;
    if (edit && edit.oldValue !== this.Options.value) this.#showInput(edit.oldValue, this.Options.value);
  }

  /** Leaves the value as it is when a finger has only rested on the gauge, and tells whether that is so. */
  __dismissRestingFinger(): boolean {
    return (this.EventManager as LumoGaugeEventManager | null)?.__dismissRestingFinger() ?? true;
  }

  /** Ends a change that has been dealt with. */
  __endValueChange(): void {
    this.#edit = null;
  }

  /** The value that the application knows of. */
  _getReportedValue(): number | null | undefined {
    return this.#edit ? this.#edit.oldValue : this.Options.value;
  }

  __increaseValue(): void {
    this.#moveByStep(1);
  }

  __decreaseValue(): void {
    this.#moveByStep(-1);
  }

  _reportChange(oldValue: number | null | undefined, isComplete: boolean): void {
    this.dispatchEvent(EventFactory.newValueChangeEvent(oldValue, this.Options.value, isComplete));
  }

  #moveByStep(direction: number): void {
    if (!this.IsInteractive()) return;
    const { value: oldValue, min } = this.Options;
    this.#showInput(moveByStep(this.Options, oldValue ?? min, direction), oldValue);
  }

  #showInput(value: number | null | undefined, oldValue: number | null | undefined): void {
    this.Options.value = value;
    this.renderUpdate();
    this._reportChange(oldValue, false);
  }

  /** The application hears of a change only when it is complete, and may draw the gauge for other reasons before. */
  #followApplication(shownValue: number | null | undefined): void {
    const edit = this.#edit;
    if (!edit) return;
    if (this.Options.readOnly) this.#edit = null;
    else if (this.Options.value === edit.oldValue) this.Options.value = shownValue;
    else edit.oldValue = this.Options.value;
  }

  // Accessibility

  /** Tells screen readers of a value, or else of the gauge's own. */
  UpdateAriaLiveValue(container: Displayable, value?: number | null): void {
    describeValue(this, container, value ?? this.Options.value);
  }

  override UpdateAriaAttributes(): void {
    if (this.IsParentRoot()) {
      describeHost(this, this.context);
    } else if (!this.IsInteractive()) {
      this.setAriaRole('img');
      this.setAriaProperty('label', describe(this));
    }
  }

  protected override followRender(): void {
    if (this.isStatic) return;
    this.#placeOverlay();
    this.UpdateAriaAttributes();
    if (!this.IsInteractive()) {
      if (this.IsParentRoot()) this.setAriaRole(null, true);
      return;
    }
    describeSlider(this, this);
    this.UpdateAriaLiveValue(this);
    this.context.setActiveElement(this);
  }

  // Parts

  getAutomation(): LumoGaugeAutomation {
    this.#automation ??= new LumoGaugeAutomation(this);
    return this.#automation;
  }

  /** One of the things that the gauge counts with. Only ratings have them. */
  __getRatingGaugeItem(_index: number): Displayable | null {
    return null;
  }

  /** The part of the gauge that has its tip, and in which a point means a value. */
  _getSensitiveArea(): Rectangle {
    return new Rectangle(0, 0, this.Width, this.Height);
  }

  /** The outline of what people drag to change the value. */
  _getHandle(): string {
    return writeBox(this._getSensitiveArea());
  }

  /** The ways in which a finger on the gauge still scrolls the page. */
  _getTouchAction(): string {
    return 'none';
  }

  #placeOverlay(): void {
    // What stands in place of missing data has a tip of its own.
    const isInteractive = this.IsInteractive();
    const outline = isInteractive ? this._getHandle() : writeBox(this._getSensitiveArea());
    this.#overlay?.setCmds(hasData(this.Options) ? outline : null);
    this.#overlay?.setCursor(isInteractive ? 'pointer' : null);
    this.#overlay?.setStyle(isInteractive ? { touchAction: this._getTouchAction() } : null);
    const object = this.__getLogicalObject();
    this.EventManager?.associate(this, object);
    (this.EventManager as LumoGaugeEventManager | null)?.__updateTip(object);
  }
}
