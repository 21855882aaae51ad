import { Context } from 'zqs/zqcontext';
import { Logger } from 'zqs/zqlogger';

/** Keeps a component busy while at least one of its tasks is under way. */
export class BusyTasks {
  /** The open tasks, in the order of their start. */
  #tasks: { description: string }[] = [];
  #resolve?: () => void;

  /** @param name how messages call the component */
  constructor(
    private readonly element: HTMLElement,
    private readonly name: string,
  ) {}

  /** Starts a task and gives the function that ends it. Later calls of that do nothing. */
  start(description = 'unknown task'): () => void {
    const task = { description };
    this.#tasks.push(task);
    this.#resolve ??= this.#addBusyState(() => this.#describe());
    return () => this.#end(task);
  }

  /** Adds a busy state beside the tasks, and gives the function that resolves it. */
  addBusyState(description: string): () => void {
    return this.#addBusyState(() => description);
  }

  #addBusyState(describe: () => string): () => void {
    const description = () => `${this.name} '${this.element.id}': ${describe()}`;
    return Context.getContext(this.element).getBusyContext().addBusyState({ description });
  }

  #describe(): string {
    return this.#tasks.map(({ description }) => description).join(', ');
  }

  /** Ends what is left when the component gives up its work. */
  clear(): void {
    if (this.#tasks.length === 0) return;
    Logger.warn(
      `${this.name} did not end with a clean state, this could happen if ${this.name} is detached before fetch is complete.  State: ${this.#describe()}`,
    );
    for (const task of this.#tasks) this.#end(task);
  }

  #end(task: { description: string }): void {
    this.#tasks = this.#tasks.filter((open) => open !== task);
    if (this.#tasks.length > 0) return;
    this.#resolve?.();
    this.#resolve = undefined;
  }
}
