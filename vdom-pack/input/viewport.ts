import type { RefObject } from 'preact';
import { useEffect, useRef } from 'preact/hooks';

export interface ViewportSettings {
  /** The element that scrolls. Without it the window counts. */
  root?: Element | null;
  /** How far around the viewport an element counts as inside, such as "200px". */
  margin?: string;
}

/** Tells whenever an element comes into a viewport or leaves it, and once at the start. */
export function useViewportIntersect(
  ref: RefObject<Element>,
  onChange: (isIntersecting: boolean) => void,
  { root = null, margin = '0px' }: ViewportSettings = {},
): void {
  const latest = useRef(onChange);
  latest.current = onChange;
  const element = ref.current;
  useEffect(() => {
    if (!ref.current) return;
    const tell = (entries: IntersectionObserverEntry[]) => latest.current(entries.at(-1)!.isIntersecting);
    const observer = new IntersectionObserver(tell, { root, rootMargin: margin });
    observer.observe(ref.current);
    return () => observer.disconnect();
  }, [element, root, margin]);
}
