import type { FetchListIterator } from 'zqs/zqdataprovider';
import type { ContentHost } from './content-handler';
import { Placeholders } from './placeholders';

/** An open group that lacks items. */
export interface UnreadGroup<K, D> {
  /** Gives the items that follow. */
  iterator: FetchListIterator<K, D>;
  /** Begins again behind the items that the group has, after a failure. */
  startAnew(): FetchListIterator<K, D>;
}

interface Entry<K, D> extends UnreadGroup<K, D> {
  /** Stand at the end of the group. */
  placeholders: Placeholders;
  /** While it is being read, and after a failure, only the user has it read again. */
  isWaiting: boolean;
  /** Whether the user has come near its end. */
  isNear: boolean;
}

/** Open groups whose further items are fetched when the user comes near them. */
export class UnreadGroups<K, D> {
  readonly #groups = new Map<HTMLElement, Entry<K, D>>();
  readonly #observer: IntersectionObserver;

  /** @param readOn is called for each group whose end has come near */
  constructor(
    private readonly host: ContentHost,
    readOn: (group: HTMLElement) => void,
  ) {
    const comeNear = (entries: IntersectionObserverEntry[]) => {
      for (const { isIntersecting, target } of entries) {
        const group = target.parentElement;
        const unread = group && this.#groups.get(group);
        if (!unread) continue;
        unread.isNear = isIntersecting;
        if (isIntersecting) readOn(group);
      }
    };
    const scroller = host._getScroller();
    this.#observer = new IntersectionObserver(comeNear, {
      root: scroller === document.documentElement ? null : scroller,
      rootMargin: '100% 0px',
    });
  }

  get(group: HTMLElement): UnreadGroup<K, D> | undefined {
    return this.#groups.get(group);
  }

  /**
   * Groups that can be read on: those whose end is near.
   * @param isForced whether another one will do, too
   */
  findNext(isForced: boolean): HTMLElement[] {
    const unread = [...this.#groups].filter(([, { isWaiting }]) => !isWaiting);
    const near = unread.filter(([, { isNear }]) => isNear);
    return (near.length === 0 && isForced ? unread.slice(0, 1) : near).map(([group]) => group);
  }

  /** Gives the group to whoever reads it on, and to nobody else until the next check. */
  take(group: HTMLElement): UnreadGroup<K, D> | undefined {
    const unread = this.#groups.get(group);
    if (!unread || unread.isWaiting) return undefined;
    unread.isWaiting = true;
    return unread;
  }

  /** What stands for the missing items of a group. */
  getEnd(group: HTMLElement): HTMLElement | null {
    return this.#groups.get(group)?.placeholders.indicator ?? null;
  }

  add(group: HTMLElement, unread: UnreadGroup<K, D>): void {
    this.#groups.set(group, {
      ...unread,
      placeholders: new Placeholders(this.host),
      isWaiting: false,
      isNear: false,
    });
    this.check(group);
  }

  /** Looks whether the end of the group is near. */
  check(group: HTMLElement): void {
    const unread = this.#groups.get(group);
    if (!unread) return;
    const { placeholders } = unread;
    unread.isWaiting = false;
    unread.isNear = false;
    placeholders.showMore(group);
    const end = placeholders.indicator as HTMLElement;
    // Only then does the observer tell what it has told before.
    this.#observer.unobserve(end);
    this.#observer.observe(end);
  }

  /** @param handlePress is called when the user wants to try again */
  showFailure(group: HTMLElement, handlePress: () => void): void {
    const unread = this.#groups.get(group);
    if (!unread) return;
    const tryAgain = () => {
      handlePress();
      unread.iterator = unread.startAnew();
      this.check(group);
    };
    unread.placeholders.showFailure(group, this.host.getTranslatedString('msgFetchFailed'), tryAgain);
  }

  delete(group: HTMLElement): void {
    const end = this.getEnd(group);
    if (end) this.#observer.unobserve(end);
    this.#groups.get(group)?.placeholders.hideMore();
    this.#groups.delete(group);
  }

  clear(): void {
    this.#observer.disconnect();
    this.#groups.clear();
  }
}
