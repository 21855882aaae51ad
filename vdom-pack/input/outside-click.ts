/*
 * Listens for clicks on the whole document while enabled, and passes on those whose target belongs
 * logically to none of the given elements.
 */
import type { RefObject } from 'preact';
import { useEffect, useRef } from 'preact/hooks';
import { DomUtils } from 'zqs/zqdomutils';
import { listenToDisabled } from 'zqs/zqmousepress';

export interface OutsideClickSettings {
  ref: RefObject<Element>[];
  handler(event: MouseEvent): void;
  isDisabled?: boolean;
}

/** Tells of clicks outside all of some elements, and outside what these have opened. */
export function useOutsideClick({ ref: refs, handler, isDisabled = false }: OutsideClickSettings): void {
  const latest = useRef({ refs, handler });
  // Refreshed at each render, so the listener, which is set up again only when `isDisabled`
  // changes, still calls the newest handler.
  latest.current = { refs, handler };
  useEffect(() => {
    if (isDisabled) return;
    const handleClick = (event: MouseEvent) => {
      const { target } = event;
      // An empty ref contains nothing: while all refs are empty, each click counts as outside.
      const isInside = ({ current }: RefObject<Element>) =>
        current && target instanceof Element && DomUtils.isLogicalAncestorOrSelf(current, target);
      if (!latest.current.refs.some(isInside)) latest.current.handler(event);
    };
    // One signal serves both registrations below, so the cleanup is a single abort.
    const listening = new AbortController();
    const { signal } = listening;
    // Rows and backdrops stop their clicks.
    document.addEventListener('click', handleClick, { capture: true, signal });
    listenToDisabled(handleClick, signal, true);
    return () => listening.abort();
  }, [isDisabled]);
}
