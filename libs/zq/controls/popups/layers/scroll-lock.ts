/** On the page's root while the page may not scroll: "bar" when that takes a scroll bar away. */
const LOCK_ATTR = 'data-zq-scroll-lock';

const holders = new Set<object>();

/** Keeps the page from scrolling until every holder has let go. A holder may ask again. */
export function lockScrolling(holder: object): void {
  if (holders.size === 0) {
    const root = document.documentElement;
    root.setAttribute(LOCK_ATTR, window.innerWidth > root.clientWidth ? 'bar' : '');
  }
  holders.add(holder);
}

export function unlockScrolling(holder: object): void {
  holders.delete(holder);
  if (holders.size === 0) document.documentElement.removeAttribute(LOCK_ATTR);
}
