/*
 * Makes a grid's context menu, opens it for one cell, header or other item, and carries out the
 * chosen command. The command list drives it: #isOffered decides which commands the grid's options
 * allow at all, #isEnabled which of them suit the item at hand. Opening stores that item first,
 * and enabling and running both read it later, so they rest on the latest opening. Sorting,
 * moving, copying and pasting go straight to the grid's features, while resizing goes through a
 * dialog that is made once and then reused.
 */
import { BINDING_PROVIDER_ATTR, CONTEXT_ATTR } from 'zqs/zqattributes';
import { CommandMenu } from 'zqs/zqcommandmenu';
import 'zqs/zqdialog';
import { Context } from 'zqs/zqcontext';
import type { ContextMenuGesture } from 'zqs/zqgestureutils';
import 'zqs/zqmenu';
import 'zqs/zqoption';
import { SizeForm } from 'zqs/zqsizeform';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import type { GridHeader, GridItem } from '../engine/grid-items';
import type { Size } from '../engine/size-cache';
import { toCurrentCell } from '../features/active-cell';

/**
 * The order here is the order in the menu. A new command also needs a case in #isOffered, whose
 * default offers it in every grid.
 */
const COMMANDS = [
  'sortAsc',
  'sortDes',
  'resizeWidth',
  'resizeHeight',
  'cut',
  'paste',
  'cutCells',
  'copyCells',
  'pasteCells',
  'discontiguousSelection',
] as const;
export type GridCommand = (typeof COMMANDS)[number];

/**
 * Maps names such as "zq-datagrid-cut" to "cut". getOwn builds its names with the same prefix, so
 * the two must change together.
 */
const NAMES = new Map(COMMANDS.map((command) => [`zq-datagrid-${command}`, command]));

const LABELS: Record<GridCommand, string> = {
  sortAsc: 'labelSortAsc',
  sortDes: 'labelSortDes',
  resizeWidth: 'labelResizeColumn',
  resizeHeight: 'labelResizeRow',
  cut: 'labelCut',
  paste: 'labelPaste',
  cutCells: 'labelCutCells',
  copyCells: 'labelCopyCells',
  pasteCells: 'labelPasteCells',
  discontiguousSelection: 'labelSelectMultiple',
};

/**
 * Kept outside the dialog because one dialog serves every header and both dimensions.
 */
interface Resized {
  header: GridHeader;
  dimension: keyof Size;
}

type Dialog = HTMLElementTagNameMap['zq-dialog'];

/** Serves the context menu of a grid, which makes one itself when the page has none. */
export class GridMenu {
  readonly #commands: CommandMenu<GridCommand>;
  /**
   * Kept between calls so that getOwn can hand out the same element while its commands stay the
   * same.
   */
  #own?: HTMLElementTagNameMap['zq-menu'];
  /** What the menu was asked for on. */
  #item?: GridItem;
  #dialog?: { element: Dialog; form: SizeForm };
  /** What the dialog is for. */
  #resized?: Resized;

  /** @param id begins those of the menu and the dialog */
  constructor(
    private readonly grid: LumoDataGrid,
    private readonly id: string,
  ) {
    // The callbacks look at #item when they are called, not when they are passed in here.
    this.#commands = new CommandMenu<GridCommand>({
      commands: NAMES,
      getLabel: (command) => grid.getText(LABELS[command]),
      // "cutCells" gets the icon class ending in "cut"; "cut" itself, which is for rows, gets no
      // icon.
      getIcon: (command) =>
        command.endsWith('Cells') ? `zq-component-icon zq-ux-ico-${command.replace('Cells', '')}` : undefined,
      sparesContent: true,
      isEnabled: (command) => this.#isEnabled(command),
      run: (command, event) => this.#run(command, event),
    });
  }

  /** A menu of what users may do here; nothing when that is only what headers offer themselves. */
  getOwn(): HTMLElement | null {
    const offered = COMMANDS.filter((command) => this.#isOffered(command));
    // The two sort commands pass #isOffered in any grid, so a menu is made only when at least one
    // other command joins them.
    if (offered.every((command) => command.startsWith('sort'))) {
      this.#own?.remove();
      this.#own = undefined;
      return null;
    }
    const names = offered.map((command) => `zq-datagrid-${command}`);
    const old = [...(this.#own?.querySelectorAll<HTMLElement>('zq-option') ?? [])].map(
      (each) => each.dataset.zqCommand,
    );
    // Both lists become text joined by commas, so a different order counts as a change too. The
    // old menu is replaced only then.
    if (this.#own && String(old) === String(names)) return this.#own;
    this.#own?.remove();
    const menu = document.createElement('zq-menu');
    menu.id = `${this.id}contextmenu`;
    menu.setAttribute(BINDING_PROVIDER_ATTR, 'none');
    menu.setAttribute('aria-label', this.grid.getText('labelMenu'));
    for (const name of names) {
      const option = document.createElement('zq-option');
      option.dataset.zqCommand = name;
      menu.append(option);
    }
    this.grid.root.append(menu);
    this.#own = menu;
    return menu;
  }

  /** Opens the menu for what the user has pointed at, or for what is active. */
  open(menu: Element, event: Event, gesture: ContextMenuGesture): void {
    const { grid } = this;
    const { active } = grid;
    const isKeyboard = gesture === 'keyboard';
    if (gesture === 'mouse' && grid.editing.delaysMenu(event)) return;
    // A key press points at no place, so the active item is taken instead.
    this.#item = (isKeyboard ? active.getItem() : grid.findItem(event.target)) ?? undefined;
    if (!this.#item || grid.editing.isOpen() || grid.dragAndDrop.isDragging()) return;
    // The press of a mouse has chosen it already, unless it has only closed another menu. With Ctrl, a second choice would
    // let it go.
    const { element } = this.#item;
    // Touch never counts as a choice made beforehand. The flag has to be read here, before the
    // next line clears it.
    const isChosen = gesture !== 'touch' && (active.isMenuDue || active.getFocusElement() === element);
    active.isMenuDue = false;
    // If the move is refused, focus and selection stay as they are, yet the menu still opens for
    // the item.
    if (!isChosen && active.moveTo(toCurrentCell(this.#item), event, true)) {
      if (!element.contains(document.activeElement)) active.focus();
      grid.selection.press(this.#item, event as MouseEvent);
    }
    // Comes after the item and the selection are settled, since #isEnabled reads both.
    this.#commands.prepare(menu);
    grid.component._OpenContextMenu(event, gesture, {
      launcher: element,
      initialFocus: 'menu',
      ...(isKeyboard && { position: { my: 'start top', at: 'start bottom', of: element } }),
    });
  }

  release(): void {
    this.#commands.release();
  }

  /** Brings the texts up to date, as after a change of language. */
  refresh(): void {
    this.#commands.refresh();
  }

  /** Whether the command makes sense anywhere in the grid. */
  #isOffered(command: GridCommand): boolean {
    const { options, transfer, rowMove, selection } = this.grid;
    // One side with a setting other than "disable" is enough. A function counts as well, because
    // its answer is known only for a given header. With only column.resizable.width set to
    // "enable", resizeWidth is offered and resizeHeight is not.
    const canResize = (dimension: keyof Size) =>
      Object.values(options.header ?? {}).some(
        (each) => ![undefined, 'disable'].includes(each?.resizable?.[dimension] as string),
      );
    switch (command) {
      case 'resizeWidth':
        return canResize('width');
      case 'resizeHeight':
        return canResize('height');
      case 'cut':
      case 'paste':
        return rowMove.isEnabled();
      case 'cutCells':
      case 'copyCells':
      case 'pasteCells':
        // "copyCells" asks about "copy". The cast only satisfies the type checker; the value can
        // be any of the three.
        return transfer.isEnabled(command.replace('Cells', '') as 'cut');
      case 'discontiguousSelection':
        return selection.isMultiple();
      default:
        return true;
    }
  }

  /** Whether it makes sense for the item. */
  #isEnabled(command: GridCommand): boolean {
    const { sorting, resizing, rowMove, transfer, selection } = this.grid;
    const item = this.#item;
    const header = this.#getHeader(item, command);
    switch (command) {
      case 'sortAsc':
      case 'sortDes':
        return header !== undefined && sorting.isSortable(header);
      case 'resizeWidth':
        return header !== undefined && resizing.isEnabled(header, 'width');
      case 'resizeHeight':
        return header !== undefined && resizing.isEnabled(header, 'height');
      case 'cut':
        return rowMove.findRow(item) !== undefined;
      case 'paste':
        // Needs something cut or copied that is still waiting, as well as a row to paste at.
        return transfer.isPending() && rowMove.findRow(item) !== undefined;
      case 'cutCells':
      case 'copyCells':
        return this.#isOffered(command) && selection.ranges.length > 0;
      default:
        // Pasting cells and selecting multiple ranges depend on the grid alone, not on the item.
        return this.#isOffered(command);
    }
  }

  #run(command: GridCommand, event: Event): void {
    const { sorting, transfer, selection, active } = this.grid;
    const header = this.#getHeader(this.#item, command);
    if (command === 'cut' || command === 'cutCells') transfer.cut(event, this.#item);
    else if (command === 'copyCells') transfer.copy(event, this.#item);
    else if (command === 'paste' || command === 'pasteCells') transfer.paste(event, this.#item);
    else if (command === 'discontiguousSelection') selection.isDiscontiguous = !selection.isDiscontiguous;
    else if (command === 'sortAsc' || command === 'sortDes') {
      if (header) sorting.sort(header, command === 'sortAsc' ? 'ascending' : 'descending', event);
    } else if (header) this.#askForSize(header, command === 'resizeWidth' ? 'width' : 'height');
    // Resizing leaves the focus to the dialog, which gives it back to the active item on closing.
    if (!command.startsWith('resize')) active.focus();
  }

  /** Cells have the width of their column and the height of their row, which are those of the innermost headers. */
  #getHeader(item: GridItem | undefined, command: GridCommand): GridHeader | undefined {
    if (item?.type !== 'cell') return item?.type === 'header' ? item : undefined;
    // For a cell in row 4 and column 2, resizeHeight looks up row header 4; resizeWidth and
    // sorting look up column header 2.
    const axis = command === 'resizeHeight' ? 'row' : 'column';
    return this.grid.headers[axis].get(item[axis].index);
  }

  /**
   * Records the target before anything else, because the form's submit hands over nothing but a
   * size.
   */
  async #askForSize(header: GridHeader, dimension: keyof Size): Promise<void> {
    const { grid } = this;
    this.#resized = { header, dimension };
    this.#dialog ??= this.#makeDialog();
    const { element, form } = this.#dialog;
    const isWidth = dimension === 'width';
    element.dialogTitle = grid.getText(isWidth ? 'labelResizeColumn' : 'labelResizeRow');
    element.setAttribute('dimension', isWidth ? 'resizeWidth' : 'resizeHeight');
    const endTask = grid.startQuietTask('making the dialog for sizes');
    // The dialog has a busy context of its own. The form is filled and the dialog opened only once
    // that is ready, and the grid's task lasts until then.
    await Context.getContext(element).getBusyContext().whenReady();
    form.show(grid.resizing.getSize(header, dimension));
    element.open();
    endTask();
  }

  /**
   * Runs once per menu object. Texts that differ between width and height are therefore set in
   * #askForSize at each opening.
   */
  #makeDialog(): { element: Dialog; form: SizeForm } {
    const { grid, id } = this;
    const element = document.createElement('zq-dialog');
    element.id = `${id}modal`;
    element.setAttribute(BINDING_PROVIDER_ATTR, 'none');
    // The grid waits for it, and is busy itself meanwhile.
    element.setAttribute(CONTEXT_ATTR, '');
    const close = () => element.close();
    const form = new SizeForm({
      field: { id: `${id}inputNumber`, label: grid.getText('labelSizeInPixels') },
      cancelButton: { id: `${id}cancel`, label: grid.getText('labelResizeDialogCancel') },
      submitButton: { id: `${id}submit`, label: grid.getText('labelResizeDialogApply') },
      submit: (size) => {
        close();
        // The cast holds because #askForSize, which alone opens the dialog, sets the field first.
        const { header, dimension } = this.#resized as Resized;
        grid.resizing.resize(header, dimension, size, new Event('resize'));
      },
      cancel: close,
    });
    const footer = document.createElement('div');
    footer.slot = 'footer';
    footer.append(...form.buttons);
    element.append(form.field, footer);
    // Submit and cancel both close the element, so this one listener returns the focus for either.
    element.addEventListener('zqClose', () => grid.active.focus());
    grid.root.append(element);
    return { element, form };
  }
}
