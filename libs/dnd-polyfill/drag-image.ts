import type { DragImageSource } from './data-transfer';
import { takePicture } from './picture';

/** The picture of an element that follows the finger. */
export class DragImage {
  readonly #holder = document.createElement('div');

  constructor(private readonly source: DragImageSource) {
    // Inert elements are passed over when the page looks for what is under the finger.
    this.#holder.inert = true;
    this.#holder.setAttribute('aria-hidden', 'true');
    Object.assign(this.#holder.style, {
      position: 'fixed',
      left: '0',
      top: '0',
      zIndex: '2147483647',
      opacity: '0.8',
      pointerEvents: 'none',
    });
    this.#holder.append(takePicture(source.element));
  }

  /** @param x client coordinates of the finger, as is y */
  moveTo(x: number, y: number): void {
    const { offsetX, offsetY } = this.source;
    this.#holder.style.transform = `translate(${x - offsetX}px, ${y - offsetY}px)`;
    if (!this.#holder.isConnected) document.body.append(this.#holder);
  }

  remove(): void {
    this.#holder.remove();
  }
}
