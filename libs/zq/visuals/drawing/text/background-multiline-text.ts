/*
 * Adds an optional ground to wrapped text: a style creates it, wrapping leaves room for its
 * padding, and each alignment of the lines fits its box to them anew.
 */
import type { Rectangle } from '../geometry/rectangle';
import type { LumoContext } from '../scene/rendering-context';
import type { CSSStyle } from '../style/css-style';
import { MultilineText } from './multiline-text';
import { addContrastingColor, addPadding, BACKGROUND_PADDING, TextBackground } from './text-background';

/** A text of several lines on a ground of its own, once a style asks for one. */
export class BackgroundMultilineText extends MultilineText {
  declare private background?: TextBackground;

  constructor(
    context: LumoContext,
    text?: unknown,
    x?: number,
    y?: number,
    style?: CSSStyle | null,
    id?: unknown,
    keepsLineBreaks?: boolean,
  ) {
    super(context, text, x, y, id, keepsLineBreaks);
    this.setCSSStyle(style);
  }

  override setCSSStyle(style?: CSSStyle | null): void {
    addContrastingColor(style);
    // The ground must exist before the inherited method runs, since that aligns the lines and
    // thereby sets the box. Index 0 puts it behind them. Later styles reuse it.
    if (!this.background && style?.hasBackgroundStyles()) {
      this.background = new TextBackground(this.context);
      this.addChildAt(this.background, 0);
    }
    this.background?.setTextStyle(style);
    super.setCSSStyle(style);
  }

  override wrapText(maxWidth: number, maxHeight: number, minCharacters?: number): boolean {
    const padding = BACKGROUND_PADDING * this.getLineHeight();
    // Padding is taken off on both sides of the width; the height is passed on whole.
    return super.wrapText(maxWidth - 2 * padding, maxHeight, minCharacters);
  }

  override GetSvgDimensions(): Rectangle {
    return addPadding(super.GetSvgDimensions(), this.getLineHeight());
  }

  override _alignVerticalText(): this {
    super._alignVerticalText();
    // Also runs from the inherited constructor, when there is no ground yet.
    this.background?._setBox(this.GetSvgDimensions());
    return this;
  }
}
