import { ActionableMode } from 'zqs/zqactionablemode';
import { CONTEXT_ATTR } from 'zqs/zqattributes';
import { Context } from 'zqs/zqcontext';
import { KeyUtils, type PlainRecord } from 'zqs/zqcore-base';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import type { GridIndexes } from 'zqs/zqgriddatasource';
import { isText } from 'zqs/zqpressagain';
import { getPressedKey } from 'zqs/zqpressedkey';
import { services } from 'zqs/zqservices';
import { focusRefusedEntry, whenAnswered } from 'zqs/zqvalidmembers';
import type { EditMode, GridOptions } from '../element/grid-options';
import { makeContext, refreshPlaces, refreshRecord } from '../engine/contexts';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import type { GridFeature } from '../engine/grid-feature';
import type { GridCell, GridItem } from '../engine/grid-items';
import type { Spans } from '../engine/loading';
import { contains } from '../engine/spans';
import { CLASSES } from '../style-classes';
import { EarlyInput } from './early-input';
import type { Direction } from './focus-moves';

/** How far users are taken along with a row where all rows before it have to be read. */
export const FARTHEST = 500;

/** An editor that is ready before users want it, so that the first key they type is not lost. */
interface PreparedEditor {
  cell: GridCell;
  /** A copy of the cell as it will be, hidden. */
  copy: GridCell;
}

/** Why a cell is opened: users ask for it, type in it, which replaces what is in its field, or come from the last one. */
type Cause = 'wish' | 'typing' | 'goingOn';

/** What opens the active cell once that is back in the page. */
interface DueEdit {
  event: Event;
  cause: Cause;
  /** Those of the cell, where they were known. */
  keys: unknown;
}

/** What becomes of an entry: by "now" it is kept, too, but no answer is waited for, since the cell is leaving the page. */
type Ending = 'keep' | 'cancel' | 'now';

/** Lets users edit cells whose template or renderer has an editor for the mode "edit". */
export class GridEditing implements GridFeature {
  #edited: GridCell | null = null;
  #prepared: PreparedEditor | null = null;
  /** What waits until the user is done. */
  #waiting: (() => void)[] = [];
  readonly #early: EarlyInput;
  #due: DueEdit | null = null;
  /** Ends the edit when the user goes on working elsewhere. */
  readonly #stay: ActionableMode;

  constructor(private readonly grid: LumoDataGrid) {
    this.#early = new EarlyInput(grid.root);
    this.#stay = new ActionableMode({
      root: grid.root,
      focusItem: () => grid.active.focus(),
      leave: () => this.close(null),
      isBehind: () => {
        services.deliverBindingUpdates?.();
        return grid.loading.hasWork();
      },
    });
  }

  isOpen(): boolean {
    return this.#edited !== null;
  }

  /** Whether keys are for a cell that is edited or about to be. */
  takesKeys(): boolean {
    return this.isOpen() || this.#due !== null;
  }

  isEdited(item: GridItem): boolean {
    return item === this.#edited;
  }

  /** Has something done at once, or when the user is done with the cell. */
  whenClosed(work: () => void): void {
    if (this.isOpen()) this.#waiting.push(work);
    else work();
  }

  /** Takes a key on a cell that isn't edited: F2 and Enter go one step in, and text begins to replace the old. */
  start(event: KeyboardEvent): boolean {
    const key = getPressedKey(event);
    const mode = this.#getMode();
    const { active } = this.grid;
    if (mode === 'none') return false;
    if (key === 'Tab' && active.isPassed)
      return this.#goOn(active.spot, event.shiftKey ? 'start' : 'end', event);
    if (key === 'F2' || key === 'Enter') {
      if (mode === 'cellNavigation') this.#setMode('cellEdit', event);
      else this.#open(event);
      return true;
    }
    // The key itself goes into the field, which usually has the focus by then.
    if (key !== ' ' && isText(event) && mode === 'cellEdit') this.#open(event, 'typing');
    return this.#early.keep(event);
  }

  /** Edits the active cell, whatever the mode. */
  open(event: Event): void {
    const mode = this.#getMode();
    if (mode === 'none' || this.#early.keep(event) || this.isOpen()) return;
    if (mode === 'cellNavigation') this.#setMode('cellEdit', event);
    this.#open(event);
  }

  /** Takes a key while a cell is edited. Those that are the field's own get the answer false. */
  useKey(event: KeyboardEvent): boolean {
    const key = getPressedKey(event);
    if (key === 'Escape') return this.close(event, 'cancel') || true;
    // Who waits too long may want to load the page anew.
    if (key !== 'F5' && this.#early.keep(event)) return true;
    if (key === 'F2') return this.close(event) || true;
    const isNewLine = event.target instanceof HTMLTextAreaElement && !event.ctrlKey;
    if (key !== 'Tab' && (key !== 'Enter' || isNewLine)) return false;
    const isBack = event.shiftKey;
    const from = this.grid.active.spot;
    if (!this.close(event)) return true;
    this.#goOn(from, key === 'Tab' ? (isBack ? 'start' : 'end') : isBack ? 'up' : 'down', event);
    return true;
  }

  /** Leads on from a field. False at the edge, and where the page refuses the next cell. */
  #goOn(from: GridIndexes, direction: Direction, event: KeyboardEvent): boolean {
    const { active, moves, selection, touchHandles } = this.grid;
    const target = moves.step(from, direction);
    if (!active.moveTo(target, event)) return false;
    selection.selectActive(target, event);
    // Behind the last field, the same one would come again with its old text.
    if (KeyUtils.equals(active.spot, from)) return false;
    const isAlong = direction === 'start' || direction === 'end';
    // Who fills in one field after the other goes on so. On a screen, the keyboard would close in between.
    if (isAlong || touchHandles.areWanted()) this.#open(event, 'goingOn');
    active.isPassed = isAlong;
    return true;
  }

  /** Goes back from "cellEdit" to moving between cells. */
  leaveMode(): boolean {
    if (this.#getMode() !== 'cellEdit') return false;
    this.#setMode('cellNavigation', null);
    return true;
  }

  /** A press elsewhere ends the edit first. False when it doesn't end, or not yet. */
  allowsPress(item: GridItem, event: Event): boolean {
    if (!this.isEdited(item)) return this.close(event);
    // Who comes back while the field waits for an answer goes on in it.
    if (this.#early.isForAnswer) this.#early.forget();
    if (!this.#stay.isOn()) this.#stay.enter(item.element);
    return true;
  }

  /** The same for an edited cell that is about to leave the page because the user has scrolled on. */
  makeWay(keep: Spans): boolean {
    if (!this.isOutside(keep)) return true;
    if (this.close(null, 'now')) return true;
    this.grid.scrolling.reveal(this.grid.active.spot);
    return false;
  }

  /** Whether a menu has to wait with the press that asks for it. */
  delaysMenu(event: Event): boolean {
    if (!this.#early.keepBehind(event)) return false;
    // That of the browser would open meanwhile.
    event.preventDefault();
    return true;
  }

  /** Takes the user along whose row has moved out of the page. */
  followRow(): void {
    const { cells, active, painter, scrolling, loading } = this.grid;
    const row = this.#edited?.row;
    if (!row || !cells.aside.has(row)) return;
    row.index = active.spot.row;
    painter.placeRow(row);
    if (!this.grid.isVirtual() && row.index > FARTHEST) {
      this.close(null, 'now');
      return;
    }
    scrolling.reveal(active.spot);
    // It joins the others there when all of them are read.
    loading.markStale();
  }

  /** Whether a cell is edited that lies outside. */
  isOutside(spans: Spans): boolean {
    // It is the active cell, whose place holds also before the page has followed many changes.
    const { row, column } = this.grid.active.spot;
    return this.isOpen() && !(contains(spans.row, row) && contains(spans.column, column));
  }

  /** Gives the cell its usual content back. False when the page wants the user to go on, or an answer is still to come. */
  close(event: Event | null, ending: Ending = 'keep'): boolean {
    const cell = this.#edited;
    // Who has left a field gets out of the grid by Tab.
    if (event) this.grid.active.isPassed = false;
    if (this.#due) {
      this.#due = null;
      this.#early.forget();
    }
    if (!cell) return true;
    const { grid } = this;
    const isCancelled = ending === 'cancel';
    // What users have done before comes first.
    if (event && !isCancelled && this.#early.keepBehind(event)) return false;
    const hadFocus = cell.element.contains(document.activeElement);
    // Fields hand over what was typed when they lose the focus.
    if (!isCancelled && hadFocus) grid.active.focus();
    const answer = ending === 'keep' && whenAnswered(cell.element);
    if (answer) {
      this.#closeAfter(answer, event);
      return false;
    }
    if (!this.#mayEnd(cell, event, isCancelled)) return false;
    this.#forgetEdited();
    grid.painter.repaintCell(cell);
    grid.tame([cell]);
    if (hadFocus) grid.active.focus();
    this.prepare();
    return true;
  }

  dress(item: GridItem): void {
    if (this.#prepared?.cell === item) this.#discard();
  }

  leave(item: GridItem): void {
    if (this.#prepared?.cell === item) this.#discard();
    // Its row has gone, and with it what was typed.
    if (item === this.#edited) this.#forgetEdited();
  }

  settle(isFirst: boolean): void {
    if (isFirst) this.#showMode();
    if (this.#due) this.#openDue(this.#due);
    else this.prepare();
  }

  followOptions(options: Partial<GridOptions>): void {
    if (!('editMode' in options)) return;
    if (options.editMode !== 'cellEdit') this.close(null);
    this.#showMode();
    this.prepare();
  }

  reset(): void {
    this.#discard();
    if (this.#edited) this.#forgetEdited();
    this.#due = null;
    this.#early.forget();
    this.#waiting = [];
  }

  /** Makes the editor of the active cell, unless there is one. */
  prepare(): void {
    const { grid } = this;
    const cell = this.#getMode() === 'cellEdit' && !this.isOpen() ? grid.active.getItem() : undefined;
    if (cell === this.#prepared?.cell) return;
    this.#discard();
    if (cell?.type !== 'cell' || !grid.content.isRendered(cell)) return;
    const element = document.createElement('div');
    element.className = CLASSES.cell;
    element.hidden = true;
    element.setAttribute(CONTEXT_ATTR, '');
    const copy: GridCell = { ...cell, element, context: undefined };
    copy.context = { ...makeContext(copy, grid.contextHost), mode: 'edit' };
    grid.root.append(element);
    grid.content.fill(copy, element);
    this.#prepared = { cell, copy };
  }

  #getMode(): EditMode {
    return this.grid.options.editMode ?? 'none';
  }

  #setMode(mode: EditMode, event: Event | null): void {
    const { grid } = this;
    grid.active.isPassed = false;
    grid.setOption('editMode', mode, event);
    this.#showMode();
    grid.announcer.announce(
      grid.getText(mode === 'cellEdit' ? 'accessibleEditableMode' : 'accessibleNavigationMode'),
    );
    this.prepare();
  }

  #showMode(): void {
    const { classList } = this.grid.root;
    classList.toggle(CLASSES.editable, this.#getMode() === 'cellEdit');
    classList.toggle(CLASSES.readOnly, this.#getMode() === 'cellNavigation');
  }

  #open(event: Event, cause: Cause = 'wish'): void {
    const { grid } = this;
    const { current } = grid.active;
    const cell = grid.active.getItem();
    if (!cell && current?.type === 'cell') {
      this.#due = { event, cause, keys: current.keys };
      this.#early.begin();
      grid.active.moveTo(current, event);
      return;
    }
    if (cell?.type !== 'cell' || this.isOpen()) return;
    const detail = { cell: cell.element, cellContext: grid.content.getContext(cell) };
    if (!grid.fireEvent('beforeEdit', event, detail)) {
      // A key that was meant for a field must not press a button.
      if (cause === 'wish') grid.active.enter();
      return;
    }
    // The page may keep what is edited in an observable of its own, which it has set just now.
    services.deliverBindingUpdates?.();
    // It may also have led on to another cell, whose field would come into this one.
    if (grid.active.getItem() !== cell) return;
    grid.fill.hide();
    // The selection may have led it on to another cell.
    grid.active.focus();
    this.prepare();
    const copy = this.#prepared?.copy;
    if (!copy?.isRendered) return;
    this.#prepared = null;
    grid.content.empty(cell.element);
    cell.element.append(...copy.element.childNodes);
    copy.element.remove();
    cell.element.classList.add(CLASSES.cellEdit);
    cell.element.setAttribute(CONTEXT_ATTR, '');
    // Renderers hold on to the record that they got.
    cell.context = Object.assign(copy.context as PlainRecord, { parentElement: cell.element });
    // The editor was made ahead, and rows may have come, gone or changed since.
    refreshPlaces(cell);
    refreshRecord(cell);
    cell.isRendered = true;
    this.#edited = cell;
    if (this.#focusEditor(cell, cause)) this.#early.goOn();
    else this.#focusWhenReady(cell, copy, cause);
  }

  /** Another cell may be active by now, or the data couldn't be read. */
  #openDue({ event, cause, keys }: DueEdit): void {
    const { active } = this.grid;
    this.#due = null;
    const isSame = active.current?.type === 'cell' && (!keys || KeyUtils.equals(active.current.keys, keys));
    if (isSame && active.getItem()) this.#open(event, cause);
    if (!this.isOpen()) this.#early.forget();
  }

  /** Asks fields and page. Where one refuses, users go on in the cell. What they have done since was for others. */
  #mayEnd(cell: GridCell, event: Event | null, cancelEdit: boolean): boolean {
    const { grid } = this;
    // What a field has refused would be lost. The page may end an edit all the same, and so does who goes elsewhere.
    if (event && !cancelEdit && focusRefusedEntry(cell.element)) {
      this.#early.forget();
      return false;
    }
    const detail = { cell: cell.element, cellContext: cell.context, cancelEdit };
    if (grid.fireEvent('beforeEditEnd', event, detail)) return true;
    grid.scrolling.reveal({ row: cell.row.index, column: cell.column.index });
    // Who has gone elsewhere before an answer came may be writing there by now.
    const isWriting = this.#early.isForAnswer && document.activeElement?.matches(':read-write');
    if (isWriting || this.#focusEditor(cell)) this.#early.forget();
    return false;
  }

  /** Ends the edit once there is an answer to what was entered. */
  async #closeAfter(answer: Promise<unknown>, event: Event | null): Promise<void> {
    const { active } = this.grid;
    const endTask = this.grid.startQuietTask('waiting for an answer to an entry');
    // A press that is kept doesn't bring the focus back into the grid by itself.
    if (event) active.focus();
    else this.#early.forget();
    const isDue = this.#early.beginUntil(answer, true);
    if (event) this.#early.keep(event);
    if (await isDue) {
      if (event && active.hasFocus()) this.#early.goOn();
      else this.close(null);
    }
    endTask();
  }

  /** @param copy what the editor was made in, whose busy states it still has there */
  async #focusWhenReady(cell: GridCell, copy: GridCell, cause: Cause): Promise<void> {
    const endTask = this.grid.startQuietTask('waiting for an editor');
    const ready = [copy, cell].map(({ element }) => Context.getContext(element).getBusyContext().whenReady());
    // The user may have given up by then.
    if (await this.#early.beginUntil(Promise.all(ready))) {
      // Who has gone elsewhere stays there.
      if (!this.grid.active.hasFocus()) this.close(null);
      else if (this.#focusEditor(cell, cause)) this.#early.goOn();
      else this.close(null, 'cancel');
    }
    endTask();
  }

  #focusEditor(cell: GridCell, cause: Cause = 'wish'): boolean {
    DataCollectionUtils.enableAllFocusableElements(cell.element);
    if (!this.#stay.enter(cell.element)) return false;
    const field = document.activeElement;
    if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) {
      // As in forms, people who come from the last field replace what is in a line.
      const isReplaced = cause === 'goingOn' && field instanceof HTMLInputElement;
      if (cause === 'typing') selectForKey(field);
      // What is typed into some fields looks for another choice.
      else if (isReplaced || field.hasAttribute('aria-autocomplete')) field.select();
      else moveCaretToEnd(field);
    }
    return true;
  }

  #discard(): void {
    if (this.#prepared) this.grid.content.remove(this.#prepared.copy.element);
    this.#prepared = null;
  }

  #forgetEdited(): void {
    const cell = this.#edited as GridCell;
    this.#edited = null;
    if (this.#early.isWaiting) this.#early.forget();
    this.#stay.exit();
    cell.element.removeAttribute(CONTEXT_ATTR);
    const waiting = this.#waiting;
    this.#waiting = [];
    for (const work of waiting) queueMicrotask(work);
  }
}

/** Has a key that is still to write replace all of the text, also when the field gets its value in between. */
function selectForKey(field: HTMLInputElement | HTMLTextAreaElement): void {
  const listening = new AbortController();
  const { signal } = listening;
  const end = () => listening.abort();
  field.select();
  // Safari has chosen what it replaces before "beforeinput", and keyboards of phones send no "keypress".
  // Number fields write the decimal sign of a keypad themselves at "keypress", so this comes first.
  for (const type of ['keypress', 'beforeinput'])
    field.addEventListener(type, () => field.select(), { signal, once: true, capture: true });
  // What is written after these is no longer by that key.
  for (const type of ['keydown', 'pointerdown']) field.addEventListener(type, end, { signal });
}

function moveCaretToEnd(field: HTMLInputElement | HTMLTextAreaElement): void {
  try {
    field.setSelectionRange(field.value.length, field.value.length);
  } catch {
    // Fields for numbers and the like have no caret to move.
  }
}
