import { DataProviderFeatureChecker } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { type DataProvider, type Item, readBlocks, type TreeDataProvider, toItems } from 'zqs/zqdataprovider';
import ListDataProviderView from 'zqs/zqlistdataproviderview';
import ZqSet from 'zqs/zqset';
import TreeDataProviderView from 'zqs/zqtreedataproviderview';
import type { Choice, ChoiceSource, QueryResult, ValueOption } from './choices';

type TextFilter = { text: string };

/** Rows that are read at a time. */
const BLOCK_SIZE = 25;

/** Choices that are the rows of a data provider, known by their keys. */
export class ProviderChoices implements ChoiceSource {
  readonly #rows: ListDataProviderView;

  /**
   * @param label the field that names a row, or a function that does
   * @param maximum how many choices may show at once; without it, more are read as the user gets to them. Less than 1
   *   asks for all.
   */
  constructor(
    provider: DataProvider,
    private readonly label: string | ((item: Item) => unknown) = 'label',
    private readonly maximum?: number | null,
  ) {
    if (provider instanceof ListDataProviderView) this.#rows = provider;
    else if (DataProviderFeatureChecker.isTreeDataProvider(provider))
      this.#rows = new TreeDataProviderView(provider);
    else this.#rows = new ListDataProviderView(provider);
  }

  async query(text: string): Promise<QueryResult> {
    const filterCriterion = text === '' ? undefined : { text };
    const rows = this.#rows;
    const { maximum } = this;
    if (DataProviderFeatureChecker.isTreeDataProvider(rows)) {
      const room = { rows: maximum == null || maximum < 1 ? Number.POSITIVE_INFINITY : maximum };
      return { choices: await this.#readTree(rows, filterCriterion, room) };
    }
    const size = maximum == null ? BLOCK_SIZE : maximum < 1 ? -1 : maximum;
    const blocks = readBlocks(rows.fetchFirst({ size, filterCriterion }));
    // Providers may give fewer rows at a time than they are asked for.
    const readChoices = async (): Promise<QueryResult> => {
      const choices: Choice[] = [];
      while (size < 0 || choices.length < size) {
        const { value, done } = await blocks.next();
        if (done) return { choices };
        choices.push(...toItems(value).map((item) => this.#toChoice(item)));
      }
      return maximum == null ? { choices, readMore: readChoices } : { choices: choices.slice(0, size) };
    };
    return readChoices();
  }

  async find(values: readonly unknown[]): Promise<ValueOption[]> {
    const { results } = await this.#rows.fetchByKeys({ keys: new ZqSet(values) });
    return [...results.values()].map((item) => this.#toChoice(item).option);
  }

  /** @param room how many more rows may be taken in, on all levels together */
  async #readTree(
    level: TreeDataProvider,
    filterCriterion: TextFilter | undefined,
    room: { rows: number },
  ): Promise<Choice[]> {
    const choices: Choice[] = [];
    for await (const block of readBlocks(level.fetchFirst({ size: -1, filterCriterion }))) {
      for (const item of toItems(block)) {
        if (room.rows-- <= 0) return choices;
        const nested = level.getChildDataProvider(item.metadata.key);
        const children = nested && (await this.#readTree(nested, filterCriterion, room));
        // A group may be there for its own name alone.
        if (children?.length !== 0) choices.push({ ...this.#toChoice(item), ...(children && { children }) });
      }
    }
    return choices;
  }

  #toChoice(item: Item): Choice {
    const { data, metadata } = item;
    const name =
      typeof this.label === 'function' ? this.label(item) : (data as PlainRecord | null)?.[this.label];
    return { option: { value: metadata.key, label: String(name ?? ''), data, metadata }, item: data };
  }
}
