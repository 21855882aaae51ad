/*
 * Wraps a full chart in a small component. Options are completed with the defaults and the ground
 * is sized, then the renderer hands converted options to the inner chart. The inner chart takes no
 * pointer events, so the ground below it answers for the whole with one logical object. Once the
 * inner chart reports that it is ready, the outer one completes its own rendering.
 */
import {
  AriaUtils,
  BaseComponent,
  type ComponentCallback,
  ComponentEventType,
  type Context,
  type FiredEvent,
  KeyboardHandler,
  Rect,
  ResourceUtils,
  SimpleObjPeer,
} from 'zqs/zqlumo-toolkit';
import { Chart } from '../chart';
import { LumoSparkChartAutomation } from './spark-automation';
import { LumoSparkChartDefaults } from './spark-defaults';
import { LumoSparkChartEventManager } from './spark-events';
import type { SparkOptions } from './spark-options';
import { render } from './spark-renderer';

/** A chart as small as a word, which stands in a text or a table. People read it as a whole. */
export class SparkChart extends BaseComponent<SparkOptions> {
  readonly #chart: Chart;
  /** Takes the pointer for all that is drawn. */
  readonly #ground: Rect;
  readonly #automation = new LumoSparkChartAutomation(this);

  constructor(context: Context, callback?: ComponentCallback | null, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    this.Defaults = new LumoSparkChartDefaults(context);
    this.EventManager = new LumoSparkChartEventManager(this);
    this.EventManager.addListeners(this);
    this.EventManager.setKeyboardHandler(new KeyboardHandler(this.EventManager));
    // The method is passed unbound, so `this` goes along as the object it needs for its private
    // fields.
    this.#chart = new Chart(context, this.#followChart, this);
    this.#chart.EventManager?.removeListeners(this.#chart);
    this.#chart.setMouseEnabled(false);
    this.#ground = new Rect(context, 0, 0, 0, 0);
    this.#ground.setInvisibleFill();
    // The ground is added first, so that it lies below the drawing.
    this.addChild(this.#ground);
    this.addChild(this.#chart);
  }

  override SetOptions(options?: Partial<SparkOptions> | null): void {
    super.SetOptions(options);
    // New options start again from the defaults and don't build on the earlier ones. A call
    // without options keeps what is there.
    if (options) this.Options = this.Defaults.calcOptions(options);
    else this.Options ??= this.GetDefaults();
  }

  override render(options?: Partial<SparkOptions> | null, width?: number, height?: number): void {
    this.SetOptions(options);
    // A call without a size keeps the last one, so the chart can be redrawn in place.
    this.Width = width ?? this.Width;
    this.Height = height ?? this.Height;
    this.#ground.setWidth(this.Width).setHeight(this.Height);
    // This is repeated at each render because the logical object holds the description of that
    // moment.
    this.EventManager?.associate(this, this.__getLogicalObj());
    this.UpdateAriaAttributes();
    render(this, this.Width, this.Height);
  }

  /** There is nothing in it to work with. */
  override UpdateAriaAttributes(): void {
    if (!this.IsParentRoot()) return;
    const { shortDesc, translations = {} } = this.Options;
    const { labelDataVisualization: name = '', labelAndValue = '{0}: {1}' } = translations;
    // With the fallback pattern, the name "Chart" and the description "Sales" give "Chart: Sales".
    const label = shortDesc ? ResourceUtils.format(labelAndValue, [name, shortDesc]) : name;
    this.context.setAriaRole('img');
    this.context.setAriaLabel(AriaUtils.toSpokenText(label));
  }

  getAutomation(): LumoSparkChartAutomation {
    return this.#automation;
  }

  __getChart(): Chart {
    return this.#chart;
  }

  /** Stands for the whole. */
  __getLogicalObj(): SimpleObjPeer {
    return new SimpleObjPeer(this.Options.shortDesc);
  }

  #followChart(event: FiredEvent): void {
    if (event.type !== ComponentEventType.READY) return;
    // The chart begins to follow the pointer again after an animation.
    this.#chart.EventManager?.removeListeners(this.#chart);
    this.RenderComplete();
  }
}
