import type { Rectangle } from '../geometry/rectangle';
import type { Container } from '../scene/container';
import { addMargin } from '../scene/measuring';
import { KeyboardFocusEffect } from '../shapes/focus-ring';

/** Keeps the ring around something drawn, which is there while the keyboard is. */
export class RingKeeper {
  #ring: KeyboardFocusEffect | null = null;

  /**
   * Draws the ring. One that is there stays as it is: hide it first where its object has changed.
   * @param bounds what the ring goes round, in the coordinates of the container that it is put into
   * @param distance pixels between the two
   */
  show(container: Container, bounds: Rectangle, distance = 0): void {
    if (this.#ring) return;
    this.#ring = new KeyboardFocusEffect(container.getCtx(), container, addMargin(bounds, distance));
    this.#ring.show();
  }

  hide(): void {
    this.#ring?.hide();
    this.#ring = null;
  }

  isShown(): boolean {
    return this.#ring !== null;
  }
}
