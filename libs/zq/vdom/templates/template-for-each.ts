/*
 * Renders one item per row, from an array or a data provider. Arrays are mapped directly, while a
 * provider first needs a handler that is loaded on demand after mounting or an update. Once
 * loaded, it is kept in the state as a component that feeds provided rows to the same item
 * renderer.
 */
import ko from 'knockout';
import { Component, type ComponentType, h, type JSX } from 'preact';
import {
  addBusyState,
  loadDataProviderHandler,
  type ProvidedRow,
  type ProviderProps,
} from 'zqs/zqbindmarkup';
import { Logger } from 'zqs/zqlogger';

/** What the template of a `zq-bind-for-each` knows as `$current`. */
export interface ForEachItem {
  data: unknown;
  /** From 0. */
  index: number;
  observableIndex(): number;
  /** Rows of a data provider have one, and keep their elements with it. */
  key?: unknown;
}

interface RowsProps<T> {
  data: T;
  itemRenderer(item: ForEachItem): JSX.Element;
}

function createItem(data: unknown, index: number, key?: unknown): ForEachItem {
  return {
    data,
    index,
    key,
    // Made for the few templates that ask for it.
    get observableIndex() {
      // Each read makes a new observable, fixed at the index of this render.
      return ko.observable(index);
    },
  };
}

function BindForEachWithArray({ data, itemRenderer }: RowsProps<unknown[]>): JSX.Element[] {
  return data.map((row, index) => itemRenderer(createItem(row, index)));
}

function BindForEachDataUnwrapper({ data, itemRenderer }: RowsProps<ProvidedRow[]>): JSX.Element[] {
  return data.map((row, index) => itemRenderer(createItem(row.data, index, row.key)));
}

interface ForEachProps extends RowsProps<unknown> {
  componentElement: Element | null;
}

interface ForEachState {
  DataProviderRows?: ComponentType<ProviderProps<RowsProps<ProvidedRow[]>, 'data'>>;
}

/** The rows of a list or a data provider; none as long as the data is absent. */
export class BindForEachWrapper extends Component<ForEachProps, ForEachState> {
  readonly #addBusyState = (description: string) => addBusyState(this.props.componentElement, description);
  /**
   * Stays true after the first attempt, even a failed one, so the update that `setState` causes
   * doesn't load again.
   */
  #isLoading = false;

  override componentDidMount(): void {
    this.#loadWhereNeeded();
  }

  override componentDidUpdate(): void {
    this.#loadWhereNeeded();
  }

  override render({ data, itemRenderer }: ForEachProps, { DataProviderRows }: ForEachState) {
    if (Array.isArray(data)) return h(BindForEachWithArray, { data, itemRenderer });
    // A provider shows no rows until its handler has arrived.
    if (data == null || !DataProviderRows) return null;
    return h(DataProviderRows, { data, itemRenderer, addBusyState: this.#addBusyState });
  }

  async #loadWhereNeeded(): Promise<void> {
    if (this.#isLoading || this.props.data == null || Array.isArray(this.props.data)) return;
    this.#isLoading = true;
    const resolve = this.#addBusyState('zq-bind-for-each loads what reads data providers');
    try {
      const { withDataProvider } = await loadDataProviderHandler();
      // Wrapped once and kept: a new component type at each render would make the library discard
      // the rows and build them anew.
      this.setState({ DataProviderRows: withDataProvider(BindForEachDataUnwrapper, 'data') });
    } catch (error) {
      Logger.error('zq-bind-for-each can not read its data provider', error);
    } finally {
      // Runs after a failure too, or the component would stay busy.
      resolve();
    }
  }
}
