/*
 * Chooses how bars, areas, markers and slices are filled. The exported functions follow one order:
 * a pattern wins, then comes a gradient if the series effect asks for it and the shape qualifies,
 * and a solid colour is what remains. The callers supply the colour for bars and slices, while
 * areas and markers look up their own.
 */
import {
  Agent,
  ColorUtils,
  type Fill,
  LinearGradientFill,
  Matrix,
  PatternFill,
  type Rectangle,
  SolidFill,
} from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import * as Styles from '../model/styles';

type Index = number | null | undefined;

/** How much of an area can be seen under a line. */
const LINE_WITH_AREA_ALPHA = 0.2;

/** Narrower bars show no gradient. In pixels. */
const MIN_GRADIENT_WIDTH = 3;

function hasGradients(chart: Chart): boolean {
  return Styles.getSeriesEffect(chart) === 'gradient';
}

/** From a little lighter to a little darker. */
function makeGradient(angle: number, color: string, bounds?: number[]): LinearGradientFill {
  const colors = [ColorUtils.adjustHSL(color, 0, -0.09, 0.04), ColorUtils.adjustHSL(color, 0, -0.04, -0.05)];
  return new LinearGradientFill(angle, colors, null, [0, 1], bounds);
}

/** @param width across the length of the bar, in pixels */
export function getRectangleFill(
  chart: Chart,
  color: string,
  pattern: string | null | undefined,
  width: number,
): Fill {
  if (pattern) return new PatternFill(pattern, color);
  // A width of exactly 3 still gets a plain colour. Callers can pass 0 to rule out a gradient.
  if (!hasGradients(chart) || width <= MIN_GRADIENT_WIDTH) return new SolidFill(color);
  return makeGradient(Types.isHorizontal(chart) ? 270 : 0, color);
}

export function getAreaFill(chart: Chart, seriesIndex: number): Fill {
  const isWithLine = Data.getSeriesType(chart, seriesIndex) === 'lineWithArea';
  const color = getAreaColor(chart, seriesIndex, isWithLine);
  const pattern = Styles.getPattern(chart, seriesIndex);
  if (pattern) return new PatternFill(pattern, color);
  if (!hasGradients(chart)) return new SolidFill(color);
  const angle = Types.isHorizontal(chart) ? 180 : 270;
  if (!isWithLine) return makeGradient(angle, color);
  const alpha = ColorUtils.getAlpha(color);
  // The gradient varies the opacity around that of the area. The usual 0.2 under a line runs from
  // 0.4 to 0.05; an opaque area colour runs from 1 to 0.85, as the limits keep both ends between 0
  // and 1.
  const colors = [Math.min(alpha + 0.2, 1), Math.max(alpha - 0.15, 0)].map((a) =>
    ColorUtils.setAlpha(color, a),
  );
  return new LinearGradientFill(angle, colors, null, [0, 1]);
}

function getAreaColor(chart: Chart, seriesIndex: number, isWithLine: boolean): string {
  // A colour set for the area is used as it is, so under a line it isn't made translucent.
  const own = Data.getSeriesItem(chart, seriesIndex)?.areaColor;
  if (own) return own;
  const color = Styles.getColor(chart, seriesIndex);
  return isWithLine ? ColorUtils.setAlpha(color, LINE_WITH_AREA_ALPHA) : color;
}

export function getMarkerFill(chart: Chart, seriesIndex: number, groupIndex: Index, itemIndex?: Index): Fill {
  const color = Styles.getMarkerColor(chart, seriesIndex, groupIndex, itemIndex);
  const pattern = Styles.getPattern(chart, seriesIndex, groupIndex, itemIndex);
  if (pattern) return new PatternFill(pattern, color);
  // Other markers stay plain even if the chart has gradients.
  if (Types.isBubble(chart) && hasGradients(chart)) return makeGradient(270, color);
  return new SolidFill(color);
}

/** @param isBackground of the whole slice behind the part that is reached; it has no pattern */
export function getFunnelPyramidSliceFill(
  chart: Chart,
  seriesIndex: number,
  color: string,
  { x, y, w, h }: Rectangle,
  isBackground = false,
): Fill {
  // A slice takes its pattern from the first group of its series.
  const pattern = Styles.getPattern(chart, seriesIndex, 0);
  if (pattern && !isBackground) return new PatternFill(pattern, color, null, getPatternTurn(chart));
  if (!hasGradients(chart)) return new SolidFill(color);
  const [angle, bounds] = [Types.isPyramid(chart) ? 180 : 90, [x, y, w, h]];
  if (chart.getOptions().styleDefaults.threeDEffect !== 'on') return makeGradient(angle, color, bounds);
  // These colours pair up with the stops below: darker at the start, lightest at 0.65, the slice's
  // own colour at the end. A colour added here needs a stop as well.
  const colors = [ColorUtils.adjustHSL(color, 0, 0, -0.1), ColorUtils.adjustHSL(color, 0, 0, 0.12), color];
  return new LinearGradientFill(angle, colors, null, [0, 0.65, 1], bounds);
}

/** Vertical funnels are drawn lying on their side, so their patterns must be turned back. */
function getPatternTurn(chart: Chart): Matrix | null {
  // Pyramids get the turn whatever their orientation; a funnel gets it only if it is explicitly
  // vertical. The two matrices are quarter turns in opposite directions, chosen by the reading
  // direction.
  if (chart.getOptions().orientation !== 'vertical' && !Types.isPyramid(chart)) return null;
  return Agent.isRightToLeft(chart.getCtx()) ? new Matrix(0, -1, 1, 0) : new Matrix(0, 1, -1, 0);
}
