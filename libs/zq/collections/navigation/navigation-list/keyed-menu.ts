import $ from 'zqs/zqjquery';
import 'zqs/zqmenu';
import type { MenuOpenOptions } from 'zqs/zqmenu';

export interface MenuEntry {
  key: unknown;
  label: string;
  isDisabled?: boolean;
  /** Whether it stands for what the page shows now. */
  isCurrent?: boolean;
}

type MenuSet = JQuery & { zqMenu(...args: unknown[]): unknown };

/** A menu of items that stand elsewhere, known by their keys. */
export class KeyedMenu {
  readonly element = document.createElement('ul');
  readonly #keys = new WeakMap<Element, unknown>();
  readonly #menu = $(this.element) as JQuery as MenuSet;

  /**
   * @param parent holds the menu while it is closed
   * @param button opens it, and tells whether it is open
   */
  constructor(
    parent: Element,
    private readonly button: HTMLElement,
    private readonly openOptions: MenuOpenOptions,
    choose: (key: unknown, event: Event) => void,
  ) {
    parent.append(this.element);
    const showOpen = (isOpen: boolean) => button.setAttribute('aria-expanded', String(isOpen));
    button.setAttribute('aria-haspopup', 'true');
    showOpen(false);
    this.#menu.zqMenu({
      open: () => showOpen(true),
      close: () => showOpen(false),
      select: (event: JQuery.TriggeredEvent, { item }: { item: JQuery }) =>
        choose(this.getKey(item[0]), event.originalEvent as Event),
    });
  }

  isOpen(): boolean {
    return this.button.getAttribute('aria-expanded') === 'true';
  }

  open(entries: MenuEntry[], event: Event | null): void {
    this.element.replaceChildren(...entries.map(makeEntry));
    entries.forEach(({ key }, i) => {
      this.#keys.set(this.element.children[i], key);
    });
    this.#menu.zqMenu('open', event, {
      launcher: $(this.button),
      initialFocus: 'firstItem',
      ...this.openOptions,
    });
  }

  close(): void {
    this.#menu.zqMenu('close');
  }

  /** The entry that a node belongs to, with its key. */
  findEntry(node: Node): { key: unknown } | null {
    const entry = [...this.element.children].find((child) => child.contains(node));
    return entry ? { key: this.getKey(entry) } : null;
  }

  getEntries(): HTMLElement[] {
    return [...this.element.querySelectorAll('li')];
  }

  getKey(entry: Element): unknown {
    return this.#keys.get(entry);
  }

  /** The library destroys the menu first when it cleans a removed subtree. */
  destroy(): void {
    if (this.#menu.zqMenu('instance')) {
      this.close();
      this.#menu.zqMenu('destroy');
    }
    this.#menu.remove();
  }
}

function makeEntry({ label, isDisabled, isCurrent }: MenuEntry): HTMLElement {
  const entry = document.createElement('li');
  const link = document.createElement('a');
  link.href = '#';
  link.textContent = label;
  if (isCurrent) link.setAttribute('aria-current', 'true');
  entry.classList.toggle('zq-disabled', Boolean(isDisabled));
  entry.append(link);
  return entry;
}
