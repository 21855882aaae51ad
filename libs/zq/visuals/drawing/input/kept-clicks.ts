import { LumoMouseEvent } from '../events/event-wrappers';
import { isNear, takeNextClick } from '../scene/svg-document-utils';
import { isTaken } from './event-info';

interface Press {
  element: Element;
  box: DOMRect;
  event: MouseEvent;
  /** Whether the element has gone over to another drawing since. */
  isMoved: boolean;
}

const watched = new WeakSet<Element>();

function isSameBox(first: DOMRect, second: DOMRect): boolean {
  const sides = ['x', 'y', 'width', 'height'] as const;
  return sides.every((side) => Math.abs(first[side] - second[side]) < 1);
}

/** What has taken the place of a pressed element, if it looks the same. */
function findSuccessor({ element, box }: Press, event: MouseEvent): Element | null {
  if (element.isConnected) return null;
  const successor = document.elementFromPoint(event.clientX, event.clientY);
  const isSame = successor?.tagName === element.tagName && isSameBox(successor.getBoundingClientRect(), box);
  return isSame ? successor : null;
}

/** Not every browser tells of a click on what was moved during the press. */
function clickOnce(element: Element, event: MouseEvent): void {
  const listening = new AbortController();
  element.addEventListener('click', () => listening.abort(), { capture: true, signal: listening.signal });
  setTimeout(() => {
    if (!listening.signal.aborted) element.dispatchEvent(new MouseEvent('click', event));
  });
}

/**
 * Brings back the clicks that browsers lose when new data has all drawn anew during a press. Items may look different
 * then, so their managers care for those. This is for all else, such as buttons and legends, and for controls that have
 * gone over to the new drawing.
 */
export function keepClicks(container: HTMLElement): void {
  if (watched.has(container)) return;
  watched.add(container);
  let press: Press | null = null;
  const moves = new MutationObserver((records) => {
    const added = records.flatMap(({ addedNodes }) => [...addedNodes]);
    if (press && added.some((node) => node.contains(press?.element ?? null))) press.isMoved = true;
  });
  const notePress = (event: MouseEvent) => {
    const element = event.target as Element;
    press = { element, box: element.getBoundingClientRect(), event, isMoved: false };
    moves.observe(container, { childList: true, subtree: true });
    window.addEventListener('mouseup', () => moves.disconnect(), { capture: true, once: true });
  };
  const release = (event: MouseEvent) => {
    const last = press;
    press = null;
    if (!last || event.button !== 0 || !isNear(last.event, event)) return;
    if (last.isMoved && last.element === event.target) clickOnce(last.element, event);
    const successor = findSuccessor(last, event);
    if (!successor || isTaken(new LumoMouseEvent(event))) return;
    successor.dispatchEvent(new MouseEvent('click', event));
    takeNextClick(successor);
  };
  container.addEventListener('mousedown', notePress, true);
  container.addEventListener('mouseup', release);
}
