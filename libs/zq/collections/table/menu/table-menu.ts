/*
 * Builds a context menu from the commands that suit the table's columns and selection, and runs
 * the chosen one. Items and commands find each other by a prefixed name in a data attribute, which
 * the command menu looks up in its map. Opening the menu stores the column first, and the checks
 * and actions for sorting and resizing read it from there. The table's own menu is made on demand
 * and kept until the offers are renewed, while a menu of the page goes through the same opening
 * steps.
 */
import { BINDING_PROVIDER_ATTR } from 'zqs/zqattributes';
import { CommandMenu } from 'zqs/zqcommandmenu';
import type { ContextMenuGesture } from 'zqs/zqgestureutils';
import 'zqs/zqmenu';
import 'zqs/zqoption';
import type { Table } from '../table';
import { WidthPopup } from './width-popup';

type SelectionCommand = 'enableNonContiguousSelection' | 'disableNonContiguousSelection';
type Command = 'sort' | 'sortAsc' | 'sortDsc' | SelectionCommand | 'resize';
const SELECTION_COMMANDS: SelectionCommand[] = [
  'enableNonContiguousSelection',
  'disableNonContiguousSelection',
];
const COMMANDS: Command[] = ['sort', 'sortAsc', 'sortDsc', ...SELECTION_COMMANDS, 'resize'];
/**
 * Items carry it in their data attribute and the map of commands has it in its keys, so 'sortAsc'
 * is 'zq-table-sortAsc' in both places.
 */
const PREFIX = 'zq-table-';

const LABELS: Record<Command, string> = {
  sort: 'labelSort',
  sortAsc: 'labelSortAsc',
  sortDsc: 'labelSortDsc',
  enableNonContiguousSelection: 'labelEnableNonContiguousSelection',
  disableNonContiguousSelection: 'labelDisableNonContiguousSelection',
  resize: 'labelResizeColumn',
};

type Menu = HTMLElementTagNameMap['zq-menu'];

/**
 * The cast widens the list, because includes() would otherwise accept nothing but selection
 * commands.
 */
function isForSelection(command: Command): command is SelectionCommand {
  return (SELECTION_COMMANDS as Command[]).includes(command);
}

function makeItem(command: Command): HTMLElement {
  const item = document.createElement('zq-option');
  item.setAttribute(BINDING_PROVIDER_ATTR, 'none');
  item.dataset.zqCommand = PREFIX + command;
  return item;
}

function makeMenu(...items: HTMLElement[]): Menu {
  const menu = document.createElement('zq-menu');
  menu.setAttribute(BINDING_PROVIDER_ATTR, 'none');
  menu.append(...items);
  return menu;
}

/** The context menu of the columns: the page's own one, or one that the table makes when it has something to offer. */
export class TableMenu {
  readonly #widthPopup: WidthPopup;
  /** The column that the menu was opened for. */
  #column = -1;
  #own?: Menu;
  readonly #commands = new CommandMenu<Command>({
    commands: new Map(COMMANDS.map((command) => [PREFIX + command, command])),
    // Labels are looked up at each call, so that a refresh can bring in another language.
    getLabel: (command) => this.table.component.getTranslatedString(LABELS[command]),
    isEnabled: (command) => this.#isEnabled(command),
    run: (command, event) => this.#run(command, event),
  });

  constructor(private readonly table: Table) {
    this.#widthPopup = new WidthPopup(table);
  }

  /** The menu for a page that gives none. */
  getOwn(): Menu | null {
    // A menu once made is handed out again even if the columns have changed since; offerAnew() has
    // to drop it first.
    if (this.#own) return this.#own;
    const places = this.table.columns.all.map((_, i) => i);
    const offers: HTMLElement[] = [];
    // One sortable column is enough for the item to be there. Whether it can be used is decided
    // for the column at hand, in #isEnabled().
    if (places.some((i) => this.#canSort(i))) {
      const sort = makeItem('sort');
      sort.append(makeMenu(makeItem('sortAsc'), makeItem('sortDsc')));
      offers.push(sort);
    }
    if (this.table.gestures.canChooseTaps()) offers.push(...SELECTION_COMMANDS.map(makeItem));
    if (places.some((i) => this.#canResize(i))) offers.push(makeItem('resize'));
    // Nothing is stored here, so the next call looks for offers again.
    if (offers.length === 0) return null;
    this.#own = makeMenu(...offers);
    this.#own.id = `${this.table.id}_contextmenu`;
    this.table.structure.container.append(this.#own);
    // The option is a selector for the id given above, so the menu gets its id and its place in
    // the container first.
    this.table.setOption('contextMenu', `#${this.#own.id}`);
    return this.#own;
  }

  /** To be called when the table may have something else to offer. */
  offerAnew(): void {
    // The option is reset only along with the table's own menu, so one that the page has set
    // stays.
    if (this.#own) {
      this.#commands.release();
      this.#own.remove();
      this.#own = undefined;
      this.table.setOption('contextMenu', null);
    }
    this.table.component._RestartContextMenu();
  }

  /** Brings the labels up to date, as after a change of language. */
  refresh(): void {
    this.#commands.refresh();
  }

  /** Opens the menu for what it was asked for on. */
  open(menu: Element, event: Event, gesture: ContextMenuGesture): void {
    const { pointer, active, component, element, scrolling, gestures } = this.table;
    const isByKey = gesture === 'keyboard';
    const { row, kind, columnIndex } = pointer.locate(event.target as Node);
    this.#column = isByKey ? (active.getColumn() ?? -1) : columnIndex;
    // The keyboard is at a whole row there, and most of the table's own commands are about columns.
    if (menu === this.#own && this.#column < 0 && !gestures.canChooseTaps()) return;
    // A pointer first makes the row or header under it the active one. The keyboard starts from
    // what is active already.
    if (!isByKey && row) active.goToRow(row, event);
    else if (!isByKey && kind) active.goToColumn(kind, columnIndex, true);
    this.#commands.prepare(menu);
    const of = active.getElement() ?? element;
    if (isByKey) scrolling.show(of);
    const position = isByKey ? { my: 'start top', at: 'start bottom', of } : undefined;
    component._OpenContextMenu(event, gesture, {
      launcher: element,
      initialFocus: 'menu',
      ...(position && { position }),
    });
  }

  #isEnabled(command: Command): boolean {
    const { gestures } = this.table;
    if (command === 'resize') return this.#canResize(this.#column);
    if (!isForSelection(command)) return this.#canSort(this.#column);
    // Just one of the two selection commands is enabled at a time. While taps add to the
    // selection, enabling gives true !== true, which is false, and disabling gives true !== false,
    // which is true.
    return gestures.canChooseTaps() && gestures.addsByTap() !== (command === 'enableNonContiguousSelection');
  }

  #canSort(column: number): boolean {
    return this.table.sorting.canSort(column);
  }

  #canResize(column: number): boolean {
    return this.table.columns.at(column)?.resizable === 'enabled';
  }

  /**
   * 'sort' itself does nothing, as it only holds the submenu with the two directions.
   */
  #run(command: Command, event: Event): void {
    const { sorting, gestures } = this.table;
    if (command === 'resize') this.#widthPopup.open(this.#column);
    else if (isForSelection(command)) gestures.chooseTaps(command === 'enableNonContiguousSelection');
    else if (command !== 'sort') {
      sorting.sort(this.#column, command === 'sortAsc' ? 'ascending' : 'descending', event);
    }
  }
}
