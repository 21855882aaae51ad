import $ from 'zqs/zqjquery';

/** What people can do with the items of a collection from its context menu. */
export type CollectionCommand = 'cut' | 'copy' | 'paste' | 'pasteBefore' | 'pasteAfter';

/** How pages may write the commands in `data-zq-command`. */
const COMMANDS = new Map<string, CollectionCommand>([
  ['cut', 'cut'],
  ['copy', 'copy'],
  ['paste', 'paste'],
  ['paste-before', 'pasteBefore'],
  ['pasteBefore', 'pasteBefore'],
  ['paste-after', 'pasteAfter'],
  ['pasteAfter', 'pasteAfter'],
]);

const NAMESPACE = '.zqCommandMenu';

interface MenuElement extends Element {
  refresh?(): void;
}

interface MenuOwner {
  /** An item whose command begins with this gets its label from the collection. */
  prefix: string;
  getLabel(command: CollectionCommand): string;
  /** Whether the command makes sense now. */
  isEnabled(command: CollectionCommand): boolean;
  run(command: CollectionCommand, event: Event): void;
}

/** Serves the commands of a collection that a page has put into its context menu. */
export class CommandMenu {
  #menu?: MenuElement;
  /** The menu items that the collection has labelled. The page itself looks after the others. */
  readonly #labelled = new WeakSet<Element>();

  constructor(private readonly owner: MenuOwner) {}

  /** Fills in the page's items and listens to them, once for each menu. */
  prepare(menu: MenuElement): void {
    this.#label(menu);
    if (menu === this.#menu) return;
    if (this.#menu) $(this.#menu).off(NAMESPACE);
    this.#menu = menu;
    // A menu on a plain element names its events in lower case, and tells of its items beside them.
    $(menu)
      .on(`zqBeforeOpen${NAMESPACE} zqbeforeopen${NAMESPACE}`, () => this.#enable(menu))
      .on(`zqAction${NAMESPACE} zqselect${NAMESPACE}`, ({ target, originalEvent }, ui?: { item: JQuery }) =>
        this.#run(ui?.item[0] ?? target, originalEvent as Event),
      );
  }

  #label(menu: MenuElement): void {
    const { prefix } = this.owner;
    let hasChanged = false;
    for (const item of menu.querySelectorAll<HTMLElement>('[data-zq-command]')) {
      const name = item.dataset.zqCommand ?? '';
      const command = name.startsWith(prefix) && COMMANDS.get(name.slice(prefix.length));
      if (!command) continue;
      item.dataset.zqCommand = command;
      this.#labelled.add(item);
      const text = document.createTextNode(this.owner.getLabel(command));
      item.replaceChildren(item.localName === 'zq-option' ? text : makeLink(text));
      hasChanged = true;
    }
    if (hasChanged) menu.refresh?.();
  }

  #enable(menu: MenuElement): void {
    for (const item of menu.querySelectorAll<HTMLElement & { disabled?: boolean }>('[data-zq-command]')) {
      const command = this.#labelled.has(item) && COMMANDS.get(item.dataset.zqCommand ?? '');
      if (!command) continue;
      const isDisabled = !this.owner.isEnabled(command);
      if (item.localName === 'zq-option') item.disabled = isDisabled;
      else item.classList.toggle('zq-disabled', isDisabled);
    }
  }

  #run(target: Element, event: Event): void {
    const item = target.closest<HTMLElement>('[data-zq-command]');
    const command = COMMANDS.get(item?.dataset.zqCommand ?? '');
    if (command) this.owner.run(command, event);
  }
}

function makeLink(text: Text): HTMLAnchorElement {
  const link = document.createElement('a');
  link.href = '#';
  link.append(text);
  return link;
}
