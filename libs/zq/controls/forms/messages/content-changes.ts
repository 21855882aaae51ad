import { afterMousePress } from 'zqs/zqmousepress';

/** A change of what an element holds, and so perhaps of its height. */
export interface ContentChange {
  render(): unknown;
  /** Heights in pixels. Both are 0 where so much changes that nothing is to be animated. */
  afterRender(oldHeight: number, newHeight: number): void;
}

/** With more than these, every animation would stutter. */
const MAXIMUM_ANIMATED = 20;

const pending = new Map<HTMLElement, ContentChange>();

/**
 * Changes the content of elements when the current script has ended, all in one pass: the page is measured once
 * before and once after, however many fields get messages together. Of several changes of one element the last one
 * counts.
 *
 * Under a mouse press they wait, since what lies below would move away from the click.
 */
export function scheduleContentChange(element: HTMLElement, change: ContentChange): void {
  if (pending.size === 0) queueMicrotask(() => afterMousePress(changeAll));
  pending.set(element, change);
}

function changeAll(): void {
  const changes = [...pending];
  pending.clear();
  const isAnimated = changes.length <= MAXIMUM_ANIMATED;
  const measure = () => changes.map(([element]) => (isAnimated ? element.offsetHeight : 0));
  const oldHeights = measure();
  for (const [, change] of changes) change.render();
  const newHeights = measure();
  changes.forEach(([, change], index) => {
    change.afterRender(oldHeights[index], newHeights[index]);
  });
}
