import {
  type Container,
  type CSSStyle,
  type HorizontalAlignment,
  Matrix,
  OutputText,
  Rectangle,
  TextUtils,
} from 'zqs/zqlumo-toolkit';

/** Where in a box a text stands by its x. */
const PARTS: Record<HorizontalAlignment, number> = { left: 0, center: 0.5, right: 1 };

/**
 * Writes a text into a box, in the middle of its height. Nothing where none of it has room.
 * @param color in place of the one of the style
 */
export function drawLabel(
  container: Container,
  text: string | null | undefined,
  { x, y, w, h }: Rectangle,
  style: CSSStyle,
  alignment: HorizontalAlignment = OutputText.H_ALIGN_CENTER,
  color?: string | null,
): OutputText | null {
  if (!text || w <= 0) return null;
  const label = new OutputText(container.getCtx(), text, x + w * PARTS[alignment], y + h / 2);
  label.setHorizAlignment(alignment);
  label.alignMiddle();
  label.setCSSStyle(style);
  if (color) label.setSolidFill(color);
  // What is as large as it was measured has room, give or take the last digits.
  return TextUtils.fitText(label, w + 1, h + 1, container) ? label : null;
}

/** In pixels. */
const SMALLEST_COUNT = 9;

/** Writes a number, smaller if need be. Part of it would be another one, so it is rather left out. */
export function drawCount(
  container: Container,
  text: string,
  box: Rectangle,
  style: CSSStyle,
  alignment?: HorizontalAlignment,
  color?: string,
): OutputText | null {
  for (const current of [style, style.clone().setStyle('font-size', SMALLEST_COUNT)]) {
    const label = drawLabel(container, text, box, current, alignment, color);
    if (!label?.isTruncated()) return label;
    label.removeFromParent();
    label.destroy();
  }
  return null;
}

/** Writes a text that reads upwards. */
export function drawUpwardLabel(
  container: Container,
  text: string | null | undefined,
  { x, y, w, h }: Rectangle,
  style: CSSStyle,
): OutputText | null {
  const label = drawLabel(container, text, new Rectangle(-h / 2, -w / 2, h, w), style);
  label?.setMatrix(new Matrix().rotate(-Math.PI / 2).translate(x + w / 2, y + h / 2));
  return label;
}

/** The height of a line of text, with some room around it. */
export function getLineHeight(container: Container, style: CSSStyle, padding: number): number {
  return Math.ceil(TextUtils.getTextStringHeight(container.getCtx(), style)) + padding;
}
