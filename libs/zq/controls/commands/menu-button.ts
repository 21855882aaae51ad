import { __registerWidget, type BaseComponent, CustomElementBridge } from 'zqs/zqcomponentcore';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import { LOOK_PROPERTIES } from './button-classes';
import { BUTTON_ATTRIBUTES, type ButtonProps, ButtonWidget, makeSpan } from './push-button';

function makeArrow(): HTMLElement {
  const arrow = makeSpan('zq-button-icon zq-end zq-component-icon zq-menu-button-arrow');
  arrow.setAttribute('aria-hidden', 'true');
  return arrow;
}

/** A button that opens the menu in its slot. */
export class MenuButtonWidget extends ButtonWidget {
  declare _menu: Element | null;

  /** The menu stays beside the button's inner element: inside, a click on an item would be one on the button. */
  override _takeContent(): void {
    const [menu = null] = CustomElementUtils.getSlotMap(this.element[0]).menu ?? [];
    this._menu = menu as Element | null;
    if (this._menu) this.widget().append(this._menu);
    super._takeContent();
    // Bindings may take the page's icon away. The arrow shows while there is none.
    const { end } = this._slotIcons;
    if (end.hasChildNodes()) end.append(makeArrow());
  }

  /** Beside its text the button shows that there is more to come. */
  override _makeIcon(side: 'start' | 'end'): HTMLElement | null {
    const icon = super._makeIcon(side);
    return icon || side === 'start' || this.options.display !== 'all' ? icon : makeArrow();
  }

  override _getMenuElement(): Element | null {
    return this._menu;
  }
}

__registerWidget('zq.zqMenuButton', ButtonWidget, MenuButtonWidget);

declare global {
  interface TorvikComponents {
    /** A button that opens the menu inside it. */
    'zq-menu-button': {
      props: Omit<ButtonProps, 'onZqAction'>;
      methods: Pick<BaseComponent, 'getNodeBySubId' | 'getSubIdByNode' | 'refresh'>;
    };
  }
}

CustomElementBridge.register('zq-menu-button', {
  metadata: {
    properties: {
      label: { type: 'string' },
      ...LOOK_PROPERTIES,
    },
    methods: { getNodeBySubId: {}, getSubIdByNode: {}, refresh: {} },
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
      _KEEPS_SLOTS: true,
      _INNER_ELEM: 'button',
      _GLOBAL_TRANSFER_ATTRS: BUTTON_ATTRIBUTES,
    },
  },
});
