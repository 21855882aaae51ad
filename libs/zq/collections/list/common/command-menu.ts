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
  #listening?: AbortController;
  #menu?: MenuElement;

  constructor(private readonly owner: MenuOwner) {}

  /** Fills in the page's items and listens to them, once for each menu. */
  prepare(menu: MenuElement): void {
    this.#label(menu);
    if (menu === this.#menu) return;
    this.#listening?.abort();
    this.#listening = new AbortController();
    this.#menu = menu;
    const { signal } = this.#listening;
    for (const type of ['zqBeforeOpen', 'zqbeforeopen']) {
      menu.addEventListener(type, () => this.#enable(menu), { signal });
    }
    menu.addEventListener('zqAction', (event) => this.#run(event.target, event), { signal });
    menu.addEventListener('zqselect', (event) => this.#run(event.target, event), { signal });
  }

  #label(menu: MenuElement): void {
    const { prefix } = this.owner;
    let hasChanged = false;
    for (const item of menu.querySelectorAll<HTMLElement>('[data-zq-command]')) {
      const name = item.dataset.zqCommand ?? '';
      const command = name.startsWith(prefix) && COMMANDS.get(name.slice(prefix.length));
      if (!command) continue;
      item.dataset.zqCommand = command;
      const text = document.createTextNode(this.owner.getLabel(command));
      item.replaceChildren(item.localName === 'zq-option' ? text : makeLink(text));
      hasChanged = true;
    }
    if (hasChanged) menu.refresh?.();
  }

  #enable(menu: MenuElement): void {
    for (const item of menu.querySelectorAll<HTMLElement & { disabled?: boolean }>('[data-zq-command]')) {
      const command = COMMANDS.get(item.dataset.zqCommand ?? '');
      if (!command) continue;
      const isDisabled = !this.owner.isEnabled(command);
      if (item.localName === 'zq-option') item.disabled = isDisabled;
      else item.classList.toggle('zq-disabled', isDisabled);
    }
  }

  #run(target: EventTarget | null, event: Event): void {
    const item = target instanceof Element ? target.closest<HTMLElement>('[data-zq-command]') : null;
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
