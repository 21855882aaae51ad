import { Logger } from 'zqs/zqlogger';

/** Counts the operations under way for each name. They nest. */
export class OperationCounts {
  readonly #counts = new Map<string, number>();

  /** @param underflowMessage logged when more operations end than started */
  constructor(private readonly underflowMessage: string) {}

  start(name: string): void {
    this.#counts.set(name, (this.#counts.get(name) ?? 0) + 1);
  }

  end(name: string): void {
    const count = (this.#counts.get(name) ?? 0) - 1;
    if (count > 0) this.#counts.set(name, count);
    else if (count === 0) this.#counts.delete(name);
    else Logger.error(this.underflowMessage);
  }

  isUnderWay(name: string): boolean {
    return this.#counts.has(name);
  }
}
