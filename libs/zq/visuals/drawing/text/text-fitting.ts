import type { Container } from '../scene/container';
import type { Displayable } from '../scene/displayable';
import type { CSSStyle } from '../style/css-style';
import { getTextStringWidth } from './text-measuring';

const ELLIPSIS = '…';

/** A text of one line. */
export interface FittableLine extends Displayable {
  getCSSStyle(): CSSStyle | null;
  getTextString(): string;
  /** All of the text, also while only a part is shown. */
  getUntruncatedTextString(): string;
  setTextString(text: string): unknown;
  isTruncated(): boolean;
  /** Shows a shortened text and keeps the whole one. */
  _showTruncated(text: string): void;
}

/** A text of several lines, which knows itself how to fill a space. */
export interface FittableBlock extends Displayable {
  /** Whether some of the text can be shown; otherwise it leaves its parent. */
  __fitText(maxWidth: number, maxHeight: number, minCharacters: number): boolean;
}

/** Marks, joined signs and halves of signs belong to what stands before them. */
const BELONGS_TO_LAST = /^(?:\p{M}|\u200d|[\udc00-\udfff])/u;

/** The longest place up to an index at which the text can be cut. */
function findCut(text: string, index: number): number {
  let cut = index;
  while (cut > 0 && (BELONGS_TO_LAST.test(text.slice(cut, cut + 2)) || text[cut - 1] === '\u200d')) cut--;
  return cut;
}

/** The longest start of the text that has the width, in pixels, with the ellipsis behind it. */
function findStart(line: FittableLine, text: string, maxWidth: number): string {
  const [context, style] = [line.getCtx(), line.getCSSStyle()];
  let [shown, hidden] = [0, text.length + 1];
  while (hidden - shown > 1) {
    const middle = (shown + hidden) >> 1;
    const width = getTextStringWidth(context, text.slice(0, middle) + ELLIPSIS, style);
    if (width <= maxWidth) shown = middle;
    else hidden = middle;
  }
  return text.slice(0, findCut(text, shown)).trimEnd();
}

/** Lets the line end in an ellipsis within a width, unless too little of it were left. */
export function truncateText(line: FittableLine, maxWidth: number, minCharacters: number): boolean {
  const text = line.getUntruncatedTextString();
  const textWidth = getTextStringWidth(line.getCtx(), text, line.getCSSStyle());
  // A ground behind the text reaches beyond it.
  const padding = line.getDimensions().w - textWidth;
  const start = findStart(line, text, maxWidth - padding);
  if (start.length < minCharacters) return false;
  line._showTruncated(start + ELLIPSIS);
  return line.getDimensions().w <= maxWidth;
}

function fitLine(line: FittableLine, maxWidth: number, maxHeight: number, minCharacters: number): boolean {
  if (line.isTruncated()) line.setTextString(line.getUntruncatedTextString());
  const { w, h } = line.getDimensions();
  return h <= maxHeight && (w <= maxWidth || truncateText(line, maxWidth, minCharacters));
}

/**
 * Puts a text into a container, shortened if it is too long, and tells whether any of it can be shown. If not, the
 * text is in no container afterwards.
 * @param maxWidth pixels, as is `maxHeight`, which may be infinite
 * @param minCharacters how much of a shortened text must be left. Its whole length keeps it from being shortened, 0
 *   takes whatever there is room for. Default: 1.
 */
export function fitText(
  text: FittableLine | FittableBlock,
  maxWidth: number,
  maxHeight: number,
  container: Container,
  minCharacters = 1,
): boolean {
  const isBlock = '__fitText' in text;
  // A block fits its lines while it stands in its place.
  if (isBlock && text.getParent() !== container) container.addChild(text);
  const fits = isBlock
    ? text.__fitText(maxWidth, maxHeight, minCharacters)
    : fitLine(text, maxWidth, maxHeight, minCharacters);
  if (!fits) text.removeFromParent();
  else if (text.getParent() !== container) container.addChild(text);
  return fits;
}
