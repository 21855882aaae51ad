/** Hears where people get to see an element. */
export interface ViewListener {
  /** The element has come into the window or near it, or has left. */
  onMove(isNear: boolean): void;
  /** The page has been laid out for paper, or for the screen again. */
  onPrint(isOnPaper: boolean): void;
}

const listeners = new Map<Element, ViewListener>();

/** As far around the window as it is high, so that what people scroll to is there already. */
const observer = new IntersectionObserver(
  (entries) => {
    for (const { target, isIntersecting } of entries) listeners.get(target)?.onMove(isIntersecting);
  },
  { rootMargin: '100%' },
);

// At "beforeprint" the page still has the width of the window, and observers of sizes never hear of the paper's.
matchMedia('print').addEventListener('change', ({ matches }) => {
  for (const listener of listeners.values()) listener.onPrint(matches);
});

export function watchView(element: Element, listener: ViewListener): void {
  listeners.set(element, listener);
  observer.observe(element);
}

export function unwatchView(element: Element): void {
  listeners.delete(element);
  observer.unobserve(element);
}

/** Has the listener told again. By itself it never hears of an absence that was shorter than a frame. */
export function lookAgain(element: Element): void {
  if (!listeners.has(element)) return;
  observer.unobserve(element);
  observer.observe(element);
}
