import { Components, type Menu } from 'zqs/zqcomponentcore';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import $ from 'zqs/zqjquery';

/** What a button needs of its menu besides opening it. */
type ClosableMenu = Menu & { close(event?: Event): void };

/**
 * A menu on a plain element names its events in lower case, and raises them through the DOM utility library alone. What
 * listens without a name ends with the bindings of the menu.
 */
const STATE_EVENTS = 'zqOpen.launcher zqopen.launcher zqClose.launcher zqclose.launcher';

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
    $(menu).on(STATE_EVENTS, this.#followMenu);
  }

  release(): void {
    this.#listeners.abort();
    $(this.menu).off(STATE_EVENTS, this.#followMenu);
    this.button.removeAttribute('aria-haspopup');
    this.button.removeAttribute('aria-expanded');
  }

  readonly #followMenu = ({ type, target }: JQuery.TriggeredEvent) => {
    if (target === this.menu) this.#showState(type.toLowerCase() === 'zqopen');
  };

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
