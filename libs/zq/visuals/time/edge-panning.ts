interface EdgePanningSettings<D> {
  /** The edge that the pointer is at with what it drags; nothing away from the edges. */
  findEdge(): D | null;
  /** Moves the view towards the edge. */
  step(edge: D): void;
  /** Milliseconds before the first step, which comes at once without them, and between two. */
  delay?: number;
  interval: number;
}

/** Moves the view as long as something is held at its edge. */
export class EdgePanning<D> {
  #timer = 0;
  #edge: D | null = null;

  constructor(private readonly settings: EdgePanningSettings<D>) {}

  /** To be called whenever the pointer has moved. */
  follow(): void {
    const { findEdge, delay = 0 } = this.settings;
    const edge = findEdge();
    if (edge === this.#edge) return;
    this.stop();
    this.#edge = edge;
    if (edge === null) return;
    if (delay > 0) this.#wait(delay);
    else this.#step();
  }

  stop(): void {
    clearTimeout(this.#timer);
    this.#edge = null;
  }

  #wait(milliseconds: number): void {
    this.#timer = window.setTimeout(() => this.#step(), milliseconds);
  }

  #step(): void {
    // The view may have changed under a pointer that rests.
    const edge = this.settings.findEdge();
    if (edge === null || edge !== this.#edge) {
      this.stop();
      return;
    }
    this.#wait(this.settings.interval);
    this.settings.step(edge);
  }
}
