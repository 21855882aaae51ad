import { CELL_CLASS, CLICKABLE_ICON_CLASS } from '../style-classes';
import type { ContentHost } from './content-handler';

/** What is put into the item goes to its cell, such as by a virtual tree that renders the item's content. */
function insertIntoCell<T extends Node>(this: HTMLElement, node: T, reference: Node | null): T {
  return (this.firstElementChild as Element).insertBefore(node, reference);
}

function makeCell(host: ContentHost): HTMLElement {
  const cell = document.createElement('div');
  cell.className = `${CELL_CLASS} ${host.classes.focusedElement}`;
  cell.setAttribute('role', 'gridcell');
  return cell;
}

/** Gives an item without children its classes, and the roles that tell assistive technology what it is. */
export function arrangeItem(item: HTMLElement, host: ContentHost, isHierarchical: boolean): void {
  if (host.arrangeItem) {
    host.arrangeItem(item);
    return;
  }
  const { classes } = host;
  const isCard = host.isCardLayout();
  item.classList.add(classes.itemElement, classes.item);
  if (isCard) item.classList.add(classes.card);

  const focusElement = host.getSingleFocusableElement(item);
  const isGrid = host.ShouldUseGridRole();
  if (isGrid && !isCard && focusElement === item) {
    const cell = makeCell(host);
    cell.append(...item.childNodes);
    item.append(cell);
    item.insertBefore = insertIntoCell;
  } else {
    focusElement.classList.add(classes.focusedElement);
    focusElement.setAttribute('role', isGrid ? 'gridcell' : isHierarchical ? 'treeitem' : 'option');
  }
  if (isGrid && !isCard) item.setAttribute('role', 'row');
  else if (focusElement !== item) item.setAttribute('role', 'presentation');
}

function makeDisclosureIcon(host: ContentHost): HTMLElement {
  const icon = document.createElement('span');
  icon.className = `zq-component-icon zq-icon-directional ${CLICKABLE_ICON_CLASS} ${host.classes.expandIcon}`;
  icon.setAttribute('aria-hidden', 'true');
  return icon;
}

/** Makes the item a group: what it holds becomes the header, and a list for its children follows. */
export function arrangeGroup(item: HTMLElement, host: ContentHost, group: HTMLElement): void {
  if (host.arrangeItem) {
    host.arrangeItem(item, group);
    return;
  }
  const { classes } = host;
  item.classList.add(classes.itemElement);
  item.setAttribute('role', 'presentation');
  group.classList.add(classes.group, classes.groupCollapsed);

  const header = document.createElement('div');
  header.className = classes.groupItem;
  const isGrid = host.ShouldUseGridRole();
  const content = isGrid ? makeCell(host) : header;
  content.append(...[...item.childNodes].filter((node) => node !== group));
  if (host.isExpandable()) content.prepend(makeDisclosureIcon(host));
  if (isGrid) {
    header.setAttribute('role', 'row');
    header.append(content);
  } else {
    header.setAttribute('role', 'treeitem');
    header.classList.add(classes.focusedElement);
  }
  content.setAttribute('aria-expanded', 'false');
  group.setAttribute('role', isGrid ? 'rowgroup' : 'group');
  item.prepend(header);
  item.append(group);
}
