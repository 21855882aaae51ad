/**
 * On the page's root while the page may not scroll: "bar" when that takes a scroll bar away, "body" when the window
 * scrolls as the body says.
 */
const LOCK_ATTR = 'data-zq-scroll-lock';

const holders = new Set<object>();

/** Where the page says nothing of its root, what it says of its body counts for the window, unless that is a container. */
function isScrolledByBody(): boolean {
  const [root, body] = [document.documentElement, document.body].map((element) => getComputedStyle(element));
  return root.overflow === 'visible' && body.overflow !== 'visible' && body.containerType === 'normal';
}

/** Keeps the page from scrolling until every holder has let go. A holder may ask again. */
export function lockScrolling(holder: object): void {
  if (holders.size === 0) {
    const root = document.documentElement;
    const words = [window.innerWidth > root.clientWidth && 'bar', isScrolledByBody() && 'body'];
    root.setAttribute(LOCK_ATTR, words.filter(Boolean).join(' '));
  }
  holders.add(holder);
}

export function unlockScrolling(holder: object): void {
  holders.delete(holder);
  if (holders.size === 0) document.documentElement.removeAttribute(LOCK_ATTR);
}
