/** Milliseconds that a text stays, so that nobody meets it later while reading the page. */
const DURATION = 1000;

/** Tells people who use a screen reader what happens, also when the same happens twice. */
export class Announcer {
  readonly element = document.createElement('div');
  #timer?: ReturnType<typeof setTimeout>;

  constructor() {
    this.element.className = 'zq-helper-hidden-accessible';
    this.element.setAttribute('aria-live', 'polite');
  }

  announce(text: string): void {
    this.clear();
    if (!text) return;
    // A new text node is news, also when it says the same.
    this.element.textContent = text;
    this.#timer = setTimeout(() => this.clear(), DURATION);
  }

  clear(): void {
    clearTimeout(this.#timer);
    this.element.replaceChildren();
  }
}
