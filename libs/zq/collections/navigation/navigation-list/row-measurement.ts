import { DomUtils } from 'zqs/zqdomutils';
import { countFitting, isTooWide, shareWidths } from './label-widths';
import { LABEL_CLASS } from './navigation-classes';

/** Lets the items be as wide as they want, so that they can be measured. */
const MEASURING_CLASS = 'zq-navigationlist-measuring';

/** The theme's property for the width to which a label may be cut. */
const MIN_LABEL_WIDTH = '--zq-navigationlist-min-label-width';

/** How the items of a row are made to fit into it. */
export interface RowFit {
  /** The widths to which the labels in the row are cut, in pixels. Absent when they are left as they are. */
  labelWidths?: number[];
  /** How many items stay in the row. */
  count: number;
}

const getWidth = (element: Element | null) => element?.getBoundingClientRect().width ?? 0;

export function getLabel(item: Element): HTMLElement | null {
  return item.querySelector<HTMLElement>(`.${LABEL_CLASS}`);
}

/**
 * Finds out what fits into a row. Reads the page in one go, and changes only the row's class.
 * @param moreButton stands behind the last item when some have no room; absent when they are just cut off
 */
export function measureRow(
  row: HTMLElement,
  items: HTMLElement[],
  isTruncating: boolean,
  moreButton?: HTMLElement,
): RowFit {
  row.classList.add(MEASURING_CLASS);
  const room = row.clientWidth;
  const labels = items.map((item) => getWidth(getLabel(item)));
  const widths = items.map(getWidth);
  const moreWidth = moreButton ? getWidth(moreButton) : 0;
  const minWidth = DomUtils.getCSSLengthAsInt(getComputedStyle(row).getPropertyValue(MIN_LABEL_WIDTH));
  row.classList.remove(MEASURING_CLASS);

  if (!isTooWide(widths, room)) return { count: items.length };
  const others = Math.max(...widths.map((width, i) => width - labels[i]));
  const cutLabels = (count: number, width: number) =>
    shareWidths(labels.slice(0, count), Math.max(width / count - others, minWidth));
  const labelWidths = isTruncating ? cutLabels(items.length, room) : undefined;
  const cutWidths = labelWidths ? widths.map((width, i) => width - labels[i] + labelWidths[i]) : widths;
  if (!moreButton || !isTooWide(cutWidths, room)) return { labelWidths, count: items.length };
  const remaining = room - moreWidth;
  const count = countFitting(cutWidths, remaining);
  // What has left the row makes room for the labels that stay.
  return { labelWidths: labelWidths && cutLabels(count, remaining), count };
}
