import { ElementUtils } from 'zqs/zqcustomelement-utils';
import {
  Agent,
  AriaUtils,
  CategoryRolloverHandler,
  type ComponentCallback,
  Container,
  type Context,
  EventFactory,
  type FiredEvent,
  JsonUtils,
  type PanZoomEvent,
  Playable,
  Rectangle,
  ResourceUtils,
  SelectionHandler,
} from 'zqs/zqlumo-toolkit';
import { keepViews } from './axes/chosen-views';
import { ChartParts } from './chart-parts';
import { LumoChartAutomation } from './element/chart-automation';
import { LumoChartEventManager } from './interaction/event-manager';
import { setInitialSelection } from './interaction/event-utils';
import { createAnimation } from './layout/animations';
import { dispatchDrill, routeEvent } from './layout/event-routing';
import { cacheFocus, type FocusSnapshot, restoreFocus } from './layout/focus';
import { type AxisValues, calcRadius, getAxisValues, placeDataCursor } from './layout/plot-places';
import { render as renderContent } from './layout/renderer';
import { setScrollbarViewport, setViewport, type ViewportBounds } from './layout/viewport';
import { ViewportSteps } from './layout/viewport-steps';
import { isScatterBubble } from './model/chart-types';
import * as Data from './model/data';
import { LumoChartDefaults } from './model/defaults';
import type { ChartLegendOptions, ChartOptions } from './model/options';
import { processDataObj } from './model/processing';
import { FILTER_THRESHOLD_SCATTER_BUBBLE } from './plot/plot-area';

export type { AxisValues, FocusSnapshot, ViewportBounds };

/**
 * Shows series of values as lines, bars, areas, bubbles, slices and more. The functions in the folders around work on
 * it and keep what they make here: the options and what was worked out from them, and what the last layout has drawn.
 */
export class Chart extends ChartParts {
  /** Keeps what a chart was before a change of data. The class extends this one, so the toolkit's front brings it in. */
  static OldChart: (new (chart: Chart) => Chart) | null = null;

  /** The keys of the series, in the order that gives each its colour and marker. */
  SeriesStyleArray: unknown[] = [];

  _container: Container | null = null;
  // What an animation of changed data still needs
  _oldContainer: Container | null = null;
  _delContainer: Container | null = null;

  /** What had the keyboard before the user began to zoom or scroll. */
  _focusBeforeGesture: FocusSnapshot | null = null;
  _selectionHandler: SelectionHandler | null = null;
  /** The sections of the legend that the user has left open, once he has closed or opened any. */
  _expandedSections: ChartLegendOptions['expanded'] = null;
  /** The ids that the marquee being drawn keeps selected. */
  _selectionBeforeMarquee: unknown[] = [];
  #rawOptions: Partial<ChartOptions> | null = null;
  #automation: LumoChartAutomation | null = null;
  readonly #steps = new ViewportSteps(this);

  /** @param isOldData for the state before a change of data, which is never drawn */
  constructor(
    context: Context,
    callback?: ComponentCallback | null,
    callbackObj?: unknown,
    isOldData = false,
  ) {
    super(context, callback, callbackObj);
    if (isOldData) return;
    this.setId(ElementUtils.getUniqueId());
    this.Defaults = new LumoChartDefaults(context);
    this.EventManager = new LumoChartEventManager(this);
    this.EventManager.addListeners(this);
  }

  // Options

  override SetOptions(options?: Partial<ChartOptions> | null): void {
    super.SetOptions(options);
    if (options) {
      keepViews(this, options._chosenAxes);
      // Pages leave a series out with null, as in `[output, isShown ? target : null]`.
      const series = options.series?.filter((each) => each != null);
      this.#rawOptions = { ...options, series };
      this.Options = this.Defaults.calcOptions(this.#rawOptions);
      processDataObj(this);
      if (Agent.isEnvironmentTest() || this.#hasTooManyMarkers()) {
        this.Options.animationOnDisplay = 'none';
        this.Options.animationOnDataChange = 'none';
      }
    } else {
      this.Options ??= this.GetDefaults();
    }
    const { selectionMode: mode } = this.Options;
    const isSelectable = mode === SelectionHandler.TYPE_SINGLE || mode === SelectionHandler.TYPE_MULTIPLE;
    this._selectionHandler = isSelectable ? new SelectionHandler(this.context, mode) : null;
    this.EventManager?.setSelectionHandler(this._selectionHandler);
  }

  /** The options as the application gave them, with its own records. */
  getRawOptions(): Partial<ChartOptions> {
    return this.#rawOptions ?? this.Options;
  }

  getType(): ChartOptions['type'] {
    return this.Options.type;
  }

  /** Tells the host that the user has changed an option. */
  changeOption(key: string, value: unknown): void {
    this.dispatchEvent(EventFactory.newOptionChangeEvent(key, value));
  }

  // Rendering

  /** Without options, those of the last time are drawn again, as the user has changed them since. */
  override render(options?: Partial<ChartOptions> | null, width?: number, height?: number): void {
    this.StopAnimation(true);
    const focus = this._container && this.__cacheChartFocus();
    const wasEmpty = !this._container || Data.hasInvalidData(this);
    const oldChart = options && !wasEmpty && Chart.OldChart ? new Chart.OldChart(this) : null;
    this.SetOptions(options);
    this.Width = width ?? this.Width;
    this.Height = height ?? this.Height;
    this.__cleanUp();
    this._oldContainer = this._container;
    this._container = new Container(this.context);
    this.addChild(this._container);
    renderContent(this, this._container, new Rectangle(0, 0, this.Width, this.Height));
    this._lastParts = {};
    this.EventManager?.joinParts();
    this.UpdateAriaAttributes();
    this.#showSelection();
    this.#showHighlight();
    if (focus) this.__restoreChartFocus(focus);
    // What said that there was no data would stand over that which comes in.
    if (wasEmpty) this._oldContainer?.removeFromParent();
    const animation = options && this.MayAnimate() ? createAnimation(this, oldChart, wasEmpty) : null;
    if (animation) {
      Playable.appendOnEnd(animation, this._onAnimationEnd, this);
      this.PlayAnimation(animation);
    } else {
      this.#endRender();
    }
  }

  override __cleanUp(): void {
    this.#steps.cancel();
    this.#automation = null;
    this.Options._duringZoomAndScroll = false;
    super.__cleanUp();
  }

  override __cleanUpAxisAndPlotArea(): void {
    this.#automation = null;
    super.__cleanUpAxisAndPlotArea();
  }

  _onAnimationEnd(): void {
    this.Animation = null;
    // What has come during the animation stands out like all else.
    this.#showHighlight();
    this.#endRender();
    this.AnimationStopped = false;
  }

  __cacheChartFocus(): FocusSnapshot {
    return cacheFocus(this);
  }

  __restoreChartFocus(focus: FocusSnapshot): void {
    restoreFocus(this, focus);
  }

  /** What the chart is called and what its titles say. */
  override GetComponentDescription(): string {
    const { title, subtitle, footnote, translations = {} } = this.Options;
    const texts = [title.text, title.text && subtitle.text, footnote.text].filter(Boolean);
    if (texts.length === 0) return translations.componentName;
    const description = texts.join(AriaUtils.ARIA_LABEL_DESC_DELIMITER);
    return ResourceUtils.format(translations.labelAndValue, [translations.componentName, description]);
  }

  getSelectionHandler(): SelectionHandler | null {
    return this._selectionHandler;
  }

  isSelectionSupported(): boolean {
    return this._selectionHandler !== null;
  }

  getAutomation(): LumoChartAutomation {
    this.#automation ??= new LumoChartAutomation(this);
    return this.#automation;
  }

  /** Keeps the room for the axes and the plot area, on the stage, and how large a polar chart can be in it. */
  __setAxisSpace(space: Rectangle): void {
    this._axisSpace = space;
    this._radius = calcRadius(this, space);
  }

  /** A chart for the overview. It can't be made there, since this file is still being read then. */
  createBackgroundChart(): Chart {
    const chart = new Chart(this.context);
    chart.EventManager?.removeListeners(chart);
    chart.setMouseEnabled(false);
    return chart;
  }

  // What happens without a render

  override highlight(categories?: readonly unknown[] | null): void {
    this.Options.highlightedCategories = JsonUtils.clone(categories ?? null) as unknown[] | null;
    const { highlightMatch } = this.Options;
    CategoryRolloverHandler.highlight(categories, this.getObjects(), highlightMatch === 'any');
    this.legend?.highlight(categories as string[]);
    this.pieChart?.highlight(categories);
    this.overview?.getBackgroundChart()?.highlight(categories);
  }

  override select(selection: readonly unknown[]): void {
    this.Options.selection = JsonUtils.clone(selection) as unknown[];
    this.#showSelection();
  }

  positionDataCursor(position: ChartOptions['dataCursorPosition']): void {
    this.Options.dataCursorPosition = JsonUtils.clone(position ?? null);
    placeDataCursor(this, position);
  }

  /** The values of the axes at a point of the chart, null for an axis that there isn't. */
  getValsAt(x: number, y: number): AxisValues {
    return getAxisValues(this, x, y);
  }

  // Events

  /** Hears of everything that happens in the chart and in the components inside it. */
  override processEvent(event: FiredEvent, source?: unknown): void {
    routeEvent(this, event, source);
  }

  _processDrillSubType(event: FiredEvent): void {
    dispatchDrill(this, event);
  }

  _processPanZoomEvent(event: PanZoomEvent): null {
    return this.#steps.addGesture(event);
  }

  _processScrollbarEvent(start: number, end: number, actionDone: boolean, source: unknown): null {
    return this.#steps.addScroll({ start, end, actionDone, source });
  }

  _setViewport(bounds: ViewportBounds, actionDone: boolean): void {
    setViewport(this, bounds, actionDone);
  }

  _setScrollbarViewport(bounds: ViewportBounds): void {
    setScrollbarViewport(this, bounds);
  }

  override _release(): void {
    this.#steps.cancel();
    this.pieCenterDiv?.remove();
    super._release();
  }

  /** A render whose animation was stopped isn't over: the next one is. */
  #endRender(): void {
    for (const container of [this._oldContainer, this._delContainer]) {
      container?.removeFromParent();
      container?.destroy();
    }
    this._oldContainer = null;
    this._delContainer = null;
    this.ResumeListening();
    if (this.AnimationStopped) return;
    this.EventManager?.resume();
    this.RenderComplete();
  }

  #showHighlight(): void {
    const categories = Data.getHighlightedCategories(this);
    if (categories?.length) this.highlight(categories);
  }

  #showSelection(): void {
    setInitialSelection(this, Data.getInitialSelection(this));
    this.pieChart?.setInitialSelection();
  }

  #hasTooManyMarkers(): boolean {
    const count = Data.getSeriesCount(this) * Data.getGroupCount(this);
    return isScatterBubble(this) && count > FILTER_THRESHOLD_SCATTER_BUBBLE;
  }
}
