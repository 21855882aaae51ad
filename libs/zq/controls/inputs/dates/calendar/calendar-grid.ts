/** A table of days, months or years. What hasn't changed stays as it is, also under a finger. */

export interface GridCell {
  text: string;
  /** What screen readers say in place of the text. */
  label?: string;
  isDisabled: boolean;
  isSelected: boolean;
  /** Whether the present day, month or year is meant. */
  isPresent: boolean;
  /** Whether this is where the keys are. It takes the focus, also when it can't be chosen. */
  isCursor: boolean;
  className?: string;
}

/** Made by each table, since several may show at once. */
let tables = 0;

export class CalendarGrid {
  readonly element = document.createElement('table');
  readonly body = this.element.createTBody();
  readonly #id = `zq-datepicker-table-${++tables}`;
  readonly #cells: HTMLTableCellElement[] = [];
  /** What each cell shows, as a text that compares. */
  readonly #shown: string[] = [];

  constructor(
    rows: number,
    readonly columns: number,
  ) {
    this.element.className = 'zq-datepicker-calendar';
    this.element.setAttribute('role', 'grid');
    for (let row = 0; row < rows; row++) {
      const tableRow = this.body.insertRow();
      for (let column = 0; column < columns; column++) {
        const cell = tableRow.insertCell();
        cell.id = `${this.#id}-${this.#cells.length}`;
        this.#cells.push(cell);
      }
    }
  }

  /** The number of the cell that holds the node, from the first row on; -1 for others. */
  findIndex(node: Node): number {
    return this.#cells.findIndex((cell) => cell.contains(node));
  }

  update(getCell: (index: number) => GridCell | undefined): void {
    this.#cells.forEach((element, index) => {
      const cell = getCell(index);
      const description = JSON.stringify(cell);
      if (this.#shown[index] === description) return;
      this.#shown[index] = description;
      if (cell) fill(element, cell);
      else empty(element);
    });
  }

  /** What takes the focus for the cell where the keys are. */
  getCursor(): HTMLElement | null {
    return this.body.querySelector<HTMLElement>('[tabindex="0"]');
  }
}

function empty(element: HTMLTableCellElement): void {
  element.replaceChildren();
  element.className = 'zq-datepicker-blank';
  element.removeAttribute('aria-selected');
}

function fill(element: HTMLTableCellElement, cell: GridCell): void {
  const { text, label, isDisabled, isSelected, isPresent, isCursor, className = '' } = cell;
  const states = [isSelected && 'zq-selected', isPresent && 'zq-datepicker-today', className];
  element.className = states.filter(Boolean).join(' ');
  element.setAttribute('aria-selected', String(isSelected));
  const content = getContent(element, isDisabled ? 'span' : 'a');
  content.textContent = text;
  content.className = `zq-choosable ${isDisabled ? 'zq-disabled' : 'zq-enabled'}`;
  content.tabIndex = isCursor ? 0 : -1;
  setAttribute(content, 'role', 'button');
  setAttribute(content, 'aria-label', label);
  setAttribute(content, 'aria-disabled', isDisabled ? 'true' : undefined);
  // Screen readers on phones go to the button, and say nothing of its cell.
  setAttribute(content, 'aria-pressed', isSelected ? 'true' : undefined);
  setAttribute(content, 'aria-current', isPresent ? 'date' : undefined);
}

function getContent(cell: HTMLElement, name: 'a' | 'span'): HTMLElement {
  const current = cell.firstElementChild as HTMLElement | null;
  if (current?.localName === name) return current;
  const content = document.createElement(name);
  cell.replaceChildren(content);
  return content;
}

function setAttribute(element: Element, name: string, value: string | undefined): void {
  if (value === undefined) element.removeAttribute(name);
  else element.setAttribute(name, value);
}
