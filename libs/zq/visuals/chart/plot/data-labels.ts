import { clamp } from 'zqs/zqcore-base';
import {
  Agent,
  ColorUtils,
  type Container,
  CSSStyle,
  type Displayable,
  OutputText,
  Rectangle,
  SimpleMarker,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { LumoChartObjPeer } from '../interaction/object-peer';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import { readForEnd } from '../model/looks/data-labels';
import { findSetLook, getItemLook, getNestedLook } from '../model/looks/levels';
import type { DataLabelPosition } from '../model/options';
import * as Styles from '../model/styles';
import { LumoChartRangeMarker } from '../shapes/range-marker';
import { type BarSide, isInside, type LabelPlace, placeLabel, resolveBarPlace } from './label-positions';

/** The end of a range that a label belongs to. */
export type RangeEnd = 'low' | 'high';

/** What a label is written for. */
export interface LabelledItem {
  seriesIndex: number;
  groupIndex: number;
  itemIndex?: number | null;
  /** The box in the plot area that the label belongs to. */
  bounds: Rectangle;
  /** What the label may lie on. */
  color: string;
  end?: RangeEnd;
  /** Of a bar, the side of the end that the label belongs to. */
  barSide?: BarSide;
}

/** On both sides of a letter's outline together, in pixels. */
const HALO_WIDTH = 3;

/** How much wider than its bar a label may be, in pixels, so that one digit more doesn't leave a bar without. */
const LABEL_OVERHANG = 4;

/** Between two labels, in pixels, so that nobody reads them as one. */
const LABEL_DISTANCE = 4;

const LABEL_BOXES = 'dataLabelBoxes';

/** Writes the label of a marker, or one for each end of a range. */
export function _renderDataLabelForMarker(chart: Chart, container: Container, marker: Displayable): void {
  const peer = chart.EventManager?.getLogicalObject(marker);
  if (!(peer instanceof LumoChartObjPeer)) return;
  const item = {
    seriesIndex: peer.getSeriesIndex(),
    groupIndex: peer.getGroupIndex(),
    itemIndex: peer.getNestedDataItemIndex(),
  };
  if (marker instanceof SimpleMarker) {
    const [w, h] = [marker.getWidth(), marker.getHeight()];
    const bounds = new Rectangle(marker.getCx() - w / 2, marker.getCy() - h / 2, w, h);
    _renderDataLabel(chart, container, { ...item, bounds, color: marker.getDataColor() });
  } else if (marker instanceof LumoChartRangeMarker) {
    const color = marker.getDataColor();
    _renderDataLabel(chart, container, { ...item, bounds: marker.getBoundingBox1(), color, end: 'low' });
    _renderDataLabel(chart, container, { ...item, bounds: marker.getBoundingBox2(), color, end: 'high' });
  }
}

/** Whether there is to be a label beside the marker of an item. */
export function isMarkerLabelled(chart: Chart, seriesIndex: number, groupIndex: number): boolean {
  return getPosition(chart, { seriesIndex, groupIndex }) !== 'none';
}

export function _renderDataLabel(chart: Chart, container: Container, item: LabelledItem): void {
  const position = getPosition(chart, item);
  if (position === 'none') return;
  const { seriesIndex, groupIndex, itemIndex, end } = item;
  const text = Styles.getDataLabel(chart, seriesIndex, groupIndex, itemIndex, end);
  if (!text) return;
  const place = resolvePlace(chart, item, position);
  const style = getStyle(chart, item);
  const isFree = position !== 'auto' || !isInside(place);
  if (isFree || fitsInside(chart, text, style, item.bounds)) {
    writeLabel(chart, container, text, item, place, style);
  } else if (item.barSide && !item.end && !Data.isStacked(chart) && fitsBeside(chart, text, style)) {
    writeLabel(chart, container, text, item, item.barSide, style);
  }
}

/** Whether a label beyond a bar leaves those of the next group alone. */
function fitsBeside(chart: Chart, text: string, style: CSSStyle): boolean {
  const { w, h } = TextUtils.getTextStringDimensions(chart.getCtx(), text, style);
  return (Types.isHorizontal(chart) ? h : w) <= Styles.getGroupWidth(chart);
}

function fitsInside(chart: Chart, text: string, style: CSSStyle, bounds: Rectangle): boolean {
  const { w, h } = TextUtils.getTextStringDimensions(chart.getCtx(), text, style);
  return w <= bounds.w + LABEL_OVERHANG && h <= bounds.h;
}

/** Writes the sum of a stack beyond its end. */
export function renderStackLabel(chart: Chart, container: Container, item: LabelledItem): void {
  const text = Styles.getDataLabel(chart, item.seriesIndex, item.groupIndex, null, null, true);
  if (!text) return;
  const { _dataLabelStyle, stackLabelStyle } = chart.getOptions().styleDefaults;
  const style = CSSStyle.mergeStyles([_dataLabelStyle, new CSSStyle(stackLabelStyle)]);
  writeLabel(chart, container, text, item, item.barSide ?? getUpwardPlace(chart), style);
}

/** Where greater values are. */
function getUpwardPlace(chart: Chart): LabelPlace {
  if (!Types.isHorizontal(chart)) return 'top';
  return Agent.isRightToLeft(chart.getCtx()) ? 'left' : 'right';
}

function getPosition(
  chart: Chart,
  { seriesIndex, groupIndex, itemIndex, end }: Omit<LabelledItem, 'bounds' | 'color'>,
): DataLabelPosition {
  const own = readForEnd(findSetLook('labelPosition', chart, seriesIndex, groupIndex, itemIndex), end);
  return own || readForEnd(chart.getOptions().styleDefaults.dataLabelPosition, end) || 'auto';
}

function getStyle(chart: Chart, { seriesIndex, groupIndex, itemIndex, end }: LabelledItem): CSSStyle {
  const { _dataLabelStyle, dataLabelStyle } = chart.getOptions().styleDefaults;
  const styles = [
    dataLabelStyle,
    Data.getSeriesItem(chart, seriesIndex)?.labelStyle,
    getItemLook(chart, seriesIndex, groupIndex)?.labelStyle,
    getNestedLook(chart, seriesIndex, groupIndex, itemIndex)?.labelStyle,
  ];
  return CSSStyle.mergeStyles([
    _dataLabelStyle,
    ...styles.map((style) => new CSSStyle(readForEnd(style, end))),
  ]);
}

function resolvePlace(chart: Chart, item: LabelledItem, position: DataLabelPosition): LabelPlace {
  const { barSide, end } = item;
  if (barSide) return resolveBarPlace(position === 'auto' ? 'insideBarEdge' : position, barSide);
  if (position === 'center' || position === 'top' || position === 'bottom') return position;
  if (position === 'left' || position === 'right') return position;
  if (Types.isBubble(chart)) return 'center';
  if (end) return getRangePlace(chart, end);
  return isValley(chart, item) ? 'bottom' : 'top';
}

/** Away from the other end. */
function getRangePlace(chart: Chart, end: RangeEnd): LabelPlace {
  if (Types.isHorizontal(chart)) {
    return (end === 'low') === Agent.isRightToLeft(chart.getCtx()) ? 'right' : 'left';
  }
  return end === 'low' ? 'bottom' : 'top';
}

/** Whether a line comes down to the item and goes up again, and would run through a label above it. */
function isValley(chart: Chart, { seriesIndex, groupIndex }: LabelledItem): boolean {
  if (!Types.isBLAC(chart)) return false;
  const [before, value, after] = [-1, 0, 1].map((step) => Data.getVal(chart, seriesIndex, groupIndex + step));
  if (value === null || (before === null && after === null)) return false;
  return value < (before ?? Number.POSITIVE_INFINITY) && value < (after ?? Number.POSITIVE_INFINITY);
}

function writeLabel(
  chart: Chart,
  container: Container,
  text: string,
  { bounds, color, barSide }: LabelledItem,
  place: LabelPlace,
  style: CSSStyle,
): void {
  const context = chart.getCtx();
  const size = TextUtils.getTextStringDimensions(context, text, style);
  const box = keepInChart(chart, placeBox(chart, place, bounds, size, barSide !== undefined));
  if (!takeRoom(chart, box)) return;
  const label = new OutputText(context, text, box.x + box.w / 2, box.y + box.h / 2);
  label.alignCenter();
  label.alignMiddle();
  label.setCSSStyle(style);
  if (isInside(place)) {
    // The theme's colour is for labels beside the items.
    const themeColor = chart.getOptions().styleDefaults._dataLabelStyle.getStyle(CSSStyle.COLOR);
    if (style.getStyle(CSSStyle.COLOR) === themeColor)
      label.setSolidFill(ColorUtils.getContrastingTextColor(color));
    // Its ends may lie beside the item, where its colour couldn't be seen.
    if (size.w > bounds.w || size.h > bounds.h) addHalo(label, color);
  } else {
    addHalo(label, Styles.getBackgroundColor(chart, true));
  }
  // The pointer is at the item behind it.
  label.setMouseEnabled(false);
  container.addChild(label);
  chart.getDataLabels().push(label);
}

/** Keeps a text readable where lines or markers run behind it. */
export function addHalo(text: OutputText, color: string): void {
  text.setSolidStroke(color, 1, HALO_WIDTH);
  text.SetSvgProperty('paint-order', 'stroke');
  text.addClassName('zq-chart-halo');
}

/**
 * Where a label stands, on the other side of its item if it would run into something around the plot area.
 * @param isFixed for a bar, whose other side is its foot
 */
function placeBox(
  chart: Chart,
  place: LabelPlace,
  bounds: Rectangle,
  size: Rectangle,
  isFixed: boolean,
): Rectangle {
  const getBox = (where: LabelPlace) => {
    const gap = where === 'center' ? 0 : Styles.MARKER_DATA_LABEL_GAP;
    const { x, y } = placeLabel(where, bounds, size, gap);
    return new Rectangle(x - size.w / 2, y - size.h / 2, size.w, size.h);
  };
  const box = getBox(place);
  if (isFixed || isInside(place)) return box;
  const space = chart.__getPlotAreaSpace();
  if (!space) return box;
  const onStage = new Rectangle(box.x + space.x, box.y + space.y, box.w, box.h);
  const collisions = Styles.getDataLabelCollisions(chart, null, onStage, space, Types.isHorizontal(chart));
  const adjusted = Styles.adjustDataLabelPos(place as DataLabelPosition, collisions, chart.y2Axis !== null);
  return adjusted === place ? box : getBox(adjusted as LabelPlace);
}

/** Moves a label in from the sides of the chart, where it would be cut off. */
function keepInChart(chart: Chart, { x, y, w, h }: Rectangle): Rectangle {
  const left = chart.__getPlotAreaSpace()?.x ?? 0;
  return new Rectangle(clamp(x, -left, chart.Width - left - w), y, w, h);
}

/** Whether no other label stands there or close beside it. */
function takeRoom(chart: Chart, box: Rectangle): boolean {
  const cache = chart.getCache();
  const boxes = (cache.getFromCache(LABEL_BOXES) as Rectangle[] | undefined) ?? [];
  const room = new Rectangle(box.x - LABEL_DISTANCE, box.y, box.w + 2 * LABEL_DISTANCE, box.h);
  if (boxes.some((other) => room.intersects(other))) return false;
  boxes.push(box);
  cache.putToCache(LABEL_BOXES, boxes);
  return true;
}
