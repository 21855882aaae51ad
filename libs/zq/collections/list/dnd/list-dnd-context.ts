import type { PlainRecord } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import { getPressedKey } from 'zqs/zqpressedkey';
import { type CollectionCommand, CommandMenu } from '../common/command-menu';
import type { ItemContext, ItemElement } from '../content/content-handler';
import type { DndContext } from '../engine/dnd-context';
import type { _zqListView } from '../engine/list-engine';
import type { DragOptions, DropOptions } from '../list-options';
import { DropIndicator, type DropPosition } from './drop-indicator';

const AFFORDANCE_CLASS = 'zq-listview-drag-handle';
const SOURCE_CLASS = 'zq-listview-drag-source';
const CUT_CLASS = 'zq-listview-cut';
/** What a drag that only changes the order carries. Names of data types are in lower case. */
const REORDER_TYPE = 'text/zq-listview-items-data';
/** Tells a list that the drag has begun in itself. */
const SOURCE_TYPE = 'text/zq-listview-dragsource-id';

/** Lets people take the items of a list elsewhere, by dragging, by the context menu and by keys. */
export class ListViewDndContext implements DndContext {
  readonly #engine: _zqListView;
  readonly #indicator: DropIndicator;
  readonly #menu: CommandMenu;
  #dragged: ItemElement[] = [];
  /** Where a drop would land now. */
  #drop?: { item: ItemElement | null; position: DropPosition };
  #clipboard: ItemElement[] = [];
  #menuItem?: ItemElement;

  constructor(engine: _zqListView) {
    this.#engine = engine;
    this.#indicator = new DropIndicator(() => engine.isCardLayout());
    this.#menu = new CommandMenu({
      prefix: 'zq-listview-',
      getLabel: (command) => this.#translate(`label${capitalize(command)}`),
      isEnabled: (command) => !command.startsWith('paste') || this.#clipboard.length > 0,
      run: (command, event) => this.#run(command, event, this.#menuItem),
    });
    const listen = (type: string, listener: (event: DragEvent) => void) =>
      engine.container.addEventListener(type, (event) => {
        // The page may have switched it off since.
        if (engine.GetDnDContext() === this) listener(event as DragEvent);
      });
    listen('mousedown', (event) => this._setDraggable(event.target as Element));
    listen('dragstart', (event) => this._handleDragStart(event));
    listen('dragenter', (event) => this.#call('dragEnter', event, this.#getDropOptions()));
    listen('dragover', (event) => this.#handleDragOver(event));
    listen('dragleave', (event) => this._handleDragLeave(event));
    listen('drop', (event) => this.#handleDrop(event));
    listen('dragend', (event) => this._handleDragEnd(event));
  }

  reset(): void {
    this.#indicator.hide();
    this.#dragged = [];
    this.#drop = undefined;
    this.#menuItem = undefined;
  }

  /** A touch can only begin a drag on what is draggable before it. */
  itemRenderComplete(item: HTMLElement, _context: ItemContext): void {
    for (const handle of item.querySelectorAll<HTMLElement>(`.${AFFORDANCE_CLASS}`)) handle.draggable = true;
  }

  setSelectionDraggable(): void {
    const { list } = this.#engine;
    for (const item of list.querySelectorAll('.zq-draggable')) item.classList.remove('zq-draggable');
    if (!this.#isDraggingAllowed()) return;
    for (const item of this.#getSelectedItems()) item.classList.add('zq-draggable');
  }

  isDndInProgress(): boolean {
    return this.#dragged.length > 0;
  }

  prepareContextMenu(menu: Element): void {
    this.#menuItem = (this.#engine.current.element as ItemElement) ?? undefined;
    this.#menu.prepare(menu);
  }

  HandleKeyDown(event: KeyboardEvent): boolean {
    if (!event.ctrlKey && !event.metaKey) return false;
    const commands: Record<string, CollectionCommand> = { x: 'cut', c: 'copy', v: 'pasteAfter' };
    const key = getPressedKey(event).toLowerCase();
    const command = Object.hasOwn(commands, key) ? commands[key] : undefined;
    const item = this.#engine.current.element as ItemElement | null;
    if (!command || !item || (command === 'pasteAfter' && this.#clipboard.length === 0)) return false;
    this.#run(command, event, item);
    return true;
  }

  // Dragging out

  /** Makes what the pointer presses draggable; only what is in one piece with the selection. */
  _setDraggable(target: Element): void {
    if (!this.#isDraggingAllowed()) return;
    const item = this.#engine.FindItem(target) as ItemElement | null;
    if (!item || this.#engine.SkipFocus(item)) return;
    const hasHandle = item.querySelector(`.${AFFORDANCE_CLASS}`) !== null;
    item.draggable = !hasHandle || target.closest(`.${AFFORDANCE_CLASS}`) !== null;
  }

  _handleDragStart(event: DragEvent): void {
    const item = this.#engine.FindItem(event.target as Node) as ItemElement | null;
    const { dataTransfer } = event;
    if (!this.#isDraggingAllowed() || !item || !dataTransfer) return;
    const selected = this.#getSelectedItems();
    const items = selected.includes(item) ? selected : [item];
    const data = items.map(getData).filter((each) => each != null);
    if (data.length === 0) {
      event.preventDefault();
      return;
    }
    const options = this.#getDragOptions();
    for (const type of toList(options?.dataTypes ?? REORDER_TYPE))
      dataTransfer.setData(type, JSON.stringify(data));
    dataTransfer.setData(SOURCE_TYPE, this.#engine.list.id || 'list');
    dataTransfer.setDragImage(item, event.offsetX, event.offsetY);
    if (this.#call('dragStart', event, options, { items: data }) === false) event.preventDefault();
    if (event.defaultPrevented) return;
    this.#dragged = items;
    // The browser takes the picture of the item after this event.
    requestAnimationFrame(() => this.#markDragged(true));
  }

  _handleDragEnd(event: DragEvent): void {
    this.#markDragged(false);
    const [item] = this.#dragged;
    item?.removeAttribute('draggable');
    this.#indicator.hide();
    this.#call('dragEnd', event, this.#getDragOptions());
    if (!item) return;
    this.#dragged = [];
    this.#engine.restoreFocusAfterDrag();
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
    if (this.#indicator.contains(event.target as Node)) {
      if (this.#drop) event.preventDefault();
      return;
    }
    const item = this.#engine.FindItem(event.target as Node) as ItemElement | null;
    const isOnItself = item !== null && this.#dragged.some((dragged) => dragged.contains(item));
    this.#call('dragOver', event, this.#getDropOptions(), { item });
    const isAccepted = event.defaultPrevented || this._matchDragDataType(event) || this.#isOwnDrag();
    if (!isAccepted || isOnItself) {
      this.#indicator.hide();
      this.#drop = undefined;
      return;
    }
    event.preventDefault();
    const position = item ? this.#getPosition(item, event) : 'inside';
    if (this.#drop?.item === item && this.#drop.position === position) return;
    this.#drop = { item, position };
    if (item) {
      this.#indicator.show(item, position);
      this.#announce(item, position);
    } else {
      this.#indicator.showEmpty(this.#engine.list);
    }
  }

  /** In the middle of a group's header a drop goes into the group. */
  #getPosition(item: HTMLElement, event: DragEvent): DropPosition {
    const header = item.querySelector<HTMLElement>(`:scope > .${this.#engine.classes.groupItem}`);
    const { top, height, left, width } = (header ?? item).getBoundingClientRect();
    const isSideways = this.#engine.isCardLayout() && !header;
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
    const drop = this.#drop;
    this.#indicator.hide();
    this.#drop = undefined;
    if (!drop) return;
    event.preventDefault();
    const isOwn = this.#isOwnDrag();
    const items = this.#dragged;
    this.#call('drop', event, this.#getDropOptions(), { ...drop, reorder: isOwn });
    if (isOwn && drop.item) this.#reorder(event, items, drop.position, drop.item);
  }

  // Cutting and pasting

  #run(command: CollectionCommand, event: Event, item?: ItemElement): void {
    if (!item || !this.#engine.list.contains(item)) return;
    if (command === 'cut' || command === 'copy') {
      this.#setClipboard(this.#getItemsFor(item), command === 'cut');
      this.#engine.Trigger(command, event, { items: this.#clipboard });
      return;
    }
    const items = this.#clipboard;
    this.#engine.Trigger('paste', event, { item });
    this.#setClipboard([], false);
    const position = command === 'paste' ? 'inside' : command === 'pasteBefore' ? 'before' : 'after';
    this.#reorder(event, items, position, item);
  }

  #setClipboard(items: ItemElement[], isCut: boolean): void {
    for (const item of this.#clipboard) item.classList.remove(CUT_CLASS);
    this.#clipboard = items;
    if (isCut) for (const item of items) item.classList.add(CUT_CLASS);
  }

  #reorder(event: Event, items: ItemElement[], position: DropPosition, reference: ItemElement): void {
    this.#engine.Trigger('reorder', event, { items, position, reference });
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

  #getSelectedItems(): ItemElement[] {
    const engine = this.#engine;
    const { element } = engine.current;
    if (!engine.isSelectionEnabled()) return element ? [element as ItemElement] : [];
    const selected = engine.getSelected();
    return engine
      .getItems()
      .filter((item) => selected.has(engine.GetKey(item)) && !engine.SkipFocus(item)) as ItemElement[];
  }

  /** A command on one of the selected items is for all of them. */
  #getItemsFor(item: ItemElement): ItemElement[] {
    const selected = this.#getSelectedItems();
    return selected.includes(item) ? selected : [item];
  }

  #markDragged(isDragged: boolean): void {
    for (const item of this.#dragged) item.classList.toggle(SOURCE_CLASS, isDragged);
  }

  #announce(item: HTMLElement, position: DropPosition): void {
    const label = item.getAttribute('aria-label') ?? item.textContent?.trim();
    this.#engine.announcer.announce(
      this.#translate(`accessibleReorder${capitalize(position)}Item`, { item: label }),
    );
  }

  #translate(key: string, ...parameters: unknown[]): string {
    return this.#engine.getTranslatedString(key, ...parameters);
  }
}

function capitalize(text: string): string {
  return text[0].toUpperCase() + text.slice(1);
}

function toList(types: string | readonly string[]): readonly string[] {
  return typeof types === 'string' ? [types] : types;
}

/** Of the page's own markup, its content is the data. */
function getData({ zqItemContext: { data } }: ItemElement): unknown {
  return data instanceof HTMLLIElement ? data.innerHTML : data;
}
