import { LumoMouseEvent } from '../events/event-wrappers';
import { isNear, takeNextClick } from '../scene/svg-document-utils';
import { isTaken } from './event-info';

interface Press {
  element: Element;
  box: DOMRect;
  event: MouseEvent;
}

const watched = new WeakSet<Element>();

function isSameBox(first: DOMRect, second: DOMRect): boolean {
  const sides = ['x', 'y', 'width', 'height'] as const;
  return sides.every((side) => Math.abs(first[side] - second[side]) < 1);
}

/** What has taken the place of a pressed element, if it looks the same. */
function findSuccessor({ element, box, event: start }: Press, event: MouseEvent): Element | null {
  if (event.button !== 0 || element.isConnected || !isNear(start, event)) return null;
  const successor = document.elementFromPoint(event.clientX, event.clientY);
  const isSame = successor?.tagName === element.tagName && isSameBox(successor.getBoundingClientRect(), box);
  return isSame ? successor : null;
}

/**
 * Brings back the clicks that browsers lose when new data has all drawn anew during a press. Items may look different
 * then, so their managers care for those. This is for all else, such as buttons and legends.
 */
export function keepClicks(container: HTMLElement): void {
  if (watched.has(container)) return;
  watched.add(container);
  let press: Press | null = null;
  const notePress = (event: MouseEvent) => {
    const element = event.target as Element;
    press = { element, box: element.getBoundingClientRect(), event };
  };
  const release = (event: MouseEvent) => {
    const successor = press && findSuccessor(press, event);
    press = null;
    if (!successor || isTaken(new LumoMouseEvent(event))) return;
    successor.dispatchEvent(new MouseEvent('click', event));
    takeNextClick(successor);
  };
  container.addEventListener('mousedown', notePress, true);
  container.addEventListener('mouseup', release);
}
