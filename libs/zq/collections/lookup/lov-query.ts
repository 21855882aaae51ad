import { TypedQuery } from 'zqs/zqchoicecore';
import type { DataProvider, Item } from 'zqs/zqdataprovider';
import type { FilteringDataProviderView } from 'zqs/zqfilteringdataproviderview';
import { isTreeDataProvider } from './lov-utils';

export interface LovQueryOwner {
  /** What the rows are read from; nothing while there are no rows. */
  getView(): FilteringDataProviderView | undefined;
  /** Answers false when the rows must not show now. */
  allowsOpening(): boolean;
  readonly dropdown: { readonly isOpen: boolean; open(): void; close(): void };
  addBusyState(subject: string): () => void;
  startLoading(): () => void;
  /** The rows are about to fit a text. */
  prepare(text: string): Promise<void>;
  /** The rows now fit a text. The first one may be there or not. */
  handleFirst(item: Item | undefined, text: string): void;
}

/** Opens the rows of a select, and finds among them what fits a text. Only the answer to the latest text counts. */
export class AbstractLovBase {
  readonly #query: TypedQuery<Item | undefined>;
  /** Aborted when other rows are looked for, or none: some providers tell only their latest reader of changes. */
  #reading = new AbortController();

  constructor(private readonly owner: LovQueryOwner) {
    this.#query = new TypedQuery({
      ask: (text) => this.#filter(text),
      addBusyState: (subject) => owner.addBusyState(subject),
      startLoading: () => owner.startLoading(),
      show: (item, text) => owner.handleFirst(item, text),
    });
  }

  hasData(): boolean {
    return this.owner.getView() !== undefined;
  }

  isDropdownOpen(): boolean {
    return this.owner.dropdown.isOpen;
  }

  /** Shows all rows. Answers whether they have opened. */
  openDropdown(): boolean {
    if (this.isDropdownOpen() || !this.hasData() || !this.owner.allowsOpening()) return false;
    this.owner.dropdown.open();
    this.#query.run('');
    return true;
  }

  closeDropdown(): void {
    this.#query.cancel();
    this.#reading.abort();
    this.owner.dropdown.close();
  }

  /** Finds what the user is typing, once that is done. */
  updateResults(text: string): void {
    if (!this.isDropdownOpen()) this.openDropdown();
    this.#query.runAfterPause(text);
  }

  /** Follows open rows that have changed: another one may be the first now. */
  refresh(): void {
    if (this.isDropdownOpen()) this.#query.repeat();
  }

  /** Whether keys have been pressed that are for rows still to come. */
  isAwaited(): boolean {
    return this.#query.isAwaited;
  }

  /** Does something once the rows that fit what was typed are there. */
  whenFound(action: () => void): void {
    this.#query.whenAnswered(action);
  }

  async #filter(text: string): Promise<Item | undefined> {
    this.#reading.abort();
    this.#reading = new AbortController();
    const { signal } = this.#reading;
    await this.owner.prepare(text);
    const view = this.owner.getView();
    view?.setFilterCriterion(text === '' ? null : { text });
    return view && findFirst(view, signal);
  }
}

/** The first row; in a tree the first one that is no group. A group may be there for its own name alone. */
async function findFirst(provider: DataProvider, signal: AbortSignal): Promise<Item | undefined> {
  for (let offset = 0; ; offset++) {
    const [item] = (await provider.fetchByOffset({ offset, size: 1, signal })).results;
    const children = item && isTreeDataProvider(provider) && provider.getChildDataProvider(item.metadata.key);
    const found = children ? await findFirst(children, signal) : item;
    if (found || !item) return found;
  }
}
