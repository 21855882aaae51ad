import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';

/**
 * An event of a data provider. It is a plain object, not one of the page's events, so that a view can pass on the
 * event that it got.
 */
export class GenericEvent<T = unknown> {
  readonly detail: T;

  constructor(
    readonly type: string,
    options?: { detail?: T },
  ) {
    this.detail = options?.detail as T;
  }
}

// biome-ignore lint/suspicious/noExplicitAny: each event type has a detail of its own
export type GenericListener = (event: any) => void;

/** Tells listeners of events in the order in which they were added, each listener once for each type. */
export class GenericEventTarget {
  #listeners?: Map<string, Set<GenericListener>>;

  addEventListener(type: string, listener: GenericListener): void {
    this.#listeners ??= new Map();
    const listeners = this.#listeners.get(type);
    if (listeners) listeners.add(listener);
    else this.#listeners.set(type, new Set([listener]));
  }

  removeEventListener(type: string, listener: GenericListener): void {
    this.#listeners?.get(type)?.delete(listener);
  }

  dispatchEvent(event: { readonly type: string }): boolean {
    // Who comes or goes while the listeners are told is taken into account by the next event.
    for (const listener of [...(this.#listeners?.get(event.type) ?? [])]) listener(event);
    return true;
  }
}

const targets = new WeakMap<object, GenericEventTarget>();

function getTarget(provider: object): GenericEventTarget {
  let target = targets.get(provider);
  if (!target) {
    target = new GenericEventTarget();
    targets.set(provider, target);
  }
  return target;
}

/** Gives the operations of `GenericEventTarget` to a class that can't extend it. */
export const EventTargetMixin = {
  applyMixin(providerClass: { prototype: object }): void {
    Object.assign(providerClass.prototype, {
      addEventListener(this: object, type: string, listener: GenericListener) {
        getTarget(this).addEventListener(type, listener);
      },
      removeEventListener(this: object, type: string, listener: GenericListener) {
        getTarget(this).removeEventListener(type, listener);
      },
      dispatchEvent(this: object, event: { type: string }) {
        return getTarget(this).dispatchEvent(event);
      },
    });
  },
};

registerLegacyNamespaceProp('GenericEvent', GenericEvent);
registerLegacyNamespaceProp('EventTargetMixin', EventTargetMixin);
