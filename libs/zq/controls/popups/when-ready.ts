import { Context } from 'zqs/zqcontext';
import { Logger } from 'zqs/zqlogger';

/** What a component is doing. While it does nothing it is ready for anything. */
export type Operation = 'open' | 'close' | 'none';

type Methods = Record<string, (...args: unknown[]) => unknown>;
type Resolver = (operation: Operation) => void;

/**
 * Keeps the page busy while a component opens or closes, until the component raises the event that ends it. What is
 * asked of the component meanwhile is dropped or waits. Popups, dialogs and messages make one for each opening and
 * closing.
 */
export class PopupWhenReadyMediator {
  readonly #eventType: string;
  #operation: Operation;
  #resolvers: Resolver[] = [];

  /** @param widgetName names the component in messages */
  constructor(
    private readonly element: JQuery<HTMLElement>,
    operation: 'open' | 'close',
    protected readonly widgetName: string,
    isCustomElement: boolean,
  ) {
    this.#operation = operation;
    const eventName = isCustomElement ? `${operation[0].toUpperCase()}${operation.slice(1)}` : operation;
    this.#eventType = `zq${eventName}`;
    element.on(this.#eventType, this.#handleEnd);
    const resolve = Context.getContext(element[0])
      .getBusyContext()
      .addBusyState({ description: () => `${widgetName} '${element[0].id}' is about to ${operation}` });
    this.#resolvers.push(resolve);
  }

  /**
   * Whether the component must leave a request alone now. One for the operation that is under way is dropped. Any
   * other is repeated, as a call of the method, when that operation is over.
   */
  isOperationPending(component: object, operation: Operation, method: string, args: unknown[]): boolean {
    const pending = this.#operation;
    if (pending === 'none') return false;
    this.report(operation, pending);
    if (pending === operation) return true;
    new Promise<Operation>((resolve) => this.#resolvers.push(resolve)).then((ended) => {
      // A component that was torn out of its operation has no use for what was to follow.
      if (ended !== 'none') (component as Methods)[method](...args);
    });
    return true;
  }

  /** Logs what becomes of a request that comes while an operation is under way. */
  protected report(operation: Operation, pending: Operation): void {
    if (pending === operation) {
      Logger.info(
        "An %s instance invoked a '%s' operation while pending animation of the same type of operation.  The second request will be ignored.",
        this.widgetName,
        operation,
      );
      return;
    }
    Logger.info(
      "An %s instance invoked a '%s' operation while pending animation of a '%s' operation. The second request will be invoked after the pending operation completes.",
      this.widgetName,
      operation,
      pending,
    );
  }

  /** Ends the wait, also where the operation never ended. */
  destroy(): void {
    this.#deliver('none');
  }

  readonly #handleEnd = ({ target }: JQuery.TriggeredEvent) => {
    // The same event bubbles up from popups further inside.
    if (target === this.element[0]) this.#deliver(this.#operation);
  };

  #deliver(operation: Operation): void {
    this.element.off(this.#eventType, this.#handleEnd);
    // Taken away first: what a resolver starts belongs to the next operation.
    const resolvers = this.#resolvers;
    this.#resolvers = [];
    this.#operation = 'none';
    for (const resolve of resolvers) {
      try {
        resolve(operation);
      } catch (error) {
        Logger.error('Error resolving whenReady promises:\n%o', error);
      }
    }
  }
}
