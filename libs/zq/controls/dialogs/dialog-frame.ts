import {
  BaseComponent,
  type ComponentOptions,
  type OptionFlags,
  type SubIdLocator,
} from 'zqs/zqcomponentcore';
import { CustomElementUtils, ElementUtils } from 'zqs/zqcustomelement-utils';
import $ from 'zqs/zqjquery';
import type { AnyPosition, PopupOptions } from 'zqs/zqpopupcore';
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

/** What a dialog consists of: a header with its title and a close button, the content, and a footer. */
export class DialogFrame extends BaseComponent {
  static override options: Partial<DialogOptions> = {
    initialVisibility: 'hide',
    modality: 'modal',
  };
  declare options: DialogOptions;
  declare _container: HTMLElement;
  declare _header: HTMLElement;
  declare _body: HTMLElement;
  declare _footer?: HTMLElement;
  declare _title?: HTMLElement;
  declare _closeWrapper?: HTMLElement;
  declare _hasGeneratedId: boolean;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    const [root] = this.element;
    const { header, footer, contextMenu = [] } = CustomElementUtils.getSlotMap(root);
    const others = [...root.childNodes].filter((node) =>
      [header, footer, contextMenu].every((nodes) => !nodes?.includes(node)),
    );
    this.element.addClass('zq-dialog zq-component zq-floating').attr({ role: 'dialog', tabindex: -1 });
    this._header = header ? make(HEADER_CLASS, ...header) : this._createTitlebar();
    this._body = make('zq-dialog-body-wrapper', ...others);
    this._footer = footer && make(FOOTER_CLASS, ...footer);
    const content = make(`${CONTENT_CLASS} zq-dialog-default-content`, this._body);
    const sections = [this._header, content, this._footer].filter((section) => section !== undefined);
    this._container = make('zq-dialog-container', ...sections);
    root.prepend(this._container);
    this._updateCloseButton();
    this._hide();
  }

  override _AfterCreate(): void {
    super._AfterCreate();
    const [root] = this.element;
    this._hasGeneratedId = !root.id;
    root.id = ElementUtils.getUniqueId(root.id);
  }

  _createTitlebar(): HTMLElement {
    this._title = document.createElement('h1');
    this._title.className = 'zq-dialog-title';
    this._title.id = ElementUtils.getUniqueId();
    this.element.attr('aria-labelledby', this._title.id);
    this._showTitle();
    return make(HEADER_CLASS, this._title);
  }

  _showTitle(): void {
    const { dialogTitle, title } = this.options;
    if (this._title) this._title.textContent = (this._IsCustomElement() ? dialogTitle : title) ?? '';
  }

  _updateCloseButton(): void {
    const isWanted = this.options.cancelBehavior === 'icon';
    this._header.classList.toggle('zq-dialog-header-close', isWanted);
    if (!isWanted) this._closeWrapper?.remove();
    if (!isWanted || this._closeWrapper) {
      if (!isWanted) this._closeWrapper = undefined;
      return;
    }
    const button = document.createElement('button');
    ($(button) as unknown as { zqButton(options: object): void }).zqButton({
      label: this.getTranslatedString('labelCloseIcon'),
      display: 'icons',
      chroming: 'borderless',
      icons: { start: 'zq-dialog-close-icon' },
    });
    button.addEventListener('click', (event) => this.close(event));
    this._closeWrapper = make(CLOSE_CLASS, button);
    this._header.append(this._closeWrapper);
  }

  /** @param _event what the user did to close the dialog */
  close(_event?: Event): void {}

  _show(): void {
    const [root] = this.element;
    root.style.display = '';
    services.components?.subtreeShown(this._container);
  }

  _hide(): void {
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
    const [root] = this.element;
    const { header, footer } = {
      header: [...this._header.childNodes],
      footer: this._footer?.childNodes ?? [],
    };
    const own = header.filter((node) => node !== this._title && node !== this._closeWrapper);
    this._container.replaceWith(...own, ...this._body.childNodes, ...footer);
    if (this._hasGeneratedId) root.removeAttribute('id');
    super._destroy();
  }
}
