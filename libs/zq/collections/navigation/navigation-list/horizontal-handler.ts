import { KeyUtils } from 'zqs/zqcore-base';
import { getPressedKey } from 'zqs/zqpressedkey';
import { DefaultNavListHandler } from './default-handler';
import { KeyedMenu } from './keyed-menu';
import type { NavigationListEngine } from './navigation-list-engine';
import { getLabel, measureRow } from './row-measurement';

const HORIZONTAL_CLASS = 'zq-navigationlist-horizontal';
const BOTTOM_EDGE_CLASS = 'zq-navigationlist-bottom-edge';
const CONDENSE_CLASS = 'zq-navigationlist-condense';
const LAST_CLASS = 'zq-navigationlist-last-item';
/** An item that stands in the menu at the end of the row. */
const IN_MENU_CLASS = 'zq-navigationlist-item-in-menu';
const DIVIDER_CLASS = 'zq-navigationlist-divider';
const ABOVE_BUTTON = { my: 'end bottom', at: 'end top', collision: 'flipfit' };

/** A row of tabs. Those for which it has no room stand in a menu at its end. */
export class HorizontalNavListHandler extends DefaultNavListHandler {
  readonly #button = document.createElement('button');
  readonly #menu: KeyedMenu;
  /** The width of the row, in pixels, for which it is arranged. */
  #width = 0;
  /** A row that is as wide as its tabs, as in a flexible header, can't tell that there is room for more of them. */
  readonly #followWindow = () => this.#arrange(this.engine.getItems());

  constructor(engine: NavigationListEngine) {
    super(engine);
    const root = engine.GetRootElement();
    const { edge, layout } = engine.widget.options;
    root.classList.add(HORIZONTAL_CLASS);
    root.classList.toggle(BOTTOM_EDGE_CLASS, edge === 'bottom');
    root.classList.toggle(CONDENSE_CLASS, layout === 'condense');
    this.#makeButton();
    root.append(this.#button);
    const openOptions = { position: ABOVE_BUTTON };
    this.#menu = new KeyedMenu(root, this.#button, openOptions, (key, event) => engine.choose(key, event));
    window.addEventListener('resize', this.#followWindow);
  }

  override Destroy(): void {
    window.removeEventListener('resize', this.#followWindow);
    const root = this.engine.GetRootElement();
    root.classList.remove(HORIZONTAL_CLASS, BOTTOM_EDGE_CLASS, CONDENSE_CLASS);
    this.#menu.destroy();
    this.#button.remove();
    this.#removeDividers();
    for (const item of this.engine.getItems()) {
      item.classList.remove(LAST_CLASS, IN_MENU_CLASS);
      getLabel(item)?.style.removeProperty('max-width');
    }
  }

  override ModifyListItem(item: HTMLElement): void {
    this.engine.getFocusItem(item).setAttribute('role', 'tab');
  }

  override BeforeRenderComplete(): void {
    this.engine.GetRootElement().setAttribute('role', 'tablist');
    this.#showItems(this.engine.getItems());
  }

  override ItemRemoveComplete(removed: HTMLElement): void {
    this.#showItems(this.engine.getItems().filter((item) => item !== removed));
  }

  /** What the handler itself does to the row changes its height at most. */
  override resized(): void {
    if (this.engine.GetRootElement().clientWidth !== this.#width) this.#arrange(this.engine.getItems());
  }

  override optionsChanged(): void {
    this.#arrange(this.engine.getItems());
  }

  override selectionChanged(): void {
    const { selection } = this.engine.widget.options;
    const isInMenu =
      selection != null &&
      this.#getItemsInMenu().some((item) => KeyUtils.equals(this.engine.GetKey(item), selection));
    this.#button.classList.toggle('zq-selected', isInMenu);
    this.#button.setAttribute('aria-selected', String(isInMenu));
  }

  /** Left and right go where they point. */
  override toColumnKey(key: string): string | undefined {
    if (key !== 'ArrowLeft' && key !== 'ArrowRight') return super.toColumnKey(key);
    return (key === 'ArrowLeft') !== this.engine.isRtl() ? 'ArrowUp' : 'ArrowDown';
  }

  /** Behind the last item comes the menu of the others. */
  override HandleKeydown(event: KeyboardEvent, item: HTMLElement): boolean {
    const isForward = this.toColumnKey(getPressedKey(event)) === 'ArrowDown';
    const isLast = item === this.#getReachableItems().at(-1);
    if (!isForward || !isLast || this.#button.hidden) return false;
    this.#button.focus();
    return true;
  }

  override isInSight(item: HTMLElement): boolean {
    return !item.classList.contains(IN_MENU_CLASS);
  }

  override findInMenu(key: unknown): HTMLElement | null {
    const isInMenu = this.#getItemsInMenu().some((item) => KeyUtils.equals(this.engine.GetKey(item), key));
    if (!isInMenu) return null;
    if (!this.#menu.isOpen()) this.#openMenu(null);
    return this.#menu.getEntries().find((entry) => KeyUtils.equals(this.#menu.getKey(entry), key)) ?? null;
  }

  override findMenuEntry(node: Node): { key: unknown } | null {
    return this.#menu.findEntry(node);
  }

  #makeButton(): void {
    const button = this.#button;
    button.type = 'button';
    button.className = 'zq-navigationlist-overflow-item zq-choosable';
    button.hidden = true;
    button.tabIndex = -1;
    button.setAttribute('role', 'tab');
    button.setAttribute('aria-label', this.engine.widget.getTranslatedString('overflowItemLabel'));
    const icon = document.createElement('span');
    icon.className = 'zq-component-icon zq-navigationlist-overflow-icon';
    button.append(icon);
    button.addEventListener('click', (event) => {
      if (this.#menu.isOpen()) this.#menu.close();
      else this.#openMenu(event);
    });
    button.addEventListener('keydown', (event) => {
      // With Alt, the keys are the browser's.
      if (event.altKey) return;
      const key = getPressedKey(event);
      const isBackward = this.toColumnKey(key) === 'ArrowUp';
      const item = this.#getReachableItems().at(key === 'Home' ? 0 : -1);
      if ((key !== 'Home' && !isBackward) || !item) return;
      event.preventDefault();
      this.engine.SetCurrentItem(item, event);
    });
  }

  #openMenu(event: Event | null): void {
    const { engine } = this;
    const { selection } = engine.widget.options;
    const entries = this.#getItemsInMenu().map((item) => ({
      key: engine.GetKey(item),
      label: engine.getItemLabel(item),
      isDisabled: item.classList.contains('zq-disabled'),
      isCurrent: selection != null && KeyUtils.equals(engine.GetKey(item), selection),
    }));
    this.#menu.open(entries, event);
  }

  #showItems(items: HTMLElement[]): void {
    this.#removeDividers();
    for (const item of items.slice(1)) item.before(makeDivider());
    this.#arrange(items);
  }

  #removeDividers(): void {
    for (const divider of this.engine.list.querySelectorAll(`.${DIVIDER_CLASS}`)) {
      if (this.engine.isOwn(divider)) divider.remove();
    }
  }

  /** Makes the items fit into the row, as far as they go. */
  #arrange(items: HTMLElement[]): void {
    const { engine } = this;
    const root = engine.GetRootElement();
    this.#width = root.clientWidth;
    // A row that can't be seen has no width. It is arranged once it is shown.
    if (this.#width === 0 || items.length === 0) return;
    const { overflow, truncation } = engine.widget.options;
    const hasMenu = overflow === 'popup';
    for (const item of items) {
      item.classList.remove(IN_MENU_CLASS);
      getLabel(item)?.style.removeProperty('max-width');
    }
    this.#button.hidden = !hasMenu;
    const fit = measureRow(root, items, truncation === 'progressive', hasMenu ? this.#button : undefined);

    items.forEach((item, i) => {
      item.classList.toggle(LAST_CLASS, i === fit.count - 1);
      item.classList.toggle(IN_MENU_CLASS, i >= fit.count);
      const width = fit.labelWidths?.[i];
      if (width !== undefined) getLabel(item)?.style.setProperty('max-width', `${width}px`);
    });
    this.#button.hidden = fit.count === items.length;
    this.selectionChanged();
    if (this.#getItemsInMenu().some((item) => item.contains(document.activeElement))) this.#button.focus();
  }

  #getItemsInMenu(): HTMLElement[] {
    return this.engine.getItems().filter((item) => !this.isInSight(item));
  }

  #getReachableItems(): HTMLElement[] {
    return this.engine.getItems().filter((item) => !this.engine.SkipFocus(item));
  }
}

/** Takes no room, so that the row can be measured by its items. */
function makeDivider(): HTMLElement {
  const divider = document.createElement('li');
  divider.className = DIVIDER_CLASS;
  divider.setAttribute('role', 'separator');
  return divider;
}
