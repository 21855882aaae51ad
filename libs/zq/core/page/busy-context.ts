import { onNextTask } from '../base/next-task';
import { Logger } from '../base/zqlogger';
import { CONTEXT_ATTR } from '../dom/zqattributes';
import { StartupMediator } from './startup-mediator';
import { services } from './zqservices';

/** What keeps a context busy, as a text or as a function that gives the text when somebody reads it. */
export type BusyDescription = string | (() => string);

export interface BusyStateOptions {
  description: BusyDescription;
}

let busyStateCount = 0;

class BusyState {
  readonly _addedWaitTs = Date.now();
  readonly id = ++busyStateCount;
  /** True once `clear` has removed the state, which makes its resolver harmless. */
  cleared = false;

  constructor(readonly _description: BusyDescription) {}

  toString(): string {
    const description = typeof this._description === 'function' ? this._description() : this._description;
    return `[description='${description}', added=${new Date(this._addedWaitTs).toISOString()}]`;
  }
}

interface PendingReady {
  resolve(): void;
  reject(error: unknown): void;
}

function selectorText(element: Element | null | undefined): string {
  if (!element) return 'undefined';
  if (element.id) return `#${element.id}`;
  const classes = element.getAttribute('class');
  const marker = element.hasAttribute(CONTEXT_ATTR) ? `[${CONTEXT_ATTR}]` : '';
  return `${element.nodeName}${marker}${classes ? `.${classes.replace(/ /g, '.')}` : ''}`;
}

/**
 * The busy states of one subtree of the page. It is ready when it holds none, and a check on a later task, after
 * the binding layer has delivered what it held back, confirms it. A busy subtree keeps its enclosing one busy.
 */
export class BusyContext {
  /** Renders that virtual-DOM components have put off, with what they wait for. */
  static readonly __vdomPromisesMap = new Map<Promise<unknown>, BusyDescription>();

  readonly _statesMap = new Map<number, BusyState>();
  /** The put-off renders for which this context already holds a busy state. */
  readonly _vdomPromiseSet = new Set<Promise<unknown>>();
  /** True while a check on a later task is to come. */
  _doubleCheckPend = false;
  /** Resolves the busy state that this context holds on the enclosing one while it is busy. */
  _parentResolveCallback?: () => void;
  _debugScope?: string;
  #pendingReady: PendingReady[] = [];

  /**
   * @param _hostNode the element that carries the context; none for the page's
   * @param findParent finds the enclosing busy context anew each time, since elements move
   */
  constructor(
    readonly _hostNode: Element | null,
    private readonly findParent: () => BusyContext | undefined,
  ) {}

  /** Adds a busy state and gives the function that resolves it, to be called exactly once. */
  addBusyState(options: BusyStateOptions): () => void {
    const state = new BusyState(options.description);
    this._statesMap.set(state.id, state);
    this._parentResolveCallback ??= this.findParent()?.addBusyState({ description: () => this.toString() });
    return () => this._removeBusyState(state);
  }

  /**
   * Resolves once the context is ready.
   * @param timeout milliseconds after which it rejects, naming what is still pending; without it there is no limit
   */
  whenReady(timeout?: number): Promise<void> {
    const ready = this.whenConfirmed();
    return timeout === undefined ? ready : this.#withLimit(ready, timeout);
  }

  /** Resolves at the next check that finds no busy state. */
  protected whenConfirmed(): Promise<void> {
    this._syncDebounceBusyness();
    const confirmed = new Promise<void>((resolve, reject) => {
      this.#pendingReady.push({ resolve, reject });
    });
    this._evalBusyness();
    return confirmed;
  }

  isReady(): boolean {
    this._syncDebounceBusyness();
    return this._statesMap.size === 0 && !this._doubleCheckPend;
  }

  /** Resolves every pending busy state at once. Their resolvers do nothing from then on. */
  clear(): void {
    Logger.log("BusyContext.clear: start scope='%s'", this._getDebugScope());
    for (const state of [...this._statesMap.values()]) {
      try {
        this._removeBusyState(state);
      } catch (error) {
        Logger.log('BusyContext.clear: %o', error);
      }
      state.cleared = true;
    }
    Logger.log("BusyContext.clear: end scope='%s'", this._getDebugScope());
  }

  /** On the page's context, reports that the application's start-up is complete. */
  applicationBootstrapComplete(): void {}

  toString(): string {
    return `Busy Context: [scope='${this._getDebugScope()}', states=[${this.#describeStates()}]]`;
  }

  _removeBusyState(state: BusyState): void {
    Logger.log("BusyContext._removeBusyState: start scope='%s'", this._getDebugScope());
    if (state.cleared) {
      Logger.log(() => `Busy state has been forcefully resolved via clear:\n${state}`);
      return;
    }
    if (!this._statesMap.delete(state.id)) {
      throw new Error(`Busy state has already been resolved:\n${state}`);
    }
    Logger.log(() => `BusyContext._removeBusyState: resolving busy state:\n${state}`);
    this._evalBusyness();
    Logger.log("BusyContext._removeBusyState: end scope='%s'", this._getDebugScope());
  }

  _evalBusyness(): void {
    Logger.log("BusyContext._evalBusyness: begin scope='%s'", this._getDebugScope());
    if (this._statesMap.size === 0 && !this._doubleCheckPend) {
      this._doubleCheckPend = true;
      Logger.log(
        "BusyContext._evalBusyness: macrotask to double-check busyness, scope='%s'",
        this._getDebugScope(),
      );
      onNextTask(() => this._doubleCheckBusyness());
    }
    Logger.log("BusyContext._evalBusyness: end scope='%s'", this._getDebugScope());
  }

  _doubleCheckBusyness(): void {
    Logger.log("BusyContext._doubleCheckBusyness: begin scope='%s'", this._getDebugScope());
    try {
      BusyContext._deliverThrottledUpdates();
    } catch (error) {
      Logger.error('Fatal exception delivering binding updates: %o', error);
      this._doubleCheckPend = false;
      for (const pending of this.#takePendingReady()) pending.reject(error);
      return;
    }
    this._syncDebounceBusyness();
    // Cleared before anything resolves: whoever asks from there finds the context ready.
    this._doubleCheckPend = false;
    if (this._statesMap.size === 0) {
      Logger.log('BusyContext._doubleCheckBusyness: resolving whenReady promises');
      for (const pending of this.#takePendingReady()) pending.resolve();
      const resolveParentState = this._parentResolveCallback;
      this._parentResolveCallback = undefined;
      resolveParentState?.();
    } else {
      Logger.log(() => `BusyContext._doubleCheckBusyness: still pending: ${this.#describeStates()}`);
    }
    Logger.log("BusyContext._doubleCheckBusyness: end scope='%s'", this._getDebugScope());
  }

  /** Delivers at once what the binding layer holds back for its next delivery. */
  static _deliverThrottledUpdates(): void {
    services.deliverBindingUpdates?.();
  }

  /** Holds one busy state for every put-off virtual-DOM render, until it has run. */
  _syncDebounceBusyness(): void {
    for (const [promise, description] of BusyContext.__vdomPromisesMap) {
      if (this._vdomPromiseSet.has(promise)) continue;
      this._vdomPromiseSet.add(promise);
      const resolve = this.addBusyState({ description });
      promise.then(() => {
        this._vdomPromiseSet.delete(promise);
        resolve();
      });
    }
  }

  _getDebugScope(): string {
    const host = this._hostNode;
    this._debugScope ??= host ? `${selectorText(host.parentElement)} > ${selectorText(host)}` : 'page';
    return this._debugScope;
  }

  #describeStates(): string {
    return [...this._statesMap.values()].join(', ');
  }

  #takePendingReady(): PendingReady[] {
    const pending = this.#pendingReady;
    this.#pendingReady = [];
    return pending;
  }

  #withLimit(ready: Promise<void>, timeout: number): Promise<void> {
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => reject(new Error(`Not ready after ${timeout} ms: ${this}`)), timeout);
      ready.then(resolve, reject).finally(() => clearTimeout(timer));
    });
  }
}

/** The page's busy context, which also waits for the application's start-up where the page asks for that. */
export class PageBusyContext extends BusyContext {
  readonly #startup = new StartupMediator();

  constructor() {
    super(null, () => undefined);
  }

  protected override async whenConfirmed(): Promise<void> {
    await this.#startup.whenReady();
    return super.whenConfirmed();
  }

  override isReady(): boolean {
    return this.#startup.isReady() && super.isReady();
  }

  override applicationBootstrapComplete(): void {
    this.#startup.notifyComplete();
  }
}
