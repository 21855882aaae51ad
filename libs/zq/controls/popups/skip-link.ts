export interface SkipLinkOptions {
  /** Puts the link before the element, not after it. */
  insertBefore?: boolean;
  /** Lets no key reach the link. Only simulated screen readers send it any, and they click it as well. */
  preventKeyEvents?: boolean;
}

/** A link beside an element that only a screen reader finds. */
export class PopupSkipLink {
  readonly #link = document.createElement('a');

  /** @param callback runs when the link is activated */
  constructor(
    sibling: Element,
    message: string,
    callback: () => void,
    id: string,
    { insertBefore, preventKeyEvents }: SkipLinkOptions = {},
  ) {
    const link = this.#link;
    Object.assign(link, { id, href: '#', tabIndex: -1, className: 'zq-helper-hidden-accessible' });
    link.setAttribute('role', 'link');
    link.textContent = message;
    link.addEventListener('click', (event) => {
      // The address would be a wish to the page's router.
      event.preventDefault();
      callback();
    });
    if (preventKeyEvents) {
      for (const type of ['keydown', 'keyup', 'keypress']) link.addEventListener(type, swallow);
    }
    sibling.insertAdjacentElement(insertBefore ? 'beforebegin' : 'afterend', link);
  }

  getLink(): HTMLAnchorElement {
    return this.#link;
  }

  destroy(): void {
    this.#link.remove();
  }
}

function swallow(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}
