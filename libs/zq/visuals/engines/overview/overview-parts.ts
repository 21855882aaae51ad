/** Tells by the ids of drawn things what they are in an overview. */
import type { Container, Displayable } from 'zqs/zqlumo-toolkit';

/** Those for the left and right edges, and those for the others. Fingers have handles beside the window as well. */
const SIDE_HANDLES = new Set(['lh', 'rh', 'lhb', 'rhb', 'hgrpy', 'lbgrh', 'rbgrh']);
const OTHER_HANDLES = new Set(['th', 'bh', 'thb', 'bhb', 'vgrpy']);
const START_HANDLES = new Set(['lh', 'lhb', 'lbgrh', 'th', 'thb']);
/** Lines that mean nothing by themselves. */
const MERE_LINES = new Set(['ltb', 'rtb', 'bb', 'tab']);
const GROUNDS = new Set(['bg', 'lbg', 'rbg', 'window', 'ftr', 'arr']);

const getId = (drawable?: Displayable | null) => String(drawable?.getId() ?? '');

/** An icon is drawn by parts of its own. */
function isIn(ids: ReadonlySet<string>, drawable: Displayable): boolean {
  const parentId = getId(drawable.getParent());
  return ids.has(getId(drawable)) || (parentId.endsWith('grpy') && ids.has(parentId));
}

export function isSideHandle(drawable: Displayable): boolean {
  return isIn(SIDE_HANDLES, drawable);
}

export function isOtherHandle(drawable: Displayable): boolean {
  return isIn(OTHER_HANDLES, drawable);
}

/** Whether a handle moves the left or the upper edge. */
export function isStartHandle(drawable: Displayable): boolean {
  return START_HANDLES.has(getId(drawable));
}

/** Whether the overview has drawn a thing itself, and not its owner. */
export function isOwnPart(drawable: Displayable): boolean {
  const id = getId(drawable);
  const isOfScale = id.startsWith('label') || id.startsWith('referenceObjects');
  return GROUNDS.has(id) || isOfScale || isSideHandle(drawable) || isOtherHandle(drawable);
}

/** What the user means by a thing under the pointer. A border stands for what follows it. */
export function findDrawable(overview: Container, target?: Displayable | null): Displayable | null {
  const id = getId(target);
  if (!target || id === '' || id.startsWith('tick') || MERE_LINES.has(id)) return null;
  return id.endsWith('_border') ? (overview.getChildAfter(target) ?? null) : target;
}
