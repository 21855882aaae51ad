import { options } from 'preact';
import { runAll } from './batches';

/** Does something, and then renders at once what that has changed in trees. By itself, the library does so a little later. */
export function renderAtOnce(change: () => void): void {
  const { debounceRendering } = options;
  const renders: (() => void)[] = [];
  options.debounceRendering = (render) => renders.push(render);
  try {
    change();
  } finally {
    options.debounceRendering = debounceRendering;
  }
  runAll(renders);
}
