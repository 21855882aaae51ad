import type { ItemContext, ItemElement } from './content-handler';
import { DataProviderContentHandler } from './data-content';
import { countItems, getIndex } from './item-places';
import { ParkedRows } from './parked-rows';
import { RowParking } from './row-parking';

/**
 * Keeps only those items of a long list in the page that are near to what can be seen. The others come back when the
 * user scrolls there, or when somebody asks for them.
 */
export abstract class ParkingContentHandler<K = unknown, D = unknown> extends DataProviderContentHandler<
  K,
  D
> {
  #parking?: RowParking;

  /** Gives the item of a key, also where it was far from what can be seen. */
  RestoreItem(key: K): ItemElement | null {
    const place = this.places.get(key);
    if (place instanceof ParkedRows) this.#bringBack(place);
    return this.FindElementByKey(key);
  }

  /** Brings back what stands right before and behind an item. */
  RestoreNeighbours(item: HTMLElement): void {
    for (const neighbour of [item.previousElementSibling, item.nextElementSibling]) {
      const parked = neighbour && ParkedRows.of(neighbour);
      if (parked) this.#bringBack(parked as ParkedRows<K, D>);
    }
  }

  protected parkFarItems(): void {
    // Cards stand side by side, and groups have lists of their own.
    if (this.host.isCardLayout() || this.IsHierarchical()) return;
    this.#parking ??= new RowParking(this.host._getScroller(), (parked) => {
      this.#bringBack(parked as ParkedRows<K, D>);
      this.parkFarItems();
    });
    for (const { items, height } of this.#parking.findFarItems(this.root, (item) =>
      this.host.isInUse(item),
    )) {
      const rows = items.map(({ zqItemContext }) => {
        const { key, data, metadata } = zqItemContext as ItemContext<K, D>;
        return { key, data, metadata };
      });
      const parked = new ParkedRows<K, D>(rows, height);
      items[0].before(parked.element);
      for (const { key } of rows) this.places.set(key, parked);
      for (const item of items) this.discard(item);
      this.#parking.watch(parked);
    }
  }

  protected override empty(): void {
    this.#parking?.stop();
    this.#parking = undefined;
    super.empty();
  }

  protected override afterChange(hasMoved: boolean): void {
    if (hasMoved) {
      this.parkFarItems();
      this.#renumber();
    }
    super.afterChange(hasMoved);
  }

  #bringBack(parked: ParkedRows<K, D>): void {
    this.#parking?.forget(parked);
    const firstIndex = getIndex(parked.element);
    const next = parked.element.nextElementSibling;
    parked.element.remove();
    for (const [i, row] of parked.rows.entries()) this.insertItem(row, next, this.root, firstIndex + i);
    this.host.ClearCache();
  }

  protected showIndex(item: HTMLElement, index: number): void {
    const { host } = this;
    if (!host.ShouldUseGridRole() || host.isCardLayout() || this.IsHierarchical()) return;
    const text = String(index + 1);
    if (item.getAttribute('aria-rowindex') !== text) item.setAttribute('aria-rowindex', text);
  }

  #renumber(): void {
    let index = 0;
    for (const element of this.root.children) {
      if ('key' in element) this.showIndex(element as ItemElement, index);
      index += countItems(element);
    }
  }
}
