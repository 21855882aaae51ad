import type { Rectangle } from '../geometry/rectangle';
import { Agent } from '../page/agent';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';
import { Shape } from '../shapes/shape';
import { CSSStyle } from '../style/css-style';
import { markBrackets } from './bracket-marks';
import { Icon, type IconOptions } from './icon';
import { getTextStringDimensions, getTextStringHeight } from './text-measuring';
import { TextUtils, type VerticalAlignment } from './text-utils';

export type HorizontalAlignment = 'left' | 'center' | 'right';

/** What SVG calls the place of a text that stands at its y. Without one it is the baseline. */
const BASELINES: Record<VerticalAlignment, string | null> = {
  top: 'text-before-edge',
  middle: 'middle',
  central: 'central',
  bottom: 'text-after-edge',
  auto: null,
};

/** How much of a line lies above its y. */
const PARTS_ABOVE: Record<Exclude<VerticalAlignment, 'auto'>, number> = {
  top: 0,
  middle: 0.5,
  central: 0.4,
  bottom: 1,
};

/** How much of a text lies left of its x. */
const PARTS_LEFT: Record<HorizontalAlignment, number> = { left: 0, center: 0.5, right: 1 };

const FONT_PROPERTIES = [...CSSStyle.getTextMeasurementProperties(), 'text-decoration'];

/** A text of one line. Give it its style as a record: what classes add isn't measured. */
export class OutputText extends Shape {
  static readonly H_ALIGN_LEFT = 'left';
  static readonly H_ALIGN_CENTER = 'center';
  static readonly H_ALIGN_RIGHT = 'right';
  static readonly V_ALIGN_TOP = TextUtils.V_ALIGN_TOP;
  static readonly V_ALIGN_MIDDLE = TextUtils.V_ALIGN_MIDDLE;
  static readonly V_ALIGN_CENTRAL = TextUtils.V_ALIGN_CENTRAL;
  static readonly V_ALIGN_BOTTOM = TextUtils.V_ALIGN_BOTTOM;
  static readonly V_ALIGN_AUTO = TextUtils.V_ALIGN_AUTO;
  static readonly TEXT_ANCHOR = 'text-anchor';

  declare private x: number;
  declare private y: number;
  declare private text: string;
  /** The whole text while only a part of it is shown. */
  declare private untruncatedText: string | null;
  declare private horizAlign: HorizontalAlignment;
  declare private vertAlign: VerticalAlignment;

  constructor(context: LumoContext, text?: unknown, x = 0, y = 0, id?: unknown) {
    super(context, 'text', id);
    this.x = x;
    this.y = y;
    this.setHorizAlignment(OutputText.H_ALIGN_LEFT);
    this.setVertAlignment(OutputText.V_ALIGN_TOP);
    this.setTextString(text);
    this.setX(x);
    this.takeSurroundingColor();
    // Of what the text says, its item speaks.
    this.setAriaProperty('hidden', 'true', true);
  }

  /** What is shown: all of the text, or its start and an ellipsis. */
  getTextString(): string {
    return this.text;
  }

  setTextString(text?: unknown): this {
    this.untruncatedText = null;
    return this.showText(String(text ?? '').trim());
  }

  isTruncated(): boolean {
    return this.untruncatedText !== null;
  }

  getUntruncatedTextString(): string {
    return this.untruncatedText ?? this.text;
  }

  _showTruncated(text: string): void {
    this.untruncatedText ??= this.text;
    this.showText(text);
  }

  getX(): number {
    return this.x;
  }

  setX(x: number): this {
    this.x = x;
    return this.SetSvgProperty('x', x, 0);
  }

  getY(): number {
    return this.y;
  }

  setY(y: number): this {
    this.y = y;
    const shift = this.isShifted() ? TextUtils.getBaselineTranslation(this) : 0;
    return this.SetSvgProperty('y', y + shift, 0);
  }

  getHorizAlignment(): HorizontalAlignment {
    return this.horizAlign;
  }

  /** Whether the text starts at its x, has its middle there or ends there, always from left to right. */
  setHorizAlignment(alignment: HorizontalAlignment): void {
    this.horizAlign = alignment;
    const isLeft = alignment === OutputText.H_ALIGN_LEFT;
    const isCenter = alignment === OutputText.H_ALIGN_CENTER;
    // Where people read from right to left, a text starts at its right end.
    const isStart = isLeft !== Agent.isRightToLeft(this.context);
    const anchor = isStart ? 'start' : 'end';
    this.SetSvgProperty(OutputText.TEXT_ANCHOR, isCenter ? 'middle' : anchor, 'start');
  }

  alignLeft(): void {
    this.setHorizAlignment(OutputText.H_ALIGN_LEFT);
  }

  alignCenter(): void {
    this.setHorizAlignment(OutputText.H_ALIGN_CENTER);
  }

  alignRight(): void {
    this.setHorizAlignment(OutputText.H_ALIGN_RIGHT);
  }

  getVertAlignment(): VerticalAlignment {
    return this.vertAlign;
  }

  /** What part of the line stands at its y. Ignores what is no alignment. */
  setVertAlignment(alignment: VerticalAlignment): void {
    if (!Object.hasOwn(BASELINES, alignment)) return;
    this.vertAlign = alignment;
    this.SetSvgProperty('dominant-baseline', this.isShifted() ? null : BASELINES[alignment]);
    this.setY(this.y);
  }

  alignTop(): void {
    this.setVertAlignment(OutputText.V_ALIGN_TOP);
  }

  alignMiddle(): void {
    this.setVertAlignment(OutputText.V_ALIGN_MIDDLE);
  }

  alignCentral(): void {
    this.setVertAlignment(OutputText.V_ALIGN_CENTRAL);
  }

  alignBottom(): void {
    this.setVertAlignment(OutputText.V_ALIGN_BOTTOM);
  }

  /** Puts the baseline at y. */
  alignAuto(): void {
    this.setVertAlignment(OutputText.V_ALIGN_AUTO);
  }

  /** Takes the font and the colour of a style. A fill that is set afterwards wins over the colour. */
  override setCSSStyle(style?: CSSStyle | null): void {
    const previousColor = this.getCSSStyle()?.getStyle(CSSStyle.COLOR);
    super.setCSSStyle(style);
    for (const name of FONT_PROPERTIES) this.SetSvgProperty(name, style?.getStyle(name));
    const color = style?.getStyle(CSSStyle.COLOR);
    if (color) this.setSolidFill(color);
    else if (previousColor && this.getFill()?.getColor() === previousColor) this.takeSurroundingColor();
    this.setY(this.y);
  }

  override copyShape(): OutputText {
    const copy = new OutputText(this.context, this.text, this.x, this.y);
    copy.setCSSStyle(this.getCSSStyle());
    copy.setHorizAlignment(this.horizAlign);
    copy.setVertAlignment(this.vertAlign);
    return copy;
  }

  /** Measured by the font alone, so that it is the same before and after drawing. */
  override getDimensions(target?: Displayable | null): Rectangle {
    const box = getTextStringDimensions(this.context, this.text, this.getCSSStyle());
    box.x = this.x - box.w * PARTS_LEFT[this.horizAlign];
    box.y = this.vertAlign === 'auto' ? box.y + this.y : this.y - box.h * PARTS_ABOVE[this.vertAlign];
    return this.ConvertCoordSpaceRect(box, target);
  }

  /** Some scripts make browsers report other heights than those of the line. */
  override GetSvgDimensions(): Rectangle {
    const box = super.GetSvgDimensions();
    box.h = getTextStringHeight(this.context, this.getCSSStyle());
    return box;
  }

  static createIcon(context: LumoContext, options: IconOptions): Icon {
    return new Icon(context, options);
  }

  /** Lets the text look as those around it until a style or a fill says otherwise. */
  private takeSurroundingColor(): void {
    this._releaseFill();
    this.SetSvgProperty('fill', null);
  }

  /** Safari takes the bottom of a line for its middle, so there the text is moved instead. */
  private isShifted(): boolean {
    return this.vertAlign === OutputText.V_ALIGN_BOTTOM && Agent.browser === 'safari';
  }

  private showText(text: string): this {
    this.text = text;
    const drawn = Agent.browser === 'safari' ? markBrackets(text, Agent.isRightToLeft(this.context)) : text;
    // SVG draws only one of several blanks, but all are measured.
    this.element.textContent = drawn.replace(/\s(?=\s)/g, '\u00a0');
    return this;
  }
}
