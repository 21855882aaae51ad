import {
  type Container,
  type Context,
  CSSStyle,
  Dimension,
  MultilineText,
  type OutputText,
  type Rectangle,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import type { LumoGauge } from './gauge';
import { getEmptyText } from './gauge-texts';

export interface TextPlacement {
  /** Default: the colour of the style, or that of the page's texts. */
  color?: string | null;
  /** Where the text stands in its box. Default: in the middle. */
  verticalAlign?: string | null;
}

/** A style with a font size: its own, or else the largest at which a text fits some room. */
export function fitStyle(context: Context, content: string, style: CSSStyle, { w, h }: Rectangle): CSSStyle {
  const fitted = style.clone();
  if (!style.getStyle('font-size')) {
    fitted.setStyle('font-size', TextUtils.getOptimalFontSize(context, content, style, new Dimension(w, h)));
  }
  return fitted;
}

/**
 * The first of some texts, from long to short, in which no number breaks. If there is none, the last one that isn't cut
 * off: "247…" isn't 247 million.
 * @param lineWidth for a text that has to take one line. Its room then only tells its size.
 */
export function chooseText(
  context: Context,
  texts: readonly string[],
  style: CSSStyle,
  room: Rectangle,
  lineWidth?: number,
): string {
  const isNarrow = (text: string, parts: string[], width: number) =>
    TextUtils.getMaxTextStringWidth(context, parts, fitStyle(context, text, style, room)) <= width;
  if (lineWidth !== undefined) return texts.find((text) => isNarrow(text, [text], lineWidth)) ?? texts[0];
  const uncut = texts.filter((text) => {
    const block = new MultilineText(context, text);
    block.setCSSStyle(fitStyle(context, text, style, room));
    return block.wrapText(room.w, room.h) && !block.isTruncated();
  });
  return uncut.find((text) => isNarrow(text, getNumbers(text), room.w)) ?? uncut.at(-1) ?? texts[0];
}

/** In some languages there are blanks in them. */
function getNumbers(text: string): string[] {
  return text.split(/\s(?!\p{N})/u).filter((part) => /\p{N}/u.test(part));
}

/** Draws a text in the middle of a box, and tells whether there was room for it. */
export function drawText(
  container: Container,
  content: string,
  style: CSSStyle,
  bounds: Rectangle,
  { color, verticalAlign }: TextPlacement = {},
): boolean {
  const text = new MultilineText(container.getCtx(), content);
  const ownStyle = fitStyle(container.getCtx(), content, style, bounds);
  if (color) ownStyle.setStyle(CSSStyle.COLOR, color);
  text.setCSSStyle(ownStyle);
  if (!TextUtils.fitText(text, bounds.w, bounds.h, container)) return false;
  const { x, y } = bounds.getCenter();
  text.setHorizAlignment('center');
  text.setX(x);
  text.setVertAlignment(TextUtils.V_ALIGN_MIDDLE);
  const room = bounds.h - text.getDimensions().h;
  if (verticalAlign === 'top') text.setY(y - room / 2);
  else text.setY(verticalAlign === 'bottom' ? y + room / 2 : y);
  return true;
}

/** Draws the name of what the gauge shows. */
export function renderLabel(
  gauge: LumoGauge,
  container: Container,
  bounds: Rectangle,
  color?: string | null,
  verticalAlign?: string | null,
): boolean {
  const { text, style } = gauge.getOptions().label;
  return Boolean(text) && drawText(container, text as string, style, bounds, { color, verticalAlign });
}

/** The largest font size at which all of some texts fit a box. */
export function calcLabelFontSize(texts: readonly string[], text: OutputText, bounds: Rectangle): string {
  let [widest, width] = ['', -1];
  for (const candidate of texts) {
    text.setTextString(candidate);
    const { w } = text.getDimensions();
    if (w > width) [widest, width] = [candidate, w];
  }
  text.setTextString(widest);
  const room = new Dimension(bounds.w, bounds.h);
  return TextUtils.getOptimalFontSize(text.getCtx(), widest, text.getCSSStyle(), room);
}

/** Says why there is nothing else to see. */
export function renderEmptyText(gauge: LumoGauge, container: Container, space: Rectangle): void {
  const { _statusMessageStyle: style } = gauge.getOptions();
  if (!style.getStyle('font-size')) style.setStyle('font-size', '13px');
  const events = gauge.getEventManager();
  if (events) gauge.renderEmptyText(container, getEmptyText(gauge), space, events, style);
}
