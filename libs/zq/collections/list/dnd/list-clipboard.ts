import { CommandMenu } from 'zqs/zqcommandmenu';
import { getPressedKey } from 'zqs/zqpressedkey';
import type { ItemElement } from '../content/content-handler';
import type { _zqListView } from '../engine/list-engine';
import { announceItems, announcePlace } from './announcements';
import { follow, getItemsWith } from './selected-items';

const CUT_CLASS = 'zq-listview-cut';

type ListCommand = 'cut' | 'copy' | 'paste' | 'pasteBefore' | 'pasteAfter';

/** How pages may write the commands in `data-zq-command`. */
const COMMANDS = new Map<string, ListCommand>([
  ['cut', 'cut'],
  ['copy', 'copy'],
  ['paste', 'paste'],
  ['paste-before', 'pasteBefore'],
  ['pasteBefore', 'pasteBefore'],
  ['paste-after', 'pasteAfter'],
  ['pasteAfter', 'pasteAfter'],
]);

/** An item whose command begins with this gets its label from the list. */
const PREFIX = 'zq-listview-';

const LABELS: Record<ListCommand, string> = {
  cut: 'labelCut',
  copy: 'labelCopy',
  paste: 'labelPaste',
  pasteBefore: 'labelPasteBefore',
  pasteAfter: 'labelPasteAfter',
};

/** With Ctrl, or the key that takes its place. */
const KEYS = new Map<string, ListCommand>([
  ['x', 'cut'],
  ['c', 'copy'],
  ['v', 'pasteAfter'],
]);

/** Lets people cut and paste the items of a list, by its context menu and by keys. */
export class ListClipboard {
  readonly #menu: CommandMenu<ListCommand>;
  #items: ItemElement[] = [];
  /** The item that the context menu was opened for, if any. */
  #menuItems: ItemElement[] = [];

  constructor(private readonly engine: _zqListView) {
    this.#menu = new CommandMenu({
      commands: new Map([...COMMANDS].map(([name, command]) => [PREFIX + name, command])),
      plainCommands: COMMANDS,
      getLabel: (command) => engine.getTranslatedString(LABELS[command]),
      isEnabled: (command) =>
        this.#menuItems.length > 0 && (!command.startsWith('paste') || this.#items.length > 0),
      run: (command, event) => this.#run(command, event, this.#menuItems[0]),
    });
  }

  prepareMenu(menu: Element, item: ItemElement | null): void {
    this.#menuItems = item ? [item] : [];
    this.#menu.prepare(menu);
  }

  forgetMenuItem(): void {
    this.#menuItems = [];
  }

  holds(item: ItemElement): boolean {
    return this.#items.includes(item);
  }

  /** Goes on with the new item of a row that has changed. */
  followItem(item: ItemElement): void {
    this.#items = follow(this.#items, item, CUT_CLASS);
    this.#menuItems = follow(this.#menuItems, item, CUT_CLASS);
  }

  /** Whether the key is for nobody else. */
  handleKey(event: KeyboardEvent): boolean {
    const command = KEYS.get(getPressedKey(event).toLowerCase());
    const item = this.engine.current.element as ItemElement | null;
    if (!command || !item || !(event.ctrlKey || event.metaKey)) return false;
    if (command === 'pasteAfter' && this.#items.length === 0) return false;
    this.#run(command, event, item);
    // That is for the browser to copy. It may have been marked without a wish, so the item is copied as well.
    return command !== 'copy' || !this.#hasMarkedText();
  }

  /** Whether people have marked text in the list. */
  #hasMarkedText(): boolean {
    const marked = document.getSelection();
    return Boolean(marked && !marked.isCollapsed && marked.containsNode(this.engine.list, true));
  }

  #run(command: ListCommand, event: Event, item?: ItemElement | null): void {
    const { engine } = this;
    // Once the page has ended this, the menu still has the commands, and the item that it was opened for before.
    if (!item || !engine.GetDnDContext() || !engine.list.contains(item)) return;
    if (command === 'cut' || command === 'copy') {
      this.#keep(getItemsWith(item, engine), command === 'cut');
      engine.Trigger(command, event, { items: this.#items });
      announceItems(engine, engine.getTranslatedString(LABELS[command]), this.#items);
      return;
    }
    const items = this.#items;
    engine.Trigger('paste', event, { item });
    this.#keep([], false);
    const position = command === 'paste' ? 'inside' : command === 'pasteBefore' ? 'before' : 'after';
    if (items.length === 0) return;
    engine.Trigger('reorder', event, { items, position, reference: item });
    announcePlace(engine, item, position);
  }

  #keep(items: ItemElement[], isCut: boolean): void {
    for (const item of this.#items) item.classList.remove(CUT_CLASS);
    this.#items = items;
    if (isCut) for (const item of items) item.classList.add(CUT_CLASS);
  }
}
