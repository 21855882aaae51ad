/** Called with an element's new width and height in pixels. */
export type ResizeListener = (width: number, height: number) => void;

/** Turns a burst of calls into one, with the arguments of the last, some time after the first. */
class _collapsingListenerManager {
  #size: [width: number, height: number] = [0, 0];
  #timer?: ReturnType<typeof setTimeout>;

  /** @param timeout milliseconds */
  constructor(
    private readonly listener: ResizeListener,
    private readonly timeout: number,
  ) {}

  getCallback(): ResizeListener {
    return (...size) => {
      this.#size = size;
      this.#timer ??= setTimeout(() => {
        this.#timer = undefined;
        this.listener(...this.#size);
      }, this.timeout);
    };
  }

  stop(): void {
    clearTimeout(this.#timer);
  }
}

/**
 * Tells the listeners of one element its new size, and the page by the event "zq-resize". How a change is
 * detected is up to the subclasses.
 */
export abstract class _ResizeTracker {
  readonly #listeners = new Set<ResizeListener>();
  readonly #collapsing = new Map<ResizeListener, _collapsingListenerManager>();
  #frame = 0;

  constructor(protected readonly element: HTMLElement) {}

  /** @param collapseTimeout milliseconds in which a burst of changes gives one call; 0 for a call for each */
  addListener(listener: ResizeListener, collapseTimeout = 0): void {
    if (!collapseTimeout) {
      this.#listeners.add(listener);
      return;
    }
    const deliver: ResizeListener = (width, height) => {
      listener(width, height);
      this.#raiseEvent();
    };
    this.#collapsing.get(listener)?.stop();
    this.#collapsing.set(listener, new _collapsingListenerManager(deliver, collapseTimeout));
  }

  removeListener(listener: ResizeListener): void {
    this.#listeners.delete(listener);
    this.#collapsing.get(listener)?.stop();
    this.#collapsing.delete(listener);
  }

  isEmpty(): boolean {
    return this.#listeners.size + this.#collapsing.size === 0;
  }

  stop(): void {
    cancelAnimationFrame(this.#frame);
  }

  /** @param afterPaint puts the plain listeners off until the next frame, and gives them the size of then */
  _notifyListeners(
    afterPaint: boolean,
    width = this.element.offsetWidth,
    height = this.element.offsetHeight,
  ): void {
    if (afterPaint) {
      cancelAnimationFrame(this.#frame);
      this.#frame = requestAnimationFrame(() =>
        this.#callListeners(this.element.offsetWidth, this.element.offsetHeight),
      );
    } else {
      this.#callListeners(width, height);
    }
    for (const manager of this.#collapsing.values()) manager.getCallback()(width, height);
  }

  #callListeners(width: number, height: number): void {
    if (this.#listeners.size === 0) return;
    for (const listener of this.#listeners) listener(width, height);
    this.#raiseEvent();
  }

  #raiseEvent(): void {
    this.element.dispatchEvent(new Event('zq-resize'));
  }
}
