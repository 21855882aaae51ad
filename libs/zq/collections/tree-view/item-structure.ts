import { BINDING_PROVIDER_ATTR } from 'zqs/zqattributes';
import { ThemeUtils } from 'zqs/zqthemeutils';
import {
  BOX_CLASS,
  TREE_CLASSES as classes,
  DEFAULT_CLASS,
  DISCLOSURE_CLASS,
  ICON_CLASS,
  LIST_CLASS,
  SPACER_CLASS,
} from './tree-classes';

function make(tag: string, className: string): HTMLElement {
  const element = document.createElement(tag);
  element.className = className;
  return element;
}

/** The element that shows the item itself, without those below it. */
export function getContent(item: HTMLElement): HTMLElement {
  return item.firstElementChild as HTMLElement;
}

/** What is put into the item goes to its text, such as by a virtual tree that renders the item's content. */
function insertIntoText<T extends Node>(this: HTMLElement, node: T, reference: Node | null): T {
  return (getContent(this).lastElementChild as Element).insertBefore(node, reference);
}

/**
 * Gives an item the structure that all have in a tree, with children or without.
 * @param level 1 for the uppermost
 * @param group the list of its children, if it has any
 */
export function arrangeTreeItem(
  item: HTMLElement,
  level: number,
  hasBox: boolean,
  group?: HTMLElement,
): void {
  const text = make('div', classes.focusedElement);
  text.setAttribute('role', 'treeitem');
  text.setAttribute('aria-level', String(level));
  text.append(...[...item.childNodes].filter((node) => node !== group));

  const content = make('div', `${classes.groupItem} ${DEFAULT_CLASS}`);
  content.append(make('span', SPACER_CLASS));
  if (hasBox) content.append(makeBox());
  content.append(text);

  item.classList.add(classes.itemElement, classes.item);
  item.setAttribute('role', 'presentation');
  item.prepend(content);
  item.insertBefore = insertIntoText;
  if (group) makeParent(item, level, group);
  else indent(item, level);
}

/** The page's own markup gets its shape back, but for the content's element: the list engine takes that off. */
export function dismantleTreeItem(item: HTMLElement): void {
  const content = getContent(item);
  const text = content.lastElementChild as HTMLElement;
  content.replaceChildren(...text.childNodes);
  const group = item.querySelector<HTMLElement>(`:scope > .${LIST_CLASS}`);
  group?.classList.remove(LIST_CLASS);
  group?.style.removeProperty('--zq-treeview-level');
}

/** Shows that an item has children, which are still to come into its group. */
export function makeParent(
  item: HTMLElement,
  level: number,
  group = findGroup(item) ?? make('ul', ''),
): void {
  const icon = make(
    'span',
    `zq-component-icon zq-icon-directional ${DISCLOSURE_CLASS} ${DEFAULT_CLASS} ${classes.expandIcon}`,
  );
  icon.setAttribute('aria-hidden', 'true');
  const content = getContent(item);
  content.firstElementChild?.after(icon);
  content.lastElementChild?.setAttribute('aria-expanded', 'false');
  group.setAttribute('role', 'group');
  // For what stands in the place of children that are late.
  group.style.setProperty('--zq-treeview-level', String(level));
  group.classList.remove(classes.groupExpanded);
  group.classList.add(LIST_CLASS, classes.group, classes.groupCollapsed);
  item.classList.remove(classes.item);
  item.append(group);
  indent(item, level);
}

/** Shows that an item has no children any more. The last of them may still be on its way out. */
export function makeLeaf(item: HTMLElement, level: number): void {
  const content = getContent(item);
  content.querySelector(`:scope > .${DISCLOSURE_CLASS}`)?.remove();
  content.lastElementChild?.removeAttribute('aria-expanded');
  item.classList.remove('zq-expanded', 'zq-collapsed');
  item.classList.add(classes.item);
  indent(item, level);
}

function findGroup(item: HTMLElement): HTMLElement | null {
  return item.querySelector<HTMLElement>(`:scope > .${classes.group}`);
}

/** Only shows whether the item is selected: clicks are for the element around it, and keys for the item. */
function makeBox(): HTMLElement {
  const selector = document.createElement('zq-selector');
  selector.setAttribute(BINDING_PROVIDER_ATTR, 'none');
  selector.inert = true;
  const box = make('span', BOX_CLASS);
  box.append(selector);
  return box;
}

/** A leaf has no icon in the place where a parent has one. Some themes also leave a space behind the page's icons. */
function indent(item: HTMLElement, level: number): void {
  const content = getContent(item);
  const steps = level - 1;
  const isSpaced = content.querySelector(`.${ICON_CLASS}`) !== null && ThemeUtils.getBehavior() === 'tamsel';
  const width = steps + (item.classList.contains(classes.item) ? 1 : 0);
  const spacer = content.firstElementChild as HTMLElement;
  spacer.style.width = `calc(calc(${width} * var(--zq-tree-view-indent-width)) + ${isSpaced ? steps * 0.5 : 0}rem)`;
}
