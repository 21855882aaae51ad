import { Agent, type Container, Path, Stroke } from 'zqs/zqlumo-toolkit';

/** In pixels of the screen. */
const WIDTH = 3;

/** Goes round what has the keyboard, along its own outline. */
export class FocusOutline {
  #outline: Path | null = null;

  constructor(
    private readonly container: Container,
    private readonly commands?: string,
  ) {}

  show(): void {
    if (this.#outline) return;
    this.#outline = new Path(this.container.getCtx(), this.commands);
    this.#outline.setStroke(new Stroke(Agent.getFocusColor(), 1, WIDTH, true));
    this.#outline.setMouseEnabled(false);
    this.container.addChild(this.#outline);
  }

  hide(): void {
    this.#outline?.removeFromParent();
    this.#outline?.destroy();
    this.#outline = null;
  }
}
