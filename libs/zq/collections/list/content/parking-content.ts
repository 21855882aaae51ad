import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import type { ItemContext, ItemElement } from './content-handler';
import { DataProviderContentHandler } from './data-content';
import { countItems, getIndex, type Spot } from './item-places';
import { ParkedRows } from './parked-rows';
import { RowParking } from './row-parking';
import { SuggestionStripe } from './suggestion-stripe';

/** Rows that come back on either side of one that somebody asks for. */
const ROWS_AROUND = 25;

/**
 * Keeps only those items of a long list in the page that are near to what can be seen. The others come back when the
 * user scrolls there, or when somebody asks for them.
 */
export abstract class ParkingContentHandler<K = unknown, D = unknown> extends DataProviderContentHandler<
  K,
  D
> {
  #parking?: RowParking;
  /** Have got rows, but not yet the height for them. */
  readonly #growing = new Set<ParkedRows<K, D>>();
  readonly #suggestions = new SuggestionStripe();

  /** Gives the item of a key, also where it was far from what can be seen. */
  RestoreItem(key: K): ItemElement | null {
    const place = this.places.get(key);
    if (place instanceof ParkedRows) {
      const index = place.find(key);
      this.#bringBack(place, index - ROWS_AROUND, index + ROWS_AROUND);
    }
    return this.FindElementByKey(key);
  }

  RestoreItems(isWanted: (key: K) => boolean): void {
    const rows = [...this.root.children].flatMap((element) => ParkedRows.of(element)?.rows ?? []);
    for (const { key } of rows as KeyedItem<K, D>[]) if (isWanted(key)) this.RestoreItem(key);
  }

  /** Brings back what stands right before and behind an item. */
  RestoreNeighbours(item: HTMLElement): void {
    const before = item.previousElementSibling && ParkedRows.of(item.previousElementSibling);
    if (before) this.#bringBack(before as ParkedRows<K, D>, before.rows.length - ROWS_AROUND);
    const behind = item.nextElementSibling && ParkedRows.of(item.nextElementSibling);
    if (behind) this.#bringBack(behind as ParkedRows<K, D>, 0, ROWS_AROUND);
  }

  /** Nothing for a list that keeps all its items: cards stand side by side, and groups have lists of their own. */
  #getParking(): RowParking | undefined {
    if (this.host.isCardLayout() || this.IsHierarchical()) return undefined;
    this.#parking ??= new RowParking(this.host._getScroller(), (parked) => {
      this.#bringNear(parked as ParkedRows<K, D>);
      this.parkFarItems();
    });
    return this.#parking;
  }

  protected parkFarItems(): void {
    const parking = this.#getParking();
    if (!parking) return;
    for (const { items, height } of parking.findFarItems(this.root, (item) => this.host.isInUse(item))) {
      const rows = items.map(({ zqItemContext }) => {
        const { key, data, metadata } = zqItemContext as ItemContext<K, D>;
        return { key, data, metadata };
      });
      this.#park(rows, height / rows.length, items[0]);
      for (const item of items) this.discard(item);
    }
  }

  /** Puts an element into the list that stands for rows. */
  #park(rows: KeyedItem<K, D>[], rowHeight: number, next: Element | null): ParkedRows<K, D> {
    const parked = new ParkedRows<K, D>(rows, rowHeight);
    this.root.insertBefore(parked.element, next);
    for (const { key } of rows) this.places.set(key, parked);
    this.#parking?.watch(parked as ParkedRows);
    return parked;
  }

  /** How many of the rows that come to the end of the list have to become items now. The others are parked. */
  protected countNeeded(count: number): number {
    return this.#getParking()?.countNeeded(this.root, count, this.places.size + count) ?? count;
  }

  /** Puts a new row before an element without making its item. `endParking` follows the last one. */
  protected parkRow(row: KeyedItem<K, D>, next: Element | null): void {
    const previous = next ? next.previousElementSibling : this.root.lastElementChild;
    const parked = previous && (ParkedRows.of(previous) as ParkedRows<K, D> | undefined);
    if (!parked || parked.isFull()) {
      this.#park([row], this.#parking?.getRowHeight(this.root) ?? 0, next);
      return;
    }
    parked.append(row);
    this.#growing.add(parked);
    this.places.set(row.key, parked);
  }

  protected endParking(): void {
    for (const parked of this.#growing) parked.adjustHeight();
    this.#growing.clear();
  }

  protected override areMany(count: number): boolean {
    return this.#getParking()?.isLong(this.root, this.places.size + count) ?? false;
  }

  /** Most of the rows that come to a long list at once are far from what can be seen. */
  protected override insertMany(rows: KeyedItem<K, D>[], spot: Spot): void {
    const next = spot.element && this.#divide(spot.element, spot.offset);
    for (const row of rows) this.parkRow(row, next);
    this.endParking();
    for (const parked of new Set(rows.map(({ key }) => this.places.get(key)))) {
      if (parked instanceof ParkedRows) this.#bringNear(parked);
    }
  }

  /** Makes room between parked rows. Gives what stands behind it. */
  #divide(element: Element, offset: number): Element {
    const parked = ParkedRows.of(element) as ParkedRows<K, D> | undefined;
    if (!parked || offset === 0) return element;
    return this.#park(parked.cut(offset), parked.rowHeight, element.nextElementSibling).element;
  }

  protected override empty(): void {
    this.#parking?.stop();
    this.#parking = undefined;
    super.empty();
  }

  protected override afterChange(hasMoved: boolean): void {
    if (hasMoved) {
      this.parkFarItems();
      this.renumber(this.root);
    }
    this.showSuggestions();
    super.afterChange(hasMoved);
  }

  protected showSuggestions(): void {
    if (!this.IsHierarchical()) this.#suggestions.show(this.root);
  }

  /** For rows that nobody has scrolled to, but that can be seen. */
  protected bringNearRows(): void {
    for (const element of [...this.root.children]) {
      const parked = ParkedRows.of(element);
      if (parked) this.#bringNear(parked as ParkedRows<K, D>);
    }
  }

  #bringNear(parked: ParkedRows<K, D>): void {
    const [start, end] = this.#parking?.findNear(parked as ParkedRows) ?? [0, 0];
    if (end > start) this.#bringBack(parked, start, end);
  }

  /** Makes the items of parked rows, from a place on and up to another one. */
  #bringBack(parked: ParkedRows<K, D>, start: number, end = parked.rows.length): void {
    const { element, rowHeight } = parked;
    const firstIndex = getIndex(element) + Math.max(start, 0);
    this.#parking?.forget(parked as ParkedRows);
    // They may be higher or lower than it was thought.
    this.host.keepPlace(() => {
      const others = parked.cut(end);
      const rows = parked.cut(Math.max(start, 0));
      const next = element.nextElementSibling;
      const behind = others.length > 0 ? this.#park(others, rowHeight, next).element : next;
      // Who is watched anew is told of anew.
      if (parked.rows.length > 0) this.#parking?.watch(parked as ParkedRows);
      else element.remove();
      for (const [i, row] of rows.entries()) this.insertItem(row, behind, this.root, firstIndex + i);
    });
    this.showSuggestions();
    this.host.ClearCache();
  }

  protected showIndex(item: HTMLElement, index: number): void {
    const { host } = this;
    if (!host.ShouldUseGridRole() || host.isCardLayout() || this.IsHierarchical()) return;
    const text = String(index + 1);
    if (item.getAttribute('aria-rowindex') !== text) item.setAttribute('aria-rowindex', text);
  }

  /** Tells the items of a list their places, after others have come or gone. */
  protected renumber(list: Element): void {
    let index = 0;
    for (const element of list.children) {
      if ('key' in element) {
        this.updateIndex(element as ItemElement, index);
        this.showIndex(element as ItemElement, index);
      }
      index += countItems(element);
    }
  }
}
