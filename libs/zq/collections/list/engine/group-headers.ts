import { ListExpansion } from './expansion';

/** Takes the list to its groups, as an index beside it does. */
export class ListGroups extends ListExpansion {
  /** The headers of all open groups that hold items, in their order. */
  _getGroupItemsCache(): HTMLElement[] {
    return this.getItems()
      .filter((item) => this.GetState(item) === 'expanded' && this.getGroup(item)?.firstElementChild)
      .map((item) => this.getHeader(item) as HTMLElement);
  }

  /** Scrolls until the group begins at the top, and makes its first item current. */
  _scrollToGroupHeader(header: HTMLElement): void {
    const item = this.FindItem(header);
    if (!item) return;
    // The header may be held in sight somewhere else. Its group stands where it belongs.
    this._getScroller().scrollTop = this.getScrollTopFor(item);
    this._setFirstFocusableItemInGroupCurrent(item);
  }

  _setFirstFocusableItemInGroupCurrent(item: HTMLElement): void {
    const first = this.getItems().find(
      (each) => each.parentElement?.parentElement === item && !this.SkipFocus(each),
    );
    if (first) this.moveCurrentItem(first, null);
  }

  /** Brings the item of a key into sight, or the group of that key to the top. */
  scrollToItem({ key }: { key?: unknown } = {}): void {
    const item = key == null ? null : this.bringItem(key);
    const header = item && this.getHeader(item);
    if (header) this._scrollToGroupHeader(header);
    else if (item) this._scrollToVisible(item);
  }
}
