/**
 * Holds changes back while a block of rows is under way, since the block may be from before them or from after them.
 * Each iteration has a gate of its own, so that one whose block never comes holds up nobody for good.
 */
export class ChangeGate {
  /** Whether a block is under way. */
  isClosed = false;
  #waiting: (() => void)[] = [];

  /** @param signal tells that nobody wants the blocks any more */
  constructor(signal?: AbortSignal) {
    signal?.addEventListener('abort', () => this.open(), { once: true });
  }

  async read<T>(readBlock: () => Promise<T>): Promise<T> {
    this.isClosed = true;
    try {
      return await readBlock();
    } finally {
      this.open();
    }
  }

  follow(change: () => void): void {
    if (this.isClosed) this.#waiting.push(change);
    else change();
  }

  open(): void {
    this.isClosed = false;
    for (const change of this.#waiting.splice(0)) change();
  }
}
