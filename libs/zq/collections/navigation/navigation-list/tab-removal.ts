import type { BaseComponent } from 'zqs/zqcomponentcore';
import $ from 'zqs/zqjquery';

/** Pages mark the items with it that people may remove. */
const REMOVABLE_CLASS = 'zq-removable';
const ICON_CLASS = 'zq-navigationlist-remove-icon';
const COMMAND = 'zq-tabbar-remove';

/** A menu on a plain element tells of its items beside the event, which only the DOM utility library hears. */
const CHOICE_EVENTS = 'zqAction.tabRemoval zqselect.tabRemoval';

type MenuElement = Element & { refresh?(): void };

/** Lets people remove the tabs of a tab bar: by an icon, by a key, and by the context menu. */
export class TabRemoval {
  #menu?: Element;
  /** The item for which the context menu is open. */
  #menuItem: HTMLElement | null = null;

  constructor(
    private readonly component: BaseComponent,
    private readonly remove: (item: HTMLElement, event: Event) => void,
  ) {}

  isRemovable(item: HTMLElement): boolean {
    return item.classList.contains(REMOVABLE_CLASS);
  }

  isIcon(node: Node): boolean {
    return node instanceof Element && node.classList.contains(ICON_CLASS);
  }

  /** Only an item that may be removed has the icon. */
  showIcon(item: HTMLElement): void {
    const shown = item.querySelector(`.${ICON_CLASS}`);
    if (!this.isRemovable(item)) shown?.remove();
    else if (!shown) this.#addIcon(item);
  }

  #addIcon(item: HTMLElement): void {
    const icon = document.createElement('span');
    icon.className = `zq-component-icon ${ICON_CLASS}`;
    // Screen readers offer the key and the menu instead.
    icon.setAttribute('aria-hidden', 'true');
    icon.title = this.component.getTranslatedString('labelRemove');
    icon.addEventListener('click', (event) => this.remove(item, event));
    item.append(icon);
  }

  /** Serves the page's menu entry for removing, and listens to each menu once. */
  prepareMenu(menu: MenuElement, item: HTMLElement | null): void {
    this.#menuItem = item && this.isRemovable(item) ? item : null;
    const entries = menu.querySelectorAll<HTMLElement & { disabled?: boolean }>(
      `[data-zq-command="${COMMAND}"]`,
    );
    for (const entry of entries) {
      const text = this.component.getTranslatedString('labelRemove');
      (entry.localName === 'zq-option' ? entry : (entry.querySelector('a') ?? entry)).textContent = text;
      entry.disabled = !this.#menuItem;
      entry.classList.toggle('zq-disabled', !this.#menuItem);
    }
    if (entries.length > 0) menu.refresh?.();
    if (menu !== this.#menu) this.#listenTo(menu);
  }

  release(): void {
    this.#leaveMenu();
    this.#menuItem = null;
  }

  #listenTo(menu: Element): void {
    this.#leaveMenu();
    this.#menu = menu;
    $(menu).on(CHOICE_EVENTS, this.#choose);
  }

  #leaveMenu(): void {
    if (this.#menu) $(this.#menu).off(CHOICE_EVENTS, this.#choose);
    this.#menu = undefined;
  }

  readonly #choose = ({ target, originalEvent }: JQuery.TriggeredEvent, ui?: { item: JQuery }) => {
    const isCommand = (ui?.item[0] ?? target).closest(`[data-zq-command="${COMMAND}"]`);
    if (isCommand && this.#menuItem) this.remove(this.#menuItem, originalEvent as Event);
  };
}
