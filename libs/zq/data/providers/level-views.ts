/** The views over the levels of a tree, one for each level. */
export class LevelViews<L extends object, V> {
  readonly #views = new WeakMap<L, V>();

  constructor(private readonly makeView: (level: L) => V) {}

  get(level: L | null): V | null {
    if (!level) return null;
    const view = this.#views.get(level) ?? this.makeView(level);
    this.#views.set(level, view);
    return view;
  }
}
