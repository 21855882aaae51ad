/*
 * Listens for mousedown on the page in the capture phase and calls the handler when the target
 * lies in none of the given elements. The refs are read during render, so an element that mounts
 * later counts from the next render on, when the changed dependency runs the effect again.
 */
import type { RefObject } from 'preact';
import { useEffect } from 'preact/hooks';
import { DomUtils } from 'zqs/zqdomutils';
import { listenToDisabled } from 'zqs/zqmousepress';
import { coerceArray } from '../shared/lists';

export interface OutsideMousedownSettings {
  isDisabled?: boolean;
  ref: RefObject<Element> | RefObject<Element>[];
  handler?(event: MouseEvent): void;
}

/** Tells of presses of the mouse outside all of some elements, once these are there. */
export function useOutsideMousedown({ isDisabled = false, ref, handler }: OutsideMousedownSettings): void {
  const elements = coerceArray<RefObject<Element>>(ref).map(({ current }) => current);
  useEffect(() => {
    const [first] = elements;
    // One ref that is still null stops the listening altogether, so no press counts as outside an
    // element that isn't there yet.
    if (isDisabled || !handler || !first || elements.includes(null)) return;
    const page = first.ownerDocument;
    const handlePress = (event: MouseEvent) => {
      const { target } = event;
      const isInside = (element: Element | null) =>
        element && target instanceof Element && DomUtils.isLogicalAncestorOrSelf(element, target);
      if (!elements.some(isInside)) handler(event);
    };
    const listening = new AbortController();
    const { signal } = listening;
    page.addEventListener('mousedown', handlePress, { capture: true, signal });
    listenToDisabled(handlePress, signal, true);
    return () => listening.abort();
  }, [isDisabled, handler, ...elements]);
}
