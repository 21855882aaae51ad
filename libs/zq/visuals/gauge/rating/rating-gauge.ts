/*
 * Shows a rating as a row or column of equal shapes and handles the choice of a new value. Each
 * render lays out the cells, then lays up to two rows of shapes over the same bounds, one for the
 * value or its preview and one for the rest, each clipped to its part. Rows are made when a state
 * first needs one and are kept until the next render, so a preview only changes visibility and
 * clipping. A click stores the value, renders again and reports the change.
 */
import { clamp } from 'zqs/zqcore-base';
import {
  ClipPath,
  type ComponentCallback,
  type Container,
  type Context,
  type Displayable,
  type LogicalObject,
  Rectangle,
} from 'zqs/zqlumo-toolkit';
import { BarAxis } from '../bar-geometry';
import { LumoGauge } from '../gauge';
import { hasData } from '../gauge-data';
import { LumoGaugeDefaults } from '../gauge-defaults';
import { LumoGaugeRenderer } from '../gauge-renderer';
import { LumoRatingGaugeRenderer, type ShapeRow } from './rating-drawing';
import { LumoRatingGaugeEventManager } from './rating-events';
import type { RatingGaugeOptions, RatingStateName } from './rating-options';
import { LumoRatingGaugePeer } from './rating-peer';

/**
 * Each name plus "State" must be the key of an option, as both the merging of options and the
 * making of rows build the key this way.
 */
const STATES: RatingStateName[] = ['unselected', 'selected', 'hover', 'changed'];

class LumoRatingGaugeDefaults extends LumoGaugeDefaults<RatingGaugeOptions> {
  constructor(context: Context) {
    const defaults = {
      min: 0,
      max: 5,
      orientation: 'horizontal',
      unselectedState: { shape: 'star', color: '#C4CED7' },
      selectedState: { shape: 'star', color: '#F8C15A' },
      hoverState: { shape: 'star', color: '#007CC8' },
      changedState: { shape: 'star', color: '#ED2C02' },
      preserveAspectRatio: 'meet',
      step: 1,
    };
    super(defaults, context);
  }
}

/** Shows a value by as many shapes, and lets people give theirs. */
export class RatingGauge extends LumoGauge<RatingGaugeOptions> {
  /** All shapes together. */
  bounds = new Rectangle(0, 0, 0, 0);
  /** The room of one shape. */
  cellWidth = 0;
  cellHeight = 0;
  /** Those drawn since the last render. */
  readonly #rows = new Map<RatingStateName, ShapeRow>();
  #content: Container | null = null;
  #hoverValue: number | null = null;

  constructor(context: Context, callback?: ComponentCallback | null, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    this.type = 'rating';
    this.Defaults = new LumoRatingGaugeDefaults(context);
  }

  override CreateEventManager(): LumoRatingGaugeEventManager {
    return new LumoRatingGaugeEventManager(this);
  }

  override getEventManager(): LumoRatingGaugeEventManager | null {
    return super.getEventManager() as LumoRatingGaugeEventManager | null;
  }

  override SetOptions(options?: Partial<RatingGaugeOptions> | null): void {
    const merged = this.Defaults.calcOptions(options);
    for (const state of STATES) {
      const record = merged[`${state}State`];
      // The shape drawing reads the form from "type" and picks classes by "state", so both are
      // filled in here from the public options.
      Object.assign(record, { state, type: record.shape, visualEffects: 'none' });
    }
    // Who may give a rating needs to see what there is to choose from, also before the first one.
    if (!merged.readOnly) merged.value ??= 0;
    super.SetOptions(merged);
  }

  override Render(container: Container, width: number, height: number): boolean {
    // Rows of an earlier render belong to its container. Were they kept, they would be reused and
    // nothing would be added to the new one.
    this.#rows.clear();
    this.#hoverValue = null;
    this.#content = container;
    if (hasData(this.Options)) {
      this.#layOut(width, height);
      this.#show();
    } else {
      LumoGaugeRenderer.renderEmptyText(this, container, new Rectangle(0, 0, width, height));
    }
    return true;
  }

  override GetValueAt(x: number, y: number): number | null {
    const { bounds, Options: options } = this;
    if (!hasData(options)) return null;
    const share = new BarAxis(this.context, options.orientation).getShare(bounds, x, y);
    // With a maximum of 5, a point halfway along gives 2.5, which is then fitted to the step.
    // Points before the minimum count as the minimum.
    return LumoGaugeRenderer.adjustForStep(options, Math.max(share * options.max, options.min));
  }

  /** Takes the value that was clicked. */
  override __processValueChangeEnd(x: number, y: number): void {
    // The old value has to be read before the next line replaces it, since both reports below need
    // it.
    const oldValue = this._getReportedValue();
    this.Options.value = this.GetValueAt(x, y);
    // Set before rendering, so that the new value is already drawn in its "changed" look.
    this.Options.changed = true;
    this.render();
    this._reportChange(oldValue, false);
    this._reportChange(oldValue, true);
  }

  override __getLogicalObject(): LogicalObject {
    return this._getCustomTip() ?? new LumoRatingGaugePeer(this);
  }

  /** The shape that shows whether the value reaches so far. */
  override __getRatingGaugeItem(index: number): Displayable | null {
    // Indexes start at 0: with a value of 2.5, index 2 still belongs to the value and index 3 is
    // unselected. A state that has not been drawn since the last render has no row and gives null.
    const row = this.#rows.get(index < (this.Options.value ?? 0) ? this.#getValueState() : 'unselected');
    return row?.getChildAt(index) ?? null;
  }

  /** A finger that scrolls the page gives no rating. */
  override __cancelValueChange(): void {
    super.__cancelValueChange();
    this.__showHover(null);
  }

  /** Shows what the value would be; the value itself without one. */
  __showHover(value: number | null): void {
    // Moves that stay on the same value redraw nothing, and without rows, as in a gauge without
    // data, there is nothing to preview.
    if (value === this.#hoverValue || this.#rows.size === 0) return;
    this.#hoverValue = value;
    this.#show();
  }

  override _getSensitiveArea(): Rectangle {
    return this.bounds;
  }

  override _getTouchAction(): string {
    // The browser keeps the panning across the shapes, while drags along them are left to the
    // gauge.
    return this.Options.orientation === 'vertical' ? 'pan-x' : 'pan-y';
  }

  #layOut(width: number, height: number): void {
    const { max, orientation, preserveAspectRatio } = this.Options;
    const [columns, rows] = orientation === 'vertical' ? [1, max] : [max, 1];
    [this.cellWidth, this.cellHeight] = [width / columns, height / rows];
    // Unless stretching is allowed, cells become squares. For 5 shapes in 300 by 40, cells of 60
    // by 40 shrink to 40 by 40, and the bounds of 200 by 40 are centred, starting at x = 50.
    if (preserveAspectRatio !== 'none') {
      this.cellWidth = Math.min(this.cellWidth, this.cellHeight);
      this.cellHeight = this.cellWidth;
    }
    const [w, h] = [this.cellWidth * columns, this.cellHeight * rows];
    this.bounds = new Rectangle((width - w) / 2, (height - h) / 2, w, h);
  }

  #getValueState(): RatingStateName {
    return this.Options.changed ? 'changed' : 'selected';
  }

  /** Lets each state show its part of the shapes. */
  #show(): void {
    const { value, max } = this.Options;
    // A preview of 0 is still a preview, as only null falls back to the value. The clamp keeps
    // both parts within the row.
    const shown = clamp(this.#hoverValue ?? value ?? 0, 0, max);
    const state = this.#hoverValue === null ? this.#getValueState() : 'hover';
    // The state may have changed since the last call, so a row that is no longer needed would
    // otherwise stay visible beneath the others.
    for (const row of this.#rows.values()) row.setVisible(false);
    this.#showPart(state, 0, shown);
    this.#showPart('unselected', shown, max);
  }

  #showPart(state: RatingStateName, from: number, to: number): void {
    // An empty part makes no row: a full rating needs no unselected shapes.
    if (from === to || !this.#content) return;
    const row = this.#rows.get(state) ?? this.#createRow(state, this.#content);
    row.setVisible(true);
    const { x, y, w, h } = LumoRatingGaugeRenderer.getSpan(this, from, to);
    const clipPath = new ClipPath();
    clipPath.addRect(x, y, w, h);
    // A value of 3.5 out of 5 clips its row from 0 to 3.5 and the unselected one from 3.5 to 5,
    // which splits the fourth shape. A row shown whole drops the clip it may have from before.
    row.setClipPath(from === 0 && to === this.Options.max ? null : clipPath);
  }

  #createRow(state: RatingStateName, content: Container): ShapeRow {
    const row = LumoRatingGaugeRenderer._createShapes(this, content, this.Options[`${state}State`]);
    this.#rows.set(state, row);
    return row;
  }
}
