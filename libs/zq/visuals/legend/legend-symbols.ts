import {
  Container,
  type Context,
  type Displayable,
  ImageMarker,
  Line,
  PatternFill,
  SimpleMarker,
  Stroke,
} from 'zqs/zqlumo-toolkit';
import type { LegendItem } from './legend-options';

/** The room for a symbol: its left and top edge, its width and height, and the height of the row that it is in. */
export interface SymbolBox {
  x: number;
  y: number;
  w: number;
  h: number;
  rowHeight: number;
}

type MarkerLook = Pick<
  LegendItem,
  'markerShape' | 'color' | 'borderColor' | 'pattern' | 'className' | 'style'
>;

const DASHES = new Map([
  ['dashed', '4,2,4'],
  ['dotted', '2'],
]);

function getLook({ className, svgClassName, style, svgStyle }: LegendItem) {
  return { className: className ?? svgClassName, style: style ?? svgStyle };
}

function applyLook(
  displayable: Displayable,
  { className, style }: Pick<LegendItem, 'className' | 'style'>,
): void {
  if (className) displayable.addClassName(className);
  if (style) displayable.setStyle(style);
}

function createMarker(
  context: Context,
  { x, y, w, h, rowHeight }: SymbolBox,
  look: MarkerLook,
): SimpleMarker {
  const { markerShape, color = 'currentColor', borderColor, pattern } = look;
  const shape = !markerShape || markerShape === 'auto' ? SimpleMarker.SQUARE : markerShape;
  const marker = new SimpleMarker(context, shape, x + w / 2, y + rowHeight / 2, w, h, '2');
  if (pattern && pattern !== 'auto' && pattern !== 'none') marker.setFill(new PatternFill(pattern, color));
  else marker.setSolidFill(color);
  if (borderColor) marker.setSolidStroke(borderColor);
  applyLook(marker, look);
  return marker;
}

function createLine(context: Context, { x, y, w, rowHeight }: SymbolBox, item: LegendItem): Line {
  // A marker has its middle on a whole pixel of an even line.
  const width = w + (w % 2);
  const lineY = y + Math.round(rowHeight / 2);
  const line = new Line(context, x, lineY, x + width, lineY);
  const dashArray = DASHES.get(item.lineStyle ?? '');
  line.setStroke(new Stroke(item.color ?? 'currentColor', 1, item.lineWidth ?? 2, false, { dashArray }));
  line.setPixelHinting(true);
  applyLook(line, getLook(item));
  return line;
}

function createImage(context: Context, { x, y, w, h, rowHeight }: SymbolBox, source: string): ImageMarker {
  return new ImageMarker(context, x + w / 2, y + rowHeight / 2, w, h, null, source);
}

/** How a part of a box plot looks: "q2" reads `q2Color`, `q2ClassName` and so on. */
function getBoxPlotLook({ _boxPlot: record = {} }: LegendItem, prefix: string): MarkerLook {
  const read = <T>(name: string) => record[name] as T | undefined;
  return {
    markerShape: SimpleMarker.RECTANGLE,
    color: read(`${prefix}Color`),
    pattern: read(`_${prefix}Pattern`),
    className: read(`${prefix}ClassName`) ?? read(`${prefix}SvgClassName`),
    style: read(`${prefix}Style`) ?? read(`${prefix}SvgStyle`),
  };
}

/** The two halves of the box, one above the other. */
function createBoxPlot(context: Context, box: SymbolBox, item: LegendItem): Container {
  const symbol = new Container(context);
  const h = box.h / 2;
  const top = box.y + (box.rowHeight - box.h) / 2;
  for (const [i, prefix] of ['q3', 'q2'].entries()) {
    const half = { ...box, y: top + i * h, h, rowHeight: h };
    symbol.addChild(createMarker(context, half, getBoxPlotLook(item, prefix)));
  }
  return symbol;
}

/** Draws what stands for the items of a category in the visualization that the legend is for. */
export function createSymbol(context: Context, box: SymbolBox, item: LegendItem): Displayable {
  const { markerColor, source, symbolType } = item;
  const look = { ...item, ...getLook(item) };
  if (symbolType === 'image' && source) return createImage(context, box, source);
  if (symbolType === 'line') return createLine(context, box, item);
  if (symbolType === 'boxPlot') return createBoxPlot(context, box, item);
  if (symbolType !== 'lineWithMarker') return createMarker(context, box, look);
  const symbol = new Container(context);
  symbol.addChild(createLine(context, box, item));
  const size = Math.round(box.w * 0.6);
  const markerBox = { ...box, x: box.x + (box.w + (box.w % 2) - size) / 2, w: size, h: size };
  symbol.addChild(createMarker(context, markerBox, { ...look, color: markerColor ?? item.color }));
  return symbol;
}
