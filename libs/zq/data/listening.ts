import type { DataProvider } from './data-provider';

type Source = Pick<DataProvider, 'addEventListener' | 'removeEventListener'>;

/**
 * Listens to a provider on behalf of a view over it, without keeping the view alive: providers live long, and
 * components make and drop views over them all the time. Whoever listens to a view must therefore keep the view.
 * @param handle gets the view as an argument; it must not hold it otherwise
 */
export function listenWhileAlive<V extends object, E>(
  source: Source,
  type: string,
  view: V,
  handle: (view: V, event: E) => void,
): void {
  const reference = new WeakRef(view);
  const listener = (event: E) => {
    const alive = reference.deref();
    if (alive) handle(alive, event);
    else source.removeEventListener(type, listener);
  };
  source.addEventListener(type, listener);
}
