import {
  type Container,
  type Context,
  type CSSStyle,
  type EventManager,
  MultilineText,
  OutputText,
  type Rectangle,
  SimpleObjPeer,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import type { LumoAxis } from './axis';
import { isHorizontal } from './axis-ends';
import { LumoAxisEventManager } from './axis-events';
import type { AxisOptions } from './axis-options';
import type { AxisPartParams } from './axis-peer';
import { DOWNWARDS, UPWARDS } from './label-places';

export const _MAX_TITLE_LINE_WRAP = 3;

/** From the title to the labels, in heights of a line of it. */
const TITLE_GAP = 0.3;

export function isWrapEnabled(style?: CSSStyle | null): boolean {
  return style?.getStyle('white-space') !== 'nowrap';
}

/** @param availWidth along the axis, also of an axis beside the plot area */
export function getTitleHeight(
  context: Context,
  { title, titleStyle }: Pick<AxisOptions, 'title' | 'titleStyle'>,
  availWidth: number,
  availHeight: number,
): { height: number; lineCount: number } {
  if (!title) return { height: 0, lineCount: 0 };
  const lineHeight = TextUtils.getTextStringHeight(context, titleStyle);
  if (!canWrap(context, title, titleStyle, availWidth)) return { height: lineHeight, lineCount: 0 };
  const text = new MultilineText(context, title);
  text.setMaxLines(_MAX_TITLE_LINE_WRAP);
  text.setCSSStyle(titleStyle);
  text.wrapText(availWidth, availHeight, 1);
  const lineCount = text.getLineCount();
  return { height: lineHeight * lineCount, lineCount };
}

/** Words that are too long by themselves would be broken anywhere. */
function canWrap(context: Context, title: string, style: CSSStyle, width: number): boolean {
  const fits = (word: string) => TextUtils.getTextStringWidth(context, word, style) <= width;
  return isWrapEnabled(style) && title.split(/\s+/).every(fits);
}

/** What the title takes across the axis, with the gap to the labels. */
export function getTitleThickness(axis: LumoAxis, length: number, thickness: number): number {
  const { height } = getTitleHeight(axis.getCtx(), axis.getOptions(), length, thickness);
  return height === 0 ? 0 : height + getGap(axis);
}

function getGap(axis: LumoAxis): number {
  return TITLE_GAP * TextUtils.getTextStringHeight(axis.getCtx(), axis.getOptions().titleStyle);
}

/** Draws the title at the outer edge of the space, and takes what it covers off that. */
export function drawTitle(axis: LumoAxis, space: Rectangle): void {
  const { position, title, titleStyle } = axis.getOptions();
  if (!title || position === 'tangential' || position === 'radial') return;
  const isAcross = isHorizontal(axis.getOptions());
  const [length, thickness] = isAcross ? [space.w, space.h] : [space.h, space.w];
  const params = LumoAxisEventManager.getUIParams('title', title);
  const isMultiline = canWrap(axis.getCtx(), title, titleStyle, length);
  const text = _createText(
    axis.getEventManager()!,
    axis,
    title,
    titleStyle,
    0,
    0,
    length,
    thickness,
    params,
    isMultiline,
  );
  if (!text) return;
  text.setHorizAlignment('center');
  const { h: height } = text.getDimensions();
  placeTitle(text, position, space, height);
  const used = height + getGap(axis);
  if (position === 'top') space.y += used;
  if (position === 'left') space.x += used;
  if (isAcross) space.h -= used;
  else space.w -= used;
}

/** Beside the plot area, titles are turned so that they begin at the bottom on the left, and at the top on the right. */
function placeTitle(
  text: OutputText | MultilineText,
  position: string,
  { x, y, w, h }: Rectangle,
  height: number,
): void {
  if (position === 'top') text.setTranslate(x + w / 2, y);
  else if (position === 'bottom') text.setTranslate(x + w / 2, y + h - height);
  else if (position === 'left') text.setMatrix(UPWARDS.translate(x, y + h / 2));
  else text.setMatrix(DOWNWARDS.translate(x + w, y + h / 2));
}

/** A text that fits into a space, perhaps shortened, or null if there is no room for it. */
export function _createText(
  eventManager: EventManager,
  container: Container,
  textString: string,
  style: CSSStyle,
  x: number,
  y: number,
  width: number,
  height: number,
  params: AxisPartParams,
  isMultiline: boolean,
  maxLines = _MAX_TITLE_LINE_WRAP,
): OutputText | MultilineText | null {
  const context = container.getCtx();
  const text = isMultiline
    ? new MultilineText(context, textString, x, y)
    : new OutputText(context, textString, x, y);
  text.setCSSStyle(style);
  if (text instanceof MultilineText) text.setMaxLines(maxLines);
  if (!TextUtils.fitText(text, width, height, container)) return null;
  const tooltip = text.isTruncated() ? text.getUntruncatedTextString() : null;
  eventManager.associate(text, new SimpleObjPeer(tooltip, null, null, params));
  return text;
}
