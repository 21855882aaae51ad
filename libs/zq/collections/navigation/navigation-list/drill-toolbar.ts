import { KeyedMenu, type MenuEntry } from './keyed-menu';

const PREVIOUS_CLASS = 'zq-navigationlist-previous';
const BELOW_BUTTON = { my: 'end top', at: 'end bottom', collision: 'flipfit' };

interface ToolbarTexts {
  previous: string;
  hierarchy: string;
}

/** Above the level that shows: its name, the way back, and a menu of all levels above it. */
export class DrillToolbar {
  readonly element = document.createElement('div');
  readonly previousButton: HTMLElement;
  readonly hierarchyButton: HTMLElement;
  readonly menu: KeyedMenu;
  readonly #title = document.createElement('span');

  /** @param goTo goes back to the level that holds the item of a key */
  constructor(
    root: HTMLElement,
    texts: ToolbarTexts,
    goBack: (event: Event) => void,
    goTo: (key: unknown, event: Event) => void,
  ) {
    this.element.className = 'zq-navigationlist-toolbar';
    this.#title.className = 'zq-navigationlist-current-header';
    this.previousButton = makeButton(`${PREVIOUS_CLASS}-button`, `${PREVIOUS_CLASS}-icon`, texts.previous);
    this.hierarchyButton = makeButton('zq-navigationlist-hierarchy-button', 'zq-hier-icon', texts.hierarchy);
    this.element.append(this.previousButton, this.#title, this.hierarchyButton);
    root.prepend(this.element);
    this.menu = new KeyedMenu(root, this.hierarchyButton, { position: BELOW_BUTTON }, goTo);
    this.previousButton.addEventListener('click', goBack);
    this.hierarchyButton.addEventListener('click', (event) => {
      if (this.menu.isOpen()) this.menu.close();
      else this.menu.open(this.#levels, event);
    });
    this.setTabStops(false);
  }

  #levels: MenuEntry[] = [];

  /**
   * @param title names the level that shows
   * @param levels those above it
   * @param threshold how many levels make the menu worth its place; with -1 it never shows
   */
  show(title: string, levels: MenuEntry[], threshold: number): void {
    this.#levels = levels;
    this.#title.textContent = title;
    this.previousButton.hidden = levels.length === 0;
    const isMenuHidden = levels.length === 0 || threshold < 0 || levels.length < threshold;
    if (isMenuHidden && document.activeElement === this.hierarchyButton) this.previousButton.focus();
    this.hierarchyButton.hidden = isMenuHidden;
  }

  /** The buttons are in the tab order only while the list has the focus. */
  setTabStops(isOn: boolean): void {
    for (const button of [this.previousButton, this.hierarchyButton]) button.tabIndex = isOn ? 0 : -1;
  }

  destroy(): void {
    this.menu.destroy();
    this.element.remove();
  }
}

function makeButton(className: string, iconClass: string, label: string): HTMLElement {
  const button = document.createElement('button');
  button.type = 'button';
  button.className = `${className} zq-choosable`;
  button.setAttribute('aria-label', label);
  const icon = document.createElement('span');
  icon.className = `zq-component-icon zq-icon-directional ${iconClass}`;
  button.append(icon);
  return button;
}
