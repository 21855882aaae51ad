import { BINDING_PROVIDER_ATTR } from 'zqs/zqattributes';
import { CommandMenu } from 'zqs/zqcommandmenu';

type Command = 'cut' | 'paste-before' | 'paste-after';

const LABELS: Record<Command, string> = {
  cut: 'labelCut',
  'paste-before': 'labelPasteBefore',
  'paste-after': 'labelPasteAfter',
};
const COMMANDS = Object.keys(LABELS) as Command[];
const HIDDEN_CLASS = 'zq-helper-hidden';
const CUT_CLASS = 'zq-masonrylayout-cut';

export interface TileMenuOwner {
  getTranslatedString(key: string): string;
  /** The element that a tile has now. Nothing for one that is gone. */
  findTile(tile: HTMLElement | undefined): HTMLElement | undefined;
  /** Moves a tile before or after another one. */
  paste(tile: HTMLElement, target: HTMLElement, isBefore: boolean): void;
}

/** Lets the user move tiles by commands, which it adds to the context menu of the page. */
export class TileMenu {
  readonly #commands: CommandMenu<Command>;
  #items: HTMLElement[] = [];
  /** What the menu was opened on. */
  #tile?: HTMLElement;
  #cut?: HTMLElement;

  constructor(private readonly owner: TileMenuOwner) {
    this.#commands = new CommandMenu({
      commands: new Map(COMMANDS.map((command) => [command, command])),
      getLabel: (command) => owner.getTranslatedString(LABELS[command]),
      isEnabled: (command) => this.#isEnabled(command),
      run: (command) => this.#run(command),
    });
  }

  /**
   * To be called before the menu opens.
   * @param tile what the commands are for, if it can be moved
   * @returns whether there is anything to choose
   */
  prepare(menu: Element, tile: HTMLElement | undefined): boolean {
    this.#tile = tile;
    this.follow();
    if (!this.#items.some((item) => menu.contains(item))) {
      this.release();
      const tag = menu.localName === 'zq-menu' ? 'zq-option' : 'li';
      this.#items = COMMANDS.map((command) => {
        const item = document.createElement(tag);
        item.dataset.zqCommand = command;
        // Nobody applies bindings to it.
        item.setAttribute(BINDING_PROVIDER_ATTR, 'none');
        return item;
      });
      menu.append(...this.#items);
    }
    this.#commands.prepare(menu);
    for (const [i, item] of this.#items.entries()) {
      item.classList.toggle(HIDDEN_CLASS, !this.#isEnabled(COMMANDS[i]));
    }
    return menu.querySelector(`:is(zq-option, li):not(.${HIDDEN_CLASS})`) !== null;
  }

  /** To be called when tiles have come or gone. The page may have replaced the record of the one that is cut. */
  follow(): void {
    const cut = this.owner.findTile(this.#cut);
    if (cut !== this.#cut) cut?.classList.add(CUT_CLASS);
    this.#cut = cut;
  }

  refresh(): void {
    this.#commands.refresh();
  }

  /** Takes back what the menu got, and nothing else. */
  release(): void {
    this.#commands.release();
    for (const item of this.#items) item.remove();
    this.#items = [];
  }

  #isEnabled(command: Command): boolean {
    if (!this.#tile) return false;
    return command === 'cut' || this.#cut !== undefined;
  }

  #run(command: Command): void {
    const tile = this.#tile;
    const cut = this.#cut;
    if (!tile) return;
    cut?.classList.remove(CUT_CLASS);
    this.#cut = undefined;
    if (command === 'cut') {
      tile.classList.add(CUT_CLASS);
      this.#cut = tile;
    } else if (cut && cut !== tile) {
      this.owner.paste(cut, tile, command === 'paste-before');
    }
  }
}
