/*
 * Builds the selector cells of rows, header and footer, and keeps their boxes in step with the
 * table's selection. Control runs in a circle: a change made in a box goes to the selection, by
 * way of the gestures for a known row or else directly, and what is selected afterwards is written
 * back to the boxes. A row's box is given its own key or none, while the header's box is given the
 * whole selected set.
 */
import { BINDING_PROVIDER_ATTR } from 'zqs/zqattributes';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { type KeySet, KeySetImpl, KeySetUtils } from 'zqs/zqkeyset';
import 'zqs/zqselector';
import type { Table } from '../table';
import { TABLE_CLASSES } from '../table-names';

type Box = HTMLElementTagNameMap['zq-selector'];
type Change = CustomEvent<{ value: KeySet; updatedFrom: string }>;

const NONE = new KeySetImpl();

function makeCell(tag: 'td' | 'th', className = ''): HTMLTableCellElement {
  const cell = document.createElement(tag);
  cell.className = `${TABLE_CLASSES.selectorCell} ${className}`;
  return cell;
}

/** The boxes beside the rows, by which people select several of them without any key. */
export class RowBoxes {
  constructor(private readonly table: Table) {}

  /** A row that can't be selected has an empty cell. */
  makeCell(item?: KeyedItem): HTMLElement {
    const cell = makeCell('td');
    if (!item || !this.table.selection.canSelect(item)) return cell;
    const box = this.#makeBox(TABLE_CLASSES.rowSelector);
    box.rowKey = item.key;
    box.selectedKeys = this.table.selection.get().row.has(item.key) ? new KeySetImpl([item.key]) : NONE;
    cell.append(box);
    return cell;
  }

  /** Lets the row say what its box is for. */
  label(element: HTMLTableRowElement): void {
    const box = element.querySelector(`:scope > td > .${TABLE_CLASSES.rowSelector}`);
    const headers = box && this.table.spoken.getRowHeaders(element);
    // The name is made of the ids of the row's header cells, so these must have their ids before
    // this is called.
    if (headers?.length) box?.setAttribute('aria-labelledby', headers.map(({ id }) => id).join(' '));
  }

  makeHeaderCell(): HTMLElement {
    const cell = makeCell('th', TABLE_CLASSES.selectorHeader);
    cell.id = `${this.table.id}:selectAll`;
    const box = this.#makeBox(TABLE_CLASSES.selectAll);
    box.selectionMode = 'all';
    box.setAttribute('aria-label', this.table.component.getTranslatedString('labelSelectAllRows'));
    this.#showAll(box, this.table.selection.get().row);
    cell.append(box);
    return cell;
  }

  makeFooterCell(): HTMLElement {
    const cell = makeCell('td', TABLE_CLASSES.selectorFooter);
    cell.id = `${this.table.id}:footerSelector`;
    return cell;
  }

  /** A box renders later, so what it shows is known only by its properties. */
  show(selected: KeySet): void {
    if (!this.table.selection.hasBoxes()) return;
    const { structure, rows } = this.table;
    const all = structure.headerRow.querySelector<Box>(`.${TABLE_CLASSES.selectAll}`);
    if (all) this.#showAll(all, selected);
    for (const { key, made } of rows.made()) {
      const box = made.querySelector<Box>(`:scope > td > .${TABLE_CLASSES.rowSelector}`);
      const isSelected = selected.has(key);
      // Writes only where the state differs. With keys 1 and 2 selected before and 2 and 3 now,
      // the boxes of 1 and 3 are written and that of 2 is left alone.
      if (box && Boolean(box.selectedKeys?.has(key)) !== isSelected) {
        box.selectedKeys = isSelected ? new KeySetImpl([key]) : NONE;
      }
    }
  }

  #showAll(box: Box, selected: KeySet): void {
    box.selectedKeys = selected;
    // Any key in the array gives the mixed state: two selected rows make a length of 2, an empty
    // selection makes 0 and clears it.
    box.indeterminate = KeySetUtils.toArray(selected).length > 0;
  }

  #makeBox(className: string): Box {
    const box = document.createElement('zq-selector');
    box.className = className;
    box.setAttribute(BINDING_PROVIDER_ATTR, 'none');
    box.addEventListener('selectedKeysChanged', (event) => this.#follow(box, event as unknown as Change));
    return box;
  }

  #follow(box: Box, { detail }: Change): void {
    // Writing `selectedKeys` from here may raise the same event; without this check it could be
    // taken for a new gesture.
    if (detail.updatedFrom !== 'internal') return;
    const { selection, gestures, rows } = this.table;
    const row = box.classList.contains(TABLE_CLASSES.rowSelector) ? rows.get(box.rowKey) : undefined;
    // A row's box knows nothing of other rows, so its key is toggled in the table's selection
    // instead of taking the box's value: with 1 and 2 selected in multiple mode, unticking 2
    // leaves 1.
    if (row) gestures.pickRow(row, true, null);
    else selection.set({ row: detail.value, column: NONE });
    // Where something has to stay selected, the box goes back.
    this.show(selection.get().row);
  }
}
