import type { RefObject } from 'preact';
import { useLayoutEffect } from 'preact/hooks';
import { clamp } from 'zqs/zqcore-base';

/** Of a line whose height is "normal", in font sizes. */
const NORMAL_LINE_HEIGHT = 1.2;

const toPixels = (length: string) => Number.parseFloat(length) || 0;

/** The height of a line in pixels. */
export function calculateLineHeight(textArea: HTMLTextAreaElement): number {
  const { lineHeight, fontSize } = getComputedStyle(textArea);
  return lineHeight === 'normal' ? NORMAL_LINE_HEIGHT * toPixels(fontSize) : toPixels(lineHeight);
}

/** The height in pixels of what is around the lines. */
export function getStylingHeight(textArea: HTMLTextAreaElement) {
  const style = getComputedStyle(textArea);
  return {
    paddingHeight: toPixels(style.paddingTop) + toPixels(style.paddingBottom),
    borderHeight: toPixels(style.borderTopWidth) + toPixels(style.borderBottomWidth),
  };
}

/** @param maxRows -1 when there may be any number of lines */
function fitHeight(textArea: HTMLTextAreaElement, rows: number, maxRows: number): void {
  const { paddingHeight, borderHeight } = getStylingHeight(textArea);
  const lineHeight = calculateLineHeight(textArea);
  // What the text needs shows only without the earlier height. A page that got shorter for this moment would scroll.
  const { marginBottom } = textArea.style;
  textArea.style.marginBottom = `${textArea.offsetHeight}px`;
  textArea.style.height = '0';
  const contentHeight = textArea.scrollHeight - paddingHeight;
  const least = rows * lineHeight;
  const most = maxRows < 0 ? Number.POSITIVE_INFINITY : Math.max(rows, maxRows) * lineHeight;
  const height = clamp(contentHeight, least, most);
  textArea.style.height = `${height + paddingHeight + borderHeight}px`;
  textArea.style.marginBottom = marginBottom;
  textArea.style.overflowY = contentHeight > most + 1 ? 'auto' : 'hidden';
}

/**
 * Has a text area grow with its text and shrink again, as the text and the width of the field change. There is none as
 * long as the field is read-only.
 */
export function useAutosize(
  ref: RefObject<HTMLTextAreaElement>,
  {
    value,
    rows,
    maxRows,
    isReadonly,
  }: { value: string; rows: number; maxRows: number; isReadonly?: boolean },
): void {
  useLayoutEffect(() => {
    const textArea = ref.current;
    if (!textArea) return;
    fitHeight(textArea, rows, maxRows);
    let width = textArea.clientWidth;
    const observer = new ResizeObserver(() => {
      if (textArea.clientWidth === width) return;
      width = textArea.clientWidth;
      fitHeight(textArea, rows, maxRows);
    });
    observer.observe(textArea);
    return () => observer.disconnect();
  }, [ref.current, value, rows, maxRows, isReadonly]);
}
