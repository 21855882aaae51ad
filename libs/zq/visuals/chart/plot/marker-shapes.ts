/*
 * Makes the shape for one item from its MarkerInfo: an image if the item has a source, otherwise a
 * symbol. The marker then gets its border, styles, touch area and selection, and is tied to its
 * series, group and nested item. Borders depend on the container: its default color and width are
 * passed in, so that a marker draws only what differs from them.
 */
import { DomUtils } from 'zqs/zqdomutils';
import { Agent, ImageMarker, Point, Rect, type Shape, SimpleMarker, Stroke } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { LumoChartObjPeer } from '../interaction/object-peer';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import { remember } from '../model/remembering';
import * as Styles from '../model/styles';
import { LumoChartLineMarker } from '../shapes/line-marker';
import { getMarkerFill } from './fills';
import { isMarkerSeen, type MarkerInfo } from './marker-positions';
import { makeSelectionStrokes } from './strokes';

/** What fingers hit around a marker, in pixels. */
export const _MIN_TOUCH_MARKER_SIZE = 24;

type ImageKey = 'source' | 'sourceHover' | 'sourceSelected' | 'sourceHoverSelected';

/**
 * Makes the marker of an item and ties it to what it stands for.
 * @param defaultBorderColor what its container draws around markers without a border of their own, as is the width
 */
export function _createMarker(
  chart: Chart,
  info: MarkerInfo,
  defaultBorderColor?: string | null,
  defaultBorderWidth?: number,
): SimpleMarker | ImageMarker {
  // MarkerInfo leaves itemIndex undefined where there is no nested item, while the peer is given
  // null.
  const { seriesIndex, groupIndex, itemIndex = null, x, y } = info;
  const marker = createImage(chart, info) ?? createSymbol(chart, info);
  addLooks(chart, marker, info, defaultBorderColor, defaultBorderWidth);
  LumoChartObjPeer.associate(marker, chart, seriesIndex, groupIndex, itemIndex, new Point(x, y));
  return marker;
}

/** Gives a marker its border and styles, and shows whether it is selected. */
export function addLooks(
  chart: Chart,
  marker: SimpleMarker | ImageMarker,
  info: MarkerInfo,
  defaultBorderColor?: string | null,
  defaultBorderWidth?: number,
): void {
  const { seriesIndex, groupIndex, itemIndex, x, y } = info;
  // Only undefined means that the container has no stroke to share. 'none' is a shared stroke as
  // well.
  const isStrokeShared = defaultBorderColor !== undefined;
  if (marker instanceof LumoChartLineMarker) {
    // A marker that isn't seen at first would otherwise take over the container's stroke and show
    // up as an outline. It gets no border, class or style either.
    if (isStrokeShared) marker.setSolidStroke('none');
  } else {
    setBorder(chart, marker, info, defaultBorderColor, defaultBorderWidth);
    const className = Styles.getMarkerClassName(chart, seriesIndex, groupIndex, itemIndex);
    const style = Styles.getMarkerStyle(chart, seriesIndex, groupIndex, itemIndex);
    if (className) marker.setClassName(className);
    if (style) marker.setStyle(style);
  }
  if (info.size < _MIN_TOUCH_MARKER_SIZE && hasRoomForFingers(chart)) {
    _addMarkerHitArea(marker, x, y, isStrokeShared);
  }
  // Nothing but selection may follow here, since items that can't be selected leave at this point.
  if (!Styles.isSelectable(chart, seriesIndex, groupIndex)) return;
  marker.setSelectable(true);
  marker.setSelectedStroke(...makeSelectionStrokes(chart));
  if (Data.isDataSelected(chart, seriesIndex, groupIndex, itemIndex)) marker.setSelected(true);
}

export function createSymbol(chart: Chart, info: MarkerInfo): SimpleMarker {
  const { seriesIndex, groupIndex, itemIndex, x, y, size } = info;
  const context = chart.getCtx();
  const shape = Styles.getMarkerShape(chart, seriesIndex, groupIndex, itemIndex);
  const fill = getMarkerFill(chart, seriesIndex, groupIndex, itemIndex);
  let marker: SimpleMarker;
  // Both kinds have the same shape, place and size, so an unseen marker appears just where a seen
  // one would be.
  if (isMarkerSeen(chart, seriesIndex, groupIndex, itemIndex)) {
    marker = new SimpleMarker(context, shape, x, y, size, size);
    marker.setFill(fill);
  } else {
    marker = new LumoChartLineMarker(context, shape, x, y, size, fill, Styles.optimizeMarkerFill(chart));
  }
  marker.setDataColor(Styles.getMarkerColor(chart, seriesIndex, groupIndex, itemIndex));
  return marker;
}

function createImage(chart: Chart, info: MarkerInfo): ImageMarker | null {
  const { seriesIndex, groupIndex, itemIndex, x, y, size } = info;
  const read = (key: ImageKey) =>
    DomUtils.toMediaAddress(Styles.getImageSource(chart, seriesIndex, groupIndex, itemIndex, key));
  const source = read('source');
  // The main image decides. Without it the item becomes a symbol, even if it has images for other
  // states.
  if (!source) return null;
  // In the order in which ImageMarker takes them: selected before hover.
  const [selected, hover, both] = [read('sourceSelected'), read('sourceHover'), read('sourceHoverSelected')];
  return new ImageMarker(chart.getCtx(), x, y, size, size, null, source, selected, hover, both);
}

function setBorder(
  chart: Chart,
  marker: Shape,
  { seriesIndex, groupIndex, itemIndex }: MarkerInfo,
  defaultColor?: string | null,
  defaultWidth?: number,
): void {
  // A default of 'none' means that the series has no border color to share. Where markers are
  // dense, that was found with getBorderColor, so the same function must be asked here, or markers
  // would bring back the borders left out there.
  const getColor = defaultColor === 'none' ? Styles.getBorderColor : Styles.getMarkerBorderColor;
  const color = getColor(chart, seriesIndex, groupIndex, itemIndex);
  const width = Styles.getBorderWidth(chart, seriesIndex, groupIndex, itemIndex);
  // The container already draws this border. If only the width differs, the marker still needs a
  // stroke of its own.
  if (color === defaultColor && width === defaultWidth) return;
  // Without a color of its own, the marker sets no stroke.
  if (color) marker.setStroke(new Stroke(color, 1, width));
}

function hasRoomForFingers(chart: Chart): boolean {
  // The answer holds for the whole chart, so it is remembered there rather than worked out for
  // each marker. Other devices never get as far as that.
  return Agent.isTouchDevice() && remember(chart.getCache(), 'hasRoomForFingers', findRoomForFingers, chart);
}

/** Closer to each other, markers would have their neighbours' areas over them. */
function findRoomForFingers(chart: Chart): boolean {
  if (!Types.isScatterBubble(chart)) {
    const width = Styles.getGroupWidth(chart);
    // Around a centre the group width is an angle, and times the radius it gives the arc in
    // pixels. 0.2 at a radius of 100 is 20, too narrow for 24.
    return (Types.isPolar(chart) ? width * chart.getRadius() : width) >= _MIN_TOUCH_MARKER_SIZE;
  }
  // Before the space is known it counts as empty, and the comparison below then yields false.
  const { w, h } = chart.__getPlotAreaSpace() ?? { w: 0, h: 0 };
  const count = Data.getSeriesCount(chart) * Data.getGroupCount(chart);
  // All touch areas together must take up less than half of the plot area. At 400 by 300 pixels
  // that is 60000, enough for 104 markers of 576 each, but not for 105.
  return count * _MIN_TOUCH_MARKER_SIZE ** 2 < (w * h) / 2;
}

/** @param isStrokeShared whether the container's stroke would show around the area */
export function _addMarkerHitArea(marker: Shape, x: number, y: number, isStrokeShared: boolean): void {
  const size = _MIN_TOUCH_MARKER_SIZE;
  // Centred on the marker: at (50, 50) it reaches from 38 to 62 both ways.
  const area = new Rect(marker.getCtx(), x - size / 2, y - size / 2, size, size);
  area.setInvisibleFill();
  if (isStrokeShared) area.setSolidStroke('none');
  // As a child of the marker, the area passes touches on to it.
  marker.addChild(area);
}
