import { type GivenOverviewOptions, Overview } from 'zqs/zqlumo-overview';
import { isZoomable } from '../axes/behavior';
import type { LumoChartAxis } from '../axes/chart-axis';
import type { Chart } from '../chart';
import type { ChartAxisOptions, ChartOptions } from '../model/options';

/** What an overview draws: its window, and the chart behind it. */
interface OverviewContent extends GivenOverviewOptions {
  overview: GivenOverviewOptions;
  chart: Partial<ChartOptions>;
}

const TRANSPARENT = 'rgba(0,0,0,0)';
const BORDER_COLOR = '#333333';
const FILTER_COLOR = 'rgba(5,65,135,0.1)';

/** A small copy of the whole chart, with a window over the part that is in view. */
export class LumoChartOverview extends Overview {
  readonly _id: string;
  _parentChart: Chart | null;
  _chart: Chart | null;
  /** What has come in while somebody held the window. */
  #awaited: { options: OverviewContent; width: number; height: number } | null = null;

  constructor(chart: Chart) {
    super(chart.getCtx(), chart.processEvent, chart);
    this._parentChart = chart;
    this._id = `${chart.getId()}_overview`;
    this.setId(this._id);
    this._chart = chart.createBackgroundChart();
    this.addChild(this._chart);
  }

  getBackgroundChart(): Chart | null {
    return this._chart;
  }

  /** Draws all of the chart's data, and the window over what is in view. */
  renderFor(chart: Chart, width: number, height: number): void {
    if (!chart.xAxis || !this._chart) return;
    this._chart.SeriesStyleArray = [...chart.SeriesStyleArray];
    const overview = { ...getRange(chart.xAxis), featuresOff: isZoomable(chart) ? '' : 'zoom' };
    this.render({ overview, chart: makeChartOptions(chart) }, width, height);
  }

  override render(options: OverviewContent, width: number, height: number): void {
    this._chart?.render(options.chart, width, height);
    // New data doesn't take the window out of the user's hand, even if it leaves less room.
    this.#awaited = this._moveDrawable && { options, width, height };
    if (this._moveDrawable) return;
    const style = {
      overviewBackgroundColor: TRANSPARENT,
      windowBackgroundColor: TRANSPARENT,
      windowBorderTopColor: BORDER_COLOR,
      windowBorderRightColor: BORDER_COLOR,
      windowBorderBottomColor: BORDER_COLOR,
      windowBorderLeftColor: BORDER_COLOR,
      leftFilterPanelColor: FILTER_COLOR,
      rightFilterPanelColor: FILTER_COLOR,
      handleBackgroundClass: options.chart._resources?.overviewGrippy,
      handleSize: 16,
      handleFillColor: TRANSPARENT,
    };
    super.render({ ...options.overview, style, animationOnClick: 'off' }, width, height);
  }

  override endDragPan(): void {
    super.endDragPan();
    if (!this.#awaited) return;
    const { options, width, height } = this.#awaited;
    const [x1, x2] = this.xAxis.getRange();
    this.render({ ...options, overview: { ...options.overview, x1, x2 } }, width, height);
  }

  /** The chart is the ground. */
  override isBackgroundRendered(): boolean {
    return false;
  }

  override isLeftAndRightFilterRendered(): boolean {
    return true;
  }

  // The keyboard moves over the data itself.

  override HandleKeyDown(): boolean {
    return false;
  }

  override HandleKeyUp(): void {}

  override _release(): void {
    super._release();
    this._parentChart = null;
    this._chart = null;
  }
}

function getRange(axis: LumoChartAxis): GivenOverviewOptions {
  return {
    xMin: axis.getLinearGlobalMin(),
    xMax: axis.getLinearGlobalMax(),
    x1: axis.getLinearViewportMin(),
    x2: axis.getLinearViewportMax(),
  };
}

/** The same data without anything around it, and as the application wants to have it there. */
function makeChartOptions(chart: Chart): Partial<ChartOptions> {
  const raw = chart.getRawOptions();
  const { hiddenCategories, overview, _resources } = chart.Options;
  const makeAxis = (axis?: ChartAxisOptions): ChartAxisOptions => ({
    ...axis,
    rendered: 'off',
    viewportMin: null,
    viewportMax: null,
    viewportStartGroup: null,
    viewportEndGroup: null,
  });
  return {
    ...raw,
    hiddenCategories: [...(hiddenCategories ?? [])],
    _resources,
    _isOverview: true,
    legend: { rendered: 'off', position: 'auto' },
    title: {},
    subtitle: {},
    footnote: {},
    dataCursor: 'off',
    selectionMode: 'none',
    zoomAndScroll: 'off',
    animationOnDisplay: 'none',
    animationOnDataChange: 'none',
    overview: { rendered: 'off' },
    xAxis: makeAxis(raw.xAxis),
    yAxis: makeAxis(raw.yAxis),
    y2Axis: makeAxis(raw.y2Axis),
    ...overview.content,
  };
}
