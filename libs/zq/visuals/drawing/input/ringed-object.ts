import { RingKeeper } from './ring-keeper';

/** An object that has a ring around it while the keyboard is there. */
export abstract class RingedObject {
  readonly #ring = new RingKeeper();

  /** Draws the ring where the object is; none where nothing is drawn that it could go round. */
  protected abstract showRing(ring: RingKeeper): void;

  showKeyboardFocusEffect(): void {
    this.showRing(this.#ring);
  }

  hideKeyboardFocusEffect(): void {
    this.#ring.hide();
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#ring.isShown();
  }
}
