/** Values that depend on how wide the window is, or the container. */
import type { RefCallback } from 'preact';
import { useCallback, useLayoutEffect, useMemo, useReducer, useRef, useState } from 'preact/hooks';

/** The widths from which on each breakpoint matches, in pixels: 600 or "600px". */
export type Breakpoints = Readonly<Record<string, number | string>>;

/** The breakpoints that match. */
export type BreakpointMatches<B extends Breakpoints> = Record<keyof B, boolean>;

/** A value for each breakpoint, from the narrowest to the widest. The first also serves where none matches. */
export type BreakpointValues<V> = Readonly<Record<string, V>>;

/**
 * Matches add up as the width grows: at 700 pixels sm and md match, lg and xl do not.
 */
export const defaultBreakpoints = { sm: 0, md: 600, lg: 1024, xl: 1440 };

/**
 * parseInt stops at the unit and drops fractions, so "600px" gives 600 and "599.5px" gives 599.
 */
const readWidth = (width: number | string) => Number.parseInt(String(width), 10);

function match<B extends Breakpoints>(breakpoints: B, isWide: (width: number) => boolean) {
  const matches = Object.entries(breakpoints).map(([name, width]) => [name, isWide(readWidth(width))]);
  return Object.fromEntries(matches) as BreakpointMatches<B>;
}

export function chooseValue<V>(values: BreakpointValues<V>, matches: Readonly<Record<string, boolean>>): V {
  const [first, ...others] = Object.entries(values);
  // The order of the keys in `values` decides, not the widths. With { sm: 1, lg: 3 } and matches
  // for sm and md, lg fails and the first value, 1, is taken. An empty record has no first entry,
  // and reading from it throws.
  return (others.findLast(([name]) => matches[name]) ?? first)[1];
}

const queryWindow = (width: number) => matchMedia(`(min-width: ${width}px)`);

export function useBreakpoints<B extends Breakpoints>(breakpoints: B): BreakpointMatches<B> {
  // The count itself is never read. Raising it only makes the component render again.
  const [, refresh] = useReducer((count: number) => count + 1, 0);
  // As a text, equal widths compare equal even when the caller passes a new object at each render,
  // so the effect below does not subscribe anew. The defaults give "0,600,1024,1440".
  const widths = Object.values(breakpoints).map(readWidth).join();
  useLayoutEffect(() => {
    const queries = widths.split(',').map((width) => queryWindow(Number(width)));
    for (const query of queries) query.addEventListener('change', refresh as () => void);
    return () => {
      for (const query of queries) query.removeEventListener('change', refresh as () => void);
    };
  }, [widths]);
  // The queries are asked afresh at each render, so the first render already has the right matches
  // and the listeners need carry no values.
  return match(breakpoints, (width) => queryWindow(width).matches);
}

export function useBreakpointValues<V>(
  values: BreakpointValues<V>,
  breakpoints: Breakpoints = defaultBreakpoints,
): V {
  return chooseValue(values, useBreakpoints(breakpoints));
}

/** Follows the width of the element that gets `ref`. Before it is measured, only breakpoints of width 0 match. */
export function useContainerBreakpoints<B extends Breakpoints = typeof defaultBreakpoints>(
  breakpoints: B = defaultBreakpoints as unknown as B,
): { breakpointMatches: BreakpointMatches<B>; ref: RefCallback<Element> } {
  const [width, setWidth] = useState(0);
  // The initializer runs once, which gives the component one observer for its whole life.
  const [observer] = useState(
    () =>
      new ResizeObserver((entries) => {
        // contentRect leaves out padding and border, so breakpoints compare with the room for
        // content.
        for (const entry of entries) setWidth(entry.contentRect.width);
      }),
  );
  const observed = useRef<Element | null>(null);
  // The empty dependencies keep the function the same between renders. A new one would make Preact
  // call the old with null and the new with the element each time, and so restart the observation.
  const ref = useCallback((element: Element | null) => {
    if (element === observed.current) return;
    // The former element must go first, or its size would still set the width. On unmount
    // `element` is null, and this is all that happens.
    if (observed.current) observer.unobserve(observed.current);
    if (element) observer.observe(element);
    observed.current = element;
  }, []);
  const breakpointMatches = useMemo(
    () => match(breakpoints, (minimum) => width >= minimum),
    [width, breakpoints],
  );
  return { breakpointMatches, ref };
}

export function useContainerBreakpointValues<V>(
  values: BreakpointValues<V>,
  breakpoints: Breakpoints = defaultBreakpoints,
): { breakpoint: V; ref: RefCallback<Element> } {
  const { breakpointMatches, ref } = useContainerBreakpoints(breakpoints);
  return { breakpoint: chooseValue(values, breakpointMatches), ref };
}
