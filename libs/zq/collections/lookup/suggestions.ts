import { TypedQuery } from 'zqs/zqchoicecore';
import { DataProviderFeatureChecker } from 'zqs/zqcomponentcore';
import type { PageData, PlainRecord } from 'zqs/zqcore-base';
import { type DataProvider, readBlocks, toItems } from 'zqs/zqdataprovider';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { DelayedIndicator } from 'zqs/zqeditablevalue';
import ListDataProviderView from 'zqs/zqlistdataproviderview';
import { Logger } from 'zqs/zqlogger';
import ZqSet from 'zqs/zqset';

/** Suggestions that show at once. */
const COUNT = 25;
const CHANGES = ['mutate', 'refresh'];

/** Names a suggestion: by a field of its data, or in any other way. */
export type SuggestionText =
  string | number | ((item: KeyedItem<PageData, PageData>) => string | null | undefined);

/** The text of a suggestion; the empty text where it has none. */
export function formatItemText(itemText: SuggestionText, item?: KeyedItem | null): string {
  if (item?.data == null) return '';
  if (typeof itemText === 'function') return String(itemText(item) ?? '');
  const data = item.data as PlainRecord;
  if (!Object.hasOwn(data, itemText)) {
    Logger.error(`zq-input-search: No '${itemText}' property found in DataProvider with key: ${item.key}`);
  }
  return String(data[itemText] ?? '');
}

export interface SuggestionsOwner {
  addBusyState(subject: string): () => void;
  /** What fits a text is being looked for. */
  handleStart(): void;
  /** That takes long, or no longer does. */
  setLoading(isLoading: boolean): void;
  /** @param items nothing when they could not be had */
  show(items: KeyedItem[] | undefined): void;
}

/** Finds what fits the typed text among the rows of the page's data provider. */
export class Suggestions {
  #rows?: DataProvider;
  /** What was asked for last, while the answer shows. */
  #text?: string;
  readonly #query: TypedQuery<KeyedItem[]>;

  constructor(private readonly owner: SuggestionsOwner) {
    const indicator = new DelayedIndicator({
      show: () => owner.setLoading(true),
      hide: () => owner.setLoading(false),
    });
    this.#query = new TypedQuery({
      ask: (text) => this.#fetch(text),
      addBusyState: (subject) => owner.addBusyState(subject),
      startLoading: () => indicator.start(),
      show: (items) => owner.show(items),
    });
  }

  /** @param suggestions anything but a data provider means that there are none */
  follow(suggestions: unknown): void {
    for (const type of CHANGES) this.#rows?.removeEventListener(type, this.#renew);
    this.#rows = wrap(suggestions);
    for (const type of CHANGES) this.#rows?.addEventListener(type, this.#renew);
    this.#renew();
  }

  /** @param isTyping waits until the user has stopped */
  find(text: string, isTyping = false): void {
    this.#text = text.trim();
    if (!this.#rows) return;
    this.owner.handleStart();
    if (isTyping) this.#query.runAfterPause(this.#text);
    else this.#query.run(this.#text);
  }

  /** Makes what is still to come count for nothing. */
  cancel(): void {
    this.#text = undefined;
    this.#query.cancel();
  }

  async findByKey(key: unknown): Promise<KeyedItem> {
    const answer = await this.#rows?.fetchByKeys({ keys: new ZqSet([key]) });
    const item = answer?.results.get(key);
    if (item?.data != null) return { key: item.metadata.key, data: item.data, metadata: item.metadata };
    throw new Error(`zq-input-search: No row found in DataProvider for key: ${key}`);
  }

  readonly #renew = (): void => {
    if (this.#text !== undefined) this.find(this.#text);
  };

  async #fetch(text: string): Promise<KeyedItem[]> {
    const filterCriterion = text === '' ? undefined : { text };
    const items: KeyedItem[] = [];
    if (!this.#rows) return items;
    for await (const block of readBlocks(this.#rows.fetchFirst({ size: COUNT, filterCriterion }))) {
      for (const { data, metadata } of toItems(block)) items.push({ key: metadata.key, data, metadata });
      if (items.length >= COUNT) break;
    }
    return items.slice(0, COUNT);
  }
}

/** Lets rows be filtered wherever they come from. */
function wrap(suggestions: unknown): DataProvider | undefined {
  if (!DataProviderFeatureChecker.isDataProvider(suggestions)) return undefined;
  return suggestions instanceof ListDataProviderView ? suggestions : new ListDataProviderView(suggestions);
}
