import type { KeyboardFocusEffect } from '../shapes/focus-ring';

/** An object that has a ring around it while the keyboard is there. */
export abstract class RingedObject {
  #ring: KeyboardFocusEffect | null = null;

  /** None where nothing is drawn that it could go round. */
  protected abstract makeRing(): KeyboardFocusEffect | null;

  showKeyboardFocusEffect(): void {
    this.#ring ??= this.makeRing();
    this.#ring?.show();
  }

  hideKeyboardFocusEffect(): void {
    this.#ring?.hide();
    this.#ring = null;
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#ring !== null;
  }
}
