import {
  CategoryRolloverHandler,
  type HtmlTooltipManager,
  type LogicalObject,
  Point,
  type Rectangle,
  SimpleMarker,
  SvgDocumentUtils,
} from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { LumoChartRefObjPeer } from '../plot/reference-objects';
import {
  type CursorMatch,
  getClosestMatchesFirstDirection,
  getClosestMatchSecondDirection,
  type HighlightTest,
} from './cursor-matching';
import { LumoChartDataCursor } from './data-cursor';
import { LumoChartObjPeer } from './object-peer';

const MATCHES = 'dataCursorMatches';

/** Pixels around the pointer within which it is at an item, and not at the reference area behind that. */
const ITEM_RANGE = 24;

/** Lets the data cursor follow the pointer, a finger, the keyboard or the application. */
export class LumoChartDataCursorHandler {
  static readonly _getClosestMatchesFirstDirection = getClosestMatchesFirstDirection;
  static readonly _getClosestMatchSecondDirection = getClosestMatchSecondDirection;

  #isShown = false;
  /** What the tip describes, which is made anew only for something else. */
  #described: LogicalObject | null = null;

  constructor(
    private readonly _chart: Chart,
    private readonly _dataCursor: LumoChartDataCursor,
  ) {}

  /**
   * @param position on the stage
   * @param isSuppressed whether the application knows the position already
   * @returns whether the cursor can be seen
   */
  processMove(position: Point, isSuppressed = false): boolean {
    const space = this._chart.__getPlotAreaSpace();
    const isMoving = this._chart.Options._duringZoomAndScroll;
    if (!isMoving && space?.containsPoint(position.x, position.y)) {
      this.#showDataCursor(space, position, isSuppressed);
    } else {
      this._removeDataCursor(isSuppressed);
    }
    return this.#isShown;
  }

  processEnd(isSuppressed = false): void {
    this._removeDataCursor(isSuppressed);
  }

  /** The pointer leaves an item, and perhaps the plot area with it. */
  processOut({ x, y }: Point): void {
    if (!this._chart.__getPlotAreaSpace()?.containsPoint(x, y)) this._removeDataCursor();
  }

  isDataCursorShown(): boolean {
    return this.#isShown;
  }

  _removeDataCursor(isSuppressed = false): void {
    const { Options: options } = this._chart;
    const hasPosition = this.#isShown || options.dataCursorPosition != null;
    this._dataCursor.setVisible(false);
    this.#isShown = false;
    this.#hideTip();
    if (!isSuppressed && hasPosition) this.#report(null);
  }

  #showDataCursor(space: Rectangle, pointer: Point, isSuppressed: boolean): void {
    const { _dataCursor: cursor } = this;
    const item = this.#findItem(pointer);
    const position = item?.getDataPosition();
    const place = position ? new Point(space.x + position.x, space.y + position.y) : null;
    const refObj = this.#findRefObj(pointer, place);
    let linePlace = pointer;
    if (refObj) {
      cursor.hideMarker();
      this.#describe(refObj, pointer);
    } else if (item && place) {
      if (cursor.getBehavior() !== 'smooth') linePlace = place;
      cursor.showMarker(place, item.getDatatipColor(), getMarkerShape(item));
      this.#describe(item, place);
    } else {
      cursor.hideMarker();
      this.#hideTip();
    }
    cursor.showLine(space, cursor.isHorizontal() ? linePlace.y : linePlace.x);
    this.#isShown = true;
    if (!isSuppressed) this.#report(this._chart.getValsAt(linePlace.x, linePlace.y));
  }

  #report(position: object | null): void {
    this._chart.Options.dataCursorPosition = position;
    this._chart.changeOption('dataCursorPosition', position);
  }

  // The item

  #findItem({ x, y }: Point): LumoChartObjPeer | null {
    const matches = this._findMatches();
    const isHorizontal = this._dataCursor.isHorizontal();
    if (!matches) return null;
    const closest = getClosestMatchesFirstDirection(matches, isHorizontal, x, y, this.#makeHighlightTest());
    const match = getClosestMatchSecondDirection(closest, isHorizontal, x, y);
    return match?.logicalObject instanceof LumoChartObjPeer ? match.logicalObject : null;
  }

  /** While one series stands out, the cursor stays with it. */
  #makeHighlightTest(): HighlightTest {
    const { highlightedCategories: categories, highlightMatch } = this._chart.Options;
    if (!categories?.length) return () => true;
    const { _hasAnyCategory, _hasAllCategories } = CategoryRolloverHandler;
    const matches = highlightMatch === 'any' ? _hasAnyCategory : _hasAllCategories;
    return (object) => matches(object, categories);
  }

  /** All items that were drawn, gathered once for each layout. */
  _findMatches(): readonly CursorMatch[] | null {
    const { _chart: chart } = this;
    const known = chart.getCache().getFromCache(MATCHES) as readonly CursorMatch[] | undefined;
    if (!known) chart._catchUp();
    if (known || chart._currentMarkers.length === 0) return known ?? null;
    const stage = chart.getCtx().getStage();
    const matches: CursorMatch[] = [];
    for (const marker of chart._currentMarkers.flat()) {
      const logicalObject = chart.EventManager?.getLogicalObject(marker);
      if (logicalObject) matches.push({ logicalObject, matchRegion: marker.getDimensions(stage) });
    }
    chart.getCache().putToCache(MATCHES, matches);
    return matches;
  }

  /** The reference object that the pointer is at: a line, or an area with no item close by. */
  #findRefObj({ x, y }: Point, item: Point | null): LumoChartRefObjPeer | null {
    const { _chart: chart } = this;
    const { xAxis, yAxis, y2Axis } = chart.Options;
    if (![xAxis, yAxis, y2Axis].some(({ referenceObjects }) => referenceObjects?.length)) return null;
    const page = chart.getCtx().stageToPageCoords(x, y);
    const target = SvgDocumentUtils.elementFromTouch({
      clientX: page.x - window.scrollX,
      clientY: page.y - window.scrollY,
    });
    const object = chart.EventManager?.getLogicalObject(target);
    if (!(object instanceof LumoChartRefObjPeer)) return null;
    const isArea = object.getRefObj().type === 'area';
    const isAtItem = item !== null && Math.hypot(item.x - x, item.y - y) <= ITEM_RANGE;
    return isArea && isAtItem ? null : object;
  }

  // The tip

  get #tip(): HtmlTooltipManager {
    return this._chart.getCtx().getTooltipManager(LumoChartDataCursor.TOOLTIP_ID);
  }

  /** @param place on the stage. The tip of an area follows the pointer. */
  #describe(object: LogicalObject, { x, y }: Point): void {
    const isKnown = object === this.#described;
    if (isKnown && object instanceof LumoChartObjPeer) return;
    this.#described = object;
    const content = object.getDatatip?.(null, x, y);
    const page = this._chart.getCtx().stageToPageCoords(x, y);
    if (content) this.#tip.showDatatip(page.x, page.y, content, object.getDatatipColor?.());
    else this.#tip.hideTooltip();
  }

  #hideTip(): void {
    if (!this.#described) return;
    this.#described = null;
    this.#tip.hideTooltip();
  }
}

/** The marker covers that of the item, so it has the same shape. */
function getMarkerShape(item: LumoChartObjPeer): string {
  const [displayable] = item.getDisplayables();
  return displayable instanceof SimpleMarker ? displayable.getType() : SimpleMarker.CIRCLE;
}
