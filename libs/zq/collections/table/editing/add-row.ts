import { CONTEXT_ATTR } from 'zqs/zqattributes';
import { Context } from 'zqs/zqcontext';
import { whenAnswered } from 'zqs/zqvalidmembers';
import { isCustom } from '../rows/templates';
import type { Table } from '../table';
import { TABLE_CLASSES } from '../table-names';
import { askPage } from './ask-page';
import { showPending } from './pending-row';
import { isUserElsewhere, returnToRefusedEntry } from './row-editing';

/** The row above all others in which the user enters a new one. The page reads it from its own template. */
export class AddRow {
  element?: HTMLTableRowElement;
  #isPending = false;

  constructor(private readonly table: Table) {}

  /** Makes it anew, or takes it away when the page doesn't want it. */
  render(): void {
    this.#remove();
    const { templates, columns, contexts, edges, layout, structure } = this.table;
    if (this.table.getOption('addRowDisplay') !== 'top' || !structure.isSticky) return;
    const rowSource = templates.choose(undefined, null, 'addRowTemplate');
    const cellSource = templates.choose(undefined, null, 'addRowCellTemplate');
    if (!isCustom(rowSource) && !isCustom(cellSource)) return;
    const empty = document.createElement('tr');
    structure.header.append(empty);
    if (isCustom(rowSource)) {
      this.element = templates.fill(empty, rowSource, () => contexts.forAddRow(), 'the new row');
    } else {
      columns.all.forEach((column, i) => {
        const cell = document.createElement('td');
        empty.append(cell);
        templates.fill(cell, cellSource, () => contexts.forAddRowCell(column, i), column.id);
      });
      this.element = empty;
    }
    this.element.classList.add(TABLE_CLASSES.addRow);
    this.element.setAttribute(CONTEXT_ATTR, '');
    [...this.element.cells].forEach((cell, i) => {
      cell.classList.add(TABLE_CLASSES.cell);
      layout.place(cell, i);
    });
    edges.addTo(this.element);
  }

  contains(node: Node): boolean {
    return this.element?.contains(node) ?? false;
  }

  /** Whether the row uses the key. */
  handleKey(key: string, event: KeyboardEvent): boolean {
    if (key !== 'Enter' && key !== 'Escape') return this.table.active.actionableMode.handleKey(event);
    this.table.earlyKeys.keepUntil(this.#end(key === 'Escape', event), true);
    return true;
  }

  /**
   * Lets the page take the new row. What was entered stays when the page refuses it.
   * @returns whether the user can enter the next row
   */
  async #end(isCancelled: boolean, event: Event): Promise<boolean> {
    const { table } = this;
    const { active } = table;
    const element = this.element;
    if (!element || this.#isPending) return false;
    const focused = document.activeElement as HTMLElement | null;
    // Fields take their entry when they lose the focus.
    active.focus();
    const answer = isCancelled ? undefined : whenAnswered(element);
    if (answer) await this.#waitFor(answer, element);
    // The page may have taken the row away meanwhile, and what was entered with it.
    if (element !== this.element) return false;
    // What one has refused would be lost.
    if (!isCancelled && returnToRefusedEntry(table, element)) return false;
    this.#isPending = true;
    const endTask = table.tasks.start('is about to add a row');
    const detail = { cancelAdd: isCancelled };
    const isAccepted = await askPage(table.component, 'beforeRowAddEnd', event, detail, () =>
      showPending(table, element),
    );
    this.#isPending = false;
    let isNext = false;
    if (element !== this.element) {
      // The page has taken the row away, or made it anew.
    } else if (isAccepted) {
      this.render();
      active.goTo('addRow');
      isNext = !isCancelled && (await this.#goOn());
    } else if (!isUserElsewhere(table.element)) {
      active.goTo('addRow');
      active.enterControls();
      focused?.focus();
    }
    endTask();
    return isNext;
  }

  /** A server still looks up or checks what was entered. */
  async #waitFor(answer: Promise<unknown>, element: HTMLTableRowElement): Promise<void> {
    this.#isPending = true;
    const endWait = showPending(this.table, element);
    await answer;
    endWait();
    this.#isPending = false;
  }

  /** Lets the user enter the next row, as soon as its fields are there. */
  async #goOn(): Promise<boolean> {
    const { element } = this;
    if (!element) return false;
    await Context.getContext(element).getBusyContext().whenReady();
    const { active, element: tableElement } = this.table;
    // The user may have gone elsewhere.
    return element === this.element && document.activeElement === tableElement && active.enterControls();
  }

  #remove(): void {
    if (!this.element) return;
    this.table.rendering.discard(this.element);
    this.element = undefined;
  }
}
