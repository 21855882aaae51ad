import { ClipPath, type Container, Path, PathUtils, type Rectangle, TextUtils } from 'zqs/zqlumo-toolkit';
import { findNextAvailableCell } from './picto-cells';
import type { PictoChart } from './picto-chart';
import { PictoGeometry } from './picto-geometry';
import { getInfo, type LayoutInfo, type PlacedItem } from './picto-grid';
import { LumoPictoChartItem } from './picto-item';
import { LumoPictoChartImageMarker, LumoPictoChartShapeMarker, makeRings } from './picto-markers';

function toPath(boxes: readonly Rectangle[]): string {
  return boxes.map(({ x, y, w, h }) => PathUtils.roundedRectangle(x, y, w, h, 0, 0, 0, 0)).join('');
}

function makeClipPath({ x, y, w, h }: Rectangle): ClipPath {
  const clipPath = new ClipPath();
  clipPath.addRect(x, y, w, h);
  return clipPath;
}

/** Draws an item with its shapes, on a ground that takes the pointer also between them. */
function drawItem(chart: PictoChart, placed: PlacedItem, geometry: PictoGeometry): LumoPictoChartItem {
  const item = new LumoPictoChartItem(chart, placed.item, placed.id);
  const { source } = placed.item;
  const { _noneShapeColor, _defaultShape } = chart.getOptions();
  const [shape, color] = item.isNone()
    ? [_defaultShape, _noneShapeColor]
    : [item.getShape(), item.getColor()];
  const rings = makeRings(chart.getOptions(), color, geometry.gap);
  for (const place of placed.shapes) {
    const bounds = geometry.getShapeBounds(place, placed);
    const marker = source
      ? new LumoPictoChartImageMarker(chart.getCtx(), source, bounds, rings)
      : new LumoPictoChartShapeMarker(chart.getCtx(), shape, color, bounds, rings);
    if (place.part < 1)
      marker.setClipPath(makeClipPath(geometry.getPartBounds(place, marker.getDimensions())));
    item.addChild(marker);
  }
  const ground = new Path(chart.getCtx(), toPath(geometry.getGround(placed)));
  ground.setInvisibleFill();
  item.setGround(ground, geometry.getShapeBounds(placed.shapes[0], placed).getCenter());
  return item;
}

/** Draws a picto chart into a container. */
export const LumoPictoChartRenderer = {
  _findNextAvailableCell: findNextAvailableCell,

  /** Lays out the chart for a room of which a side may still be open, which then is 0. */
  getInfo(chart: PictoChart, width: number, height: number): LayoutInfo {
    return getInfo(chart.getOptions(), width, height);
  },

  /** @returns the items that are drawn */
  render(chart: PictoChart, container: Container, info: LayoutInfo): LumoPictoChartItem[] {
    const geometry = new PictoGeometry(chart, info);
    return (info.items ?? []).map((placed) => {
      const item = drawItem(chart, placed, geometry);
      container.addChild(item);
      return item;
    });
  },

  /** Says in the middle of a space that there is nothing to show. */
  renderEmptyText(chart: PictoChart, container: Container, space: Rectangle): void {
    const { translations, _statusMessageStyle: style } = chart.getOptions();
    const manager = chart.getEventManager();
    if (!manager) return;
    const text = chart.renderEmptyText(
      container,
      translations?.labelNoData ?? '',
      space.clone(),
      manager,
      style,
    );
    chart.registerEmptyText(text);
  },

  /** The room that the text needs which stands in place of items. */
  getEmptyTextSize(chart: PictoChart): { w: number; h: number } {
    const { translations, _statusMessageStyle: style } = chart.getOptions();
    const { w, h } = TextUtils.getTextStringDimensions(
      chart.getCtx(),
      translations?.labelNoData ?? '',
      style,
    );
    return { w: Math.ceil(w) + 2 * TextUtils.EMPTY_TEXT_BUFFER, h: Math.ceil(h) };
  },
};
