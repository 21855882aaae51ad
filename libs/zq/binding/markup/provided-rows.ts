import ko, { type Observable } from 'knockout';
import { type ComponentType, h, render } from 'preact';
import { useLayoutEffect } from 'preact/hooks';
import { Logger } from 'zqs/zqlogger';
import ZqMap from 'zqs/zqmap';
import { loadDataProviderHandler, type ProvidedRow, type ProviderProps } from './data-provider-handler';

interface ReaderProps {
  rows: ProvidedRow[];
  onRows(rows: ProvidedRow[]): void;
}

type ProviderReaderProps = ProviderProps<ReaderProps, 'rows'>;

/** Hands the rows on after rendering, since what takes them may render components of its own. */
function RowsReader({ rows, onRows }: ReaderProps): null {
  useLayoutEffect(() => onRows(rows), [rows, onRows]);
  return null;
}

/** A row whose data may be replaced. What is bound to it follows, so its elements stay, and the focus in them. */
export class LastingRow implements ProvidedRow {
  readonly key: unknown;
  readonly #data: Observable<unknown>;

  constructor({ key, data }: Partial<ProvidedRow>) {
    this.key = key;
    this.#data = ko.observable(data);
  }

  get data(): unknown {
    return this.#data();
  }

  set data(data: unknown) {
    if (data !== this.#data.peek()) this.#data(data);
  }
}

/** Keeps an observable list of a data provider's rows, through a component of the data layer that shows nothing. */
export class ProvidedRows {
  readonly #rows = ko.observableArray<LastingRow>();
  readonly #holder = document.createElement('div');
  #provider?: object;
  #Reader?: ComponentType<ProviderReaderProps>;

  /** @param addBusyState keeps the place where the rows are shown busy until its result is called */
  constructor(private readonly addBusyState: ProviderReaderProps['addBusyState']) {}

  /** The rows that have arrived. The binding that reads them follows them; those of another provider stay till then. */
  read(provider: object): ProvidedRow[] {
    if (provider !== this.#provider) this.#connect(provider);
    return this.#rows();
  }

  release(): void {
    this.#provider = undefined;
    render(null, this.#holder);
  }

  readonly #update = (rows: ProvidedRow[]) => {
    const held = new ZqMap<unknown, LastingRow>();
    for (const row of this.#rows.peek()) held.set(row.key, row);
    const keep = (newRow: ProvidedRow) => {
      const row = held.get(newRow.key);
      try {
        if (row) row.data = newRow.data;
        return row ?? new LastingRow(newRow);
      } catch {
        // What is bound to the old row can't show the data, so the row is made anew, which tells of the error.
        return new LastingRow(newRow);
      }
    };
    this.#rows(rows.map(keep));
  };

  async #connect(provider: object): Promise<void> {
    this.#provider = provider;
    const resolve = this.addBusyState('zq-bind-for-each reads a data provider');
    try {
      if (!('fetchFirst' in provider)) throw new TypeError('The data is neither a list nor a data provider');
      const { withDataProvider } = await loadDataProviderHandler();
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
