import { makeSkeletonItem } from './placeholders';

const CLASS = 'zq-listview-skeleton-container';
const COUNT = 3;

/** Lets skeletons stand for the items of a closed group that are late. These are made out of sight meanwhile. */
export function showGroupSkeletons(group: HTMLElement): void {
  // Its styles indent them as its items.
  const skeletons = group.cloneNode(false) as HTMLElement;
  skeletons.removeAttribute('id');
  skeletons.classList.add(CLASS);
  skeletons.setAttribute('role', 'presentation');
  skeletons.append(...Array.from({ length: COUNT }, makeSkeletonItem));
  group.after(skeletons);
}

/** Gives the pixels that they have taken up, if there were any. */
export function removeGroupSkeletons(group: HTMLElement): number {
  const skeletons = group.nextElementSibling as HTMLElement | null;
  if (!skeletons?.classList.contains(CLASS)) return 0;
  const height = skeletons.offsetHeight;
  skeletons.remove();
  return height;
}
