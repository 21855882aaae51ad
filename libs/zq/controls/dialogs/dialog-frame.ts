import { getSlotNodes } from 'zqs/zqbindslots';
import {
  type ComponentOptions,
  getOwnContent,
  type OptionFlags,
  type SubIdLocator,
} from 'zqs/zqcomponentcore';
import { CustomElementUtils, ElementUtils } from 'zqs/zqcustomelement-utils';
import $ from 'zqs/zqjquery';
import { type AnyPosition, FloatingWidget, type PopupOptions } from 'zqs/zqpopupcore';
import { services } from 'zqs/zqservices';
import 'zqs/zqbutton';

export interface DialogOptions extends ComponentOptions {
  cancelBehavior: 'icon' | 'escape' | 'none';
  dragAffordance: 'title-bar' | 'none';
  resizeBehavior: 'resizable' | 'none';
  initialVisibility: 'show' | 'hide';
  modality: PopupOptions['modality'];
  /** Absent while the dialog stands where dialogs do by default. */
  position?: AnyPosition | null;
  /** The title of an element. */
  dialogTitle?: string | null;
  /** The title of a widget. */
  title?: string | null;
}

const HEADER_CLASS = 'zq-dialog-header';
const CONTENT_CLASS = 'zq-dialog-content';
const FOOTER_CLASS = 'zq-dialog-footer';
const CLOSE_CLASS = 'zq-dialog-header-close-wrapper';
const PARTS = [
  HEADER_CLASS,
  FOOTER_CLASS,
  CONTENT_CLASS,
  CLOSE_CLASS,
  ...['n', 'e', 's', 'w', 'se', 'sw', 'ne', 'nw'].map((axis) => `zq-resizable-${axis}`),
];

function make(className: string, ...nodes: Node[]): HTMLElement {
  const element = document.createElement('div');
  element.className = className;
  element.append(...nodes);
  return element;
}

function makeTitle(...nodes: Node[]): HTMLElement {
  const title = document.createElement('h1');
  title.className = 'zq-dialog-title';
  title.append(...nodes);
  return title;
}

const isElement = (node: Node) => node instanceof Element;
/** Also one that a binding fills later, but no line break between the page's bindings. */
const isText = (node: Node) => node instanceof Text && !/^\s+$/.test(node.data);

/** What a dialog consists of: a header with its title and a close button, the content, and a footer. */
export abstract class DialogFrame extends FloatingWidget {
  static override options: Partial<DialogOptions> = {
    initialVisibility: 'hide',
    modality: 'modal',
  };
  declare options: DialogOptions;
  declare _container: HTMLElement;
  declare _header: HTMLElement;
  declare _body: HTMLElement;
  declare _footer?: HTMLElement;
  /** Of the title bar that the dialog makes where the page brings no header of its own. */
  declare _title?: HTMLElement;
  /** Around a text that the page has in place of a header. */
  declare _ownTitle?: HTMLElement;
  declare _closeWrapper?: HTMLElement;
  /** What got its id from the dialog. */
  declare _namedElements: Element[];

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._namedElements = [];
    const [root] = this.element;
    const [header, footer] = ['header', 'footer'].map((slot) => getSlotNodes(root, slot));
    this.element.addClass('zq-dialog zq-component zq-floating').attr({ role: 'dialog', tabindex: -1 });
    if (!header.some(isElement) && header.some(isText)) this._ownTitle = makeTitle(...header);
    const own = this._ownTitle ? [this._ownTitle] : header;
    // Bindings may bring a header only later. The title stands there until then.
    this._header = own.some(isElement) ? make(HEADER_CLASS) : this._createTitlebar();
    this._header.append(...own);
    this._showTitle();
    this._footer = footer.length > 0 ? make(FOOTER_CLASS, ...footer) : undefined;
    this._body = make('zq-dialog-body-wrapper', ...getOwnContent(root));
    const content = make(`${CONTENT_CLASS} zq-dialog-default-content`, this._body);
    const sections = [this._header, content, this._footer].filter((section) => section !== undefined);
    this._container = make('zq-dialog-container', ...sections);
    root.prepend(this._container);
    services.components?.subtreeAttached(this._container);
    this._nameByHeader();
    this._updateCloseButton();
    this._hide();
  }

  override __getContentElement(child: Node): Element | undefined {
    const slot = child instanceof Element ? child.slot : '';
    // Its buttons may come only with the record that the dialog shows.
    if (slot === 'footer' && !this._footer) {
      this._footer = make(FOOTER_CLASS);
      this._container.append(this._footer);
    }
    return new Map([
      ['', this._body],
      ['header', this._header],
      ['footer', this._footer],
    ]).get(slot);
  }

  override _AfterCreate(): void {
    super._AfterCreate();
    this._giveId(this.element[0]);
  }

  _giveId(element: Element): string {
    if (!element.id) this._namedElements.push(element);
    element.id = ElementUtils.getUniqueId(element.id);
    return element.id;
  }

  _createTitlebar(): HTMLElement {
    if (!this._IsCustomElement()) {
      // It would show as a tip all over the dialog.
      this.options.title ??= this.element.attr('title');
      this.element.removeAttr('title');
    }
    this._title = makeTitle();
    return make(HEADER_CLASS, this._title);
  }

  _showTitle(): void {
    const { dialogTitle, title } = this.options;
    // A title bar without a title keeps its height.
    const text = (this._IsCustomElement() ? dialogTitle || this.element.attr('title') : title) || '\u00a0';
    if (this._title) this._title.textContent = text;
    // The theme shows it there while the page's own text is empty.
    if (this._ownTitle) this._ownTitle.dataset.title = text;
  }

  /** Screen readers tell the dialog by its heading, unless the page has named it. */
  _nameByHeader(): void {
    if (this.element.is('[aria-label], [aria-labelledby]')) return;
    const heading = this._header.querySelector('h1, h2, h3, h4, h5, h6') ?? this._header.firstElementChild;
    if (heading) this.element.attr('aria-labelledby', this._giveId(heading));
  }

  _updateCloseButton(): void {
    const isWanted = this.options.cancelBehavior === 'icon';
    this._header.classList.toggle('zq-dialog-header-close', isWanted);
    // The library ends the button with it.
    if (this._closeWrapper) $(this._closeWrapper).remove();
    this._closeWrapper = isWanted ? make(CLOSE_CLASS, this._createCloseButton()) : undefined;
    if (this._closeWrapper) this._header.append(this._closeWrapper);
  }

  _createCloseButton(): HTMLElement {
    const button = document.createElement('button');
    ($(button) as unknown as { zqButton(options: object): void }).zqButton({
      label: this.getTranslatedString('labelCloseIcon'),
      display: 'icons',
      chroming: 'borderless',
      icons: { start: 'zq-dialog-close-icon' },
    });
    button.addEventListener('click', (event) => this.close(event));
    return button;
  }

  _show(): void {
    const [root] = this.element;
    root.style.display = '';
    services.components?.subtreeShown(this._container);
  }

  override _hide(): void {
    const [root] = this.element;
    if (root.style.display === 'none') return;
    root.style.display = 'none';
    services.components?.subtreeHidden(this._container);
  }

  override _GetContextMenu(): Element | null {
    if (!this._IsCustomElement()) return null;
    const [menu] = CustomElementUtils.getSlotMap(this.element[0]).contextMenu ?? [];
    return (menu as Element) ?? super._GetContextMenu();
  }

  override getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    if (locator && PARTS.includes(locator.subId)) return this.element[0].querySelector(`.${locator.subId}`);
    return super.getNodeBySubId(locator);
  }

  /** Names the part that a node belongs to. */
  override getSubIdByNode(node: Node): SubIdLocator | null {
    const subId = node instanceof Element && PARTS.find((part) => node.classList.contains(part));
    return subId ? { subId } : null;
  }

  override _setOption(name: string, value: unknown, flags?: OptionFlags): this {
    super._setOption(name, value, flags);
    if (name === 'dialogTitle' || name === 'title') this._showTitle();
    if (name === 'cancelBehavior') this._updateCloseButton();
    return this;
  }

  override _destroy(): void {
    // Closes the dialog first.
    super._destroy();
    if (this._closeWrapper) $(this._closeWrapper).remove();
    this._title?.remove();
    this._ownTitle?.replaceWith(...this._ownTitle.childNodes);
    for (const element of this._namedElements) element.removeAttribute('id');
    const sections = [this._header, this._body, this._footer].filter((section) => section !== undefined);
    this._container.replaceWith(...sections.flatMap((section) => [...section.childNodes]));
  }
}
