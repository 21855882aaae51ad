/*
 * Wraps a single text in a group and puts a ground behind it once a style has one. Getters ask the
 * text, while setters change it and then let `followText` fit the ground to its new box. Position
 * and alignment belong to the text, so the group itself is not moved by them.
 */
import type { Rectangle } from '../geometry/rectangle';
import type { Displayable } from '../scene/displayable';
import { addMargin } from '../scene/measuring';
import type { LumoContext } from '../scene/rendering-context';
import type { CSSStyle } from '../style/css-style';
import { type HorizontalAlignment, OutputText } from './output-text';
import { addContrastingColor, addPadding, BACKGROUND_PADDING, TextBackground } from './text-background';
import { TextContainer } from './text-container';
import type { VerticalAlignment } from './text-utils';

/** A text of one line on a ground of its own, once a style asks for one. */
export class BackgroundOutputText extends TextContainer {
  static readonly _PADDING = BACKGROUND_PADDING;

  declare TextInstance: OutputText;
  declare private background: TextBackground | null;

  constructor(
    context: LumoContext,
    text?: unknown,
    x?: number,
    y?: number,
    style?: CSSStyle | null,
    id?: unknown,
  ) {
    super(context, 'g', id);
    // Has to be set before the style is applied below, which may put a ground here.
    this.background = null;
    this.TextInstance = new OutputText(context, text, x, y);
    this.addChild(this.TextInstance);
    this.setCSSStyle(style);
  }

  static _hasBackgroundStyles(style?: CSSStyle | null): boolean {
    return style?.hasBackgroundStyles() ?? false;
  }

  getTextString(): string {
    return this.TextInstance.getTextString();
  }

  setTextString(text?: unknown): this {
    this.TextInstance.setTextString(text);
    // A longer or shorter text changes the box, so the ground would keep the old width without
    // this.
    return this.followText();
  }

  isTruncated(): boolean {
    return this.TextInstance.isTruncated();
  }

  getUntruncatedTextString(): string {
    return this.TextInstance.getUntruncatedTextString();
  }

  _showTruncated(text: string): void {
    this.TextInstance._showTruncated(text);
    this.followText();
  }

  getX(): number {
    return this.TextInstance.getX();
  }

  setX(x: number): this {
    this.TextInstance.setX(x);
    return this.followText();
  }

  getY(): number {
    return this.TextInstance.getY();
  }

  setY(y: number): this {
    this.TextInstance.setY(y);
    return this.followText();
  }

  getHorizAlignment(): HorizontalAlignment {
    return this.TextInstance.getHorizAlignment();
  }

  setHorizAlignment(alignment: HorizontalAlignment): void {
    this.TextInstance.setHorizAlignment(alignment);
    this.followText();
  }

  getVertAlignment(): VerticalAlignment {
    return this.TextInstance.getVertAlignment();
  }

  setVertAlignment(alignment: VerticalAlignment): void {
    this.TextInstance.setVertAlignment(alignment);
    this.followText();
  }

  alignAuto(): void {
    // Takes the way through the setter, so the ground follows here too.
    this.setVertAlignment('auto');
  }

  /** Gives a text on a coloured ground a colour that can be read there, also in the style itself. */
  override setCSSStyle(style?: CSSStyle | null): void {
    addContrastingColor(style);
    super.setCSSStyle(style);
    this.TextInstance.setCSSStyle(style);
    // Made once, at the first style that asks for it, and kept for later ones. Index 0 draws it
    // behind the text.
    if (!this.background && BackgroundOutputText._hasBackgroundStyles(style)) {
      this.background = this.CreateBackground(this.context, this.TextInstance);
      this.addChildAt(this.background, 0);
    }
    this.background?.setTextStyle(style);
    // Comes last, because the new style may have changed the size of the text.
    this.followText();
  }

  CreateBackground(context: LumoContext, text: OutputText): TextBackground {
    const background = new TextBackground(context);
    // A first box from the text as it is now; `followText` sets it again whenever the text
    // changes.
    background._setBox(addPadding(text.getDimensions()));
    return background;
  }

  /** The box of the ground, whether there is one or not. */
  override getDimensions(target?: Displayable | null): Rectangle {
    // The padded box is in the group's own coordinates until it is converted for the target.
    return this.ConvertCoordSpaceRect(addPadding(this.TextInstance.getDimensions()), target);
  }

  override GetElemDimensionsWithStroke(): Rectangle {
    const stroke = (this.background ?? this.TextInstance).getStroke();
    // A stroke lies half outside its shape, so a width of 2 adds a margin of 1. Without a stroke
    // nothing is added.
    return addMargin(this.getDimensions(), (stroke?.getWidth() ?? 0) / 2);
  }

  /**
   * To be called after each change that moves or resizes the text. Without a ground it does
   * nothing, and it returns the object so that setters can be chained.
   */
  private followText(): this {
    this.background?._setBox(this.getDimensions());
    return this;
  }
}
