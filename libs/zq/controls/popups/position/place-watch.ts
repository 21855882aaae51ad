/** By so little of its size an element may move unnoticed. */
const THRESHOLDS = Array.from({ length: 101 }, (_, percent) => percent / 100);

/**
 * Tells when an element has moved in the window, also where no event does, as when rows come in above it. The browser
 * compares the element with the place where it was last.
 * @returns ends the watch
 */
export function watchPlace(element: Element, callback: () => void): () => void {
  let observer: IntersectionObserver | undefined;
  const observe = () => {
    const place = element.getBoundingClientRect();
    const { clientWidth, clientHeight } = document.documentElement;
    const distances = [place.top, clientWidth - place.right, clientHeight - place.bottom, place.left];
    const rootMargin = distances.map((distance) => `${-Math.floor(distance)}px`).join(' ');
    const compare = (entries: IntersectionObserverEntry[]) => {
      const now = entries[entries.length - 1].boundingClientRect;
      // Browsers may round the two differently.
      if (Math.abs(now.left - place.left) < 1 && Math.abs(now.top - place.top) < 1) return;
      observer?.disconnect();
      if (element.isConnected) observe();
      callback();
    };
    observer = createObserver(compare, { rootMargin, threshold: THRESHOLDS });
    observer.observe(element);
  };
  observe();
  return () => observer?.disconnect();
}

function createObserver(
  callback: IntersectionObserverCallback,
  options: IntersectionObserverInit,
): IntersectionObserver {
  try {
    return new IntersectionObserver(callback, { ...options, root: document });
  } catch {
    // Not every web view takes the document, which only pages in a frame need to name.
    return new IntersectionObserver(callback, options);
  }
}
