import ko from 'knockout';
import { type ComponentType, h, render } from 'preact';
import { useLayoutEffect } from 'preact/hooks';
import { loadModule } from 'zqs/zqloader';
import { Logger } from 'zqs/zqlogger';
import ZqMap from 'zqs/zqmap';

export interface ProvidedRow {
  data: unknown;
  key: unknown;
}

interface ReaderProps {
  rows: ProvidedRow[];
  onRows(rows: ProvidedRow[]): void;
}

type AddBusyState = (description: string) => () => void;

interface ProviderReaderProps extends Omit<ReaderProps, 'rows'> {
  rows: object;
  addBusyState: AddBusyState;
}

/** What the data layer registers with the loader, under the name below. */
interface DataProviderHandler {
  /** Makes a component that takes a data provider in the named prop, and gives the component its rows there. */
  withDataProvider(
    component: ComponentType<ReaderProps>,
    propertyName: string,
  ): ComponentType<ProviderReaderProps>;
}

const DATA_PROVIDER_HANDLER = 'zqs/zqdataproviderhandler';

/** Hands the rows on after rendering, since what takes them may render components of its own. */
function RowsReader({ rows, onRows }: ReaderProps): null {
  useLayoutEffect(() => onRows(rows), [rows, onRows]);
  return null;
}

/** Keeps an observable list of a data provider's rows, through a component of the data layer that shows nothing. */
export class ProvidedRows {
  readonly #rows = ko.observableArray<ProvidedRow>();
  readonly #holder = document.createElement('div');
  #provider?: object;
  #Reader?: ComponentType<ProviderReaderProps>;

  /** @param addBusyState keeps the place where the rows are shown busy until its result is called */
  constructor(private readonly addBusyState: AddBusyState) {}

  /** The rows that have arrived. The binding that reads them follows them; those of another provider stay till then. */
  read(provider: object): ProvidedRow[] {
    if (provider !== this.#provider) this.#connect(provider);
    return this.#rows();
  }

  release(): void {
    this.#provider = undefined;
    render(null, this.#holder);
  }

  /** A row that was read anew stays the same to the binding, which keeps its elements, unless its data is another. */
  readonly #update = (rows: ProvidedRow[]) => {
    const held = new ZqMap<unknown, ProvidedRow>();
    for (const row of this.#rows.peek()) held.set(row.key, row);
    const keep = (row: ProvidedRow) => {
      const heldRow = held.get(row.key);
      return heldRow && heldRow.data === row.data ? heldRow : row;
    };
    this.#rows(rows.map(keep));
  };

  async #connect(provider: object): Promise<void> {
    this.#provider = provider;
    const resolve = this.addBusyState('zq-bind-for-each reads a data provider');
    try {
      if (!('fetchFirst' in provider)) throw new TypeError('The data is neither a list nor a data provider');
      const { withDataProvider } = await loadModule<DataProviderHandler>(DATA_PROVIDER_HANDLER);
      if (provider !== this.#provider) return;
      this.#Reader ??= withDataProvider(RowsReader, 'rows');
      const { addBusyState } = this;
      render(h(this.#Reader, { rows: provider, onRows: this.#update, addBusyState }), this.#holder);
    } catch (error) {
      Logger.error('zq-bind-for-each can not read its data provider', error);
    } finally {
      resolve();
    }
  }
}
