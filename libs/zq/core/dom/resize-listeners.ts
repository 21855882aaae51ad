import { _ResizeTracker, type ResizeListener } from './resize-tracker';
import { ScrollProbeTracker } from './scroll-probes';

/** Detects a change of size through the browser's observer. Listeners run before the change is painted. */
class SizeObserverTracker extends _ResizeTracker {
  readonly #observer = new ResizeObserver(([{ borderBoxSize }]) => {
    // Some browsers give a single box instead of a list, or none.
    const [box] = [borderBoxSize].flat();
    this._notifyListeners(false, box?.inlineSize, box?.blockSize);
  });

  constructor(element: HTMLElement) {
    super(element);
    this.#observer.observe(element);
  }

  override stop(): void {
    super.stop();
    this.#observer.disconnect();
  }
}

/** An element's trackers, which exist while they have listeners. */
const _RSZ_TRKR = new WeakMap<HTMLElement, _ResizeTracker>();
const _RSZ_TRKR_OBS = new WeakMap<HTMLElement, _ResizeTracker>();

/**
 * Calls the listener with the element's width and height whenever its size has changed.
 * @param collapseTimeout milliseconds in which a burst of changes gives one call; 0 for a call for each
 * @param useSizeObserver calls before the change is painted, and once for the size at the start
 */
export function addResizeListener(
  element: HTMLElement,
  listener: ResizeListener,
  collapseTimeout = 0,
  useSizeObserver = false,
): void {
  const trackers = useSizeObserver ? _RSZ_TRKR_OBS : _RSZ_TRKR;
  let tracker = trackers.get(element);
  if (!tracker) {
    tracker = useSizeObserver ? new SizeObserverTracker(element) : new ScrollProbeTracker(element);
    trackers.set(element, tracker);
  }
  tracker.addListener(listener, collapseTimeout);
}

export function removeResizeListener(element: HTMLElement, listener: ResizeListener): void {
  for (const trackers of [_RSZ_TRKR, _RSZ_TRKR_OBS]) {
    const tracker = trackers.get(element);
    if (!tracker) continue;
    tracker.removeListener(listener);
    if (!tracker.isEmpty()) continue;
    tracker.stop();
    trackers.delete(element);
  }
}
