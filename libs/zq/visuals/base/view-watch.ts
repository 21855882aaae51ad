/** Told whether an element is in the window or near it. */
type ViewListener = (isNear: boolean) => void;

const listeners = new Map<Element, ViewListener>();

/** As far around the window as it is high, so that what people scroll to is there already. */
const observer = new IntersectionObserver(
  (entries) => {
    for (const { target, isIntersecting } of entries) listeners.get(target)?.(isIntersecting);
  },
  { rootMargin: '100%' },
);

// All of the page may come on paper. Afterwards the observer tells again how things are.
window.addEventListener('beforeprint', () => {
  for (const [element, listener] of listeners) {
    listener(true);
    observer.unobserve(element);
    observer.observe(element);
  }
});

export function watchView(element: Element, listener: ViewListener): void {
  listeners.set(element, listener);
  observer.observe(element);
}

export function unwatchView(element: Element): void {
  listeners.delete(element);
  observer.unobserve(element);
}
