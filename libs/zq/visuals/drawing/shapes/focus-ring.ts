import type { Matrix } from '../geometry/matrix';
import type { Rectangle } from '../geometry/rectangle';
import { Agent } from '../page/agent';
import { Stroke } from '../paint/stroke';
import type { Container } from '../scene/container';
import type { LumoContext } from '../scene/rendering-context';
import { Rect } from './rect';

/** The ring around what has the keyboard. */
export class KeyboardFocusEffect {
  static readonly FOCUS_STROKE_ALPHA = 1;
  static readonly FOCUS_STROKE_WIDTH = 2;

  #ring: Rect | null = null;

  /**
   * @param bounds what the ring goes round, in the container's coordinates
   * @param matrix moves the ring from there to where the object is drawn
   */
  constructor(
    private readonly context: LumoContext,
    private readonly container: Container,
    private readonly bounds: Rectangle,
    private readonly matrix?: Matrix | null,
  ) {}

  show(): void {
    if (this.#ring) return;
    const { x, y, w, h } = this.bounds;
    this.#ring = new Rect(this.context, x, y, w, h);
    this.#ring.setStroke(this.CreateStroke());
    this.#ring.setMouseEnabled(false);
    if (this.matrix) this.#ring.setMatrix(this.matrix);
    this.container.addChild(this.#ring);
  }

  hide(): void {
    this.#ring?.removeFromParent();
    this.#ring?.destroy();
    this.#ring = null;
  }

  CreateStroke(): Stroke {
    const { FOCUS_STROKE_ALPHA: alpha, FOCUS_STROKE_WIDTH: width } = KeyboardFocusEffect;
    const isSolid = Agent.engine === 'blink' || Agent.browser === 'safari';
    const dashes = isSolid ? null : { dashArray: width, dashOffset: width };
    return new Stroke(Agent.getFocusColor(), alpha, width, false, dashes);
  }
}
