/** Keeps one of several buttons in the page's tab order, and moves between them with the arrow keys. */
export interface Button {
  /** The component's outermost element. */
  root: HTMLElement;
  /** What takes the focus. */
  focusable: HTMLElement;
}

export class RovingTabStop {
  #buttons: Button[] = [];
  #enabled: Button[] = [];
  #tabStop?: HTMLElement;

  /** The root of the button that is in the tab order. */
  get root(): HTMLElement | undefined {
    const tabStop = this.#tabStop && this.#mapToTabbable(this.#tabStop);
    return this.#enabled.find(({ focusable }) => focusable === tabStop)?.root;
  }

  /** Takes in the buttons that are there now. One that stays enabled stays the tab stop. */
  setButtons(buttons: Button[], enabled: Button[]): void {
    this.#buttons = buttons;
    this.#enabled = enabled;
    const kept = enabled.find(({ focusable }) => focusable === this.#tabStop);
    this.stopAt((kept ?? enabled[0])?.focusable);
  }

  /**
   * Makes a button the tab stop, or none. A radio brings its whole group: browsers stop at the one that is checked then,
   * whoever has checked it since.
   */
  stopAt(tabStop?: HTMLElement): void {
    this.#tabStop = tabStop;
    for (const { focusable } of this.#buttons) {
      const isStop = tabStop && (focusable === tabStop || this.#areMates(focusable, tabStop));
      focusable.tabIndex = isStop ? 0 : -1;
    }
  }

  /** Gives every button its own place in the tab order. */
  release(): void {
    for (const { focusable } of this.#buttons) focusable.tabIndex = 0;
    this.#tabStop = undefined;
  }

  /** The next or previous button, round the ends; the checked one of a group of radios. */
  findNeighbour(from: HTMLElement, step: 1 | -1): HTMLElement | undefined {
    const stops = [...new Set(this.#enabled.map(({ focusable }) => this.#mapToTabbable(focusable)))];
    const index = stops.indexOf(this.#mapToTabbable(from));
    return stops.at((index + step) % stops.length);
  }

  findEnd(isLast: boolean): HTMLElement | undefined {
    const button = this.#enabled.at(isLast ? -1 : 0);
    return button && this.#mapToTabbable(button.focusable);
  }

  #mapToTabbable(focusable: HTMLElement): HTMLElement {
    if (!isRadio(focusable) || focusable.checked || !focusable.name) return focusable;
    const mates = this.#enabled
      .map((button) => button.focusable)
      .filter((other) => this.#areMates(focusable, other));
    return mates.find((mate) => (mate as HTMLInputElement).checked) ?? focusable;
  }

  #areMates(one: HTMLElement, other: HTMLElement): boolean {
    return isRadio(one) && isRadio(other) && one.name !== '' && one.name === other.name;
  }
}

function isRadio(node: Node): node is HTMLInputElement {
  return node instanceof HTMLInputElement && node.type === 'radio';
}
