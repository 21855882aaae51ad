import type { DrawerEdge } from './drawer-constants';

/** What a drawer asks of the component that it belongs to. */
export interface DrawerOwner {
  readonly edge: DrawerEdge;
  /** What had the focus when the drawer opened, in whichever way. Drawers keep it here until they have closed. */
  opener?: HTMLElement | null;
  getElement(): HTMLElement;
  /** Whether the page wants the drawer open. */
  isOpened(): boolean;
  /** Whether the drawer is to show in another way than now. It closes for that, and the owner opens it anew. */
  isReshaping?(): boolean;
  /** The drawer has closed, and isn't to open again in the same way. */
  handleClosed(): void;
}

export function isWanted(owner: DrawerOwner): boolean {
  return owner.isOpened() && !owner.isReshaping?.();
}
