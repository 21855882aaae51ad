import type { DataProvider } from './data-provider';

type Source = Pick<DataProvider, 'addEventListener' | 'removeEventListener'>;

/** What was begun for a view, and how to end it. */
interface Following<S extends object = object> {
  source: WeakRef<S>;
  end(source: S): void;
}

const followings = new FinalizationRegistry<Following>(({ source, end }) => {
  const alive = source.deref();
  if (alive) end(alive);
});

/**
 * Makes a listener that doesn't keep its view alive: rows live long, and components make and drop views over them all
 * the time. Whoever listens to a view must therefore keep the view.
 * @param handle gets the view as an argument; it must not hold it otherwise
 */
export function makeWeakListener<V extends object, E>(
  view: V,
  handle: (view: V, event: E) => void,
): (event: E) => void {
  const reference = new WeakRef(view);
  return (event) => {
    const alive = reference.deref();
    if (alive) handle(alive, event);
  };
}

/**
 * Ends what was begun for a view once nobody holds the view any more.
 * @param end gets the source as an argument, unless that has gone too. It must not hold it otherwise: a source often
 *   leads to its view, and then neither would ever go.
 */
export function endWithView<S extends object>(view: object, source: S, end: (source: S) => void): void {
  followings.register(view, { source: new WeakRef(source), end } as Following);
}

/** Listens to a provider on behalf of a view over it, for as long as somebody holds the view. */
export function listenWhileAlive<V extends object, E>(
  source: Source,
  type: string,
  view: V,
  handle: (view: V, event: E) => void,
): void {
  const listener = makeWeakListener(view, handle);
  source.addEventListener(type, listener);
  endWithView(view, source, (alive) => alive.removeEventListener(type, listener));
}
