import { Components, type Menu } from 'zqs/zqcomponentcore';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';

/** What a button needs of its menu besides opening it. */
type ClosableMenu = Menu & { close(event?: Event): void };

/** Lets a button open and close its menu, and tell screen readers about it. */
export class MenuLauncher {
  readonly #listeners = new AbortController();
  #isOpen = false;

  constructor(
    private readonly button: HTMLElement,
    private readonly menu: Element,
  ) {
    const { signal } = this.#listeners;
    button.setAttribute('aria-haspopup', 'true');
    this.#showState(false);
    button.addEventListener('click', (event) => this.#toggle(event), { signal });
    button.addEventListener('keydown', (event) => this.#handleKey(event), { signal });
    for (const type of ['zqOpen', 'zqopen']) {
      menu.addEventListener(type, ({ target }) => target === menu && this.#showState(true), { signal });
    }
    for (const type of ['zqClose', 'zqclose']) {
      menu.addEventListener(type, ({ target }) => target === menu && this.#showState(false), { signal });
    }
  }

  release(): void {
    this.#listeners.abort();
    this.button.removeAttribute('aria-haspopup');
    this.button.removeAttribute('aria-expanded');
  }

  #handleKey(event: KeyboardEvent): void {
    if (event.key !== 'ArrowDown' || this.#isOpen) return;
    event.preventDefault();
    this.#open(event);
  }

  #toggle(event: Event): void {
    if (this.#isOpen) this.#getMenu().close(event);
    else this.#open(event);
  }

  #open(event: Event): void {
    this.#getMenu().open(event, { launcher: this.#root, initialFocus: 'firstItem' });
  }

  #getMenu(): ClosableMenu {
    const widget = Components.__GetWidgetConstructor(this.menu, 'zqMenu')?.('instance');
    if (!widget) throw new Error(`${CustomElementUtils.getElementInfo(this.menu)} is no menu.`);
    return widget as ClosableMenu;
  }

  get #root(): Element {
    return this.button.closest('.zq-button') ?? this.button;
  }

  #showState(isOpen: boolean): void {
    this.#isOpen = isOpen;
    this.button.setAttribute('aria-expanded', String(isOpen));
    this.#root.classList.toggle('zq-selected', isOpen);
  }
}
