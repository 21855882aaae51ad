/** Where a finger goes. */
export type Way = 'left' | 'right' | 'up' | 'down';

interface Axis {
  /** The way in which the finger shows what lies ahead on the axis, and the way back. */
  ways: [on: Way, back: Way];
  /** Whether the browser may scroll along it. */
  isFree: boolean;
  overflow: string;
  /** Pixels of the content that are out of sight ahead and behind. */
  rest: [on: number, back: number];
}

/**
 * The ways in which a finger on a part of an element moves that part: a slider, say, or a text that can be scrolled.
 * Whoever drags by finger tells the browser so by "touch-action".
 */
export function findTakenWays(part: Element, element: Element): Set<Way> {
  const ways = new Set<Way>();
  for (let node: Element | null = part; node && node !== element; node = node.parentElement) {
    const axes = describeAxes(node);
    const scrolls = axes.some(isScroller);
    for (const axis of axes) {
      // Sizes are rounded, places are not.
      const isMoved = (i: number) =>
        scrolls ? axis.isFree && isScroller(axis) && axis.rest[i] >= 1 : !axis.isFree;
      for (const [i, way] of axis.ways.entries()) if (isMoved(i)) ways.add(way);
    }
  }
  return ways;
}

function isScroller({ overflow }: Axis): boolean {
  return overflow === 'auto' || overflow === 'scroll';
}

function describeAxes(node: Element): Axis[] {
  const { touchAction, overflowX, overflowY, direction } = getComputedStyle(node);
  const [width, height] = [node.scrollWidth - node.clientWidth, node.scrollHeight - node.clientHeight];
  // Lines that run to the left begin at 0, too, and go on below it.
  const left = node.scrollLeft + (direction === 'rtl' ? width : 0);
  return [
    {
      ways: ['left', 'right'],
      isFree: /auto|manipulation|pan-x/.test(touchAction),
      overflow: overflowX,
      rest: [width - left, left],
    },
    {
      ways: ['up', 'down'],
      isFree: /auto|manipulation|pan-y/.test(touchAction),
      overflow: overflowY,
      rest: [height - node.scrollTop, node.scrollTop],
    },
  ];
}
