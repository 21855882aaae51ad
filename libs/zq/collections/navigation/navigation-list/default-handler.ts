import { END_EDGE_CLASS } from './navigation-classes';
import type { NavigationListEngine } from './navigation-list-engine';

/** What differs between the forms of a navigation list. This one is a column, whose groups are always open. */
export class DefaultNavListHandler {
  constructor(protected readonly engine: NavigationListEngine) {
    const isAtEnd = engine.widget.options.edge === 'end';
    engine.GetRootElement().classList.toggle(END_EDGE_CLASS, isAtEnd);
  }

  /** Takes away what the handler has added to the list. */
  Destroy(): void {}

  /** An item has got its structure and roles, as those of a column. */
  ModifyListItem(item: HTMLElement): void {
    if (this.engine.isTabBar()) this.engine.getFocusItem(item).setAttribute('role', 'tab');
  }

  /** The items are there, for the first time or after a change. */
  BeforeRenderComplete(): void {
    const { engine } = this;
    const listRole = engine.isHierarchical() ? 'tree' : 'listbox';
    engine.GetRootElement().setAttribute('role', engine.isTabBar() ? 'tablist' : listRole);
  }

  /** Called while the removed item still stands in the list. */
  ItemRemoveComplete(_item: HTMLElement): void {}

  /** The key that moves through a column in the same way, if any. */
  toColumnKey(key: string): string | undefined {
    return key === 'ArrowUp' || key === 'ArrowDown' ? key : undefined;
  }

  /** Whether the form uses a key itself that is pressed on an item. */
  HandleKeydown(_event: KeyboardEvent, _item: HTMLElement): boolean {
    return false;
  }

  /** The same for a key that is pressed beside the items. */
  handleKeyBesideItems(_event: KeyboardEvent): boolean {
    return false;
  }

  /** Whether the item can be seen in the list itself. */
  isInSight(_item: HTMLElement): boolean {
    return true;
  }

  /** The entry for an item that stands in a menu, which opens. */
  findInMenu(_key: unknown): HTMLElement | null {
    return null;
  }

  /** The item for which a node of a menu stands. */
  findMenuEntry(_node: Node): { key: unknown } | null {
    return null;
  }

  selectionChanged(): void {}

  /** An option has changed that says how the items fit, or what stands around them. */
  optionsChanged(): void {}

  /** Tells assistive technology whether an item is selected. */
  showSelected(focusItem: HTMLElement, isSelected: boolean): void {
    focusItem.setAttribute('aria-selected', String(isSelected));
  }

  /** A group is to open, once its items are there. */
  beforeExpand(_item: HTMLElement): void {}

  /** The items of a group are there and about to show. */
  groupOpened(_group: HTMLElement): void {}

  /** The user wants to get into a group. False when it is still to be opened for that. */
  enterOpenGroup(_item: HTMLElement): boolean {
    return false;
  }

  beforeCollapse(): void {}

  groupCloses(_item: HTMLElement): void {}

  /** A part of the form itself, by its name for tests. */
  getPart(_subId: string): HTMLElement | null {
    return null;
  }

  findPart(_node: Node): string | null {
    return null;
  }

  resized(): void {}
}
