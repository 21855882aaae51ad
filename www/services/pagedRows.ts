import ko from 'knockout';
import {
  type ContainsKeysResults,
  type DataProvider,
  type DataProviderCapabilities,
  DataProviderMutationEvent,
  type FetchByKeysParameters,
  type FetchByKeysResults,
  type FetchByOffsetParameters,
  type FetchByOffsetResults,
  type FetchListIterable,
  type FetchListIterator,
  type FetchListParameters,
  type Item,
} from 'zqs/zqdataprovider';
import { DedupDataProvider } from 'zqs/zqdedupdataprovider';
import { GenericEventTarget } from 'zqs/zqeventtarget';
import { explainFailure, type Failure } from '../failures';
import { isOlder } from './records';

/** As many rows as lists ask for at once. */
export const PAGE_SIZE = 15;

interface Row {
  id: string;
  lastModifiedTime?: number;
}

/** Reads the rows from an offset on. Fewer than wanted are the last ones. */
type ReadRows<D> = (offset: number, size: number) => Promise<D[]>;

/** Gives a list the rows that a client of the app reads. Those that it has given are found by their keys. */
class RowProvider<D extends Row> extends GenericEventTarget implements DataProvider<string, D> {
  readonly #known = new Map<string, Item<string, D>>();

  constructor(private readonly read: ReadRows<D>) {
    super();
  }

  fetchFirst(params: FetchListParameters<D> = {}): FetchListIterable<string, D> {
    return { [Symbol.asyncIterator]: () => this.#iterate(params) };
  }

  async fetchByOffset(params: FetchByOffsetParameters<D>): Promise<FetchByOffsetResults<string, D>> {
    const { offset = 0, size = PAGE_SIZE } = params;
    const rows = await this.read(offset, size);
    const results = rows.map((data) => ({ data, metadata: { key: data.id } }));
    for (const item of results) this.#known.set(item.metadata.key, item);
    return { fetchParameters: params, results, done: rows.length < size };
  }

  async fetchByKeys(params: FetchByKeysParameters<string>): Promise<FetchByKeysResults<string, D>> {
    const results = new Map([...this.#known].filter(([key]) => params.keys.has(key)));
    return { fetchParameters: params, results };
  }

  async containsKeys(params: FetchByKeysParameters<string>): Promise<ContainsKeysResults<string>> {
    const { results } = await this.fetchByKeys(params);
    return { containsParameters: params, results: new Set(results.keys()) };
  }

  getCapability<N extends keyof DataProviderCapabilities>(name: N): DataProviderCapabilities[N] | null;
  getCapability(name: keyof DataProviderCapabilities): object | null {
    return name === 'fetchByOffset' ? { implementation: 'randomAccess' } : null;
  }

  async getTotalSize(): Promise<number> {
    return -1;
  }

  isEmpty(): 'unknown' {
    return 'unknown';
  }

  /** Shows a row as it is now, if it was given before. Tells whether it was like that already. */
  update(data: D): boolean {
    const known = this.#known.get(data.id);
    if (!known) return false;
    // Who reads a row or has the focus in it isn't disturbed without need.
    if (isOlder(data, known.data) || JSON.stringify(data) === JSON.stringify(known.data)) return true;
    const { metadata } = known;
    this.#known.set(data.id, { data, metadata });
    const update = { keys: new Set([data.id]), data: [data], metadata: [metadata] };
    this.dispatchEvent(new DataProviderMutationEvent({ update }));
    return false;
  }

  /**
   * Shows what has changed in the rows that were given, which stay in their places. Tells whether others stand above
   * them by now, to which nobody gets who reads on.
   */
  async takeChanges(pages: AsyncIterable<D[]>): Promise<boolean> {
    const unseen = new Set(this.#known.keys());
    const areKnown: boolean[] = [];
    for await (const page of pages) {
      areKnown.push(...page.map(({ id }) => this.#known.has(id)));
      const wasKnown = page.map((row) => this.update(row));
      for (const { id } of page) unseen.delete(id);
      // Those come first that have changed last, so what follows is as it was.
      if (wasKnown.at(-1) || unseen.size === 0) break;
    }
    const lastKnown = areKnown.lastIndexOf(true);
    return areKnown.slice(0, lastKnown < 0 ? undefined : lastKnown).includes(false);
  }

  async *#iterate(params: FetchListParameters<D>): FetchListIterator<string, D> {
    for (let offset = 0; ; ) {
      const { results, done } = await this.fetchByOffset({ ...params, offset });
      const block = {
        fetchParameters: params,
        data: results.map(({ data }) => data),
        metadata: results.map(({ metadata }) => metadata),
      };
      if (done) return block;
      offset += results.length;
      yield block;
    }
  }
}

/** The rows of a list that is read page by page, and what the screen says while none are there. */
export class PagedRows<D extends Row> {
  readonly dataSource = ko.observable<DataProvider<string, D>>();
  readonly errorMessage = ko.observable('');
  /** Unknown until the first rows have come. */
  readonly isEmpty = ko.observable<boolean | undefined>();
  /** Whether there is nothing to show, so that the screen says why in place of the list. */
  readonly hasNothing = ko.pureComputed(() => this.isEmpty() ?? this.errorMessage() !== '');
  /** Whether new rows are on their way while the old ones still show. */
  readonly isRenewing = ko.observable(false);
  #first?: readonly D[];
  #rows?: RowProvider<D>;
  /** The latest reading of rows that are to take the place of others. */
  #renewal?: Promise<D[]>;
  /** Whether somebody has turned to the others since then. */
  #areInUse = false;

  /** @param known rows of an earlier visit, which show until new ones have come */
  constructor(
    private readonly read: ReadRows<D>,
    known?: D[],
  ) {
    this.restart(known);
    if (known) this.renew();
  }

  /** The first rows, once the list has got them. None while others are on their way that may take their place. */
  get first(): readonly D[] | undefined {
    return this.isRenewing.peek() ? undefined : this.#first;
  }

  /**
   * Reads from the start, as for another search. What comes late of the last reading counts no more.
   * @param known the first rows, where somebody has just read them
   */
  restart(known?: D[]): void {
    this.#first = undefined;
    this.#renewal = undefined;
    this.isRenewing(false);
    this.errorMessage('');
    this.isEmpty(known && known.length === 0);
    const rows: RowProvider<D> = new RowProvider(async (offset, size) => {
      try {
        const page = offset === 0 && known ? known : await this.read(offset, size);
        known = undefined;
        if (rows === this.#rows && offset === 0) this.#noteFirst(page);
        return page;
      } catch (error) {
        // Where further rows are missing, the list itself says so.
        const isCurrent = rows === this.#rows && offset === 0;
        if (isCurrent) this.errorMessage(explainFailure(error as Failure));
        throw error;
      }
    });
    this.#rows = rows;
    this.dataSource(new DedupDataProvider(rows));
  }

  /**
   * Reads the same rows once more. The old ones stay until new ones have come, also where that fails. Where somebody has
   * turned to them by then they stay on and show what has changed in them. This gives the first new ones then, with which
   * the list can begin anew, where it lacks others above its own.
   */
  renew = async (): Promise<D[] | undefined> => {
    if (this.isEmpty.peek() !== false) {
      this.restart();
      return undefined;
    }
    this.#areInUse = false;
    this.errorMessage('');
    this.isRenewing(true);
    const renewal = this.read(0, PAGE_SIZE);
    this.#renewal = renewal;
    try {
      const first = await renewal;
      if (renewal !== this.#renewal) return undefined;
      if (this.#areInUse) {
        this.isRenewing(false);
        this.#first = first;
        const unseen = await this.#takeChanges(first);
        return renewal === this.#renewal ? unseen : undefined;
      }
      this.restart(first);
    } catch (error) {
      if (renewal !== this.#renewal) return undefined;
      this.isRenewing(false);
      this.errorMessage(explainFailure(error as Failure));
    }
    return undefined;
  };

  /** Hears that somebody scrolls or taps the rows, which must not move then. */
  noteUse = (): void => {
    this.#areInUse = true;
  };

  /** Shows a row as it is now. */
  update(row: D): void {
    this.#rows?.update(row);
  }

  /**
   * Looks at the rows as they are now. Those of the list stay where they are, and show what has changed in them. Gives
   * the first rows, with which the list can begin anew, where it lacks others above its own.
   */
  async look(): Promise<D[] | undefined> {
    const rows = this.#rows;
    const first = await this.read(0, PAGE_SIZE);
    if (rows !== this.#rows) return undefined;
    // What kept newer rows away is over.
    this.errorMessage('');
    return this.#takeChanges(first);
  }

  async #takeChanges(first: D[]): Promise<D[] | undefined> {
    return (await this.#rows?.takeChanges(this.#readOn(first))) ? first : undefined;
  }

  async *#readOn(page: D[]): AsyncGenerator<D[]> {
    for (let offset = 0; page.length > 0; page = await this.read(offset, PAGE_SIZE)) {
      yield page;
      if (page.length < PAGE_SIZE) return;
      offset += page.length;
    }
  }

  #noteFirst(page: D[]): void {
    this.#first = page;
    this.isEmpty(page.length === 0);
  }
}
