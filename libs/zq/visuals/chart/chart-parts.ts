import type { Legend } from 'zqs/zqlegend-toolkit';
import {
  BaseComponent,
  type Container,
  type Displayable,
  type LogicalObject,
  type Rectangle,
  type SimpleScrollbar,
} from 'zqs/zqlumo-toolkit';
import type { LumoChartAxis } from './axes/chart-axis';
import type { ChosenView } from './axes/chosen-views';
import type { LumoChartDataCursor } from './interaction/data-cursor';
import type { LumoChartEventManager } from './interaction/event-manager';
import { LumoChartObjPeer } from './interaction/object-peer';
import type { LumoChartOverview } from './layout/overview';
import type { ChartOptions, ChosenAxis } from './model/options';
import type { LumoChartPie } from './pie/pie';

/** Of a chart that can afford all its gaps. In pixels. */
const FULL_WIDTH = 400;
const FULL_HEIGHT = 300;

/** What a chart has drawn in its last layout, and where. */
export abstract class ChartParts extends BaseComponent<ChartOptions> {
  declare EventManager: LumoChartEventManager | null;

  /** Everything that was registered while drawing, in its order: items and reference objects. */
  Peers: LogicalObject[] = [];

  xAxis: LumoChartAxis | null = null;
  /** Absent if all series belong to the second axis. */
  yAxis: LumoChartAxis | null = null;
  y2Axis: LumoChartAxis | null = null;
  legend: Legend | null = null;
  overview: LumoChartOverview | null = null;
  /** Beside the axis of the groups or x values, which runs upwards on horizontal charts. */
  xScrollbar: SimpleScrollbar | null = null;
  yScrollbar: SimpleScrollbar | null = null;
  /** What the user has chosen to see, by the option of the axis. */
  _chosenViews: Partial<Record<ChosenAxis, ChosenView>> = {};
  /** During a layout, what the user may be dragging or have scrolled in the one before. */
  _lastParts: Partial<Pick<ChartParts, 'legend' | 'overview' | 'xScrollbar' | 'yScrollbar'>> = {};
  pieChart: LumoChartPie | null = null;
  dragButtons: Container | null = null;
  /** Lies over the drawing and holds what the page puts in the middle of a pie. */
  pieCenterDiv: HTMLElement | null = null;
  _plotArea: Container | null = null;
  /** Holds the areas that lie behind the gridlines. */
  _areaContainer: Container | null = null;
  _dataLabels: Displayable[] = [];
  _dataCursor: LumoChartDataCursor | null = null;
  /** The markers of each series that has any. */
  _currentMarkers: Displayable[][] = [];
  _currentAreas: Displayable[] = [];

  /** The plot area under the first finger. It stays on the page, since the finger's events go to it. */
  _panZoomTarget: Displayable | null = null;
  _axisSpace: Rectangle | null = null;
  _radius = 0;
  #plotAreaSpace: Rectangle | null = null;
  #putOff: { make: () => void; place: number }[] = [];

  // Items

  registerObject(peer: LogicalObject): void {
    this.Peers.push(peer);
  }

  /** Keeps work that nobody can see until somebody needs what it makes, such as the pointer. */
  _putOff(make: () => void): void {
    this.#putOff.push({ make, place: this.Peers.length });
  }

  /** Does what was put off. The peers come where they would be if it had been done at once. */
  _catchUp(): void {
    const works = this.#putOff;
    this.#putOff = [];
    for (const { make, place } of works.reverse()) {
      const count = this.Peers.length;
      make();
      this.Peers.splice(place, 0, ...this.Peers.splice(count));
    }
  }

  getObjects(): LogicalObject[] {
    this._catchUp();
    return this.Peers;
  }

  /** The peers of items, without those of reference objects. */
  getChartObjPeers(): LumoChartObjPeer[] {
    return this.getObjects().filter((peer) => peer instanceof LumoChartObjPeer);
  }

  getObject(seriesIndex: number, groupIndex: number): LumoChartObjPeer | null {
    const isWanted = (peer: LogicalObject): peer is LumoChartObjPeer =>
      peer instanceof LumoChartObjPeer &&
      peer.getSeriesIndex() === seriesIndex &&
      peer.getGroupIndex() === groupIndex;
    return this.getObjects().find(isWanted) ?? null;
  }

  override getEventManager(): LumoChartEventManager | null {
    return this.EventManager;
  }

  // Places, on the stage

  __getAxisSpace(): Rectangle | null {
    return this._axisSpace;
  }

  __setPlotAreaSpace(space: Rectangle): void {
    this.#plotAreaSpace = space;
  }

  __getPlotAreaSpace(): Rectangle | null {
    return this.#plotAreaSpace;
  }

  /** Of the plot area of a polar chart. */
  getRadius(): number {
    return this._radius;
  }

  setPlotArea(plotArea: Container | null): void {
    this._plotArea = plotArea;
  }

  getPlotArea(): Container | null {
    return this._plotArea;
  }

  __setAreaContainer(container: Container | null): void {
    this._areaContainer = container;
  }

  getDataLabels(): Displayable[] {
    return this._dataLabels;
  }

  /** How much of its gaps a chart of this width can afford, from 0 to 1. */
  getGapWidthRatio(): number {
    return Math.min(this.Width / FULL_WIDTH, 1);
  }

  getGapHeightRatio(): number {
    return Math.min(this.Height / FULL_HEIGHT, 1);
  }

  // Clean-up

  /** Forgets the last layout, of which an animation may still need what was drawn. */
  __cleanUp(): void {
    this.#forgetHands();
    this.#forgetData();
    this.dragButtons?.removeFromParent();
    this.dragButtons?.destroy();
    this.dragButtons = null;
    this.xAxis = null;
    this.yAxis = null;
    this.y2Axis = null;
    const { legend, overview, xScrollbar, yScrollbar } = this;
    this._lastParts = { legend, overview, xScrollbar, yScrollbar };
    this.legend = null;
    this.overview = null;
    this.xScrollbar = null;
    this.yScrollbar = null;
    this._panZoomTarget = null;
    this._axisSpace = null;
    this.#plotAreaSpace = null;
  }

  /** Takes out what zooming and scrolling change. */
  __cleanUpAxisAndPlotArea(): void {
    // No render follows that would describe what comes under the pointer.
    this.EventManager?.releaseTip();
    this.EventManager?.hideHoverFeedback();
    const plotArea = this._plotArea;
    const isTouched = plotArea !== null && plotArea === this._panZoomTarget;
    if (isTouched) plotArea.setVisible(false);
    for (const part of [this.xAxis, this.yAxis, this.y2Axis, isTouched ? null : plotArea]) {
      part?.removeFromParent();
      part?.destroy();
    }
    this.#forgetData();
  }

  /** Ends what the pointer does in the last layout. */
  #forgetHands(): void {
    const manager = this.EventManager;
    manager?.hideHoverFeedback();
    manager?.setPanZoomHandler(null);
    manager?.setMarqueeZoomHandler(null);
    manager?.setMarqueeSelectHandler(null);
    manager?.setDataCursorHandler(null);
    if (manager) Object.assign(manager, { panButton: null, zoomButton: null, selectButton: null });
    this._dataCursor?.removeFromParent();
    this._dataCursor?.destroy();
    this._dataCursor = null;
  }

  #forgetData(): void {
    this.Peers = [];
    this.#putOff = [];
    this.pieCenterDiv?.remove();
    this.pieCenterDiv = null;
    this.pieChart = null;
    this._plotArea = null;
    this._areaContainer = null;
    this._dataLabels = [];
    this._currentMarkers = [];
    this._currentAreas = [];
    // The keyboard would go on to a text that is gone.
    this.getOptionsCache().putToCache('noDataPeer', undefined);
    this.getCache().clearCache();
  }
}
