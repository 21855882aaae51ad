import { ElementUtils } from 'zqs/zqcustomelement-utils';
import $ from 'zqs/zqjquery';
import { type Choice, findChoice, isSame, type QueryResult } from '../sources/choices';
import { nameGroupEnds } from './group-names';
import { makeItem } from './result-item';

/** Choices that are rendered at a time. */
const BATCH_SIZE = 50;
/** Choices above the one at which the list opens. */
const MARGIN = 10;
const SELECTABLE = '.zq-listbox-result-selectable';

export interface ResultListOwner {
  fillItem(label: HTMLElement, choice: Choice, term: string): void;
  isChosen(value: unknown): boolean;
  /** Whether several can be chosen. What is chosen leaves the list then. */
  readonly isMany: boolean;
  /** Waits for further choices. Gives nothing when they don't come. */
  waitFor(answer: Promise<QueryResult>): Promise<QueryResult | undefined>;
  /** Further choices have come, or there are none. Gets all that are there now. */
  handleMore(result: QueryResult): void;
}

/**
 * The choices that the user has to choose from. However many there are, only a stretch of them is rendered. It grows as
 * the user gets to its ends.
 */
export class ResultList {
  readonly element = document.createElement('ul');
  #choices: readonly Choice[] = [];
  /** The stretch, from the first choice or group to behind the last one. */
  #start = 0;
  #end = 0;
  readonly #choicesByItem = new WeakMap<Element, Choice>();
  #readMore?: QueryResult['readMore'];
  #isReading = false;
  #term = '';

  constructor(private readonly owner: ResultListOwner) {
    this.element.className = 'zq-listbox-results';
    this.element.id = ElementUtils.getUniqueId();
    this.element.setAttribute('role', 'listbox');
    this.element.setAttribute('data-zq-context', '');
    this.element.addEventListener('scroll', () => this.fill(), { passive: true });
  }

  /** Whether further choices are on their way. */
  get isReading(): boolean {
    return this.#isReading;
  }

  /**
   * Shows other choices, and marks the term in them.
   * @param startsAt tells the choice at which the list begins, as far as it is there
   */
  show({ choices, readMore }: QueryResult, term: string, startsAt?: (choice: Choice) => boolean): void {
    this.#choices = choices;
    this.#readMore = readMore;
    this.#isReading = false;
    this.#term = term;
    const place = startsAt ? choices.findIndex((choice) => findChoice([choice], startsAt)) : 0;
    this.#renderAround(Math.max(place, 0));
  }

  /** Takes in choices that have changed under the user's eyes. What is seen stays where it is. */
  renew(result: QueryResult, term: string): void {
    const { element } = this;
    const isInSight = (item: Element) => getOffset(item, element) + (item as HTMLElement).offsetHeight > 0;
    const first = this.getSelectable().find(isInSight);
    const { option } = (first && this.getChoice(first)) ?? {};
    const offset = first ? getOffset(first, element) : 0;
    this.show(result, term, (choice) => option !== undefined && isSame(choice.option.value, option.value));
    const item = option && this.findByValue(option.value);
    if (!item) return;
    this.fill();
    element.scrollTop += getOffset(item, element) - offset;
  }

  /** Renders until there is more than the user can see, as far as there are choices. */
  fill(): void {
    const { element } = this;
    while (element.scrollTop < element.clientHeight && this.#renderBefore());
    while (element.scrollTop + 2 * element.clientHeight > element.scrollHeight) {
      if (this.#renderAfter()) continue;
      this.#continue();
      return;
    }
  }

  /** The items that the user can choose now, as far as they are rendered. */
  getSelectable(): HTMLElement[] {
    return [...this.element.querySelectorAll<HTMLElement>(`${SELECTABLE}:not(.zq-disabled, .zq-selected)`)];
  }

  /** The item that can be chosen next, down or up; none at the end. */
  getNext(item: HTMLElement, step: 1 | -1): HTMLElement | undefined {
    const render = () => (step > 0 ? this.#renderAfter() : this.#renderBefore());
    let next: HTMLElement | undefined;
    do {
      const items = this.getSelectable();
      next = items[items.indexOf(item) + step];
    } while (!next && render());
    return next;
  }

  /** The first item that can be chosen, or for -1 the last. */
  getEnd(step: 1 | -1): HTMLElement | undefined {
    const isThere = step > 0 ? this.#start === 0 : this.#end === this.#choices.length;
    if (!isThere) this.#renderAround(step > 0 ? 0 : this.#choices.length - 1);
    const [end] = step > 0 ? this.getSelectable() : this.getSelectable().reverse();
    return end ?? undefined;
  }

  /** The item that stands for a value, as far as it is rendered and can be chosen. */
  findByValue(value: unknown): HTMLElement | undefined {
    return this.getSelectable().find((item) => isSame(this.getChoice(item)?.option.value, value));
  }

  /** The item of what is chosen, where that is one. */
  getChosen(): HTMLElement | undefined {
    return this.findItem(this.element.querySelector('[aria-selected="true"]'));
  }

  /** The item that a node of the list belongs to. */
  findItem(node: EventTarget | null): HTMLElement | undefined {
    const item = node instanceof Element ? node.closest<HTMLElement>(SELECTABLE) : null;
    return item && this.element.contains(item) ? item : undefined;
  }

  getChoice(item: Element): Choice | undefined {
    return this.#choicesByItem.get(item);
  }

  /** Shows which of the choices are chosen now. */
  markChosen(): void {
    for (const item of this.element.querySelectorAll(SELECTABLE)) this.#markChosen(item);
    nameGroupEnds(this.element);
  }

  #markChosen(item: Element): void {
    const isChosen = this.owner.isChosen(this.#choicesByItem.get(item)?.option.value);
    if (this.owner.isMany) item.classList.toggle('zq-selected', isChosen);
    item.firstElementChild?.setAttribute('aria-selected', String(isChosen));
  }

  #renderAround(place: number): void {
    // The library tells the components and bindings of what is removed.
    $(this.element).empty();
    this.#start = Math.max(0, place - MARGIN);
    this.#end = this.#start;
    this.#renderAfter();
    this.element.scrollTop = 0;
  }

  /** Answers false when there is nothing more to render. */
  #renderAfter(): boolean {
    const choices = this.#choices.slice(this.#end, this.#end + BATCH_SIZE);
    this.element.append(...choices.map((choice, i) => this.#renderItem(choice, this.#end + i)));
    this.#end += choices.length;
    nameGroupEnds(this.element);
    return choices.length > 0;
  }

  /** What the user sees stays where it is. */
  #renderBefore(): boolean {
    const { element } = this;
    const start = Math.max(0, this.#start - BATCH_SIZE);
    const choices = this.#choices.slice(start, this.#start);
    const height = element.scrollHeight;
    element.prepend(...choices.map((choice, i) => this.#renderItem(choice, start + i)));
    element.scrollTop += element.scrollHeight - height;
    this.#start = start;
    nameGroupEnds(element);
    return choices.length > 0;
  }

  #renderItem(choice: Choice, place: number): HTMLElement {
    // Without an end in sight nobody knows how many there are.
    const size = this.#readMore ? -1 : this.#choices.length;
    return makeItem(choice, { place, size, depth: 0 }, (item, label, shown) => {
      this.#choicesByItem.set(item, shown);
      this.owner.fillItem(label, shown, this.#term);
      if (!shown.children) this.#markChosen(item);
    });
  }

  async #continue(): Promise<void> {
    const { element } = this;
    const choices = this.#choices;
    if (!this.#readMore) return;
    const answer = this.#readMore();
    this.#readMore = undefined;
    this.#isReading = true;
    const result = await this.owner.waitFor(answer);
    // Another question may have been asked meanwhile.
    if (choices !== this.#choices) return;
    this.#isReading = false;
    if (!result) return;
    const all = { ...result, choices: [...choices, ...result.choices] };
    this.#choices = all.choices;
    this.#readMore = all.readMore;
    if (element.isConnected) this.fill();
    this.owner.handleMore(all);
  }
}

/** How far an item stands below the upper edge of the list. */
function getOffset(item: Element, list: Element): number {
  return item.getBoundingClientRect().top - list.getBoundingClientRect().top;
}
