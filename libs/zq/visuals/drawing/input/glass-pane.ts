import type { Rectangle } from '../geometry/rectangle';
import type { Container } from '../scene/container';
import { Rect } from '../shapes/rect';

/** Lies over a component while something is dragged, so that the pointer meets nothing else on its way. */
export class GlassPane extends Rect {
  constructor(
    private readonly container: Container,
    { x, y, w, h }: Rectangle,
  ) {
    super(container.getCtx(), x, y, w, h);
    this.setInvisibleFill();
  }

  isShown(): boolean {
    return this.getParent() !== null;
  }

  show(): void {
    if (!this.isShown()) this.container.addChild(this);
  }

  hide(): void {
    this.removeFromParent();
  }
}
