/** Lets a set take its options from the rows of a data provider. */
import { BINDING_PROVIDER_ATTR } from 'zqs/zqattributes';
import { DataProviderFeatureChecker } from 'zqs/zqcomponentcore';
import { Context } from 'zqs/zqcontext';
import { type PageData, type PlainRecord, registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { relocatingSlots } from 'zqs/zqcustomelement-utils';
import { type DataProvider, type Item, readBlocks, toItems } from 'zqs/zqdataprovider';
import { Logger } from 'zqs/zqlogger';
import ZqMap from 'zqs/zqmap';
import type { OptionElement } from 'zqs/zqoption';
import { findOption } from './choice-options';
import type { ItemsWidget } from './set-items';

/** The fields of a row that hold the parts of an option. */
export interface OptionsKeys {
  label?: string;
  value?: string;
}

/** What a renderer gets of a row. */
export interface OptionContext {
  /** The option to fill, unless the renderer gives something to put in. */
  parentElement: OptionElement;
  data: PageData;
}

/**
 * Renders one option. It gives an option, or a record with the node to `insert`; anything else means that it has filled
 * `parentElement` itself.
 */
export type OptionRenderer = (context: OptionContext) => unknown;

/** The options that show rows, by key. */
type RowOptions = ZqMap<unknown, { data: unknown; element: OptionElement }>;

/** What a set keeps of its data. */
export interface OptionsData {
  /** May differ from the set's own by now, which then has yet to take its place. */
  provider?: DataProvider;
  listener?(): void;
  /** Counts the fetches: only what the newest one brings may show. */
  newest: number;
  rows: Item[];
  options: RowOptions;
}

const EVENTS = ['refresh', 'mutate'] as const;

export function makeOptionsData(): OptionsData {
  return { newest: 0, rows: [], options: new ZqMap() };
}

function addDataListener(this: ItemsWidget): void {
  removeDataListener.call(this);
  const { options: provider } = this.options;
  if (!DataProviderFeatureChecker.isDataProvider(provider)) return;
  const listener = () => void generateOptionsFromData.call(this);
  for (const type of EVENTS) provider.addEventListener(type, listener);
  Object.assign(this._data, { provider, listener });
}

function removeDataListener(this: ItemsWidget): void {
  const { provider, listener } = this._data;
  if (!provider || !listener) return;
  for (const type of EVENTS) provider.removeEventListener(type, listener);
  this._data.provider = undefined;
  this._data.listener = undefined;
  this._data.newest++;
}

/** Reads the rows anew. When that fails, the options stay as they are. */
async function generateOptionsFromData(this: ItemsWidget): Promise<void> {
  const { options: provider } = this.options;
  const number = ++this._data.newest;
  const rows: Item[] = [];
  const endBusyState = Context.getContext(this._getRootElement())
    .getBusyContext()
    .addBusyState({ description: 'reading the options of a set' });
  try {
    if (DataProviderFeatureChecker.isDataProvider(provider)) {
      for await (const block of readBlocks(provider.fetchFirst({ size: -1 }))) rows.push(...toItems(block));
    }
    if (number !== this._data.newest) return;
    this._data.rows = rows;
    showRows(this, this._data.options);
  } catch (error) {
    Logger.error('The options of a set could not be read: %o', error);
  } finally {
    endBusyState();
  }
}

/** Makes the options anew from the rows that were read last. */
function renderOptions(this: ItemsWidget): void {
  showRows(this, new ZqMap());
}

/** Options whose rows are the same as before stay, with the focus that may be in them. */
function showRows(set: ItemsWidget, previous: RowOptions): void {
  const { _data: data } = set;
  const options: RowOptions = new ZqMap();
  for (const row of data.rows) {
    const { key } = row.metadata;
    const known = previous.get(key);
    const isSame = known !== undefined && known.data === row.data;
    options.set(key, isSame ? known : { data: row.data, element: makeOption(set, row) });
  }
  const wanted = [...options.values()].map(({ element }) => element);
  const gone = [...data.options.values()].flatMap(({ element }) => (wanted.includes(element) ? [] : element));
  const input = set._items.find((item) => item.input === document.activeElement)?.input;
  const option = input && findOption(input);
  const [key] = [...data.options].find(([, { element }]) => element === option) ?? [];
  data.options = options;
  relocatingSlots(() => set._replaceOptions(gone, wanted));
  if (option && input !== document.activeElement) focusOption(set, options.get(key)?.element);
}

/** Rows that were read anew may say the same as before. Who is at a choice stays there, or in the set when it went. */
function focusOption(set: ItemsWidget, option?: OptionElement): void {
  const item = option && set._items.find(({ input }) => findOption(input) === option);
  (item?.input ?? set.GetFocusElement()).focus({ preventScroll: true });
}

function makeOption(set: ItemsWidget, { data, metadata }: Item): OptionElement {
  const { optionsKeys, optionRenderer } = set.options;
  const row = Object(data) as PlainRecord;
  const parentElement = document.createElement('zq-option');
  const content = optionRenderer
    ? optionRenderer({ parentElement, data })
    : { insert: row[optionsKeys?.label ?? 'label'] };
  const option = content instanceof HTMLElement && isOption(content) ? content : parentElement;
  const { insert } = Object(content) as { insert?: unknown };
  if (insert != null) option.append(insert instanceof Node ? insert : String(insert));
  if (!option.hasAttribute(BINDING_PROVIDER_ATTR)) option.setAttribute(BINDING_PROVIDER_ATTR, 'none');
  // Outside of the page elements have no properties yet, but take in those that were set.
  option.value ??= row[optionsKeys?.value ?? 'value'] ?? metadata.key;
  return option;
}

function isOption(element: HTMLElement): element is OptionElement {
  return element.localName === 'zq-option';
}

/** Called on a set. */
export const RadioCheckboxUtils = {
  addDataListener,
  removeDataListener,
  generateOptionsFromData,
  renderOptions,
};

registerLegacyNamespaceProp('RadioCheckboxUtils', RadioCheckboxUtils);
