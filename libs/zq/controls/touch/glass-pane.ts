import { ElementUtils } from 'zqs/zqcustomelement-utils';
import $ from 'zqs/zqjquery';
import { GLASSPANE_DIM_SELECTOR, GLASSPANE_SELECTOR, SURROGATE_ATTR } from './offcanvas-names';

const SWALLOWED = [
  ...['keydown', 'keyup', 'keypress', 'focusin', 'focus'],
  ...['mousedown', 'mouseup', 'mouseover', 'mouseout', 'click'],
];

/** Covers the content behind a modal drawer, which stands after the pane until that is removed. */
export class GlassPane {
  readonly #pane = document.createElement('div');
  readonly #surrogate = document.createElement('span');
  readonly #content: HTMLElement[];

  /** @param content a selector of what assistive technology is to leave alone */
  constructor(
    private readonly drawer: HTMLElement,
    content?: string,
  ) {
    this.#content = content ? $(document).find<HTMLElement>(content).get() : [];
    for (const element of this.#content) element.setAttribute('aria-hidden', 'true');
    this.#pane.className = GLASSPANE_SELECTOR;
    this.#pane.setAttribute('role', 'presentation');
    this.#pane.setAttribute('aria-hidden', 'true');
    for (const type of SWALLOWED) this.#pane.addEventListener(type, swallow);
    this.#leaveSurrogate();
    this.#surrogate.parentElement?.append(this.#pane, drawer);
    // The pane must have been there for a moment to dim gently.
    setTimeout(() => this.#pane.classList.add(GLASSPANE_DIM_SELECTOR));
  }

  clear(): void {
    this.#pane.classList.remove(GLASSPANE_DIM_SELECTOR);
  }

  remove(): void {
    this.#pane.remove();
    for (const element of this.#content) element.removeAttribute('aria-hidden');
    // Somebody else may have given the drawer another place meanwhile.
    if (this.drawer.getAttribute(SURROGATE_ATTR) !== this.#surrogate.id) return;
    this.drawer.removeAttribute(SURROGATE_ATTR);
    this.#surrogate.replaceWith(this.drawer);
  }

  #leaveSurrogate(): void {
    const { id } = this.drawer;
    this.#surrogate.id = id ? `${id}_surrogate` : ElementUtils.getUniqueId();
    this.#surrogate.style.display = 'none';
    this.#surrogate.setAttribute('aria-hidden', 'true');
    this.drawer.setAttribute(SURROGATE_ATTR, this.#surrogate.id);
    this.drawer.before(this.#surrogate);
  }
}

function swallow(event: Event): void {
  event.stopPropagation();
  event.preventDefault();
}
