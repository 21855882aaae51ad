import { BaseComponent } from 'zqs/zqcomponentcore';
import { Context } from 'zqs/zqcontext';

/** Keeps the page busy until a visualization shows what it was told to. */
export class ReadinessWidget extends BaseComponent {
  static override options: object = {};
  declare _ready: boolean;
  declare _promise?: Promise<boolean>;
  declare _promiseResolve?: (isReady: boolean) => void;
  /** Ends the busy state, while there is one. */
  declare _readyResolveFunc?: () => void;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._ready = false;
  }

  /** Resolves once all that was set is drawn. */
  whenReady(): Promise<boolean> {
    if (this._ready) return Promise.resolve(true);
    this._promise ??= new Promise((resolve) => {
      this._promiseResolve = resolve;
    });
    return this._promise;
  }

  _NotReady(): void {
    this._ready = false;
    const [element] = this.element;
    this._readyResolveFunc ??= Context.getContext(element)
      .getBusyContext()
      .addBusyState({ description: () => `The component identified by '${element.id}' is being loaded.` });
  }

  _MakeReady(): void {
    this._ready = true;
    this._promiseResolve?.(true);
    this._promise = undefined;
    this._promiseResolve = undefined;
    this._readyResolveFunc?.();
    this._readyResolveFunc = undefined;
  }
}
