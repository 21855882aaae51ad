import { ActionableMode } from 'zqs/zqactionablemode';
import { clamp, KeyUtils } from 'zqs/zqcore-base';
import { CurrentItem } from 'zqs/zqcurrentitem';
import { DomUtils } from 'zqs/zqdomutils';
import { takeEntry } from 'zqs/zqfocusway';
import type { GridIndexes } from 'zqs/zqgriddatasource';
import { getLogicalChildPopup } from 'zqs/zqkeyboardfocus-utils';
import type { CurrentCell, GridOptions } from '../element/grid-options';
import { getIndexes } from '../engine/contexts';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import type { AxisMove, GridFeature } from '../engine/grid-feature';
import type { GridItem } from '../engine/grid-items';
import { findIndexes } from '../engine/scrolling';
import { FARTHEST } from './editing';
import { describeActive, takeContext } from './spoken-labels';

const ACTIVE_CLASS = 'zq-datagrid-active';

/** What the keyboard is at, as the page knows it. */
export function toCurrentCell(item: GridItem): CurrentCell {
  if (item.type === 'label') return { type: 'label', axis: item.axis, level: item.level };
  if (item.type === 'header') {
    const { axis, index, level, key } = item;
    return { type: 'header', axis, index, level, key };
  }
  return {
    type: 'cell',
    indexes: getIndexes(item),
    keys: { row: item.row.key, column: item.column.key },
    extents: { row: item.rowExtent, column: item.columnExtent },
  };
}

function isSame(cell: CurrentCell | null, other: CurrentCell | null): boolean {
  if (cell?.type === 'cell' && other?.type === 'cell') {
    const isSamePlace = KeyUtils.equals(cell.indexes, other.indexes);
    return isSamePlace && (!cell.keys || !other.keys || KeyUtils.equals(cell.keys, other.keys));
  }
  return KeyUtils.equals(cell, other);
}

function getRowKey(cell: CurrentCell | null): unknown {
  return cell?.type === 'cell' ? cell.keys?.row : undefined;
}

/** Knows which cell, header or label the keyboard is at, and keeps the focus there while the data changes. */
export class ActiveCell implements GridFeature {
  current: CurrentCell | null = null;
  /** Where the keyboard goes on from, also when the row that it was at has gone. */
  spot: GridIndexes = { row: 0, column: 0 };
  readonly actionableMode: ActionableMode;
  readonly #tabStop: CurrentItem;
  /** What looks active. */
  #shown: HTMLElement | null = null;
  /** Whether the focus is at the cell that the selection has reached, of which screen readers tell so. */
  #isReaching = false;
  /** What the page hears of when the row is there that the user has gone to. */
  #unreported?: { event: Event | null };
  /** Whether the page has named a cell that the grid is still to go to. */
  #isWanted = false;
  /** The key of a row that comes back at once in another place, before it has gone and after. */
  #expectedKey: unknown = null;
  #movedKey: unknown = null;
  /** Whether the rows may stand elsewhere, so that the row has to be found anew. */
  #isLost = false;
  #searchCount = 0;
  /** Whether the view goes along to where the row is found, as after the user's own sorting. */
  isFollowed = false;
  /** Whether the grid holds the focus for an element that is still to come. */
  #isFocusDue = false;
  /** Where the grid stands while more is being read around the cell that the keyboard has just gone to. */
  #arrival?: object;
  /** Whether Tab has led here from a field. Where none opens, the next Tab leads on. */
  isPassed = false;
  /** What a press is on that gives the focus to the grid. An item takes it then, and beside them it is the active one. */
  pressed: 'item' | 'rest' | null = null;
  /** Whether the last press has chosen what a menu is about to be asked for on. Rows may move before it is. */
  isMenuDue = false;

  constructor(private readonly grid: LumoDataGrid) {
    const { root } = grid;
    this.#tabStop = new CurrentItem(root, (element) => element);
    this.actionableMode = new ActionableMode({
      root,
      focusItem: () => this.focus(),
      leave: () => this.#tabStop.giveTabStopBack(),
    });
    root.addEventListener('focusin', ({ target }) => this.#followFocus(target as Element));
    root.addEventListener('focusout', ({ relatedTarget }) =>
      this.#followBlur(relatedTarget as Element | null),
    );
  }

  /** The item that is active, where it is in the page. In a row that is just moving, it has no place. */
  getItem(cell = this.current): GridItem | undefined {
    const { cells, headers, labels } = this.grid;
    if (cell === this.current && this.#movedKey !== null) return undefined;
    if (cell?.type === 'cell') return cells.getCell(cell.indexes.row, cell.indexes.column);
    if (cell?.type === 'header') return headers[cell.axis].get(cell.index, cell.level);
    return cell?.type === 'label' ? labels.get(cell.axis, cell.level) : undefined;
  }

  /** What the focus belongs to, where it is in the page. */
  #getFocusItem(): GridItem | undefined {
    const reached = this.#isReaching ? this.grid.selection.frontier : null;
    return reached ? this.grid.cells.getCell(reached.row, reached.column) : this.getItem();
  }

  /** The same as an element. The text of an empty grid is no item. */
  getFocusElement(): HTMLElement | undefined {
    return this.current?.type === 'empty' ? this.grid.notice.getEmptyText() : this.#getFocusItem()?.element;
  }

  /** Whether the keys that an element gets are for the grid, and not for something inside of a cell. */
  isFocusTarget(element: EventTarget | null): boolean {
    const { root, frame } = this.grid;
    const targets = [root, frame.databody, this.#tabStop.element, this.getItem()?.element];
    return targets.includes(element as HTMLElement);
  }

  hasFocus(): boolean {
    return this.#isFocusDue || this.grid.root.contains(document.activeElement);
  }

  /**
   * Goes to a cell, header or label, also to one that is still to come.
   * @param event that of the user; null for the page, which must not take the focus from elsewhere
   * @returns false when a listener refuses it
   */
  moveTo(wanted: CurrentCell | null, event: Event | null, isPress = false): boolean {
    const item = this.getItem(wanted);
    const cell = item ? toCurrentCell(item) : wanted;
    const previous = this.current;
    if (isSame(cell, previous)) {
      // It may reach further by now than what was read of it before.
      if (item) this.current = cell;
      if (event && !isPress) this.#show(event);
      return true;
    }
    if (item) takeEntry(this.grid.root, item.element, event);
    // The content of the next row tells of it when it hears of the move.
    if (!KeyUtils.equals(getRowKey(cell), getRowKey(previous)))
      takeContext(this.grid, { context: '', state: '' });
    const detail = { currentCell: cell, previousCurrentCell: previous };
    if (!this.grid.fireEvent('beforeCurrentCell', event, detail)) return false;
    const hadFocus = this.hasFocus();
    this.actionableMode.exit();
    this.#undress();
    this.current = cell;
    this.isPassed = false;
    this.#movedKey = null;
    if (cell?.type === 'cell') this.spot = cell.indexes;
    this.#unreported = { event };
    // Who comes from outside hears all of the headers.
    if (item) this.#dress(item, hadFocus ? previous : null);
    else if (cell?.type === 'empty') this.#showOn(this.getFocusElement());
    this.#arrival = undefined;
    if (isPress) this.#report();
    else this.#show(event, hadFocus);
    return true;
  }

  /** Gives the focus to what is active. */
  focus(): void {
    const item = this.#isReaching ? this.getItem() : undefined;
    this.#isReaching = false;
    if (item) this.#dress(item, null);
    this.#takeFocus();
  }

  /** Gives the focus to the grid from what stands beside the cells. What users see stays. */
  takeFocusBack(): void {
    if (this.current) this.focus();
    else this.grid.root.focus({ preventScroll: true });
  }

  /** Lets Tab go from a control inside of a cell to the grid as a whole, or past it. */
  giveTabStopBack(): void {
    this.#tabStop.giveTabStopBack();
  }

  /** Gives it to the cell that the selection has reached from another one. What is active stays. */
  reach(previous: GridIndexes): void {
    this.#isReaching = true;
    this.#standOnReached({ type: 'cell', indexes: previous });
    this.#takeFocus();
  }

  #takeFocus(): void {
    this.#isFocusDue = false;
    if (this.getFocusElement()) this.#tabStop.focus();
    else this.#waitForFocus();
  }

  /** Changes what is in the page, and gives the focus to what has come in the place of what had it. */
  keepFocus(change: () => void): void {
    const { root } = this.grid;
    const focused = document.activeElement;
    const hadFocus = root.contains(focused) && focused !== root;
    const isAtControl = this.actionableMode.isOn();
    change();
    const item = this.getItem();
    // It may be a new one, or painted anew before it was in its place.
    if (item && !item.element.classList.contains(ACTIVE_CLASS)) this.#dress(item, null);
    if (this.#isReaching) this.#standOnReached(null);
    if (!hadFocus || root.contains(document.activeElement)) return;
    const element = item?.element;
    if (isAtControl && element && this.actionableMode.continueIn(element)) return;
    this.actionableMode.exit();
    this.#takeFocus();
  }

  /** Goes with a row that is about to come back in another place. Null when it doesn't. */
  expectMove(key: unknown): void {
    this.#expectedKey = key;
  }

  /** Lets the keyboard into the controls of what is active. */
  enter(): boolean {
    const element = this.getItem()?.element;
    return element !== undefined && this.actionableMode.enter(element);
  }

  dress(item: GridItem): void {
    if (this.current && this.getItem() === item) this.#dress(item, null);
    if (this.#getFocusItem() !== item) return;
    if (this.#isReaching) this.#standOnReached(null);
    if (this.#isFocusDue) queueMicrotask(() => this.#isFocusDue && this.#takeFocus());
  }

  /** Who has gone elsewhere from a menu of the item finds back to the grid without it. */
  leave({ element }: GridItem): void {
    if (element !== this.#tabStop.element) return;
    // It may only be painted anew, and keeps the tab stop then.
    queueMicrotask(() => {
      if (element === this.#tabStop.element && !element.isConnected) this.#tabStop.giveTabStopBack();
    });
  }

  followMove({ axis, operation, index, key, isMove }: AxisMove): void {
    const own = this.#getIndex(axis);
    if (own === undefined) return;
    const isSame = (other: unknown) => key != null && KeyUtils.equals(key, other);
    if (operation === 'insert' && axis === 'row' && isSame(this.#movedKey)) {
      this.#movedKey = this.#expectedKey = null;
      this.#place(axis, index, key);
      return;
    }
    const isComingBack = operation === 'delete' && (isSame(this.#expectedKey) || (isMove && index === own));
    if (isComingBack) {
      // The user goes along with the row, also from another one.
      if (index !== own) this.#undress();
      this.#movedKey = key;
    }
    if (index > own) return;
    if (operation === 'insert') this.#place(axis, own + 1);
    else if (index < own) this.#place(axis, own - 1);
    else if (!isComingBack) this.#release();
  }

  followReorder(): void {
    this.#isLost = true;
  }

  settle(isFirst: boolean): void {
    this.#showRest();
    // What stood in the place of the cells has gone.
    if (this.current?.type === 'empty' && !this.getFocusElement()) this.moveTo(null, null);
    if (!this.current) this.#isLost = false;
    if (isFirst || this.#isLost) this.#takeIn();
    // Until the row is found, another one may stand in its place.
    if (!this.#isLost) this.#report();
    if (this.#isFocusDue && this.#getFocusItem()) this.#takeFocus();
  }

  followOptions(options: Partial<GridOptions>): void {
    if (!('currentCell' in options)) return;
    this.#isWanted = !isSame((options.currentCell ?? null) as CurrentCell | null, this.current);
    this.#goToWanted();
  }

  reset(): void {
    this.actionableMode.exit();
    this.#isLost = this.current !== null;
  }

  /** The page's own wish, when there is something to go to. It counts more than where the user was. */
  async #takeIn(): Promise<void> {
    if (this.grid.options.currentCell && (this.#isWanted || !this.#isLost)) await this.#goToWanted();
    if (this.#isLost) this.#findAgain();
  }

  async #goToWanted(): Promise<void> {
    const { grid } = this;
    const { currentCell: wanted = null } = grid.options;
    let cell = wanted as CurrentCell | null;
    // Who sets it before there is data is heard with the first of it.
    if (wanted && !grid.loading.isLoaded()) return;
    if (wanted?.type === 'cell' && !wanted.indexes) {
      const endTask = grid.startQuietTask('looking for the current cell');
      const indexes = await findIndexes(grid, wanted.keys);
      endTask();
      if (grid.options.currentCell !== wanted) return;
      // It may come with other data.
      if (indexes.row < 0 || indexes.column < 0) return;
      cell = { type: 'cell', indexes, keys: wanted.keys };
    }
    this.#isWanted = false;
    if (!isSame(cell, this.current)) this.moveTo(cell, null);
  }

  /** Follows the row to where it is now; where it has gone, what stands in its place is active. */
  async #findAgain(): Promise<void> {
    const { grid, current: cell } = this;
    const search = ++this.#searchCount;
    if (cell?.type !== 'cell' || !cell.keys) {
      this.#isLost = this.isFollowed = false;
      return;
    }
    const endTask = grid.startQuietTask('looking for the active cell');
    const found = await findIndexes(grid, cell.keys);
    // The data knows already of changes that the page is still to follow. Settling then looks again.
    if (search === this.#searchCount && !grid.loading.isBusy()) {
      if (this.current === cell) this.#goAlong(cell, found);
      else this.#findAgain();
    }
    endTask();
  }

  #goAlong(cell: Extract<CurrentCell, { type: 'cell' }>, found: GridIndexes): void {
    const { grid, isFollowed } = this;
    this.#isLost = this.isFollowed = false;
    const count = grid.getCount('row');
    const row = found.row >= 0 ? found.row : clamp(cell.indexes.row, 0, count - 1);
    const column = found.column >= 0 ? found.column : cell.indexes.column;
    if (!KeyUtils.equals({ row, column }, cell.indexes) || found.row < 0) {
      const hadFocus = this.hasFocus();
      this.current = { type: 'cell', indexes: { row, column }, ...(found.row >= 0 && { keys: cell.keys }) };
      this.spot = this.current.indexes;
      this.#unreported = { event: null };
      const item = this.getItem();
      this.#undress(item);
      if (item) this.#dress(item, null);
      // A field in the cell that the user is in keeps it.
      if (hadFocus && !item?.element.matches(':focus-within')) this.focus();
    }
    this.#report();
    if (isFollowed && found.row >= 0) grid.scrolling.reveal({ row });
  }

  #getIndex(axis: AxisMove['axis']): number | undefined {
    const { current } = this;
    if (current?.type === 'cell') return current.indexes[axis];
    return current?.type === 'header' && current.axis.startsWith(axis) ? current.index : undefined;
  }

  /** The page hears of it with the next settling, once for many changes. */
  #place(axis: AxisMove['axis'], index: number, key?: unknown): void {
    const { current } = this;
    if (current?.type === 'cell') {
      const keys = current.keys && key !== undefined ? { ...current.keys, [axis]: key } : current.keys;
      this.current = { ...current, indexes: { ...current.indexes, [axis]: index }, ...(keys && { keys }) };
      this.spot = this.current.indexes;
    } else if (current?.type === 'header') this.current = { ...current, index, key: key ?? current.key };
    this.#unreported ??= { event: null };
  }

  #release(): void {
    this.#undress();
    this.current = null;
    this.#unreported = { event: null };
  }

  /** Shows what is active, and gives it the focus where that is the user's wish or the grid has it already. */
  #show(event: Event | null, hadFocus = this.hasFocus()): void {
    const { current, grid } = this;
    if (current?.type === 'cell') {
      grid.scrolling.reveal(current.indexes, current.extents);
      this.#arrival = grid.loading.isBusy() ? grid.scrolling.place : undefined;
    } else if (current?.type === 'header') {
      grid.scrolling.reveal({ [current.axis.startsWith('row') ? 'row' : 'column']: current.index });
      if (current.axis === 'row') grid.scrolling.revealRowHeaders();
    }
    if (event || hadFocus) this.focus();
    this.#report();
  }

  /** The cell may reach further than what was read by then, or lie behind that. Who scrolls meanwhile stays there. */
  #showRest(): void {
    const { current, grid } = this;
    const { place } = grid.scrolling;
    const isStaying = this.#arrival === place;
    this.#arrival = undefined;
    if (!isStaying || current?.type !== 'cell') return;
    const item = this.getItem();
    if (item?.type === 'cell') {
      grid.scrolling.reveal(getIndexes(item), { row: item.rowExtent, column: item.columnExtent });
    } else if (current.indexes.row < FARTHEST) {
      grid.scrolling.reveal(current.indexes);
      if (grid.scrolling.place !== place) this.#arrival = grid.scrolling.place;
    }
  }

  /** Tells the page, once all of the cell is known. */
  #report(): void {
    if (!this.#unreported) return;
    const item = this.getItem();
    const isKnown = this.current?.type === 'cell' && this.current.keys !== undefined;
    if (this.current && !isKnown && !this.getFocusElement()) return;
    if (item) this.current = toCurrentCell(item);
    const { event } = this.#unreported;
    this.#unreported = undefined;
    this.#isWanted = false;
    const { current, grid } = this;
    if (!KeyUtils.equals(current, grid.options.currentCell ?? null))
      grid.setOption('currentCell', current, event);
    grid.editing.prepare();
  }

  #dress(item: GridItem, previous: CurrentCell | null): void {
    this.#showOn(item.element);
    if (!this.#isReaching) describeActive(this.grid, item, previous);
  }

  #showOn(element: HTMLElement | undefined): void {
    if (!element) return;
    element.classList.add(ACTIVE_CLASS);
    this.#shown = element;
    if (!this.#isReaching) this.#moveTabStop(element);
  }

  #standOnReached(previous: CurrentCell | null): void {
    const item = this.#getFocusItem();
    if (!item || item.element === this.#tabStop.element) return;
    this.#moveTabStop(item.element);
    describeActive(this.grid, item, previous);
  }

  /** @param next what is active from now on, which then has the tab stop if this one had it */
  #undress(next?: GridItem): void {
    this.#shown?.classList.remove(ACTIVE_CLASS);
    this.#shown = null;
    this.#isReaching = false;
    this.#moveTabStop(next?.element ?? null);
  }

  #moveTabStop(element: HTMLElement | null): void {
    const { element: old } = this.#tabStop;
    if (old === element) return;
    old?.removeAttribute('aria-labelledby');
    this.#tabStop.moveTo(element);
  }

  /** The grid itself takes the focus until the element is there. */
  #waitForFocus(): void {
    const { root } = this.grid;
    // By this, the element that has had the focus may lose it.
    this.#moveTabStop(null);
    this.#isFocusDue = true;
    if (document.activeElement !== root) root.focus({ preventScroll: true });
  }

  #followFocus(target: Element): void {
    const { root, frame } = this.grid;
    const isOwn = target === root || target === frame.databody;
    // Who has gone on to something else in the grid no longer waits for what has gone.
    if (!isOwn) this.#isFocusDue = false;
    if (this.pressed === 'item' || this.#isFocusDue || !isOwn) return;
    // Who points at something sees it, and wants to go on seeing it.
    if (this.current && this.pressed) this.focus();
    else if (this.current) this.#show(null);
    else if (!this.grid.moves.goToFirst()) this.#tabStop.giveTabStopBack();
  }

  #followBlur(next: Element | null): void {
    const { root } = this.grid;
    if (this.pressed === 'item' || this.actionableMode.isOn() || this.#isInside(next)) return;
    // When the whole window loses the focus, it comes back to the same place.
    if (!next && (root.contains(document.activeElement) || getLogicalChildPopup(root))) return;
    this.#isFocusDue = this.isPassed = false;
    // Who comes back hears all of the headers.
    const item = this.#getFocusItem();
    if (item) describeActive(this.grid, item, null);
    this.#tabStop.giveTabStopBack();
  }

  /** Also in a menu, from which the focus comes back to the item. That must be able to take it then. */
  #isInside(focused: Element | null): boolean {
    return focused !== null && DomUtils.isLogicalAncestorOrSelf(this.grid.root, focused);
  }
}
