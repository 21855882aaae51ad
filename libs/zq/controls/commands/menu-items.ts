/** What stands in a menu: the options of the element `zq-menu`, or the list items of the widget form. */
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import type { OptionElement } from './zqoption';

export interface MenuItem {
  /** The option or list item. */
  element: HTMLElement;
  /** What takes the focus: the first child of its element. */
  anchor: HTMLElement;
  submenu?: HTMLElement;
}

const ITEM_CLASS = 'zq-menu-item';
const DIVIDER_CLASS = 'zq-menu-divider';
/** An item of dashes draws a line between groups. */
const DIVIDER_TEXT = /^\s*[-–—]+\s*$/;

/** Makes menu items of what is new in a menu, and brings their states up to date. */
export function renderItems(menu: HTMLElement): MenuItem[] {
  return findEntries(menu).flatMap((element) => {
    if (isDivider(element)) {
      element.classList.add(DIVIDER_CLASS);
      element.setAttribute('role', 'separator');
      return [];
    }
    const submenu = element.querySelector<HTMLElement>(':scope > :is(zq-menu, ul)') ?? undefined;
    const anchor = element.querySelector<HTMLElement>(':scope > a') ?? makeAnchor(element, submenu);
    const item = { element, anchor, submenu };
    renderItem(item);
    return [item];
  });
}

function findEntries(menu: HTMLElement): HTMLElement[] {
  if (menu.localName !== 'zq-menu')
    return [...menu.children].filter((child) => child instanceof HTMLLIElement);
  const options = [...menu.querySelectorAll<HTMLElement>('zq-option')];
  return options.filter((option) => option.closest('zq-menu') === menu);
}

function isDivider(element: HTMLElement): boolean {
  return element.childElementCount === 0 && DIVIDER_TEXT.test(element.textContent ?? '');
}

/** Takes in the item's content, with the markers between which the page's bindings keep it up to date. */
function makeAnchor(element: HTMLElement, submenu?: HTMLElement): HTMLElement {
  const anchor = document.createElement('a');
  anchor.append(...[...element.childNodes].filter((node) => node !== submenu));
  element.prepend(anchor);
  return anchor;
}

function renderItem({ element, anchor, submenu }: MenuItem): void {
  const isCheckable = element.closest('zq-menu-select-many') !== null;
  const isDisabled =
    element.localName === 'zq-option'
      ? Boolean((element as OptionElement).disabled)
      : element.classList.contains('zq-disabled');
  element.classList.add(ITEM_CLASS);
  element.setAttribute('role', 'none');
  element.classList.toggle('zq-disabled', isDisabled);
  anchor.classList.add('zq-choosable');
  anchor.id ||= ElementUtils.getUniqueId();
  anchor.tabIndex = -1;
  anchor.setAttribute('role', isCheckable ? 'menuitemcheckbox' : 'menuitem');
  if (isDisabled) anchor.setAttribute('aria-disabled', 'true');
  else anchor.removeAttribute('aria-disabled');
  if (isCheckable && !anchor.querySelector('.zq-menucheckbox-icon'))
    addIcon(anchor, 'zq-menucheckbox-icon', true);
  if (!submenu) return;
  anchor.setAttribute('aria-haspopup', 'true');
  if (!anchor.hasAttribute('aria-expanded')) anchor.setAttribute('aria-expanded', 'false');
  submenu.setAttribute('aria-labelledby', anchor.id);
  if (!anchor.querySelector('.zq-menu-submenu-icon'))
    addIcon(anchor, 'zq-menu-submenu-icon zq-icon-directional');
}

function addIcon(anchor: HTMLElement, className: string, isFirst = false): void {
  const icon = document.createElement('span');
  icon.className = `zq-component-icon ${className}`;
  if (isFirst) anchor.prepend(icon);
  else anchor.append(icon);
}

export function isEnabled({ element }: MenuItem): boolean {
  return !element.classList.contains('zq-disabled');
}
