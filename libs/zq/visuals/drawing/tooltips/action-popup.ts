import { LumoTimer } from '../animation/timer';
import { SolidFill } from '../paint/solid-fill';
import { Container } from '../scene/container';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';
import { Rect } from '../shapes/rect';
import { CSSStyle } from '../style/css-style';
import { OutputText } from '../text/output-text';
import { getMaxTextStringWidth } from '../text/text-measuring';

/** @param event what the popup was opened for, and the command */
export type CommandListener = (event: { target: Displayable | null; menuItem: unknown }) => void;

/** In pixels. A finger must hit the one command that is meant. */
const ROW_HEIGHT = 44;
const PADDING = 14;

/** A command of the popup. */
export class LumoCustomTooltipItem {
  /** @param listener called on `listenerObj` when the command is chosen */
  constructor(
    private readonly _context: LumoContext,
    private readonly id: string,
    private readonly text: string,
    private readonly _listener?: CommandListener | null,
    private readonly _listenerObj?: unknown,
    private readonly _menuItem: unknown = id,
  ) {}

  getId(): string {
    return this.id;
  }

  getText(): string {
    return this.text;
  }

  /** Runs the command when what has chosen it is over. */
  FireActionTooltipItem(target: Displayable | null): void {
    const { _listener: listener, _listenerObj: receiver, _menuItem: menuItem } = this;
    if (!listener || !receiver) return;
    new LumoTimer(this._context, 1, () => listener.call(receiver, { target, menuItem }), null, 1).start();
  }
}

/** Draws a command, and leads a click on it to that. */
export class CommandRow extends Container {
  declare readonly _menu: LumoCustomTooltipItem;

  constructor(context: LumoContext, item: LumoCustomTooltipItem, y: number, width: number, style: CSSStyle) {
    super(context);
    this._menu = item;
    this.setClassName('zq-lumo-action-popup-item');
    this.setAriaRole('menuitem', true);
    this.setAriaProperty('label', item.getText(), true);
    const ground = new Rect(context, 0, y, width, ROW_HEIGHT);
    ground.setInvisibleFill();
    this.addChild(ground);
    const text = new OutputText(context, item.getText(), width / 2, y + ROW_HEIGHT / 2);
    text.setCSSStyle(style);
    text.alignCenter();
    text.alignMiddle();
    this.addChild(text);
  }
}

/** A menu at a place of the drawing, for what a finger has no other way to ask for. */
export class LumoCustomTooltip {
  static readonly DEFAULT_BACKGROUND_COLOR = 'var(--zq-color-surface)';
  static readonly DEFAULT_BORDER_COLOR = 'var(--zq-color-border-strong)';

  readonly #root: Container;
  #items: LumoCustomTooltipItem[] = [];
  #width = 0;
  #height = 0;
  private _tooltipBorderColor: string | null = null;
  /** In pixels. */
  private readonly _menuFontSize = 11;
  private readonly _tooltipFill = new SolidFill(LumoCustomTooltip.DEFAULT_BACKGROUND_COLOR);

  constructor(
    private readonly _context: LumoContext,
    id: string,
  ) {
    this.#root = new Container(_context, 'g', id);
  }

  getMenuItems(): readonly LumoCustomTooltipItem[] {
    return this.#items;
  }

  addMenuItem(item: LumoCustomTooltipItem): void {
    this.#items.push(item);
  }

  containsMenuId(id: string): boolean {
    return this.#items.some((item) => item.getId() === id);
  }

  getTooltipBorderColor(): string | null {
    return this._tooltipBorderColor;
  }

  /** @param color nothing takes that of what the popup is opened for */
  setTooltipBorderColor(color?: string | null): void {
    this._tooltipBorderColor = color ?? null;
  }

  clear(): void {
    this.#items = [];
    this._tooltipBorderColor = null;
  }

  getRootDisplayable(): Container {
    return this.#root;
  }

  getDisplayWidth(): number {
    return this.#width;
  }

  getDisplayHeight(): number {
    return this.#height;
  }

  Render(): void {
    const { _context: context } = this;
    const style = new CSSStyle({ fontSize: `${this._menuFontSize}px` });
    const texts = this.#items.map((item) => item.getText());
    this.#width = Math.ceil(getMaxTextStringWidth(context, texts, style)) + 2 * PADDING;
    this.#height = this.#items.length * ROW_HEIGHT;
    const ground = new Rect(context, 0, 0, this.#width, this.#height);
    ground.setFill(this._tooltipFill);
    this.#root.removeChildren();
    this.#root.addChild(ground);
    this.#items.forEach((item, i) => {
      this.#root.addChild(new CommandRow(context, item, i * ROW_HEIGHT, this.#width, style));
    });
  }
}
