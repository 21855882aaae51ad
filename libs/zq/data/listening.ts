import type { DataProvider } from './data-provider';

type Source = Pick<DataProvider, 'addEventListener' | 'removeEventListener'>;

/** Ends what was begun for a view once nobody holds the view any more. */
const endings = new FinalizationRegistry<() => void>((end) => end());

/**
 * Calls back on behalf of a view without keeping the view alive: rows live long, and components make and drop views
 * over them all the time. Whoever listens to a view must therefore keep the view.
 * @param begin begins to call the listener, and gives the function that ends it
 * @param handle gets the view as an argument; it must not hold it otherwise
 */
export function followWhileAlive<V extends object, E>(
  view: V,
  begin: (listener: (event: E) => void) => () => void,
  handle: (view: V, event: E) => void,
): void {
  const reference = new WeakRef(view);
  const end = begin((event) => {
    const alive = reference.deref();
    if (alive) handle(alive, event);
  });
  endings.register(view, end);
}

/** Listens to a provider on behalf of a view over it; see `followWhileAlive`. */
export function listenWhileAlive<V extends object, E>(
  source: Source,
  type: string,
  view: V,
  handle: (view: V, event: E) => void,
): void {
  followWhileAlive<V, E>(
    view,
    (listener) => {
      source.addEventListener(type, listener);
      return () => source.removeEventListener(type, listener);
    },
    handle,
  );
}
