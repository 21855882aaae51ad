import type { TreeDataProvider } from './data-provider';

/** The views over the levels of a tree, one for each level. */
export class LevelViews<K, D, V> {
  readonly #views = new WeakMap<TreeDataProvider<K, D>, V>();

  constructor(private readonly makeView: (level: TreeDataProvider<K, D>) => V) {}

  get(level: TreeDataProvider<K, D> | null): V | null {
    if (!level) return null;
    const view = this.#views.get(level) ?? this.makeView(level);
    this.#views.set(level, view);
    return view;
  }
}
