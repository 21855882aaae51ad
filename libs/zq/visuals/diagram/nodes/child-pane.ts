import { Container, Point } from 'zqs/zqlumo-toolkit';
import type { PlainPoint } from '../layout/geometry';

/** Holds the nodes in an open container. The application's drawing may hold the pane, and then has moved it. */
export class ChildPane extends Container {
  #offset: PlainPoint = new Point();

  /** Tells where the pane has come to stand in its node, if not by its own transform. */
  setOffset(offset: PlainPoint): void {
    this.#offset = offset;
  }

  override localToStage({ x, y }: Point): Point {
    return super.localToStage(new Point(x + this.#offset.x, y + this.#offset.y));
  }

  override stageToLocal(point: Point): Point {
    const { x, y } = super.stageToLocal(point);
    return new Point(x - this.#offset.x, y - this.#offset.y);
  }
}
