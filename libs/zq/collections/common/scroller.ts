import { findFirst } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';

function querySafely(selector: string): Element | null {
  try {
    return document.querySelector(selector);
  } catch {
    return null;
  }
}

/**
 * The element around a collection that scrolls it, as its page has named it. Nothing when the page has named none or
 * one that can't: then the collection scrolls by itself.
 */
export function findScroller(
  scroller: string | Element | null | undefined,
  collection: Element,
): HTMLElement | undefined {
  if (!scroller) return undefined;
  const element = typeof scroller === 'string' ? querySafely(scroller) : scroller;
  if (!element) {
    Logger.error('the css selector string specified in scroller attribute does not resolve to any element');
  } else if (!element.contains(collection)) {
    Logger.error('the specified scroller must be an ancestor of the component');
  } else {
    return element === document.body ? document.documentElement : (element as HTMLElement);
  }
  return undefined;
}

/** The first child of an element that reaches below a line in the window. They stand one below the other. */
export function findElementAt(parent: Element, line: number): Element | undefined {
  const { children } = parent;
  return children[findFirst(children, (child) => child.getBoundingClientRect().bottom > line)];
}
