/** Rows that an application changes, and the providers through which components read them. */
import type ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import { BufferingDataProvider } from 'zqs/zqbufferingdataprovider';
import type { DataProvider } from 'zqs/zqdataprovider';
import { FilteringDataProviderView } from 'zqs/zqfilteringdataproviderview';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { GroupingDataProvider, type Section } from 'zqs/zqgroupingdataprovider';
import { AllKeySetImpl } from 'zqs/zqkeyset';
import { PagingDataProviderView } from 'zqs/zqpagingdataproviderview';
import { RESTDataProvider } from 'zqs/zqrestdataprovider';
import { readAll } from '../../data/test/contract';
import { RESTServer, ROWS_URL } from '../../data/test/rest-server';

export interface Row {
  id: number;
  name: string;
  kind: string;
  /** Only rows of trees have them. */
  children?: Rows;
}

export type Rows = ko.ObservableArray<Row>;

export interface RowSource {
  title: string;
  /** Whether the rows themselves have others below them. */
  isTree?: boolean;
  /** What the application has, whose answers may be late. */
  makeBase(rows: Rows): DataProvider;
  /** What a component reads. */
  makeView?(base: DataProvider): DataProvider;
  /** The names of the rows that it has to show. */
  getNames(rows: Row[], data: DataProvider): string[] | Promise<string[]>;
}

/**
 * `id` alone is the key in lists, trees, groups and the server's rows alike, so a row that is
 * moved or renamed stays the same row as long as its `id` does.
 */
const KEYED = { keyAttributes: 'id' };
/**
 * Both flattened sources share it. With all keys expanded nothing is folded away, so their
 * expected names can include whatever lies below a row or group.
 */
const expanded = new AllKeySetImpl();

const toNames = (rows: Row[]) => rows.map(({ name }) => name);
/**
 * Goes depth first and puts a parent before its children: row 0 with children 1 and 2, followed by
 * row 3, gives 0, 1, 2, 3. A row without `children` counts as one with an empty list.
 */
const toBranches = (rows: Row[]): string[] =>
  rows.flatMap(({ name, children }) => [name, ...toBranches(children?.() ?? [])]);

/** A group stays where it is while it has rows, so only its provider knows their order. */
async function toGroups(rows: Row[], data: DataProvider): Promise<string[]> {
  // A flattened view mixes groups and rows in one list, so the sections are read from the grouping
  // provider that it wraps. For plain groups `data` is that provider already.
  const sections = data instanceof FlattenedTreeDataProviderView ? data.dataProvider : data;
  const groups = (await readAll(sections as DataProvider<unknown, Section>)).map(({ key }) => String(key));
  // Only the order of the groups comes from the provider. Inside a group the rows keep the order
  // of the array: kinds b, a, b for rows 0, 1, 2 with group b first give b, row 0, row 2, a, row
  // 1.
  return groups.flatMap((group) => [group, ...toNames(rows.filter(({ kind }) => kind === group))]);
}

const makeList = (rows: Rows) => new ArrayDataProvider<unknown, Row>(rows, KEYED);
const makeTree = (rows: Rows) => new ArrayTreeDataProvider<unknown, Row>(rows, KEYED);
const group = (base: DataProvider) =>
  new GroupingDataProvider(base as DataProvider<unknown, Row>, ({ kind }) => kind, KEYED);

export const LISTS: RowSource[] = [
  { title: 'a list of rows', makeBase: makeList, getNames: toNames },
  {
    title: 'a server',
    makeBase: (rows) => {
      // Lets the provider look up rows by their keys, besides reading them in order.
      const capabilities = { fetchByKeys: { implementation: 'lookup' as const } };
      return new RESTServer(rows as never).inform(
        new RESTDataProvider({ url: ROWS_URL, ...KEYED, capabilities }),
      );
    },
    getNames: toNames,
  },
  {
    title: 'filtered rows',
    makeBase: makeList,
    makeView: (base) => {
      const view = new FilteringDataProviderView(base);
      view.setFilterCriterion({ op: '$ne', attribute: 'kind', value: 'a' });
      return view;
    },
    // Has to say the same as the criterion set in `makeView`; a change to one needs the same
    // change in the other.
    getNames: (rows) => toNames(rows.filter(({ kind }) => kind !== 'a')),
  },
  {
    title: 'a page of rows',
    makeBase: makeList,
    makeView: (base) => {
      const view = new PagingDataProviderView(base);
      view.setPage(0, { pageSize: 20 });
      return view;
    },
    // The 20 must match the page size above. Of 30 rows the last 10 are left out, and when one of
    // the first 20 is deleted, the former 21st moves into the page.
    getNames: (rows) => toNames(rows.slice(0, 20)),
  },
  {
    title: 'edited rows',
    makeBase: makeList,
    makeView: (base) => new BufferingDataProvider(base),
    getNames: toNames,
  },
  {
    title: 'flattened trees',
    isTree: true,
    makeBase: makeTree,
    makeView: (base) => new FlattenedTreeDataProviderView(base, { expanded }),
    getNames: toBranches,
  },
  {
    title: 'flattened groups',
    makeBase: makeList,
    // The grouping provider stays reachable as the view's `dataProvider`, which `toGroups` relies
    // on.
    makeView: (base) => new FlattenedTreeDataProviderView(group(base), { expanded }),
    getNames: toGroups,
  },
];

/**
 * Sources whose data has levels of its own. The story checks for membership in this list to decide
 * whether a component must be told to expand everything, so flattened sources belong in `LISTS`
 * instead.
 */
export const TREES: RowSource[] = [
  { title: 'a tree', isTree: true, makeBase: makeTree, getNames: toBranches },
  { title: 'groups', makeBase: makeList, makeView: group, getNames: toGroups },
];
