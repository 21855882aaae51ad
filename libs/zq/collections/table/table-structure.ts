import { CONTEXT_ATTR } from 'zqs/zqattributes';
import { getSlotNodes } from 'zqs/zqbindslots';
import { DomUtils } from 'zqs/zqdomutils';
import { joinSections } from './layout/join-sections';
import { TABLE_CLASSES } from './table-names';

function make<T extends keyof HTMLElementTagNameMap>(tag: T, className: string): HTMLElementTagNameMap[T] {
  const element = document.createElement(tag);
  element.className = className;
  return element;
}

function makeSectionRow(className: string): HTMLTableRowElement {
  const row = make('tr', className);
  // Its components load apart from the rows.
  row.setAttribute(CONTEXT_ATTR, '');
  return row;
}

/** What stands around the rows of a table. */
export class TableStructure {
  readonly scroller = make('div', TABLE_CLASSES.scroller);
  readonly header = make('thead', TABLE_CLASSES.header);
  readonly headerRow = makeSectionRow(TABLE_CLASSES.headerRow);
  readonly footer = make('tfoot', TABLE_CLASSES.footer);
  readonly footerRow = makeSectionRow(TABLE_CLASSES.footerRow);
  /** Behind the rows: what says that more will come, or that there are none. */
  readonly rest = make('tbody', TABLE_CLASSES.rest);
  /** Below the rows, also while they scroll. */
  readonly bottomSlot = make('div', TABLE_CLASSES.bottomSlot);

  /**
   * Whether screen readers go through the rows by themselves: where people touch, no arrow keys lead there. Elsewhere
   * the table says what the keyboard is at.
   */
  readonly isRead = DomUtils.isTouchSupported();

  /** Has the bodies with the rows. */
  readonly bodies: HTMLElement;

  /** @param isSticky whether header and footer stay in sight within what scrolls, or stand beside it */
  constructor(
    readonly container: HTMLElement,
    readonly element: HTMLTableElement,
    readonly isSticky: boolean,
  ) {
    const { scroller, header, rest, footer } = this;
    // A table on a plain element stands in the page already.
    if (!container.contains(element)) element.before(container);
    container.classList.add(TABLE_CLASSES.container, 'zq-component');
    element.classList.add(TABLE_CLASSES.element);
    element.setAttribute('role', this.isRead ? 'grid' : 'application');
    // A page may keep the table out of the tab order.
    element.tabIndex = container.getAttribute('tabindex') === '-1' ? -1 : 0;
    // Browsers make what scrolls a tab stop.
    scroller.tabIndex = -1;
    if (isSticky) {
      element.replaceChildren(header, rest, footer);
      scroller.append(element);
    } else {
      scroller.append(rest);
      element.replaceChildren(header, scroller, footer);
      joinSections(scroller, [header, footer]);
    }
    container.prepend(isSticky ? scroller : element);
    container.classList.toggle('zq-table-in-sections', !isSticky);
    this.bodies = isSticky ? element : scroller;
  }

  /** A table needs no header when no column has anything to say there. */
  showHeader(isNeeded: boolean): void {
    if (isNeeded) this.header.prepend(this.headerRow);
    else this.headerRow.remove();
  }

  showFooter(isNeeded: boolean): void {
    if (isNeeded) this.footer.append(this.footerRow);
    else this.footerRow.remove();
  }

  /** Takes the elements that the page wants below the table. Those that are there already stay. */
  takeBottomSlot(): void {
    const nodes = getSlotNodes(this.container, 'bottom');
    if (nodes.length === 0) return;
    this.bottomSlot.append(...nodes);
    this.container.append(this.bottomSlot);
  }

  /** Gives the plain table back that was there before. */
  remove(): void {
    this.element.replaceChildren();
    this.element.classList.remove(TABLE_CLASSES.element);
    this.container.replaceWith(this.element);
  }
}
