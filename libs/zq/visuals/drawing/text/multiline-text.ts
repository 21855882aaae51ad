import { Rectangle } from '../geometry/rectangle';
import type { LumoContext } from '../scene/rendering-context';
import type { CSSStyle } from '../style/css-style';
import { breakLines } from './line-breaking';
import { type HorizontalAlignment, OutputText } from './output-text';
import { TextContainer } from './text-container';
import { truncateText } from './text-fitting';
import { getTextStringHeight, getTextStringWidth } from './text-measuring';
import type { VerticalAlignment } from './text-utils';

/** How many of the lines after the first one stand above the block's y, as a part of them. */
const PARTS_ABOVE: Record<VerticalAlignment, number> = {
  auto: 0,
  top: 0,
  middle: 0.5,
  central: 0.5,
  bottom: 1,
};

/** A text that takes as many lines as it needs. */
export class MultilineText extends TextContainer {
  static readonly H_ALIGN_LEFT = OutputText.H_ALIGN_LEFT;
  static readonly H_ALIGN_RIGHT = OutputText.H_ALIGN_RIGHT;
  static readonly V_ALIGN_TOP = OutputText.V_ALIGN_TOP;
  static readonly V_ALIGN_MIDDLE = OutputText.V_ALIGN_MIDDLE;
  static readonly V_ALIGN_CENTRAL = OutputText.V_ALIGN_CENTRAL;
  static readonly V_ALIGN_BOTTOM = OutputText.V_ALIGN_BOTTOM;

  declare private text: string;
  /** The first one has the properties of all. */
  declare private lines: OutputText[];
  declare private keepsLineBreaks: boolean;
  declare private maxLines: number;
  declare private truncated: boolean;
  declare private y: number;

  /** @param keepsLineBreaks whether line breaks in the text start new lines. Otherwise they are blanks. */
  constructor(
    context: LumoContext,
    text?: unknown,
    x?: number,
    y = 0,
    id?: unknown,
    keepsLineBreaks = false,
  ) {
    super(context, 'g', id);
    this.keepsLineBreaks = keepsLineBreaks;
    this.maxLines = Number.POSITIVE_INFINITY;
    this.y = y;
    this.lines = [new OutputText(context, '', x, y)];
    this.addChild(this.lines[0]);
    this.setTextString(text);
  }

  /** All of the text, with its line breaks. */
  getTextString(): string {
    return this.text;
  }

  setTextString(text?: unknown): this {
    this.text = String(text ?? '');
    this.showLines(this.getPieces());
    return this;
  }

  isTruncated(): boolean {
    return this.truncated;
  }

  getUntruncatedTextString(): string {
    return this.text;
  }

  getX(): number {
    return this.lines[0].getX();
  }

  setX(x: number): this {
    for (const line of this.lines) line.setX(x);
    return this._alignVerticalText();
  }

  getY(): number {
    return this.y;
  }

  setY(y: number): this {
    this.y = y;
    return this._alignVerticalText();
  }

  getYAlignCoord(): number {
    return this.y;
  }

  setHorizAlignment(alignment: HorizontalAlignment): void {
    for (const line of this.lines) line.setHorizAlignment(alignment);
    this._alignVerticalText();
  }

  /** What part of all lines together stands at y. */
  setVertAlignment(alignment: VerticalAlignment): void {
    for (const line of this.lines) line.setVertAlignment(alignment);
    this._alignVerticalText();
  }

  override setCSSStyle(style?: CSSStyle | null): void {
    super.setCSSStyle(style);
    for (const line of this.lines) line.setCSSStyle(style);
    this._alignVerticalText();
  }

  /** Takes effect the next time that the text is wrapped or fitted. */
  setMaxLines(count: number): void {
    this.maxLines = count;
  }

  isWrapEnabled(): boolean {
    return this.getCSSStyle()?.getStyle('white-space') !== 'nowrap';
  }

  getLineCount(): number {
    return this.lines.length;
  }

  /** From one line to the next, in pixels. */
  getLineHeight(): number {
    return getTextStringHeight(this.context, this.getCSSStyle());
  }

  _getTextLines(): readonly OutputText[] {
    return this.lines;
  }

  /**
   * Breaks the whole text into lines of a width, and shortens the last one if there is no room for more. Tells whether
   * the text can be drawn so.
   * @param maxHeight pixels for all lines, which may be infinite
   * @param minCharacters how much of a shortened text must be left
   */
  wrapText(maxWidth: number, maxHeight: number, minCharacters = 1): boolean {
    const room = Math.min(this.maxLines, Math.floor(maxHeight / this.getLineHeight()));
    const mayWrap = this.keepsLineBreaks || this.isWrapEnabled();
    const fits = (line: string) => getTextStringWidth(this.context, line, this.getCSSStyle()) <= maxWidth;
    const broken = room < 1 ? null : this.breakPieces(mayWrap ? room : 1, fits);
    if (!broken) return false;
    const { texts, isCut } = broken;
    this.showLines(texts);
    const rest = texts.pop() as string;
    this.truncated = isCut || !fits(rest);
    if (!this.truncated) return true;
    const shown = texts.join(' ').length;
    const last = this.lines[this.lines.length - 1];
    const hasRoom = truncateText(last, maxWidth, Math.max(minCharacters - shown, 0));
    // A ground behind the lines fits what is left.
    this._alignVerticalText();
    return hasRoom;
  }

  /** Called when the text is fitted into a space. */
  __fitText(maxWidth: number, maxHeight: number, minCharacters: number): boolean {
    const fits = this.wrapText(maxWidth, maxHeight, minCharacters);
    if (!fits) this.removeFromParent();
    return fits;
  }

  override GetSvgDimensions(): Rectangle {
    const boxes = this.lines.map((line) => line.getDimensions());
    return new Rectangle(
      Math.min(...boxes.map(({ x }) => x)),
      Math.min(...boxes.map(({ y }) => y)),
      Math.max(...boxes.map(({ w }) => w)),
      boxes.reduce((height, { h }) => height + h, 0),
    );
  }

  override CanOptimizeDimensions(): boolean {
    return false;
  }

  /** Puts each line in its place by the first one's alignment. */
  _alignVerticalText(): this {
    const lineHeight = this.getLineHeight();
    const alignment = this.lines[0].getVertAlignment();
    const above = PARTS_ABOVE[alignment] * (this.lines.length - 1);
    this.lines.forEach((line, i) => {
      line.setY(this.y + (i - above) * lineHeight);
    });
    return this;
  }

  /** The texts that must stand on lines of their own. */
  private getPieces(): string[] {
    const pieces = this.keepsLineBreaks ? this.text.trim().split(/\n+/) : [this.text];
    return pieces.map((piece) => piece.replace(/\s+/g, ' ').trim());
  }

  /** Gives the lines that there is room for, and whether pieces are left that would need others. */
  private breakPieces(
    maxLines: number,
    fits: (line: string) => boolean,
  ): { texts: string[]; isCut: boolean } | null {
    const texts: string[] = [];
    for (const piece of this.getPieces()) {
      const room = maxLines - texts.length;
      if (room === 0) return { texts, isCut: true };
      const broken = breakLines(piece, room, fits);
      if (!broken) return null;
      texts.push(...broken);
    }
    return { texts, isCut: false };
  }

  private showLines(texts: readonly string[]): void {
    const [first] = this.lines;
    for (const line of this.lines.splice(texts.length)) line.removeFromParent();
    while (this.lines.length < texts.length) this.lines.push(first.copyShape());
    this.lines.forEach((line, i) => {
      line.setTextString(texts[i]);
      if (!this.contains(line)) this.addChild(line);
    });
    this.truncated = false;
    this._alignVerticalText();
  }
}
