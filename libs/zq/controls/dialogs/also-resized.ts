import $ from 'zqs/zqjquery';
import { type ElementOrCollection, toElement } from 'zqs/zqpopupcore';
import type { Box } from './resized-box';

type Side = keyof Box;

/** What changes with a resized element: a selector, an element, or by selector the style properties that change. */
export type AlsoResize = string | ElementOrCollection | Record<string, Side[]>;

interface Follower {
  element: HTMLElement;
  /** Its style in whole pixels when the resize began. */
  start: Box;
  sides: Side[];
}

/** Finds the elements that follow a resize, as they are when it begins. */
export function findFollowers(resized: HTMLElement, alsoResize: AlsoResize): Follower[] {
  const follow = (element: HTMLElement, sides?: Side[]): Follower => {
    // What lies inside moves along by itself.
    const ownSides: Side[] = resized.contains(element)
      ? ['width', 'height']
      : ['width', 'height', 'top', 'left'];
    return { element, start: getStyle(element), sides: sides ?? ownSides };
  };
  const find = (selector: string) => $(document).find<HTMLElement>(selector).toArray();
  if (typeof alsoResize === 'string') return find(alsoResize).map((element) => follow(element));
  if (alsoResize instanceof Element || alsoResize instanceof $) {
    const element = toElement(alsoResize as ElementOrCollection);
    return element ? [follow(element)] : [];
  }
  return Object.entries(alsoResize as Record<string, Side[]>).flatMap(([selector, sides]) =>
    find(selector).map((element) => follow(element, sides)),
  );
}

/** Changes the followers by as much as the resized element has changed since the start. */
export function resizeFollowers(followers: Follower[], from: Box, to: Box): void {
  for (const { element, start, sides } of followers) {
    for (const side of sides) {
      const pixels = start[side] + to[side] - from[side];
      if (pixels > 0) element.style[side] = `${pixels}px`;
    }
  }
}

function getStyle(element: HTMLElement): Box {
  const style = getComputedStyle(element);
  const toPixels = (side: Side) => Number.parseInt(style[side], 10) || 0;
  return {
    left: toPixels('left'),
    top: toPixels('top'),
    width: toPixels('width'),
    height: toPixels('height'),
  };
}
