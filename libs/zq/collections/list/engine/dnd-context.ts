import type { ItemContext } from '../content/content-handler';

/**
 * Drag and drop, cut and paste for a list: made by the class `ListViewDndContext` that the module `zqs/zqlistviewdnd`
 * registers. It lives as long as the list's engine, through which it reaches all it needs.
 */
export interface DndContext {
  /** The items are about to be made anew. What was cut or copied stays. */
  reset(): void;
  itemRenderComplete(item: HTMLElement, context: ItemContext): void;
  /** The selection has changed. */
  setSelectionDraggable(): void;
  /** Whether it has used a key that the list leaves alone. */
  HandleKeyDown(event: KeyboardEvent): boolean;
  isDndInProgress(): boolean;
  /** Whether the item is on its way to another place. */
  isMoving(item: HTMLElement): boolean;
  /** @param item what the menu opens for; null beside the items */
  prepareContextMenu(menu: Element, item: HTMLElement | null): void;
}
