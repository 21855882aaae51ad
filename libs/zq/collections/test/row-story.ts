/*
 * Puts a collection component into the page, changes its rows and surroundings at random, and then
 * reads what it shows. A `Story` joins one entry of `COLLECTIONS` with one row source, delays the
 * answers of the source's base provider and hands the component the view built on it. `go` takes
 * ten steps with pauses of varying length and notes both in `steps`. After that, `readNames` gives
 * the names found in the page and `getExpected` those that follow from the current rows. The
 * choices are drawn from generators made with the seed, so the order of the draws matters.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import 'zqs/zqdatagrid';
import { type DataProvider, DataProviderRefreshEvent } from 'zqs/zqdataprovider';
import { AllKeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqlistview';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import 'zqs/zqselectsingle';
import 'zqs/zqstreamlist';
import 'zqs/zqtable';
import 'zqs/zqtreeview';
import { makeRandom } from '../../data/test/contract';
import { holdAnswers } from '../../data/test/held-answers';
import { whenReady } from '../../test/page';
import { scrollThrough, whenScrolled } from './collection-page';
import { LISTS, type Row, type RowSource, type Rows, TREES } from './row-sources';

type Shown = HTMLElement & { refresh?(): void };

/** A component, and how its rows are read in the page. */
export interface Collection {
  tag: string;
  sources: RowSource[];
  getProperties(data: DataProvider, fetchSize: number): object;
  /** What holds the name of a row. */
  rows: string;
  /** What scrolls, when that is not the component itself. */
  scroller?: string;
  /** Makes its rows show, when they don't by themselves. */
  open?(element: Shown): void;
  /** Only for components that keep no more rows in the page than can be seen. */
  readNames?(scroller: HTMLElement): Promise<string[]>;
}

const TEMPLATE = `<template slot="itemTemplate" data-zq-as="item">
  <b><zq-bind-text value="[[item.data.name || item.key]]"></zq-bind-text></b></template>`;

/** Groups have no name, and rows no field `key`. */
const FIELDS = ['name', 'key'];

export const COLLECTIONS: Collection[] = [
  {
    tag: 'zq-list-view',
    sources: [...LISTS, ...TREES],
    getProperties: (data, fetchSize) => ({ data, scrollPolicyOptions: { fetchSize } }),
    rows: 'b',
  },
  {
    tag: 'zq-table',
    sources: LISTS,
    getProperties: (data, fetchSize) => ({
      data,
      columns: FIELDS.map((field) => ({ field })),
      scrollPolicyOptions: { fetchSize },
    }),
    rows: '.zq-table-body-row',
    scroller: '.zq-table-scroller',
  },
  {
    tag: 'zq-data-grid',
    sources: LISTS,
    // The grid needs rows and columns, so the provider is wrapped once more, with one column for
    // each field. The fetch size has no use here.
    getProperties: (data) => ({ data: new RowDataGridProvider(data, { columns: { databody: FIELDS } }) }),
    rows: '.zq-datagrid-row',
    scroller: '.zq-datagrid-databody',
    readNames: readGrid,
  },
  {
    tag: 'zq-tree-view',
    sources: TREES,
    getProperties: (data) => ({ data }),
    rows: 'b',
  },
  {
    tag: 'zq-stream-list',
    sources: [...LISTS, ...TREES],
    getProperties: (data, fetchSize) => ({ data, scrollPolicyOptions: { fetchSize } }),
    rows: 'b',
  },
  {
    tag: 'zq-select-single',
    // It opens all that is below a row, and a flattened tree would show that twice.
    sources: [...LISTS.filter(({ title }) => !title.startsWith('flattened')), ...TREES],
    getProperties: (data) => ({ data }),
    rows: '#zq-listbox-drop b',
    scroller: '#zq-listbox-drop .zq-select-results',
    open: (field) => {
      const input = field.querySelector('input');
      // `open` is called before many steps, so a list that is already open must be left alone.
      if (input?.ariaExpanded === 'true') return;
      input?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
    },
  },
];

const toText = (row: Element) => row.textContent?.trim() ?? '';

/** Reads rows that are in the page only while they can be seen. */
async function readGrid(body: HTMLElement): Promise<string[]> {
  // Filled by row index and not in the order of reading: a row seen at two scroll positions lands
  // in the same place twice, and one that never shows leaves a hole.
  const names: string[] = [];
  // The height is read anew each time, so rows that arrive meanwhile lengthen the loop. A height
  // of 150 gives stops at 0, 60 and 120, and an empty body still gets one look.
  for (let top = 0; top === 0 || top < body.scrollHeight; top += 60) {
    body.scrollTop = top;
    await whenScrolled();
    const { top: start, bottom: end } = body.getBoundingClientRect();
    for (const row of body.querySelectorAll<HTMLElement>('.zq-datagrid-row')) {
      const box = row.getBoundingClientRect();
      // The grid may keep rows in the page beyond its edges; only those that overlap the visible
      // part count.
      if (box.bottom > start && box.top < end) names[Number(row.ariaRowIndex) - 1] = toText(row);
    }
  }
  return names;
}

/** Someone reads, while the application changes its rows and the page. */
export class Story {
  readonly steps: string[] = [];
  readonly rows: Rows;
  readonly base: DataProvider;
  readonly data: DataProvider;
  readonly element: Shown;
  readonly #home = document.createElement('main');
  readonly #random: (limit: number) => number;
  /**
   * The next `id`. It only grows, so a new row never takes the key of a deleted one.
   */
  #count = 0;

  constructor(
    readonly collection: Collection,
    readonly source: RowSource,
    seed: number,
  ) {
    const random = makeRandom(seed);
    // Must be set before the rows are made, as `#makeRows` draws from it.
    this.#random = random;
    // Delays have a generator of their own. Otherwise the number of requests a component makes
    // would shift the draws that choose the steps.
    const answers = makeRandom(seed + 1000);
    const wait = async () => {
      const time = answers(4);
      // 0 answers without a delay, 1 waits for a frame, and 2 or 3 wait that many milliseconds.
      if (time === 1) await new Promise(requestAnimationFrame);
      else if (time > 1) await new Promise((resolve) => setTimeout(resolve, time));
    };
    // Trees start with 8 rows and two levels of up to 4 children each below them, everything else
    // with 30 flat rows.
    this.rows = ko.observableArray(this.#makeRows(source.isTree ? 8 : 30, source.isTree ? 2 : 0));
    this.base = holdAnswers(source.makeBase(this.rows), wait, wait);
    const { tag, getProperties } = collection;
    this.#home.innerHTML = `<style>
      .shown { height: 300px; width: 400px; overflow: auto }
    </style><${tag} class="shown" data-zq-binding-provider="none">${TEMPLATE}</${tag}>`;
    this.element = this.#home.lastElementChild as Shown;
    this.data = source.makeView?.(this.base) ?? this.base;
    // The fetch size lies between 3 and 25. Properties are set while the element is still outside
    // the document, so it has its data when it is connected.
    Object.assign(this.element, getProperties(this.data, 3 + random(23)));
    if (TREES.includes(source)) Object.assign(this.element, { expanded: new AllKeySetImpl() });
    document.body.append(this.#home);
  }

  #makeRows(length: number, levels = 0): Row[] {
    return Array.from({ length }, () => {
      const id = this.#count++;
      const row: Row = { id, name: `row ${id}`, kind: 'abc'[this.#random(3)] };
      // Even a row that gets no children here has an empty list, into which later steps can insert
      // some.
      if (levels > 0) row.children = ko.observableArray(this.#makeRows(this.#random(5), levels - 1));
      return row;
    });
  }

  /** The list that is to change: in trees any of them. */
  #chooseList(): Rows {
    const find = (list: Rows): Rows[] => [
      list,
      ...list().flatMap(({ children }) => (children ? find(children) : [])),
    ];
    const lists = find(this.rows);
    // Half of the draws take the uppermost list outright, the others any list including it. With 5
    // lists it is chosen in 6 of 10 cases.
    return this.#random(2) ? this.rows : lists[this.#random(lists.length)];
  }

  get scroller(): HTMLElement {
    const { scroller } = this.collection;
    return (scroller ? document.querySelector<HTMLElement>(scroller) : undefined) ?? this.element;
  }

  /** What may happen next. */
  getSteps(): Record<string, () => unknown> {
    const { element, base, scroller } = this;
    const random = this.#random;
    const list = this.#chooseList();
    const { length } = list();
    // Both may equal the length, which is the place behind the last row: inserting there appends,
    // and deleting there removes nothing.
    const [place, other] = [random(length + 1), random(length + 1)];
    // The copy keeps `id` and the same `children` list; only the object and its name are new, so
    // "row 4" becomes "row 4'".
    const renew = (row: Row) => ({ ...row, name: `${row.name}'` });
    const makeRows = (count: number) => this.#makeRows(count, this.source.isTree ? random(2) : 0);
    return {
      push: () => list.push(...makeRows(1)),
      insert: () => list.splice(place, 0, ...makeRows(1 + random(3))),
      'insert many': () => list.splice(place, 0, ...makeRows(15)),
      delete: () => list.splice(place, 1 + random(3)),
      // The inner call runs first, so subscribers see the rows gone before they return. `other`
      // was drawn for the full length, and where the list is now shorter, `splice` inserts at its
      // end.
      move: () => list.splice(other, 0, ...list.splice(place, 1 + random(3))),
      'move at once': () => {
        // Works on a copy and writes it once, so the move arrives as a single change.
        const rows = [...list()];
        rows.splice(other, 0, ...rows.splice(place, 1 + random(3)));
        list(rows);
      },
      swap: () => {
        const [first, second] = list().slice(place, place + 2);
        if (!second) return;
        // Between the two calls the second row is in the list twice: A, B becomes B, B and then B,
        // A. Components have to cope with the same key appearing twice for a moment.
        list.splice(place, 1, second);
        list.splice(place + 1, 1, first);
      },
      reverse: () => list.reverse(),
      renew: () =>
        list.splice(
          place,
          1,
          ...list()
            .slice(place, place + 1)
            .map(renew),
        ),
      'renew all': () => list(list().map(renew)),
      'empty and refill': () => {
        // Setting a new array leaves this one untouched, so the same row objects come back in the
        // same order.
        const kept = list();
        list([]);
        list(kept);
      },
      'empty and refill later': async () => {
        const kept = list();
        list([]);
        // Gives the component a chance to show the empty list before the rows return.
        await this.#pause();
        list(kept);
      },
      'refresh the data': () => base.dispatchEvent(new DataProviderRefreshEvent()),
      refresh: () => element.refresh?.(),
      scroll: () => {
        scroller.scrollTop = random(scroller.scrollHeight + 1);
      },
      'scroll to the end': () => {
        scroller.scrollTop = scroller.scrollHeight;
      },
      hide: () => {
        element.style.display = element.style.display ? '' : 'none';
      },
      'take out': () => (element.isConnected ? element.remove() : this.#home.append(element)),
    };
  }

  async #pause(): Promise<void> {
    const length = this.#random(6);
    // Two of the six draws add no wait and are noted as an empty string. With the pause at the
    // start, `go` leaves 21 entries, and one more for each "empty and refill later".
    this.steps.push(['', 'at once', 'later', 'frame', 'ready', ''][length]);
    if (length === 1) await Promise.resolve();
    else if (length === 2) await new Promise((resolve) => setTimeout(resolve));
    else if (length === 3) await new Promise(requestAnimationFrame);
    else if (length === 4) await whenReady();
  }

  async go(): Promise<void> {
    await this.#pause();
    for (let i = 0; i < 10; i++) {
      if (this.element.checkVisibility()) this.collection.open?.(this.element);
      // Made afresh for each turn, since the list and places drawn in it fit only the rows as they
      // are now.
      const steps = Object.entries(this.getSteps());
      const [name, take] = steps[this.#random(steps.length)];
      // Noted before the step is taken, so a step that throws is the last entry.
      this.steps.push(name);
      await take();
      await this.#pause();
    }
  }

  /** The names of all rows, as someone sees them who scrolls from the top to the end. */
  async readNames(): Promise<string[]> {
    // Steps may have left the element hidden or out of the document, so both are undone before
    // anything is read.
    const { element, collection } = this;
    element.style.display = '';
    if (!element.isConnected) this.#home.append(element);
    // The browser tells of its size only after the next frame.
    await whenScrolled();
    await whenScrolled();
    // A tree closes rows that have lost all that was below them.
    if (TREES.includes(this.source)) Object.assign(element, { expanded: new AllKeySetImpl() });
    collection.open?.(element);
    await whenScrolled();
    await scrollThrough(this.scroller);
    if (collection.readNames) return collection.readNames(this.scroller);
    // Searches the whole document because a drop-down list is looked up there and not inside the
    // component. Rows that are in the page but not visible are left out.
    return [...document.querySelectorAll(collection.rows)].filter((row) => row.checkVisibility()).map(toText);
  }

  /**
   * Takes the rows as they are at the time of the call, so it belongs after `go`. For groups it
   * also reads the provider, whose answers may be late.
   */
  async getExpected(): Promise<string[]> {
    return this.source.getNames(this.rows(), this.data);
  }
}
