import { clamp } from 'zqs/zqcore-base';

/** What stands in a row of page links: a page counted from 1, or the gap where some are left out. */
export type PageLink = number | 'gap';

/**
 * Chooses the pages to link to: the first, the last, and those around the current one.
 * @param current counted from 1, like all pages here
 * @param limit the most links; less than 5 leave no room for gaps
 */
export function getPageLinks(current: number, last: number, limit: number): PageLink[] {
  if (last <= limit) return range(1, last);
  if (limit < 5) return range(clamp(current - Math.floor(limit / 2), 1, last - limit + 1), limit);
  // Between the first and the last page.
  const count = limit - 2;
  const from = clamp(current - Math.floor(count / 2), 2, last - count);
  const links: PageLink[] = [1, ...range(from, count), last];
  if (from > 2) links.splice(1, 0, 'gap');
  if (from + count < last) links.splice(-1, 0, 'gap');
  return links;
}

function range(from: number, count: number): number[] {
  return Array.from({ length: count }, (_, i) => from + i);
}
