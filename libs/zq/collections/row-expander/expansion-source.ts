import { type EventHandler, KeyUtils, type PlainRecord } from 'zqs/zqcore-base';
import type { ExpandedChange, FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import type { FlattenedTreeDataSource } from 'zqs/zqflattenedtreedatasource';
import type { KeySet } from 'zqs/zqkeyset';
import type { ExpanderContext, ExpanderRow } from './expander-row';

export type ExpansionState = 'collapsed' | 'expanded' | 'loading';

/** Opens and closes one row, whatever kind of data it is in, and tells of each new state. */
export interface Expansion {
  /** How the row is at first. */
  readonly initialState: ExpansionState;
  /** Whether the expander's own property opens and closes the row. Views of data providers hold what is open. */
  readonly followsProperty: boolean;
  expand(): void;
  collapse(): void;
  /** How many rows have the same parent; -1 when the data can't tell. */
  countSiblings(): Promise<number>;
  release(): void;
}

export type StateListener = (state: ExpansionState) => void;

type TreeView = FlattenedTreeDataProviderView;
type OlderSource = Pick<
  FlattenedTreeDataSource,
  'expand' | 'collapse' | 'on' | 'off' | 'getWrappedDataSource'
> &
  Partial<Pick<FlattenedTreeDataSource, '_isExpanded'>>;

function readExpanded(view: TreeView): KeySet {
  let expanded!: KeySet;
  const read = ({ value }: ExpandedChange) => {
    expanded = value;
  };
  view.getExpandedObservable().subscribe(read).unsubscribe();
  return expanded;
}

/** A row of a data provider's tree. The view knows which rows are open, and everybody follows it. */
class ProvidedExpansion implements Expansion {
  readonly followsProperty = false;
  readonly initialState: ExpansionState;
  #state: ExpansionState;
  #latest?: ExpandedChange;
  readonly #subscription: { unsubscribe(): void };

  constructor(
    private readonly view: TreeView,
    private readonly row: ExpanderRow,
    private readonly listener: StateListener,
  ) {
    this.initialState = this.#state = this.#getState(readExpanded(view));
    this.#subscription = view.getExpandedObservable().subscribe((change) => this.#follow(change));
  }

  expand(): void {
    this.view.setExpanded(readExpanded(this.view).add([this.row.key]));
  }

  collapse(): void {
    this.view.setExpanded(readExpanded(this.view).delete([this.row.key]));
  }

  async countSiblings(): Promise<number> {
    const { view, row } = this;
    const siblings = row.parentKey === null ? view.dataProvider : view.getChildDataProvider(row.parentKey);
    return siblings?.getTotalSize() ?? -1;
  }

  release(): void {
    this.#latest = undefined;
    this.#subscription.unsubscribe();
  }

  #getState(expanded: KeySet): ExpansionState {
    return expanded.has(this.row.key) ? 'expanded' : 'collapsed';
  }

  async #follow(change: ExpandedChange): Promise<void> {
    this.#latest = change;
    const state = this.#getState(change.value);
    if (state === this.#state) return;
    this.#show('loading');
    try {
      await change.completionPromise;
    } catch {
      // The view would try this row again with each one that is opened later, and fail.
      if (readExpanded(this.view).has(this.row.key)) this.collapse();
    }
    if (change === this.#latest) this.#show(state);
  }

  #show(state: ExpansionState): void {
    if (state === this.#state) return;
    this.#state = state;
    this.listener(state);
  }
}

/** A row of an older source, which answers each request by an event. */
class OlderExpansion implements Expansion {
  readonly followsProperty = true;
  readonly initialState: ExpansionState;

  constructor(
    private readonly source: OlderSource,
    private readonly row: ExpanderRow,
    private readonly listener: StateListener,
    private readonly context: PlainRecord,
  ) {
    // What the row tells of itself may be older than this.
    const isExpanded = source._isExpanded?.(row.key) ?? (context.state ?? row.state) === 'expanded';
    this.initialState = isExpanded ? 'expanded' : 'collapsed';
    source.on('expand', this.#handleExpand);
    source.on('collapse', this.#handleCollapse);
  }

  expand(): void {
    this.listener('loading');
    this.source.expand(this.row.key);
  }

  collapse(): void {
    this.listener('loading');
    this.source.collapse(this.row.key);
  }

  async countSiblings(): Promise<number> {
    return this.source.getWrappedDataSource().getChildCount(this.row.parentKey);
  }

  release(): void {
    this.source.off('expand', this.#handleExpand);
    this.source.off('collapse', this.#handleCollapse);
  }

  readonly #handleExpand: EventHandler = (event) => this.#settle('expanded', event);
  readonly #handleCollapse: EventHandler = (event) => this.#settle('collapsed', event);

  #settle(state: ExpansionState, { rowKey, detail }: { rowKey?: unknown; detail?: { key: unknown } }): void {
    if (!KeyUtils.equals(rowKey ?? detail?.key, this.row.key)) return;
    // Whoever shows the row again begins with this.
    this.context.state = state;
    this.listener(state);
  }
}

/** Looks through what stands on the view, such as the provider of a data grid. */
function findView(source: unknown): TreeView | null {
  const { getExpandedObservable, dataProvider } = (source ?? {}) as Partial<TreeView>;
  if (getExpandedObservable) return source as TreeView;
  return dataProvider ? findView(dataProvider) : null;
}

export function makeExpansion(
  context: ExpanderContext,
  row: ExpanderRow,
  listener: StateListener,
): Expansion {
  const view = findView(context.datasource);
  return view
    ? new ProvidedExpansion(view, row, listener)
    : new OlderExpansion(context.datasource as OlderSource, row, listener, context);
}
