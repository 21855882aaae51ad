import $ from 'zqs/zqjquery';

const NAMESPACE = '.zqCommandMenu';
/** What belongs to an item beside its label: its icons, and the menu that it opens. */
const BESIDE_LABEL = '[slot], .zq-component-icon, zq-menu, ul';

/** The labels that collections have written, by menu item. */
const labels = new WeakMap<Element, Text>();

/** Who serves a menu now. Several collections may have the same one. */
const servers = new WeakMap<Element, { release(): void }>();

interface MenuElement extends Element {
  refresh?(): void;
}

export interface CommandMenuOwner<C extends string> {
  /** The commands by what markup writes in `data-zq-command` of the items that the collection looks after. */
  commands: ReadonlyMap<string, C>;
  /**
   * The same for items that the page labels and enables itself. Those that the collection has labelled are called like
   * their command afterwards, so it must be among these names.
   */
  plainCommands?: ReadonlyMap<string, C>;
  getLabel(command: C): string;
  /** The classes of the icon before the label. */
  getIcon?(command: C): string | undefined;
  /** Whether items with content of their own keep it. */
  sparesContent?: boolean;
  /** Whether the command makes sense now. */
  isEnabled(command: C): boolean;
  run(command: C, event: Event): void;
}

/** Serves the commands of a collection that stand in its context menu, whoever has put them there. */
export class CommandMenu<C extends string> {
  #menu?: MenuElement;

  constructor(private readonly owner: CommandMenuOwner<C>) {}

  /** Fills in the items and listens to them. To be called before the menu opens. */
  prepare(menu: MenuElement): void {
    this.#label(menu);
    if (servers.get(menu) === this) return;
    this.release();
    servers.get(menu)?.release();
    servers.set(menu, this);
    this.#menu = menu;
    // A menu on a plain element names its events in lower case, and tells of its items beside them.
    $(menu)
      .on(`zqBeforeOpen${NAMESPACE} zqbeforeopen${NAMESPACE}`, () => this.#enable(menu))
      .on(`zqAction${NAMESPACE} zqselect${NAMESPACE}`, ({ target, originalEvent }, ui?: { item: JQuery }) =>
        this.#run(ui?.item[0] ?? target, originalEvent as Event),
      );
  }

  /** Brings the labels up to date, as after a change of language. */
  refresh(): void {
    if (this.#menu) this.#label(this.#menu);
  }

  /** Lets go of the menu, which keeps its labels. */
  release(): void {
    if (!this.#menu) return;
    $(this.#menu).off(NAMESPACE);
    servers.delete(this.#menu);
    this.#menu = undefined;
  }

  #label(menu: MenuElement): void {
    const { owner } = this;
    let hasNewItem = false;
    for (const [item, command] of this.#findItems(menu)) {
      const text = owner.getLabel(command);
      const label = labels.get(item);
      if (label && item.contains(label)) {
        // The menu may be open.
        if (label.data !== text) label.data = text;
      } else if (!owner.sparesContent || !hasContent(item)) {
        labels.set(item, fillIn(item, text, owner.getIcon?.(command)));
        if (owner.plainCommands) item.dataset.zqCommand = command;
        hasNewItem = true;
      }
    }
    if (hasNewItem) menu.refresh?.();
  }

  #enable(menu: MenuElement): void {
    for (const [item, command] of this.#findItems(menu)) {
      const isDisabled = !this.owner.isEnabled(command);
      if (item.localName === 'zq-option') item.disabled = isDisabled;
      else item.classList.toggle('zq-disabled', isDisabled);
    }
  }

  #run(target: Element, event: Event): void {
    const { commands, plainCommands } = this.owner;
    const name = target.closest<HTMLElement>('[data-zq-command]')?.dataset.zqCommand ?? '';
    const command = commands.get(name) ?? plainCommands?.get(name);
    if (command) this.owner.run(command, event);
  }

  /** The items that the collection looks after, with their commands. */
  #findItems(menu: MenuElement): [item: HTMLElement & { disabled?: boolean }, command: C][] {
    const { commands, plainCommands } = this.owner;
    return [...menu.querySelectorAll<HTMLElement>('[data-zq-command]')].flatMap((item) => {
      const name = item.dataset.zqCommand ?? '';
      const command = commands.get(name) ?? (labels.has(item) ? plainCommands?.get(name) : undefined);
      return command ? [[item, command]] : [];
    });
  }
}

/** The link in which the menu has put what the item shows, or else the item. */
function findHolder(item: HTMLElement): HTMLElement {
  return item.querySelector<HTMLElement>(':scope > a') ?? item;
}

function isLabel(node: Node): boolean {
  return !(node instanceof Element && node.matches(BESIDE_LABEL));
}

function hasContent(item: HTMLElement): boolean {
  const nodes = [...findHolder(item).childNodes].filter(isLabel);
  return nodes.some((node) => node instanceof Element || (node instanceof Text && node.data.trim()));
}

function fillIn(item: HTMLElement, text: string, icon?: string): Text {
  const holder = findHolder(item);
  for (const node of [...holder.childNodes].filter(isLabel)) node.remove();
  const label = document.createTextNode(text);
  const startIcon = holder.querySelector(':scope > [slot="startIcon"]') ?? (icon && makeIcon(icon));
  const content = startIcon ? [startIcon, label] : [label];
  holder.prepend(...(item instanceof HTMLLIElement && holder === item ? [makeLink(content)] : content));
  return label;
}

function makeIcon(className: string): HTMLSpanElement {
  return Object.assign(document.createElement('span'), { slot: 'startIcon', className });
}

function makeLink(content: Node[]): HTMLAnchorElement {
  const link = document.createElement('a');
  link.href = '#';
  link.append(...content);
  return link;
}
