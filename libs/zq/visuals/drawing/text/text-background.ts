import { Rectangle } from '../geometry/rectangle';
import { Stroke } from '../paint/stroke';
import type { LumoContext } from '../scene/rendering-context';
import { Rect } from '../shapes/rect';
import { ColorUtils } from '../style/colors';
import { CSSStyle } from '../style/css-style';

/** How far the ground reaches beyond the text on each side, as a part of the text's height. */
export const BACKGROUND_PADDING = 0.2;

/** Lets the text be read on its ground where the style says nothing of its colour. Changes the style. */
export function addContrastingColor(style?: CSSStyle | null): void {
  const ground = style?.getStyle(CSSStyle.BACKGROUND_COLOR);
  // Through a transparent one the page shows, which has its own colour for texts.
  if (ground && ColorUtils.getAlpha(ground) > 0 && !style?.getStyle(CSSStyle.COLOR)) {
    style?.setStyle(CSSStyle.COLOR, ColorUtils.getContrastingTextColor(ground));
  }
}

/** The box of the ground for a text's own. */
export function addPadding({ x, y, w, h }: Rectangle, lineHeight = h): Rectangle {
  const padding = lineHeight * BACKGROUND_PADDING;
  return new Rectangle(x - padding, y, w + 2 * padding, h);
}

/** The ground behind a text, with the border that the text's style asks for. */
export class TextBackground extends Rect {
  constructor(context: LumoContext) {
    super(context, 0, 0, 0, 0);
    this.setMouseEnabled(false);
  }

  /** A style without a border leaves that of an earlier one. */
  setTextStyle(style?: CSSStyle | null): void {
    const ground = style?.getStyle(CSSStyle.BACKGROUND_COLOR);
    if (ground) this.setSolidFill(ground);
    else this.setInvisibleFill();
    const color = style?.getStyle(CSSStyle.BORDER_COLOR);
    if (style && color) {
      const width = style.getBorderWidth() || CSSStyle.toNumber(style.getStyle(CSSStyle.BORDER_WIDTH) ?? 1);
      this.setStroke(new Stroke(color, 1, width));
    }
    const radius = style?.getStyle(CSSStyle.BORDER_RADIUS);
    if (radius) this.setCSSStyle(new CSSStyle({ borderRadius: radius }));
  }
}
