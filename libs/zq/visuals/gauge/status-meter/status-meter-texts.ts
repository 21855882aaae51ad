import {
  ClipPath,
  ColorUtils,
  Container,
  CSSStyle,
  OutputText,
  Rectangle,
  ResourceUtils,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import { BarAxis } from '../bar-geometry';
import { chooseText, drawText, fitStyle } from '../gauge-labels';
import { LumoGaugeRenderer } from '../gauge-renderer';
import { getMetricLabels } from '../gauge-texts';
import type { StatusMeterGauge } from './status-meter-gauge';
import type { StatusMeterGaugeOptions } from './status-meter-options';
import { getIndicatorColor, getPlotSections } from './status-meter-values';

/** How much of a gauge its value may take beside it. */
const LARGEST_PART = 0.4;
/** Texts that filled the height of a bar would look crammed. */
const TEXT_HEIGHT = 0.8;
const TEXT_GAP = 8;

/** A drawn bar. */
interface Bar {
  axis: BarAxis;
  bounds: Rectangle;
  indicator: Rectangle;
}

function isWithLabel({ metricLabel }: StatusMeterGaugeOptions): boolean {
  return metricLabel.position === 'withLabel' || metricLabel.position === 'withTitle';
}

export function _hasMetricLabelOutsidePlotArea(options: StatusMeterGaugeOptions): boolean {
  const { position = 'auto' } = options.metricLabel;
  return (
    position === 'auto' || position === 'outsidePlotArea' || (isWithLabel(options) && !options.label.text)
  );
}

interface FittedText {
  text: string;
  style: CSSStyle;
  /** That of the widest value of the range. */
  width: number;
}

/** Gives a text a style in which the texts of the bounds behind it would fit, too. */
function fitRange(gauge: StatusMeterGauge, room: Rectangle, texts: string[]): FittedText {
  const context = gauge.getCtx();
  const style = gauge.getOptions().metricLabel.style.clone();
  if (!style.getStyle('font-size')) {
    const text = new OutputText(context);
    text.setCSSStyle(style);
    style.setStyle('font-size', LumoGaugeRenderer.calcLabelFontSize(texts, text, room));
  }
  return { text: texts[0], style, width: TextUtils.getMaxTextStringWidth(context, texts, style) };
}

/** A value whose short text is as long as any up to a bound: 88.8 thousand for a million. */
function toWidest(bound: number): number {
  const size = Math.abs(bound);
  if (size <= 1000) return 0.888 * bound;
  return Math.sign(bound) * 88.8 * 1000 ** (Math.ceil(Math.log10(size) / 3) - 1);
}

/**
 * The value as a text for some room, short where the whole number would break. The values of the whole range fit in its
 * style, so that texts keep their size and the bar its length.
 * @param lineWidth for a text that has to take one line. Its room then only tells its size.
 */
export function fitMetricLabel(gauge: StatusMeterGauge, room: Rectangle, lineWidth?: number): FittedText {
  const { min, max, value, metricLabel } = gauge.getOptions();
  const write = (number: number) => LumoGaugeRenderer.getFormattedMetricLabel(number, gauge);
  const whole = fitRange(gauge, room, [value as number, min, max].map(write));
  if (whole.width <= (lineWidth ?? room.w)) return whole;
  const choose = (texts: string[]) => chooseText(gauge.getCtx(), texts, metricLabel.style, room, lineWidth);
  const widest = [min, max].map((bound) =>
    choose([write(bound), ...getMetricLabels(toWidest(bound), gauge)]),
  );
  return fitRange(gauge, room, [choose(getMetricLabels(value as number, gauge)), ...widest]);
}

/** Draws the value beside a bar or above a column, and takes its room from the bounds. */
export function _renderMetricLabelOutsidePlotArea(
  gauge: StatusMeterGauge,
  container: Container,
  bounds: Rectangle,
): void {
  const { metricLabel, orientation, __layout } = gauge.getOptions();
  if (metricLabel.rendered === 'off') return;
  const context = gauge.getCtx();
  const axis = new BarAxis(context, orientation);
  const length = axis.getLength(bounds);
  const room = axis.cut(bounds, length * (1 - LARGEST_PART), length);
  const textRoom = new Rectangle(0, 0, room.w, room.h * TEXT_HEIGHT);
  const { text: content, style, width } = fitMetricLabel(gauge, textRoom, room.w);
  const height = TextUtils.getTextStringHeight(context, style);
  if (width > room.w || height > room.h) return;
  const size = axis.isVertical ? height : Math.ceil(width);
  const { x, y, w, h } = axis.cut(bounds, length - size, length);
  const text = new OutputText(context, content, x + w / 2, y + h / 2);
  text.setCSSStyle(style);
  text.alignMiddle();
  text.alignCenter();
  container.addChild(text);
  Object.assign(bounds, axis.cut(bounds, 0, length - size - __layout.labelGap));
}

/** Lets a text in a box stand out from what lies below it, also where that is the indicator in part. */
function drawOverBar(
  gauge: StatusMeterGauge,
  container: Container,
  { axis, bounds, indicator }: Bar,
  box: Rectangle,
  draw: (layer: Container, color: string) => void,
): void {
  const options = gauge.getOptions();
  const covered = axis.getLength(indicator);
  const grounds: [Rectangle, string][] = [
    [axis.cut(bounds, 0, covered), getIndicatorColor(options)],
    [axis.cut(bounds, covered, axis.getLength(bounds)), getPlotSections(options)[0].color],
  ];
  const touched = grounds.filter(([part]) => part.getIntersection(box));
  for (const [{ x, y, w, h }, ground] of touched) {
    const layer = new Container(gauge.getCtx());
    layer.setMouseEnabled(false);
    if (touched.length > 1) {
      const clipPath = new ClipPath();
      clipPath.addRect(x, y, w, h);
      layer.setClipPath(clipPath);
    }
    container.addChild(layer);
    draw(layer, ColorUtils.getContrastingTextColor(ground));
  }
}

/** Where the value stands in the plot area. */
function placeMetricLabel({ axis, bounds, indicator }: Bar, position: string, size: number): Rectangle {
  const [covered, length] = [axis.getLength(indicator), axis.getLength(bounds)];
  const hasRoomOutside = covered + size <= length;
  if (position === 'outsideIndicatorEdge' && hasRoomOutside) return axis.cut(bounds, covered, covered + size);
  if (!position.endsWith('IndicatorEdge')) {
    const start = (length - size) / 2;
    return axis.cut(bounds, start, start + size);
  }
  const end = Math.max(covered, size);
  return axis.cut(bounds, end - size, end);
}

function drawMetricLabelInside(gauge: StatusMeterGauge, container: Container, bar: Bar): void {
  const { metricLabel } = gauge.getOptions();
  const { axis, bounds } = bar;
  const { text, style, width } = fitMetricLabel(gauge, axis.thin(bounds, TEXT_HEIGHT), bounds.w);
  const height = TextUtils.getTextStringHeight(gauge.getCtx(), style);
  const size = axis.isVertical ? height : width + 2 * TEXT_GAP;
  const box = placeMetricLabel(bar, metricLabel.position ?? 'center', size);
  drawOverBar(gauge, container, bar, box, (layer, color) => drawText(layer, text, style, box, { color }));
}

/** The name, with the value behind it if that is to stand there. */
export function getLabelText(gauge: StatusMeterGauge, room: Rectangle): string {
  const options = gauge.getOptions();
  const { label, value, metricLabel, translations } = options;
  const { text: name = '' } = label;
  if (!name || !isWithLabel(options) || metricLabel.rendered === 'off') return name;
  const texts = getMetricLabels(value as number, gauge).map((text) =>
    ResourceUtils.format(translations?.labelAndValue ?? '', [name, text]),
  );
  return chooseText(gauge.getCtx(), texts, label.style, room);
}

function drawLabelInside(gauge: StatusMeterGauge, container: Container, bar: Bar): void {
  const { label } = gauge.getOptions();
  const { axis, bounds } = bar;
  const length = axis.getLength(bounds) - 2 * TEXT_GAP;
  if (!label.text || length <= 0) return;
  const room = axis.cut(bounds, TEXT_GAP, TEXT_GAP + length);
  const textRoom = axis.thin(room, TEXT_HEIGHT);
  const text = getLabelText(gauge, textRoom);
  const style = fitStyle(gauge.getCtx(), text, label.style, textRoom);
  const width = Math.ceil(TextUtils.getTextStringWidth(gauge.getCtx(), text, style));
  const isCentered = label.position === 'center' || width > length;
  const box = isCentered ? room : axis.cut(bounds, TEXT_GAP, TEXT_GAP + width);
  const ownColor = style.getStyle(CSSStyle.COLOR);
  const draw = (layer: Container, color: string) =>
    drawText(layer, text, style, box, { color: ownColor ?? color });
  drawOverBar(gauge, container, bar, box, draw);
}

/** Draws what is to be read on the bar itself. */
export function drawTextsOnBar(gauge: StatusMeterGauge, container: Container, bar: Bar): void {
  const options = gauge.getOptions();
  if (!bar.axis.isVertical) drawLabelInside(gauge, container, bar);
  const isInside = !_hasMetricLabelOutsidePlotArea(options) && !isWithLabel(options);
  if (isInside && options.metricLabel.rendered !== 'off') drawMetricLabelInside(gauge, container, bar);
}
