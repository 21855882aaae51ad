import { type Container, Rect, type Rectangle } from 'zqs/zqlumo-toolkit';

/** Lies over a view while something is dragged over it. Several gestures share it, and the last one takes it away. */
export class SharedGlassPane {
  readonly #pane: Rect;
  #users = 0;

  constructor(private readonly container: Container) {
    this.#pane = new Rect(container.getCtx(), 0, 0, 0, 0);
    this.#pane.setInvisibleFill();
  }

  isShown(): boolean {
    return this.#pane.getParent() !== null;
  }

  register({ x, y, w, h }: Rectangle): void {
    this.#users += 1;
    this.#pane.setX(x).setY(y).setWidth(w).setHeight(h);
  }

  show(): void {
    if (!this.isShown()) this.container.addChild(this.#pane);
  }

  unregister(): void {
    this.#users = Math.max(this.#users - 1, 0);
    if (this.#users === 0) this.#pane.removeFromParent();
  }
}
