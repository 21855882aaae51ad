/** `zq-button`, and the widget `zqButton` that stands behind every push button. */
import { getSlotNodes } from 'zqs/zqbindslots';
import {
  __registerWidget,
  BaseComponent,
  type ComponentOptions,
  CustomElementBridge,
  createDynamicPropertyGetter,
  type OptionFlags,
  setDefaultOptions,
} from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import type { Action } from 'zqs/zqcustomelement';
import $ from 'zqs/zqjquery';
import {
  _getDisplayOptionClass,
  type ButtonLook,
  getChromingClass,
  inheritChroming,
  LOOK_PROPERTIES,
  setLookClasses,
} from './button-classes';
import { MenuLauncher } from './menu-launcher';
import { setup as makeKeyboardButton } from './zqnocompbutton';

export interface ButtonProps extends ButtonLook {
  /** The button's text. Without it, the content of the element is the text. */
  label?: string | null;
  /** Raised when the user activates the button. */
  onZqAction?: Action;
}

export interface ButtonOptions extends ComponentOptions, ButtonLook {
  label?: string | null;
  /** Style classes of the icons before and after the text, where no slots give them. */
  icons?: { start?: string | null; end?: string | null } | null;
  /** Finds the menu that the button opens. */
  menu?: string | null;
}

const HIDDEN_TEXT_CLASS = 'zq-helper-hidden-accessible';

export function makeSpan(className: string, ...content: Node[]): HTMLSpanElement {
  const span = document.createElement('span');
  span.className = className;
  span.append(...content);
  return span;
}

/** Bindings may have taken the page's own icon away. What stands around it keeps their place. */
function hasIcon(icon: HTMLElement | null): boolean {
  return icon !== null && (icon.classList.contains('zq-component-icon') || icon.childElementCount > 0);
}

export class ButtonWidget extends BaseComponent {
  static override options: Partial<ButtonOptions> = {
    disabled: false,
    label: null,
    display: 'all',
    icons: null,
    menu: null,
  };
  declare options: ButtonOptions;
  /** Holds what the page put into the button, besides its icons, while a label shows in its place. */
  declare _content: DocumentFragment;
  declare _showsContent: boolean;
  /** Around what the page gave for them, which its bindings may make and take away. */
  declare _slotIcons: { start: HTMLElement; end: HTMLElement };
  declare _text: HTMLSpanElement;
  declare _menuLauncher?: MenuLauncher;

  /** An application's own button may be disabled already. */
  override _InitOptions(originalDefaults: PlainRecord, constructorOptions: PlainRecord): void {
    super._InitOptions(originalDefaults, constructorOptions);
    if (this._IsCustomElement() || constructorOptions.disabled !== undefined) return;
    this.options.disabled = this.element[0].hasAttribute('disabled');
  }

  override _ComponentCreate(): void {
    super._ComponentCreate();
    const root = this.widget();
    root.addClass('zq-button zq-component');
    this._takeContent();
    this._makeOperable();
    const afterToggle = () => this._showRest();
    this._AddHoverable({ element: root, afterToggle });
    this._AddActiveable({ element: root, afterToggle });
    this._focusable({ element: root, applyHighlight: true });
    this._render();
  }

  override _SetupResources(): void {
    super._SetupResources();
    const menu = this._getMenuElement();
    if (menu) this._menuLauncher = new MenuLauncher(this.element[0], menu);
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this._menuLauncher?.release();
    this._menuLauncher = undefined;
  }

  _getMenuElement(): Element | null {
    const { menu } = this.options;
    return menu ? ($(document).find(menu)[0] ?? null) : null;
  }

  _takeContent(): void {
    const [element] = this.element;
    this._slotIcons = {
      start: makeSpan('zq-button-icon zq-start', ...getSlotNodes(element, 'startIcon')),
      end: makeSpan('zq-button-icon zq-end', ...getSlotNodes(element, 'endIcon')),
    };
    const observer = new MutationObserver(() => this._render());
    for (const icon of Object.values(this._slotIcons)) observer.observe(icon, { childList: true });
    this._content = document.createDocumentFragment();
    this._content.append(...element.childNodes);
    this._showsContent = false;
    this._text = makeSpan('zq-button-text');
  }

  /** An icon or text that a virtual-DOM tree adds later, or in place of another one. */
  override __getContentElement(child: Node): Element | undefined {
    const slot = child instanceof Element ? child.slot : '';
    if (slot === '') return this._showsContent ? this._text : undefined;
    const { start, end } = this._slotIcons;
    const icon = { startIcon: start, endIcon: end }[slot];
    if (icon && !icon.hasChildNodes()) {
      // Brings it into the button, where the tree can fill it.
      icon.append('');
      this._render();
      icon.replaceChildren();
    }
    return icon;
  }

  _renderText(): void {
    const { label } = this.options;
    if (label != null) {
      this._putContentAside();
      const [text, ...others] = this._text.childNodes;
      // The node stays: in Safari, it is what was pressed. Browsers that translate the page put elements in its place.
      if (text instanceof Text && others.length === 0) text.nodeValue = label;
      else this._text.textContent = label;
    } else if (!this._showsContent) {
      this._text.replaceChildren(this._content);
      this._showsContent = true;
    }
  }

  /** The page's bindings add nodes to the content and take others away, so it stays in one piece. */
  _putContentAside(): void {
    if (this._showsContent) this._content.append(...this._text.childNodes);
    this._showsContent = false;
  }

  /** Native buttons and links bring their keyboard along; whatever else an application chose gets one. */
  _makeOperable(): void {
    const [element] = this.element;
    if (element instanceof HTMLButtonElement) {
      // Without it the button would send the form that it is in.
      if (!element.hasAttribute('type')) element.type = 'button';
    } else if (!element.matches('input, a[href]')) {
      element.setAttribute('role', 'button');
      element.tabIndex = 0;
      makeKeyboardButton(element);
    }
    if (this._IsCustomElement()) {
      // Not by the DOM utility library, which hides from its listeners the click that its own `click()` makes.
      element.addEventListener('click', (event) => this._handleClick(event));
    } else this._on(true, this.element, { click: this._handleClick });
    // The page may have changed the text since it was rendered.
    this._on(this.element, { mouseenter: this._showTooltip });
  }

  _handleClick(event: Event | JQuery.TriggeredEvent): void {
    if (this.options.disabled) {
      event.preventDefault();
      // Only native buttons keep the page from hearing of it.
      event.stopImmediatePropagation();
    } else if (this._IsCustomElement() && !this._menuLauncher) this._trigger('action', event);
  }

  _render(): void {
    const { display, chroming, disabled } = this.options;
    const [element] = this.element;
    const icons = { start: this._makeIcon('start'), end: this._makeIcon('end') };
    this._renderText();

    const [hasStart, hasEnd] = [hasIcon(icons.start), hasIcon(icons.end)];
    const isIconOnly = display === 'icons' && (hasStart || hasEnd);
    this._text.classList.toggle(HIDDEN_TEXT_CLASS, isIconOnly);
    this._showTooltip();
    const frame = this._text.parentElement ?? makeSpan('zq-button-label', this._text);
    this._placeIcon(icons.start, this._text.previousSibling, 'before');
    this._placeIcon(icons.end, this._text.nextSibling, 'after');
    if (frame.parentNode !== element || element.childNodes.length > 1) element.replaceChildren(frame);

    const displayClass = _getDisplayOptionClass(display, hasStart, hasEnd);
    setLookClasses(this.widget()[0], getChromingClass(chroming), displayClass);
    this._setOptionDisabled(disabled);
  }

  /** What shows already stays, as does the text: browsers make no click of a press on what goes meanwhile. */
  _placeIcon(icon: HTMLElement | null, shown: ChildNode | null, place: 'before' | 'after'): void {
    if (icon && shown?.isEqualNode(icon)) return;
    shown?.remove();
    if (icon) this._text[place](icon);
  }

  _makeIcon(side: 'start' | 'end'): HTMLElement | null {
    if (this.options.display === 'label') return null;
    const ownIcon = this._slotIcons[side];
    if (ownIcon.hasChildNodes()) return ownIcon;
    const classes = this.options.icons?.[side];
    if (!classes) return null;
    const icon = makeSpan(`zq-button-icon zq-${side}`);
    icon.setAttribute('aria-hidden', 'true');
    icon.classList.add('zq-component-icon', ...classes.split(/\s+/).filter(Boolean));
    return icon;
  }

  /** An icon alone tells little: its button's text shows on hovering, unless the page gave another tooltip. */
  _showTooltip(): void {
    const [element] = this.element;
    const isIconOnly = this._text.classList.contains(HIDDEN_TEXT_CLASS);
    const text = this._text.textContent?.trim();
    if (isIconOnly && text && (!element.title || element.dataset.zqTooltip === element.title)) {
      element.title = text;
      element.dataset.zqTooltip = text;
    } else if (element.dataset.zqTooltip !== undefined) {
      if (element.dataset.zqTooltip === element.title) element.removeAttribute('title');
      delete element.dataset.zqTooltip;
    }
  }

  override _setOptionDisabled(disabled: unknown): void {
    super._setOptionDisabled(disabled);
    const [element] = this.element;
    const isDisabled = Boolean(disabled);
    if (element instanceof HTMLButtonElement || element instanceof HTMLInputElement) {
      element.disabled = isDisabled;
    } else if (isDisabled !== element.hasAttribute('aria-disabled')) {
      this.element.attr('aria-disabled', isDisabled ? 'true' : null);
      element.tabIndex = isDisabled ? -1 : 0;
    }
    const root = this.widget();
    root.toggleClass('zq-enabled', !isDisabled);
    if (isDisabled) root.removeClass('zq-hover zq-active');
    this._showRest();
  }

  /** Says that nothing is going on with the button. */
  _showRest(): void {
    const { classList } = this.widget()[0];
    const isBusy = ['zq-disabled', 'zq-hover', 'zq-active'].some((state) => classList.contains(state));
    classList.toggle('zq-default', !isBusy);
  }

  override _setOption(name: string, value: unknown, flags?: OptionFlags): this {
    super._setOption(name, value, flags);
    if (['label', 'display', 'chroming', 'icons'].includes(name)) this._render();
    if (name === 'menu') {
      this._ReleaseResources();
      this._SetupResources();
    }
    return this;
  }

  /** Takes in the chroming of the container that now stands around the button. */
  override refresh(): void {
    super.refresh();
    this._propertyContext = undefined;
    this._render();
  }

  override _destroy(): void {
    const { start, end } = this._slotIcons;
    this._putContentAside();
    this.element[0].replaceChildren(...start.childNodes, this._content, ...end.childNodes);
  }
}

__registerWidget('zq.zqButton', BaseComponent, ButtonWidget);
setDefaultOptions({
  zqButton: { chroming: createDynamicPropertyGetter(({ element }) => inheritChroming(element)) },
});

declare global {
  interface TorvikComponents {
    /** A button, which tells with "zqAction" that somebody wants its action. It doesn't send the form that it is in. */
    'zq-button': {
      props: ButtonProps;
      methods: Pick<BaseComponent, 'getNodeBySubId' | 'getSubIdByNode' | 'refresh'>;
    };
  }
}

/** Attributes of the page that belong on what takes the focus. */
export const BUTTON_ATTRIBUTES = [
  'accesskey',
  'aria-describedby',
  'aria-label',
  'aria-labelledby',
  'tabindex',
  'title',
];

CustomElementBridge.register('zq-button', {
  metadata: {
    properties: {
      label: { type: 'string' },
      ...LOOK_PROPERTIES,
    },
    methods: { getNodeBySubId: {}, getSubIdByNode: {}, refresh: {} },
    events: { zqAction: {} },
    slots: {
      /** The text of the button. */
      '': {},
      /** An icon before the text. */
      startIcon: {},
      /** An icon after the text. */
      endIcon: {},
      contextMenu: {},
    },
    extension: {
      _WIDGET_NAME: 'zqButton',
      _INNER_ELEM: 'button',
      _GLOBAL_TRANSFER_ATTRS: [...BUTTON_ATTRIBUTES, 'aria-expanded', 'aria-haspopup', 'aria-pressed'],
    },
  },
});
