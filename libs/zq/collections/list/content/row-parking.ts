import type { ItemElement } from './content-handler';
import { ParkedRows } from './parked-rows';

/** Lists that are shorter keep all their items in the page. */
const MAXIMUM_ITEMS = 500;
/** Rows that are parked together, and come back together. */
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

  /** @param isInUse tells of an item that must stay, such as the one with the focus */
  findFarItems(list: HTMLElement, isInUse: (item: ItemElement) => boolean): FarItems[] {
    const items = ([...list.children] as ItemElement[]).filter((element) => 'key' in element);
    if (items.length <= MAXIMUM_ITEMS) return [];
    const top = this.scroller === document.documentElement ? 0 : this.scroller.getBoundingClientRect().top;
    const height = this.scroller.clientHeight;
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

/** From the top of the first item to that of what follows, with the space between. */
function measure(items: ItemElement[]): number {
  const last = items[items.length - 1];
  const end = (last.nextElementSibling ?? last).getBoundingClientRect();
  return (last.nextElementSibling ? end.top : end.bottom) - items[0].getBoundingClientRect().top;
}
