/*
 * Draws a dashed line from the middle of a port to the pointer during a native drag. The
 * constructor adds the line and starts to listen on the document; hide ends both, and has to be
 * called, or the listener stays.
 */
import { Line, Stroke } from 'zqs/zqlumo-toolkit';
import type { Diagram } from '../diagram';

/** The line that follows the pointer while people draw a link from a port. */
export class LinkFeedback {
  readonly #line: Line;
  readonly #listening = new AbortController();

  constructor(
    private readonly diagram: Diagram,
    port: Element,
  ) {
    const context = diagram.getCtx();
    const { left, top, width, height } = port.getBoundingClientRect();
    // The box counts from the viewport, so scrolling is added: left 100, width 20 and scrollX 300
    // give 410.
    const { x, y } = context.pageToStageCoords(
      left + width / 2 + window.scrollX,
      top + height / 2 + window.scrollY,
    );
    const { selectionColor } = diagram.getOptions().styleDefaults.nodeDefaults;
    this.#line = new Line(context, x, y, x, y);
    this.#line.setStroke(new Stroke(selectionColor, 1, 2, true, { dashArray: '6,4' }));
    // Keeps the line from catching the pointer.
    this.#line.setMouseEnabled(false);
    diagram.addChild(this.#line);
    const options = { signal: this.#listening.signal, capture: true };
    document.addEventListener('dragover', (event) => this.#follow(event), options);
  }

  hide(): void {
    this.#listening.abort();
    this.#line.removeFromParent();
    this.#line.destroy();
  }

  #follow({ pageX, pageY }: DragEvent): void {
    const { x, y } = this.diagram.getCtx().pageToStageCoords(pageX, pageY);
    this.#line.setX2(x).setY2(y);
  }
}
