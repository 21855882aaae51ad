import ko, { type Observable } from 'knockout';
import { Logger } from 'zqs/zqlogger';
import { removeBetween } from './binding-elements';

/** Gives the nodes of a new row. The place is the item's in the list, from 0, and follows it when it moves. */
type StampRow = (item: unknown, place: Observable<number>) => Node[];

interface Row {
  place: Observable<number>;
  first: Node;
  last: Node;
}

/** The library's function, with the last parameter, which its types leave out. */
const setRows = ko.utils.setDomNodeChildrenFromArrayMapping as unknown as (
  start: Node,
  items: readonly unknown[],
  stamp: StampRow,
  options: object,
  afterAdding: undefined,
  changes: ko.utils.ArrayChanges<unknown>,
) => void;

/** Keeps rows between the comments of a virtual element in step with a list. Items that stay keep their nodes. */
export class RepeatedRows {
  #items: unknown[] = [];
  #rows: Row[] = [];

  constructor(
    private readonly start: Node,
    private readonly stamp: StampRow,
  ) {}

  show(items: readonly unknown[]): void {
    const wanted = [...items];
    const changes = ko.utils.compareArrays(this.#items, wanted, { sparse: true });
    this.#items = [...wanted];
    ko.ignoreDependencies(() => {
      this.#removeRows(changes);
      const stamp: StampRow = (item, place) => ko.ignoreDependencies(() => this.#addRow(item, place));
      setRows(this.start, wanted, stamp, {}, undefined, changes);
    });
  }

  /** The library would clean each node that stood in a row, also one that has just been moved to safety. */
  #removeRows(changes: ko.utils.ArrayChanges<unknown>): void {
    const deleted = changes.filter(({ status, moved }) => status === 'deleted' && moved === undefined);
    if (deleted.length === 0) return;
    const places = new Set(deleted.map(({ index }) => index));
    const isGone = ({ place }: Row) => places.has(place.peek());
    for (const { first, last } of this.#rows.filter(isGone)) {
      if (first.previousSibling) removeBetween(first.previousSibling, last.nextSibling);
    }
    this.#rows = this.#rows.filter((row) => !isGone(row));
  }

  /** A row that can't be shown is left out, and tried again whenever the list is shown anew. */
  #addRow(item: unknown, place: Observable<number>): Node[] {
    try {
      const nodes = this.stamp(item, place);
      if (nodes.length > 0) this.#rows.push({ place, first: nodes[0], last: nodes[nodes.length - 1] });
      return nodes;
    } catch (error) {
      Logger.error('A row of zq-bind-for-each could not be shown: %o', error);
      // Equal to no item, so that the next comparison takes the item for a new one.
      this.#items[place.peek()] = {};
      return [];
    }
  }
}
