import { fadeOut } from 'zqs/zqanimation';
import { makeFailureNotice } from 'zqs/zqfailurenotice';
import { makeLoadingIcon } from 'zqs/zqloadingstatus';
import { CELL_CLASS, LOADING_ICON_CLASS } from '../style-classes';
import type { ContentHost } from './content-handler';

/** Skeleton rows at the end of a list that goes on. */
const LOAD_MORE_SKELETONS_ROW_COUNT = 3;
/** More than fit side by side. The style sheet shows their first row. */
const LOAD_MORE_CARDS = 12;

const ROW_HEIGHT = '--zq-listview-placeholder-height';
/** How many rows say how high the next ones will be. */
const SAMPLE_SIZE = 3;
/** In pixels, by the id of the list, for those who come back to it. */
const lastRowHeights = new Map<string, number>();

function make(tag: string, classes: string, ...children: (Node | string)[]): HTMLElement {
  const element = document.createElement(tag);
  element.className = classes;
  if (tag !== 'div') element.setAttribute('role', 'presentation');
  element.append(...children);
  return element;
}

export function makeSkeletonItem(): HTMLElement {
  const line = `${CELL_CLASS} zq-listview-skeleton zq-listview-skeleton-line-height zq-animation-skeleton`;
  return make('li', 'zq-listview-item zq-listview-item-layout', make('div', line));
}

function makeSkeletonCard(): HTMLElement {
  const content = 'zq-listview-skeleton zq-listview-skeleton-card-content zq-animation-skeleton';
  return make('li', 'zq-listview-skeleton-card', make('div', content));
}

/** Pixels, also where a style has none. */
function toPixels(length: string): number {
  return Number.parseFloat(length) || 0;
}

/** What stands in a list for items that are still to come. */
export class Placeholders {
  /** At the end of a list that goes on. Items come before it. */
  indicator: HTMLElement | null = null;
  #initial?: HTMLElement;
  #outdated?: HTMLElement;
  #rowHeight?: number;

  constructor(private readonly host: ContentHost) {}

  /** Fills what can be seen of the list, and no more, or it would scroll. */
  showInitial(list: HTMLElement): void {
    this.#setRowHeight(lastRowHeights.get(this.host.GetRootElement().id));
    const [skeletons, initial] = this.#makeSkeletons('zq-listview-initial-skeletons');
    list.append(initial);
    this.#initial = initial;
    const skeleton = this.#makeSkeleton();
    skeletons.append(skeleton);
    const { gridTemplateColumns, rowGap } = getComputedStyle(skeletons);
    const columns = this.host.isCardLayout() ? gridTemplateColumns.split(' ').length : 1;
    const height = skeleton.offsetHeight + toPixels(rowGap);
    // A list that isn't displayed has no height, and shows none.
    const rows = height === 0 ? 0 : Math.max(1, Math.floor(this.host._getScroller().clientHeight / height));
    skeletons.replaceChildren(...Array.from({ length: rows * columns }, () => skeleton.cloneNode(true)));
  }

  /** Lets the items shine through, then goes. */
  async hideInitial(): Promise<void> {
    const initial = this.#initial;
    if (!initial) return;
    this.#initial = undefined;
    const endTask = this.host.signalTaskStart('hiding skeletons');
    initial.classList.add('zq-listview-skeletons-leave');
    await fadeOut(initial);
    initial.remove();
    endTask();
  }

  isInitial(): boolean {
    return this.#initial !== undefined;
  }

  /** Tells that the list goes on. It becomes visible only when the items are late. */
  showMore(list: HTMLElement): void {
    if (this.indicator && !this.indicator.classList.contains('zq-listview-failure')) return;
    this.hideMore();
    this.indicator = this.host.usesSkeletons()
      ? this.#makeMoreSkeletons()
      : make(
          'li',
          'zq-listview-item zq-listview-loading-icon-container',
          makeLoadingIcon(LOADING_ICON_CLASS),
        );
    this.indicator.classList.add('zq-listview-load-more');
    // While rows come in before it, what the user reads has to stay in its place, not the end of the list.
    this.indicator.style.setProperty('overflow-anchor', 'none');
    list.append(this.indicator);
  }

  /** Takes the height of the last rows, so that nothing jumps when others come. True when it is another one. */
  followRows(): boolean {
    const root = this.host.GetRootElement();
    const heights: number[] = [];
    let row = this.indicator?.previousElementSibling;
    while (row?.matches('.zq-listview-item') && heights.length < SAMPLE_SIZE) {
      heights.push((row as HTMLElement).offsetHeight);
      row = row.previousElementSibling;
    }
    const height = Math.round(heights.reduce((sum, each) => sum + each, 0) / heights.length);
    if (!height || this.host.isCardLayout() || height === this.#rowHeight) return false;
    if (root.id) lastRowHeights.set(root.id, height);
    this.#setRowHeight(height);
    return true;
  }

  #setRowHeight(height?: number): void {
    if (!height) return;
    this.#rowHeight = height;
    this.host.GetRootElement().style.setProperty(ROW_HEIGHT, `${height}px`);
  }

  hideMore(): void {
    this.indicator?.remove();
    this.indicator = null;
  }

  /**
   * Says that items are missing, where they would have come.
   * @param tryAgain is called when the user presses the message
   */
  showFailure(list: HTMLElement, text: string, tryAgain: () => void): void {
    this.hideMore();
    this.#initial?.remove();
    this.#initial = undefined;
    this.indicator = make('li', 'zq-listview-failure', makeFailureNotice(tryAgain, text));
    list.append(this.indicator);
  }

  /**
   * Says that the items are those of before, since no others could be read. It stays in sight wherever the list is
   * scrolled to.
   */
  showOutdated(text: string, tryAgain: () => void): void {
    this.hideMore();
    this.hideOutdated();
    this.#outdated = make('div', 'zq-listview-outdated', makeFailureNotice(tryAgain, text));
    this.host.keepPlace(() => this.host.GetRootElement().prepend(this.#outdated as HTMLElement));
  }

  hideOutdated(): void {
    this.#outdated?.remove();
    this.#outdated = undefined;
  }

  /** Gives the list of skeletons and the element around it. */
  #makeSkeletons(classes: string): [HTMLElement, HTMLElement] {
    const listClass = this.host.isCardLayout() ? 'zq-listview-skeleton-card-group' : this.host.classes.group;
    const skeletons = make('ul', `${listClass} zq-listview-skeleton-container`);
    return [skeletons, make('li', classes, skeletons)];
  }

  #makeMoreSkeletons(): HTMLElement {
    const [skeletons, element] = this.#makeSkeletons('zq-listview-skeleton-container');
    const count = this.host.isCardLayout() ? LOAD_MORE_CARDS : LOAD_MORE_SKELETONS_ROW_COUNT;
    skeletons.append(...Array.from({ length: count }, () => this.#makeSkeleton()));
    return element;
  }

  #makeSkeleton(): HTMLElement {
    return this.host.isCardLayout() ? makeSkeletonCard() : makeSkeletonItem();
  }
}
