import type { PlainRecord } from 'zqs/zqcore-base';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import { Logger } from 'zqs/zqlogger';
import { isForText } from 'zqs/zqpointerdrag';
import type { ItemContext, ItemElement } from '../content/content-handler';
import type { DndContext } from '../engine/dnd-context';
import type { _zqListView } from '../engine/list-engine';
import type { DragOptions, DropOptions } from '../list-options';
import { announcePlace } from './announcements';
import { DropIndicator, type DropPosition } from './drop-indicator';
import { ListClipboard } from './list-clipboard';
import { follow, getItemsWith, getSelectedItems } from './selected-items';

const AFFORDANCE_CLASS = 'zq-listview-drag-handle';
const SOURCE_CLASS = 'zq-listview-drag-source';
/** What a drag that only changes the order carries. Names of data types are in lower case. */
const REORDER_TYPE = 'text/zq-listview-items-data';
/** Tells a list that the drag has begun in itself. */
const SOURCE_TYPE = 'text/zq-listview-dragsource-id';

/** Lets people take the items of a list elsewhere, by dragging, by the context menu and by keys. */
export class ListViewDndContext implements DndContext {
  readonly #engine: _zqListView;
  readonly #indicator: DropIndicator;
  readonly #clipboard: ListClipboard;
  /** What the pointer presses and could drag. */
  #pressed?: ItemElement;
  #dragged: ItemElement[] = [];
  /** Where a drop would land now. */
  #drop?: { item: ItemElement | null; position: DropPosition };
  /** Whether only `dragEnter` has allowed a drop so far, so that its place is still to be asked for. */
  #isUnasked = false;

  constructor(engine: _zqListView) {
    this.#engine = engine;
    this.#indicator = new DropIndicator(() => this._isSideways());
    this.#clipboard = new ListClipboard(engine);
    const listen = (type: string, listener: (event: DragEvent) => void) =>
      engine.container.addEventListener(type, (event) => {
        // The page may have switched it off since.
        if (engine.GetDnDContext() === this) listener(event as DragEvent);
      });
    listen('pointerdown', (event) => this._setDraggable(event.target as Element));
    listen('pointerup', () => this._unsetDraggable());
    listen('dragstart', (event) => this._handleDragStart(event));
    listen('drag', (event) => {
      if (!isForText(event.target as Node)) this.#call('drag', event, this.#getDragOptions());
    });
    listen('dragenter', (event) => {
      this.#call('dragEnter', event, this.#getDropOptions());
      // The browser tells nothing else of the first step on an element, and a drop may follow at once. Whether it may is
      // for `dragOver` to say, whose answer doesn't show where `dragEnter` has prevented the default: then the drop asks.
      this.#isUnasked = event.defaultPrevented;
      if (!this.#isUnasked) this.#handleDragOver(event);
    });
    listen('dragover', (event) => this.#handleDragOver(event));
    listen('dragleave', (event) => this._handleDragLeave(event));
    listen('drop', (event) => this.#handleDrop(event));
  }

  reset(): void {
    this.#indicator.hide();
    this.#dragged = [];
    this.#drop = undefined;
    this.#clipboard.forgetMenuItem();
  }

  itemRenderComplete(item: HTMLElement, _context: ItemContext): void {
    this.#dragged = follow(this.#dragged, item as ItemElement, SOURCE_CLASS);
    this.#clipboard.followItem(item as ItemElement);
    // A touch can only begin a drag on what is draggable before it.
    for (const handle of item.querySelectorAll<HTMLElement>(`.${AFFORDANCE_CLASS}`)) handle.draggable = true;
  }

  setSelectionDraggable(): void {
    const { list } = this.#engine;
    for (const item of list.querySelectorAll('.zq-draggable')) item.classList.remove('zq-draggable');
    if (!this.#isDraggingAllowed()) return;
    for (const item of getSelectedItems(this.#engine)) item.classList.add('zq-draggable');
  }

  isDndInProgress(): boolean {
    return this.#dragged.length > 0;
  }

  isMoving(item: HTMLElement): boolean {
    return this.#dragged.includes(item as ItemElement) || this.#clipboard.holds(item as ItemElement);
  }

  prepareContextMenu(menu: Element, item: HTMLElement | null): void {
    this.#clipboard.prepareMenu(menu, item as ItemElement | null);
  }

  HandleKeyDown(event: KeyboardEvent): boolean {
    return this.#clipboard.handleKey(event);
  }

  // Dragging out

  /** Makes what the pointer presses draggable. Where items are selected, only those are, besides drag handles. */
  _setDraggable(target: Element): void {
    const engine = this.#engine;
    // A finger that has scrolled the list is never said to have left it.
    this._unsetDraggable();
    const item = engine.FindItem(target) as ItemElement | null;
    if (!this.#isDraggingAllowed() || !item || engine.SkipFocus(item)) return;
    // A handle is draggable by itself, and may have come after its item.
    const handle = target.closest<HTMLElement>(`.${AFFORDANCE_CLASS}`);
    if (handle) handle.draggable = true;
    if (item.querySelector(`.${AFFORDANCE_CLASS}`) || engine.IsNodeEditableOrClickable(target)) return;
    const selected = this._dragsSelection() && engine.isSelectionEnabled() ? getSelectedItems(engine) : [];
    if (selected.length > 0 && !selected.includes(item)) return;
    item.draggable = true;
    this.#pressed = item;
  }

  /** Whether people first select what they drag, or can take any item. */
  _dragsSelection(): boolean {
    return true;
  }

  _unsetDraggable(): void {
    this.#pressed?.removeAttribute('draggable');
    this.#pressed = undefined;
  }

  _handleDragStart(event: DragEvent): void {
    const target = event.target as Node;
    const item = this.#engine.FindItem(target) as ItemElement | null;
    const { dataTransfer } = event;
    if (!this.#isDraggingAllowed() || !item || !dataTransfer || isForText(target)) return;
    const items = getItemsWith(item, this.#engine);
    const data = items.map(getData).filter((each) => each != null);
    if (data.length === 0) {
      event.preventDefault();
      return;
    }
    const options = this.#getDragOptions();
    for (const type of toList(options?.dataTypes ?? REORDER_TYPE))
      dataTransfer.setData(type, JSON.stringify(data));
    const { container, list } = this.#engine;
    container.id ||= list.id || ElementUtils.getUniqueId();
    dataTransfer.setData(SOURCE_TYPE, container.id);
    const { left, top } = item.getBoundingClientRect();
    dataTransfer.setDragImage(item, event.clientX - left, event.clientY - top);
    const answer = this.#call('dragStart', event, options, { items: data });
    // Pages that create the list on a plain element may also refuse by their answer.
    if (answer === false && !this.#engine.component._IsCustomElement()) event.preventDefault();
    if (event.defaultPrevented) return;
    this.#dragged = items;
    // The end is told to where the drag began, which may have left the list meanwhile.
    const end = (endEvent: Event) => this._handleDragEnd(endEvent as DragEvent);
    target.addEventListener('dragend', end, { once: true });
    // The browser takes the picture of the item after this event.
    requestAnimationFrame(() => this.#markDragged(true));
  }

  _handleDragEnd(event: DragEvent): void {
    const dragged = this.#pressed ?? this.#dragged[0];
    this.#markDragged(false);
    this._unsetDraggable();
    this.#indicator.hide();
    this.#call('dragEnd', event, this.#getDragOptions());
    if (this.#dragged.length === 0) return;
    this.#dragged = [];
    // The item may have been made anew at its new place.
    const item = this.#engine.FindElementByKey(this.#engine.GetKey(dragged));
    this.#engine.restoreFocusAfterDrag(item, event);
  }

  // Dropping

  /** Whether the page takes in what is being dragged. */
  _matchDragDataType({ dataTransfer }: DragEvent): boolean {
    const types = toList(this.#getDropOptions()?.dataTypes ?? []);
    return types.some((type) => dataTransfer?.types.includes(type.toLowerCase()));
  }

  #isOwnDrag(): boolean {
    return this.#dragged.length > 0 && this.#isReordering();
  }

  #handleDragOver(event: DragEvent): void {
    this.#isUnasked = false;
    const target = event.target as Node;
    const around = this.#engine.FindItem(target) as ItemElement | null;
    const last = this.#findLastBeside(target, around);
    // On the place itself and in a gap between items nothing new is decided. But browsers forget with each step whether
    // the page wants to copy or to move.
    if (this.#indicator.contains(target) || (last && !this.#isBehind(last, event))) {
      if (!this.#drop) return;
      this.#call('dragOver', event, this.#getDropOptions(), { item: this.#drop.item });
      event.preventDefault();
      return;
    }
    const hovered = last ? null : around;
    const item = last ?? hovered;
    const isOnItself = item !== null && this.#dragged.some((dragged) => dragged.contains(item));
    const isTakenWithin = event.defaultPrevented && event.dataTransfer?.dropEffect !== 'none';
    this.#call('dragOver', event, this.#getDropOptions(), { item });
    // Otherwise the page would hear at the end that the item has moved, and take it away.
    if (isOnItself && event.defaultPrevented && !isTakenWithin && event.dataTransfer)
      event.dataTransfer.dropEffect = 'none';
    const isAccepted = event.defaultPrevented || this._matchDragDataType(event) || this.#isOwnDrag();
    if (!isAccepted || isOnItself) {
      this.#indicator.hide();
      this.#indicator.judge(hovered, false);
      this.#drop = undefined;
      return;
    }
    event.preventDefault();
    this.#indicator.judge(hovered, true);
    const position = hovered ? this.#getPosition(hovered, event) : item ? 'after' : 'inside';
    if (this.#drop?.item === item && this.#drop.position === position) return;
    this.#drop = { item, position };
    if (item) {
      this.#indicator.show(item, position);
      announcePlace(this.#engine, item, position);
    } else {
      this.#indicator.showEmpty(this.#engine.list);
    }
  }

  /** The last item of the list, or of a group, where the pointer is on none of them. */
  #findLastBeside(target: Node, around: HTMLElement | null): ItemElement | null {
    const engine = this.#engine;
    const group = around?.querySelector(`:scope > .${engine.classes.group}`);
    if (around && !group?.contains(target)) return null;
    // Once rows have changed, the place that is shown counts as a card, too.
    const isAmongThem = (item: HTMLElement) =>
      engine.FindItem(item.parentElement) === around && !this.#indicator.contains(item);
    const last = engine.getItems().findLast(isAmongThem);
    return (last as ItemElement | undefined) ?? null;
  }

  /** What is dropped below or beside the last item comes to stand after it. */
  #isBehind(last: HTMLElement, { target, clientX, clientY }: DragEvent): boolean {
    const { top, bottom, left, right } = last.getBoundingClientRect();
    // Cards also have a gap below them, into which others of the last row may slip.
    const isBelowIt = clientX >= left && clientX <= right;
    if (clientY > bottom) return isBelowIt || !this.#engine.isCardLayout() || target !== last.parentElement;
    const isRightToLeft = this.#engine.component._GetReadingDirection() === 'rtl';
    return clientY >= top && (isRightToLeft ? clientX < left : clientX > right);
  }

  /** Whether the items stand side by side. */
  _isSideways(): boolean {
    return this.#engine.isCardLayout();
  }

  /** In the middle of a group's header a drop goes into the group. */
  #getPosition(item: HTMLElement, event: DragEvent): DropPosition {
    const header = item.querySelector<HTMLElement>(`:scope > .${this.#engine.classes.groupItem}`);
    const { top, height, left, width } = (header ?? item).getBoundingClientRect();
    const isSideways = this._isSideways() && !header;
    const part = isSideways ? (event.clientX - left) / width : (event.clientY - top) / height;
    if (header && part > 0.25 && part < 0.75) return 'inside';
    const isRightToLeft = this.#engine.component._GetReadingDirection() === 'rtl';
    return part < 0.5 !== (isSideways && isRightToLeft) ? 'before' : 'after';
  }

  _handleDragLeave(event: DragEvent): void {
    const item = this.#engine.FindItem(event.target as Node);
    this.#call('dragLeave', event, this.#getDropOptions(), { item });
    if (this.#engine.container.contains(event.relatedTarget as Node | null)) return;
    this.#indicator.hide();
    this.#drop = undefined;
  }

  #handleDrop(event: DragEvent): void {
    if (this.#isUnasked) this.#handleDragOver(event);
    const drop = this.#drop;
    this.#indicator.hide();
    this.#drop = undefined;
    if (!drop) return;
    event.preventDefault();
    const isOwn = this.#isOwnDrag();
    const items = this.#dragged;
    this.#call('drop', event, this.#getDropOptions(), { ...drop, reorder: isOwn });
    if (!isOwn || !drop.item) return;
    this.#engine.Trigger('reorder', event, { items, position: drop.position, reference: drop.item });
  }

  // Options

  #getDragOptions(): DragOptions | null | undefined {
    return this.#engine.GetOption('dnd')?.drag?.items;
  }

  #getDropOptions(): DropOptions | null | undefined {
    return this.#engine.GetOption('dnd')?.drop?.items;
  }

  #isReordering(): boolean {
    return this.#engine.GetOption('dnd')?.reorder?.items === 'enabled';
  }

  #isDraggingAllowed(): boolean {
    return Boolean(this.#getDragOptions()) || this.#isReordering();
  }

  /** What the page does in its callback must not end the drag. */
  #call(name: string, event: Event, options?: object | null, details: PlainRecord = {}): unknown {
    const callback = (options as PlainRecord | null | undefined)?.[name];
    if (typeof callback !== 'function') return undefined;
    try {
      return callback(event, details);
    } catch (error) {
      Logger.error('Error: %o', error);
      return undefined;
    }
  }

  #markDragged(isDragged: boolean): void {
    for (const item of this.#dragged) item.classList.toggle(SOURCE_CLASS, isDragged);
  }
}

function toList(types: string | readonly string[]): readonly string[] {
  return typeof types === 'string' ? [types] : types;
}

/** Of the page's own markup, its content is the data. */
function getData({ zqItemContext: { data } }: ItemElement): unknown {
  return data instanceof HTMLLIElement ? data.innerHTML : data;
}
