import ko, { type Observable } from 'knockout';
import { KeyUtils } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import { removeBetween } from './binding-elements';
import { findFocus, GoneRows, holdFocus } from './gone-rows';
import { isInHand, moveNodes } from './moving-focus';
import { LastingRow } from './provided-rows';

/** What a row shows. */
export interface RowSource {
  readonly key?: unknown;
  readonly data: unknown;
}

/** Gives the nodes of a new row. The place is the item's in the list, from 0, and follows it when it moves. */
type StampRow = (source: RowSource, place: Observable<number>) => Node[];

interface Row {
  source: RowSource;
  place: Observable<number>;
  /** Empty for a row that couldn't be shown. */
  nodes: Node[];
}

/**
 * Keeps rows between the comments of a virtual element in step with a list. Items that stay keep their nodes.
 *
 * Pages often change a list in several steps, and go on with its rows after each, such as by giving one the focus. So each
 * step shows at once. Only while somebody works in a row, two things wait until the code that changes the list has ended:
 * the end of rows that have gone, since they may come back, and steps that leave the list halfway.
 */
export class RepeatedRows {
  #items: unknown[] = [];
  #rows: Row[] = [];
  readonly #gone: GoneRows<Row>;
  /** The list that was left halfway. */
  #waiting?: unknown[];

  /** @param hasControls whether people may work in the rows */
  constructor(
    private readonly start: Node,
    private readonly stamp: StampRow,
    private readonly hasControls: boolean,
  ) {
    this.#gone = new GoneRows(start);
  }

  show(items: readonly unknown[]): void {
    const wanted = [...items];
    if (!this.#replaceRecord(wanted)) this.#show(wanted, true);
  }

  /**
   * Pages often save an entry by putting a new record in the old one's place. The row follows then, as those of a data
   * provider do, so that people go on in it. Where nobody does, it is made anew, with all that has read the old record.
   */
  #replaceRecord(wanted: unknown[]): boolean {
    const items = this.#items;
    const isOther = (item: unknown, i: number) => item !== items[i];
    const place = wanted.findIndex(isOther);
    const isOnlyOne = wanted.length === items.length && wanted.findLastIndex(isOther) === place;
    if (place < 0 || !isOnlyOne || this.#waiting || !isNewState(items[place], wanted[place])) return false;
    // Two records may be changing places one after the other.
    if (items.includes(wanted[place]) || wanted.includes(items[place])) return false;
    const row = this.#rows[place];
    const { source } = row;
    if (!(source instanceof LastingRow) || !isInHand(this.#getSiblings(row))) return false;
    this.#items = wanted;
    try {
      ko.ignoreDependencies(() => {
        source.data = wanted[place];
      });
      return true;
    } catch {
      // The row is made anew, which tells of the error.
      this.#items = items;
      return false;
    }
  }

  #show(wanted: unknown[], mayWait: boolean): void {
    if (mayWait && this.#waiting && this.#isRefilled(wanted)) {
      this.#waiting = wanted;
      return;
    }
    const changes = ko.utils.compareArrays(this.#items, wanted, { dontLimitMoves: true });
    const focusedPlace = changes.some(isRemoval) ? this.#findFocusedRow() : -1;
    if (mayWait && focusedPlace >= 0 && this.#isHalfway(wanted, focusedPlace)) {
      if (!this.#waiting) queueMicrotask(() => this.#waiting && this.#show(this.#waiting, false));
      this.#waiting = wanted;
      return;
    }
    this.#waiting = undefined;
    this.#items = wanted;
    const mayComeBack = mayWait && (focusedPlace >= 0 || !this.#gone.isEmpty);
    ko.ignoreDependencies(() => this.#follow(changes, mayComeBack));
  }

  /** Nothing is to be shown any more. */
  stop(): void {
    this.#waiting = undefined;
  }

  #findFocusedRow(): number {
    const focus = findFocus();
    const { parentNode } = this.start;
    // Mostly nobody works in the list, and then its rows need no look.
    if (!parentNode || !holdFocus([parentNode], focus)) return -1;
    return this.#rows.findIndex((row) => holdFocus(this.#getSiblings(row), focus));
  }

  /**
   * Whether an emptied list is getting back what it held. Its rows aren't touched then, so that clicks and open lists live
   * on. Thousands may come one by one, which takes long to compare with all that is there.
   */
  #isRefilled(wanted: readonly unknown[]): boolean {
    return wanted.length < this.#items.length && wanted.every((item, i) => item === this.#items[i]);
  }

  /**
   * Whether the change seems to go on, and only its end shows which rows stay. While two rows change places one after the
   * other, a record stands there twice. Other values than that of the row with the focus may well do so for good.
   */
  #isHalfway(wanted: readonly unknown[], focusedPlace: number): boolean {
    // It may get back what it held.
    if (wanted.length === 0) return true;
    const isRecord = (item: unknown) => typeof item === 'object' || item === this.#items[focusedPlace];
    const countTwins = (items: readonly unknown[]) => {
      const records = items.filter(isRecord);
      return records.length - new Set(records).size;
    };
    return countTwins(wanted) > countTwins(this.#items);
  }

  /** Rows that keep their order aren't touched, so that they keep the focus and their place under a finger. */
  #follow(changes: ko.utils.ArrayChanges<unknown>, mayComeBack: boolean): void {
    const before = this.#rows;
    for (const change of changes) {
      if (isRemoval(change)) this.#remove(before[change.index], change.value, mayComeBack);
    }
    const rows: Row[] = [];
    let end = this.start;
    let oldPlace = 0;
    for (const { status, value, moved } of changes) {
      if (status === 'deleted') {
        oldPlace++;
        continue;
      }
      const isKept = status === 'retained';
      const isNew = !isKept && moved === undefined;
      const gone = isNew ? this.#gone.take(value) : undefined;
      const row =
        gone?.row ??
        (isNew ? this.#makeRow(value, rows.length) : before[isKept ? oldPlace++ : (moved as number)]);
      row.place(rows.length);
      if (isNew) insertAfter(end, gone?.siblings ?? row.nodes);
      else if (!isKept) insertAfter(end, this.#getSiblings(row));
      end = this.#findOutermost(row.nodes[row.nodes.length - 1]) ?? end;
      rows.push(row);
    }
    this.#rows = rows;
  }

  /** The library would clean each node that stood in a row, also one that has just been moved to safety. */
  #remove(row: Row, item: unknown, mayComeBack: boolean): void {
    const siblings = this.#getSiblings(row);
    const start = siblings[0]?.previousSibling;
    if (!start) return;
    if (mayComeBack) this.#gone.add(row, item, siblings);
    else removeBetween(start, siblings[siblings.length - 1].nextSibling);
  }

  /** What stands for the row now. */
  #getSiblings({ nodes }: Row): Node[] {
    const first = this.#findOutermost(nodes[0]);
    const last = this.#findOutermost(nodes[nodes.length - 1]) ?? first;
    const siblings: Node[] = [];
    for (let node = first ?? last; node; node = node === last ? null : node.nextSibling) siblings.push(node);
    return siblings;
  }

  /** A component may have put a node into an element of its own, which goes with it. */
  #findOutermost(node: Node | undefined): Node | null {
    const { parentNode } = this.start;
    let outermost: Node | null = node ?? null;
    while (outermost && outermost.parentNode !== parentNode) outermost = outermost.parentNode;
    return outermost;
  }

  /** To follow its record takes room for everything in the row that reads it, so only those do it that may have to. */
  #makeSource(item: unknown): RowSource {
    if (item instanceof LastingRow) return item;
    return this.hasControls ? new LastingRow({ data: item }) : { data: item };
  }

  /** A row that can't be shown is left out, and tried again whenever the list is shown anew. */
  #makeRow(item: unknown, index: number): Row {
    const source = this.#makeSource(item);
    const place = ko.observable(index);
    try {
      return { source, place, nodes: ko.ignoreDependencies(() => this.stamp(source, place)) };
    } catch (error) {
      Logger.error('A row of zq-bind-for-each could not be shown: %o', error);
      // Equal to no item, so that the next comparison takes the item for a new one.
      this.#items[index] = Symbol('not shown');
      return { source, place, nodes: [] };
    }
  }
}

/** Whether an item may be a later state of a record. Rows of a data provider follow their records by themselves. */
function isNewState(record: unknown, next: unknown): boolean {
  const isRecord = (item: unknown): item is { id?: unknown } =>
    typeof item === 'object' && item !== null && !(item instanceof LastingRow);
  if (!isRecord(record) || !isRecord(next)) return false;
  // It may get its `id` only when it is saved.
  return record.id == null || KeyUtils.equals(record.id, next.id);
}

function isRemoval({ status, moved }: ko.utils.ArrayChange<unknown>): boolean {
  return status === 'deleted' && moved === undefined;
}

/** A row that moves may have got to its place already, since those before it have gone. */
function insertAfter({ parentNode, nextSibling }: Node, nodes: readonly Node[]): void {
  if (nextSibling !== nodes[0]) moveNodes(nodes, parentNode, nextSibling);
}
