import type { DiagramDataSourceLike, DiagramSourceChange } from '../diagram-options';

type ChangeType = 'add' | 'remove' | 'change';

const TYPES: ChangeType[] = ['add', 'remove', 'change'];

/** Hears of the changes of one source at a time. */
export class SourceListener {
  #source: DiagramDataSourceLike | null = null;
  readonly #handlers: [ChangeType, (change: DiagramSourceChange) => void][];

  constructor(onChange: (type: ChangeType, change: DiagramSourceChange) => void) {
    this.#handlers = TYPES.map((type) => [type, (change) => onChange(type, change)]);
  }

  /** Lets go of the last source. Nothing ends the listening. */
  follow(source?: DiagramDataSourceLike | null): void {
    if (source === this.#source) return;
    for (const [type, handler] of this.#handlers) {
      this.#source?.off(type, handler);
      source?.on(type, handler);
    }
    this.#source = source ?? null;
  }
}
