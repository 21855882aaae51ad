import {
  ColorUtils,
  type Container,
  CSSStyle,
  OutputText,
  type Rectangle,
  SelectionEffectUtils,
  type Shape,
  Stroke,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Data from '../model/data';
import * as Styles from '../model/styles';
import { getFunnelPyramidSliceFill } from '../plot/fills';

/** Between the edges of a slice and its label, in pixels. */
const LABEL_MARGIN = 4;

/** Fills a slice, or the ground behind the part of it that is reached. */
export function paintSlice(
  chart: Chart,
  seriesIndex: number,
  shape: Shape,
  color: string,
  bounds: Rectangle,
  isBackground = false,
): void {
  shape.setFill(getFunnelPyramidSliceFill(chart, seriesIndex, color, bounds, isBackground));
  const borderColor = Styles.getBorderColor(chart, seriesIndex, 0);
  if (borderColor) shape.setSolidStroke(borderColor, 1, Styles.getBorderWidth(chart, seriesIndex, 0));
  const inner = new Stroke(Styles.getSelectedInnerColor(chart), 1, 2, true);
  shape.setHoverStroke(inner, new Stroke(SelectionEffectUtils.getHoverBorderColor(color), 1, 4, true));
  shape.setSelectedStroke(inner, new Stroke(Styles.getSelectedOuterColor(chart), 1, 6, true));
  const [className, style] = [
    Styles.getClassName(chart, seriesIndex, 0),
    Styles.getStyle(chart, seriesIndex, 0),
  ];
  if (className) shape.setClassName(className);
  if (style) shape.setStyle(style);
}

/** Writes the name of a slice into it, or nothing where there is no room. */
export function createSliceLabel(
  chart: Chart,
  seriesIndex: number,
  color: string,
  maxWidth: number,
  maxHeight: number,
  container: Container,
): OutputText | null {
  const label = new OutputText(chart.getCtx(), getLabelText(chart, seriesIndex));
  label.setCSSStyle(getLabelStyle(chart, seriesIndex, color));
  label.alignCenter();
  label.alignMiddle();
  label.setMouseEnabled(false);
  const fits = TextUtils.fitText(label, maxWidth - 2 * LABEL_MARGIN, maxHeight, container);
  return fits ? label : null;
}

/** The name of the series, unless the application says something else. */
function getLabelText(chart: Chart, seriesIndex: number): string {
  return Styles.chooseLabel(chart, Data.getSeriesLabel(chart, seriesIndex), seriesIndex, 0);
}

function getLabelStyle(chart: Chart, seriesIndex: number, color: string): CSSStyle {
  const { _dataLabelStyle, dataLabelStyle } = chart.getOptions().styleDefaults;
  const item = Data.getDataItem(chart, seriesIndex, 0);
  const own = typeof item === 'object' ? item?.labelStyle : null;
  const styles = [dataLabelStyle, own].map((style) => new CSSStyle(Array.isArray(style) ? style[0] : style));
  const contrast = new CSSStyle({ color: ColorUtils.getContrastingTextColor(color) });
  return CSSStyle.mergeStyles([_dataLabelStyle, contrast, ...styles]);
}
