import { getSlotNodes } from 'zqs/zqbindslots';
import { __registerWidget, CustomElementBridge } from 'zqs/zqcomponentcore';
import { Context } from 'zqs/zqcontext';
import { LOOK_PROPERTIES } from './button-classes';
import { BUTTON_ATTRIBUTES, type ButtonProps, ButtonWidget, makeSpan } from './push-button';

/** A button that opens the menu in its slot. */
export class MenuButtonWidget extends ButtonWidget {
  declare _menu?: Element | null;
  declare _menuObserver?: MutationObserver;

  /** The menu stays beside the button's inner element: inside, a click on an item would be one on the button. */
  override _takeContent(): void {
    this.widget()[0].append(...getSlotNodes(this.element[0], 'menu'));
    super._takeContent();
  }

  override _SetupResources(): void {
    super._SetupResources();
    this._menuObserver = new MutationObserver(() => this._followMenu());
    this._menuObserver.observe(this.widget()[0], { childList: true });
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this._menuObserver?.disconnect();
  }

  /** Bindings give the button another menu, as for another record. */
  _followMenu(): void {
    const previous = this._menu;
    if (this._getMenuElement() === previous) return;
    this._ReleaseResources();
    this._SetupResources();
  }

  /** Beside its text the button shows that there is more to come. */
  override _makeIcon(side: 'start' | 'end'): HTMLElement | null {
    const icon = super._makeIcon(side);
    if (icon || side === 'start' || this.options.display !== 'all') return icon;
    const arrow = makeSpan('zq-button-icon zq-end zq-component-icon zq-menu-button-arrow');
    arrow.setAttribute('aria-hidden', 'true');
    return arrow;
  }

  override _getMenuElement(): Element | null {
    const [root] = this.widget();
    const layer = this._menu?.parentElement;
    // An open menu is elsewhere in the page, and comes back to its place.
    const isOpen = layer && Context.getParentElement(layer) === root;
    if (!isOpen) this._menu = root.querySelector(':scope > [slot="menu"]');
    return this._menu ?? null;
  }
}

__registerWidget('zq.zqMenuButton', ButtonWidget, MenuButtonWidget);

declare global {
  interface TorvikComponents {
    /** A button that opens the menu inside it. */
    'zq-menu-button': { props: Omit<ButtonProps, 'onZqAction'>; methods: { refresh(): void } };
  }
}

CustomElementBridge.register('zq-menu-button', {
  metadata: {
    properties: {
      label: { type: 'string' },
      ...LOOK_PROPERTIES,
    },
    methods: { refresh: {} },
    slots: {
      /** The text of the button. */
      '': {},
      /** An icon before the text. */
      startIcon: {},
      /** An icon after the text. */
      endIcon: {},
      /** The `zq-menu` that the button opens. */
      menu: {},
      contextMenu: {},
    },
    extension: {
      _WIDGET_NAME: 'zqMenuButton',
      _INNER_ELEM: 'button',
      _GLOBAL_TRANSFER_ATTRS: BUTTON_ATTRIBUTES,
    },
  },
});
