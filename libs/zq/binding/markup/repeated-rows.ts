import ko, { type Observable } from 'knockout';
import { Logger } from 'zqs/zqlogger';
import { removeBetween } from './binding-elements';

/** Gives the nodes of a new row. The place is the item's in the list, from 0, and follows it when it moves. */
type StampRow = (item: unknown, place: Observable<number>) => Node[];

interface Row {
  place: Observable<number>;
  /** Empty for a row that couldn't be shown. */
  nodes: Node[];
}

/** Keeps rows between the comments of a virtual element in step with a list. Items that stay keep their nodes. */
export class RepeatedRows {
  #items: unknown[] = [];
  #rows: Row[] = [];
  /** What is to be shown once the code that changes the list has ended. */
  #waiting?: readonly unknown[];

  constructor(
    private readonly start: Node,
    private readonly stamp: StampRow,
  ) {}

  /**
   * Pages move a row by taking it out and putting it in again, so that somebody's work would be lost in between: then the
   * end of the task is waited for.
   */
  show(items: readonly unknown[], mayWait = true): void {
    const focused = document.activeElement as HTMLElement | null;
    const wanted = [...items];
    const changes = ko.utils.compareArrays(this.#items, wanted, { dontLimitMoves: true });
    const isMoving = changes.some(({ status, moved }) => status === 'deleted' && moved === undefined);
    this.#waiting = mayWait && isMoving && this.#hasFocus() ? wanted : undefined;
    if (this.#waiting) {
      queueMicrotask(() => this.#waiting === wanted && this.show(wanted, false));
      return;
    }
    this.#items = wanted;
    ko.ignoreDependencies(() => this.#follow(changes));
    // Some browsers take the focus from what moves.
    const hasLostFocus = focused?.isConnected && document.activeElement === document.body;
    if (hasLostFocus) focused.focus({ preventScroll: true });
  }

  /** Nothing is to be shown any more. */
  stop(): void {
    this.#waiting = undefined;
  }

  #hasFocus(): boolean {
    const { activeElement } = document;
    const isFocused = (node: Node) => node.contains(activeElement);
    return activeElement !== document.body && this.#rows.some(({ nodes }) => nodes.some(isFocused));
  }

  /** Rows that keep their order aren't touched, so that they keep the focus and their place under a finger. */
  #follow(changes: ko.utils.ArrayChanges<unknown>): void {
    const before = this.#rows;
    for (const { status, index, moved } of changes) {
      if (status === 'deleted' && moved === undefined) this.#remove(before[index]);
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
      const row = isNew ? this.#makeRow(value, rows.length) : before[isKept ? oldPlace++ : (moved as number)];
      row.place(rows.length);
      if (isNew) insertAfter(end, row.nodes);
      else if (!isKept) insertAfter(end, this.#getSiblings(row));
      end = this.#findOutermost(row.nodes[row.nodes.length - 1]) ?? end;
      rows.push(row);
    }
    this.#rows = rows;
  }

  /** The library would clean each node that stood in a row, also one that has just been moved to safety. */
  #remove(row: Row): void {
    const nodes = this.#getSiblings(row);
    const start = nodes[0]?.previousSibling;
    if (start) removeBetween(start, nodes[nodes.length - 1].nextSibling);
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

  /** A row that can't be shown is left out, and tried again whenever the list is shown anew. */
  #makeRow(item: unknown, index: number): Row {
    const place = ko.observable(index);
    try {
      return { place, nodes: ko.ignoreDependencies(() => this.stamp(item, place)) };
    } catch (error) {
      Logger.error('A row of zq-bind-for-each could not be shown: %o', error);
      // Equal to no item, so that the next comparison takes the item for a new one.
      this.#items[index] = {};
      return { place, nodes: [] };
    }
  }
}

/**
 * Past the operation of a toolkit element, which would take the rows for new content of its slots. A row that moves may
 * have got to its place already, since those before it have gone.
 */
function insertAfter(end: Node, nodes: readonly Node[]): void {
  const { parentNode, nextSibling } = end;
  if (nextSibling === nodes[0]) return;
  for (const node of nodes) {
    // With the focus and the texts that are typed in it, where browsers can.
    const canMove = 'moveBefore' in Element.prototype && node.isConnected && parentNode instanceof Element;
    if (canMove) Element.prototype.moveBefore.call(parentNode, node, nextSibling);
    else Node.prototype.insertBefore.call(parentNode, node, nextSibling);
  }
}
