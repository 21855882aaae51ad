import { clamp } from 'zqs/zqcore-base';
import type { ItemElement } from './content-handler';
import { ParkedRows } from './parked-rows';

/** Lists that are shorter keep all their items in the page. */
const MAXIMUM_ITEMS = 500;
/** Rows that are parked together, and the fewest that come back together. */
const ROWS_TOGETHER = 50;
/** In heights of the scroller: rows leave when they are further away, and come back when they are nearer. */
const PARKING_DISTANCE = 4;
const RETURN_DISTANCE = 2;

/** Items that stand one behind the other, and the pixels that they take. */
export interface FarItems {
  items: ItemElement[];
  height: number;
}

/** Finds the items of a long list that are far from what can be seen, and notices when they are needed again. */
export class RowParking {
  readonly #observer: IntersectionObserver;
  /** Pixels, on average. 0 until rows could be measured. */
  #rowHeight = 0;

  constructor(
    private readonly scroller: HTMLElement,
    bringBack: (parked: ParkedRows) => void,
  ) {
    const returning = (entries: IntersectionObserverEntry[]) => {
      for (const { isIntersecting, target } of entries) {
        const parked = isIntersecting && ParkedRows.of(target);
        if (parked) bringBack(parked);
      }
    };
    this.#observer = new IntersectionObserver(returning, {
      root: scroller === document.documentElement ? null : scroller,
      rootMargin: `${RETURN_DISTANCE * 100}% 0px`,
    });
  }

  watch(parked: ParkedRows): void {
    this.#observer.observe(parked.element);
  }

  forget(parked: ParkedRows): void {
    this.#observer.unobserve(parked.element);
  }

  stop(): void {
    this.#observer.disconnect();
  }

  /** What a row takes in the list that nobody has seen yet: as much as others do. */
  getRowHeight(list: HTMLElement): number {
    if (this.#rowHeight === 0) {
      const items = findItems(list).slice(0, ROWS_TOGETHER);
      if (items.length > 0) this.#rowHeight = measure(items) / items.length;
    }
    return this.#rowHeight;
  }

  /**
   * How many of the rows that come to the end of a list have to become items now.
   * @param count the rows that come
   * @param total the rows that the list then has
   */
  countNeeded(list: HTMLElement, count: number, total: number): number {
    if (total <= MAXIMUM_ITEMS) return count;
    const rowHeight = this.getRowHeight(list);
    if (rowHeight === 0) return total === count ? Math.min(count, ROWS_TOGETHER) : count;
    const { top, height } = this.#getView();
    const end = list.lastElementChild?.getBoundingClientRect().top ?? 0;
    const room = top + (1 + PARKING_DISTANCE) * height - end;
    return clamp(Math.ceil(room / rowHeight), 0, count);
  }

  /** Whether a list has too many rows for all of them to become items. */
  isLong(list: HTMLElement, total: number): boolean {
    return total > MAXIMUM_ITEMS && this.getRowHeight(list) > 0;
  }

  /** The places of the parked rows that are wanted back, from the first to the one behind the last. */
  findNear(parked: ParkedRows): [number, number] {
    const { top, height } = this.#getView();
    const box = parked.element.getBoundingClientRect();
    const [start, end] = [top - RETURN_DISTANCE * height, top + (1 + RETURN_DISTANCE) * height];
    if (box.bottom < start || box.top > end) return [0, 0];
    return [parked.findAt(start) - ROWS_TOGETHER, parked.findAt(end) + ROWS_TOGETHER];
  }

  #getView(): { top: number; height: number } {
    const { scroller } = this;
    const top = scroller === document.documentElement ? 0 : scroller.getBoundingClientRect().top;
    return { top, height: scroller.clientHeight };
  }

  /** @param isInUse tells of an item that must stay, such as the one with the focus */
  findFarItems(list: HTMLElement, isInUse: (item: ItemElement) => boolean): FarItems[] {
    const items = findItems(list);
    if (items.length <= MAXIMUM_ITEMS) return [];
    const { top, height } = this.#getView();
    const isFar = (item: ItemElement) => {
      const box = item.getBoundingClientRect();
      const distance = Math.max(top - box.bottom, box.top - top - height);
      return distance > PARKING_DISTANCE * height && !isInUse(item);
    };

    const groups: ItemElement[][] = [];
    for (const item of items.filter(isFar)) {
      const group = groups.at(-1);
      const isNext = group && group.length < ROWS_TOGETHER && item.previousElementSibling === group.at(-1);
      if (isNext) group.push(item);
      else groups.push([item]);
    }
    return groups.map((group) => ({ items: group, height: measure(group) }));
  }
}

function findItems(list: HTMLElement): ItemElement[] {
  return ([...list.children] as ItemElement[]).filter((element) => 'key' in element);
}

/** From the top of the first item to that of what follows, with the space between. */
function measure(items: ItemElement[]): number {
  const last = items[items.length - 1];
  const end = (last.nextElementSibling ?? last).getBoundingClientRect();
  return (last.nextElementSibling ? end.top : end.bottom) - items[0].getBoundingClientRect().top;
}
