import { Announcer } from 'zqs/zqannouncer';
import { countItems } from '../content/item-places';
import { ParkedRows } from '../content/parked-rows';
import { ListGroups } from './group-headers';

/** How many cards stand side by side. */
function getColumnCount(cards: HTMLElement[]): number {
  const next = cards.findIndex(({ offsetTop }) => offsetTop !== cards[0].offsetTop);
  return next < 0 ? cards.length : next;
}

/** Moves the current item by the keyboard. */
export class ListNavigation extends ListGroups {
  readonly announcer = new Announcer();

  IsArrowKey(key: string): boolean {
    if (key === 'ArrowUp' || key === 'ArrowDown') return true;
    return this.isCardLayout() && (key === 'ArrowLeft' || key === 'ArrowRight');
  }

  /** @param isExtending selects all on the way */
  HandleArrowKeys(key: string, isExtending: boolean, event: Event): boolean {
    // A range grows or shrinks at its end.
    const current = (isExtending && this.frontier) || this.current.element;
    if (!current) {
      this._initFocus(event);
      return true;
    }
    this.contentHandler?.RestoreNeighbours?.(current);
    const isHorizontal = key === 'ArrowLeft' || key === 'ArrowRight';
    const isForward = key === 'ArrowDown' || key === (this.isRightToLeft() ? 'ArrowLeft' : 'ArrowRight');
    if (this.isCardLayout() && !isHorizontal && !this.getHeader(current)) {
      this.#gotoNextRow(current, isForward, isExtending, event);
    } else if (isForward) {
      this._gotoNextItem(current, isExtending, event);
    } else {
      this._gotoPrevItem(current, isExtending, event);
    }
    return true;
  }

  protected isRightToLeft(): boolean {
    return this.component._GetReadingDirection() === 'rtl';
  }

  _gotoNextItem(current: HTMLElement, isExtending: boolean, event: Event): void {
    const items = this.getItems();
    const next = items.slice(items.indexOf(current) + 1).find((item) => !this.SkipFocus(item));
    if (!next) return;
    this.#goto(next, isExtending, event);
    this.#showEnd(next);
  }

  _gotoPrevItem(current: HTMLElement, isExtending: boolean, event: Event): void {
    const items = this.getItems();
    const previous = items
      .slice(0, Math.max(items.indexOf(current), 0))
      .findLast((item) => !this.SkipFocus(item));
    if (previous) this.#goto(previous, isExtending, event);
  }

  /** Goes to the card above or below, and tells how many others that passes by. */
  #gotoNextRow(current: HTMLElement, isForward: boolean, isExtending: boolean, event: Event): void {
    const cards = [...(current.parentElement?.children ?? [])].filter(
      (card) => countItems(card) > 0 && !this.isHidden(card as HTMLElement),
    ) as HTMLElement[];
    const columns = getColumnCount(cards);
    const place = cards.indexOf(current);
    const last = cards.length - 1;
    const isInLastRow = Math.floor(place / columns) === Math.floor(last / columns);
    // The last row may be shorter than the others.
    const below = isInLastRow ? cards.length : Math.min(place + columns, last);
    const target = isForward ? below : place - columns;
    // Above the cards of a group is its header, and below them that of the next group.
    const around = isForward ? this.#getItemBehind(cards[last]) : this.FindItem(current.parentElement);
    const next = cards[target] ?? around;
    if (!next || this.SkipFocus(next)) return;
    const numSkip = Math.abs(Math.max(target, -1) - place) - 1;
    if (numSkip > 0 && !isExtending) {
      this.announcer.announce(this.getTranslatedString('accessibleNavigateSkipItems', { numSkip }));
    }
    this.#goto(next, isExtending, event);
    this.#showEnd(next);
  }

  #getItemBehind(item: HTMLElement): HTMLElement | undefined {
    const items = this.getItems();
    return items.slice(items.indexOf(item) + 1).find((each) => !this.isHidden(each));
  }

  /** Goes to the first or the last item. */
  protected gotoEdge(isLast: boolean, isExtending: boolean, event: Event): void {
    const elements = [...this.list.children].filter((element) => countItems(element) > 0);
    const rows = ParkedRows.of(elements.at(isLast ? -1 : 0) ?? this.list)?.rows;
    if (rows) this.bringItem(rows.at(isLast ? -1 : 0)?.key);
    const items = this.getItems().filter((item) => !this.SkipFocus(item));
    const item = items.at(isLast ? -1 : 0);
    if (!item) return;
    this.#goto(item, isExtending, event);
    if (isLast) this.#showEnd(item);
  }

  /** Goes as far as can be seen at once. */
  protected gotoPage(isForward: boolean, isExtending: boolean, event: Event): void {
    const current = (isExtending && this.frontier) || this.current.element;
    if (!current) return;
    // A group is as high as all its items.
    const { offsetHeight } = this.getHeader(current) ?? current;
    const distance = this._getScroller().clientHeight - offsetHeight;
    const start = current.getBoundingClientRect().top;
    const isWithin = (item: HTMLElement) => Math.abs(item.getBoundingClientRect().top - start) <= distance;
    const items = this.getItems().filter((item) => item === current || !this.SkipFocus(item));
    const place = items.indexOf(current);
    const reachable = isForward ? items.slice(place + 1) : items.slice(0, place).reverse();
    const item = reachable.filter(isWithin).at(-1) ?? reachable[0];
    if (item) this.#goto(item, isExtending, event);
  }

  #goto(item: HTMLElement, isExtending: boolean, event: Event): void {
    if (isExtending) this._extendSelection(item, event);
    else this.SetCurrentItem(item, event);
    // What stands around the list may scroll too.
    (this.getHeader(item) ?? item).scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }

  /** Behind the last item the user sees that more will come, or the end of the list's own space. */
  #showEnd(item: HTMLElement): void {
    if (item !== this.getItems().findLast((each) => !this.isHidden(each))) return;
    const scroller = this._getScroller();
    if (scroller === this.container) scroller.scrollTop = scroller.scrollHeight;
  }
}
