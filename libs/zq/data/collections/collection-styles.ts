/** Measures a vertical scroll bar, in pixels, by giving the element one for a moment. */
export function getDefaultScrollBarWidth(element: HTMLElement | null): number | undefined {
  if (!element?.style) return undefined;
  const { style } = element;
  const { visibility, position, overflowY, height, width } = style;
  Object.assign(style, {
    visibility: 'hidden',
    position: 'absolute',
    overflowY: 'hidden',
    height: '50px',
    width: '50px',
  });
  const border = element.offsetWidth - element.clientWidth;
  style.overflowY = 'scroll';
  const scrollBarWidth = element.offsetWidth - element.clientWidth - border;
  Object.assign(style, { width, height, overflowY, position, visibility });
  return scrollBarWidth;
}

/** Reads an inline style text. Parts that are no pair of name and value are left out. */
export function convertStringToStyleObj(text: unknown): Record<string, string> {
  if (typeof text !== 'string') return {};
  const pairs = text.split(';').map((part) => part.split(':').map((piece) => piece.trim()));
  return Object.fromEntries(pairs.filter((pair) => pair.length === 2));
}

/** Lays a style over the inline style that the element had. */
export function applyMergedInlineStyles(
  element: HTMLElement,
  style: string | Record<string, string> | null | undefined,
  existingStyle: string,
): void {
  const added = typeof style === 'string' ? convertStringToStyleObj(style) : style;
  for (const [name, value] of Object.entries({ ...convertStringToStyleObj(existingStyle), ...added })) {
    if (name.includes('-')) element.style.setProperty(name, value);
    else Object.assign(element.style, { [name]: value });
  }
}

/** Whether the element's box overlaps or touches what the scroller shows. */
export function isElementIntersectingScrollerBounds(element: Element, scroller: Element): boolean {
  const isPage = scroller === document.documentElement;
  const bounds = isPage
    ? { top: 0, left: 0, bottom: scroller.clientHeight, right: scroller.clientWidth }
    : scroller.getBoundingClientRect();
  const box = element.getBoundingClientRect();
  return (
    box.top <= bounds.bottom &&
    box.bottom >= bounds.top &&
    box.left <= bounds.right &&
    box.right >= bounds.left
  );
}

/** Pixels from the top of what scrolls to the top of the element. */
export function calculateOffsetTop(scroller: Element, root: Element): number {
  const top = scroller === document.documentElement ? 0 : scroller.getBoundingClientRect().top;
  return root.getBoundingClientRect().top - top - scroller.clientTop + scroller.scrollTop;
}

/** Takes away the marks that browsers give lists. Their spacing is the theme's. */
export function disableDefaultBrowserStyling(root: HTMLElement): void {
  root.style.listStyle = 'none';
}
