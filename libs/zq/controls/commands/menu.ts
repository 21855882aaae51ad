/** `zq-menu`, and the widget `zqMenu` that stands behind every menu of the toolkit. */
import {
  __registerWidget,
  BaseComponent,
  type ComponentOptions,
  Components,
  CustomElementBridge,
  createDynamicPropertyGetter,
  setDefaultOptions,
} from 'zqs/zqcomponentcore';
import type { Action } from 'zqs/zqcustomelement';
import { relocatingSlots } from 'zqs/zqcustomelement-utils';
import { DomUtils } from 'zqs/zqdomutils';
import { FocusUtils } from 'zqs/zqfocusutils';
import $ from 'zqs/zqjquery';
import {
  type AnyPosition,
  type ElementOrCollection,
  getDismissal,
  POSITION_METADATA,
  PopupService,
  PositionUtils,
  placeApart,
} from 'zqs/zqpopupcore';
import { isEnabled, type MenuItem, renderItems } from './menu-items';
import { MenuKeyboard } from './menu-keyboard';

export interface MenuOpenOptions {
  /** The element that the menu belongs to, or a selector that finds it. */
  launcher?: string | ElementOrCollection | null;
  /** Where the focus goes: to the first item or to the menu itself. */
  initialFocus?: 'firstItem' | 'menu';
  /** Either way the menu drops down from its launcher. */
  display?: 'auto' | 'dropDown';
  /** Where the menu stands. Members that are left out come from the menu's own `openOptions`. */
  position?: AnyPosition;
}

export interface MenuProps {
  /** Whether it does nothing. Default: false. */
  disabled?: boolean;
  /** How the menu opens when its opener doesn't say. */
  openOptions?: MenuOpenOptions;
  /** Raised before the menu opens. A listener that cancels it keeps the menu closed. */
  onZqBeforeOpen?: Action<{ openOptions: MenuOpenOptions }>;
  /** It has opened. */
  onZqOpen?: Action;
  /** It has closed. */
  onZqClose?: Action;
  /** Raised on the option that the user has chosen. */
  onZqAction?: Action<{ originalEvent: Event }>;
}

type MenuOptions = ComponentOptions & Pick<MenuProps, 'openOptions'>;

const WIDGET_NAME = 'zqMenu';
const OPEN_CLASS = 'zq-menu-open';
/** What has a menu to be pressed for: an item with a submenu, or the element around a button. */
const MENU_BUTTON = '[aria-haspopup], :has(> [aria-haspopup])';
/** Milliseconds that the pointer rests on an item before its submenu opens. */
const SUBMENU_DELAY = 200;

export class MenuWidget extends BaseComponent {
  declare options: MenuOptions;
  declare _items: MenuItem[];
  declare _itemObserver: MutationObserver;
  declare _keyboard: MenuKeyboard;
  declare _launcher?: HTMLElement;
  /** The menu from which this one was opened as a submenu, and the submenu that is open here. */
  declare _parent?: MenuWidget;
  declare _openSubmenu?: { menu: MenuWidget; item: MenuItem };
  /** What had the focus before the menu opened. */
  declare _previousFocus: Element | null;
  declare _leavesFocus: boolean;
  declare _wasOpenedByTouch: boolean;
  declare _hoverTimer?: number;
  /** The element of the item under the mouse, since the keyboard was last used. */
  declare _hovered?: HTMLElement;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._items = [];
    this._itemObserver = new MutationObserver(() => this._followItems());
    this._keyboard = new MenuKeyboard();
    this._wasOpenedByTouch = false;
    this.element
      .addClass('zq-menu zq-component zq-floating')
      .attr({ role: 'menu', tabindex: -1, [Components._ZQ_CONTAINER_ATTR]: WIDGET_NAME });
    this._on(this.element, {
      click: this._handleClick,
      keydown: this._handleKeyDown,
      mousemove: this._handleHover,
    });
  }

  /** The popup service moves the menu about in the page. */
  override _VerifyConnectedForSetup(): boolean {
    return true;
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this._closeNow();
  }

  /** Takes in items that were added, removed or relabelled. */
  override refresh(): void {
    super.refresh();
    this._renderItems();
  }

  _renderItems(): void {
    relocatingSlots(() => {
      this._items = renderItems(this.element[0]);
    });
    // What this has changed itself is nothing new.
    this._itemObserver.takeRecords();
  }

  /** Items may take their time, and those that are there may go, with the focus. */
  _followItems(): void {
    // An open submenu is away from its item. It comes back with another change.
    if (this._openSubmenu) return;
    this._renderItems();
    if (document.activeElement === document.body) this.element[0].focus({ preventScroll: true });
  }

  /** @param event what the user did to open the menu */
  /** Opens it. */
  open(event?: Event | null, openOptions: MenuOpenOptions = {}): void {
    if (this.options.disabled) return;
    this._closeNow();
    const options = { ...this._getWithDefaults('openOptions'), ...openOptions };
    if (!this._trigger('beforeOpen', event, { openOptions: options })) return;

    this.refresh();
    const launcher = findLauncher(options.launcher ?? event?.target);
    const position = {
      ...this._getWithDefaults('openOptions')?.position,
      ...openOptions.position,
    } as AnyPosition;
    this._launcher = launcher;
    this._previousFocus = document.activeElement;
    this._leavesFocus = false;
    this._wasOpenedByTouch = event?.type === 'touchstart';
    const [popup] = this.element;
    const target = { ...position, of: position.of ?? launcher ?? event } as AnyPosition;
    let isOutOfSight = false;
    const place = () =>
      placeApart(popup, target, (place, feedback) => {
        isOutOfSight = PositionUtils.isTargetOutOfSight(feedback);
        return place;
      });
    const service = PopupService.getInstance();
    service.open({
      popup,
      launcher,
      layerSelectors: 'zq-menu-layer',
      customElement: this._IsCustomElement(),
      events: {
        beforeOpen: () => {
          popup.classList.add(OPEN_CLASS);
          place();
        },
        afterOpen: () => {
          this._itemObserver.observe(popup, { childList: true, subtree: true });
          this._focusInitially(options.initialFocus);
          this._trigger('open', event);
        },
        beforeClose: () => popup.classList.remove(OPEN_CLASS),
        afterClose: () => this._finishClose(),
        close: () => this._closeNow(),
        remove: () => this._closeNow(),
        refresh: () => {
          this._closeIfLauncherIsGone();
          const wasInSight = !isOutOfSight;
          if (!this._isOpen() || !place()) return;
          // Whoever scrolls on goes on elsewhere.
          if (wasInSight && isOutOfSight) this._closeNow();
          else service.triggerOnDescendents(popup, 'refresh');
        },
        autoDismiss: (dismissal) => this._handleDismissal(dismissal),
      },
    });
  }

  /** Closes it. */
  close(): void {
    this._closeNow();
  }

  _isOpen(): boolean {
    return this.element.hasClass(OPEN_CLASS);
  }

  _closeNow(): void {
    window.clearTimeout(this._hoverTimer);
    if (this._isOpen()) PopupService.getInstance().closeImplicitly({ popup: this.element[0] });
  }

  _focusInitially(initialFocus?: string): void {
    const first = this._items.find(isEnabled);
    (initialFocus === 'firstItem' && first ? first.anchor : this.element[0]).focus({ preventScroll: true });
  }

  /** Gives the focus back, unless it has found a new place by itself. */
  _finishClose(): void {
    const { _parent: parent, _previousFocus: previousFocus } = this;
    this._itemObserver.disconnect();
    this._openSubmenu = undefined;
    if (parent?._openSubmenu?.menu === this) {
      parent._openSubmenu.item.anchor.setAttribute('aria-expanded', 'false');
      parent._openSubmenu = undefined;
    }
    this._parent = undefined;
    const isLost =
      document.activeElement === document.body || this.element[0].contains(document.activeElement);
    if (!this._leavesFocus && isLost) {
      const targets = [previousFocus, this._launcher].filter(
        (element) => element instanceof HTMLElement && element.isConnected && element !== document.body,
      ) as HTMLElement[];
      // Collections take the tab stop from the item that had the focus.
      const target = targets.map(getFocusTarget).find((element) => element !== null);
      target?.focus({ preventScroll: true });
    }
    this._trigger('close');
  }

  _closeIfLauncherIsGone(): void {
    if (this._launcher && !this._launcher.isConnected) this._closeNow();
  }

  _handleDismissal(event: Event): void {
    // A button keeps its menu open until it is pressed; anything else that has a context menu is just the page.
    const launcher = this._launcher?.matches(MENU_BUTTON) ? this._launcher : null;
    const dismissal = getDismissal(event, this.element[0], launcher);
    if (dismissal === 'stay') return;
    this._leavesFocus = dismissal === 'closeWithoutFocus';
    this._closeNow();
  }

  _findItem(node: EventTarget | null): MenuItem | undefined {
    return this._items.find(({ anchor }) => anchor.contains(node as Node));
  }

  _handleClick(event: JQuery.TriggeredEvent): void {
    const item = this._findItem(event.target);
    if (!item) return;
    // The anchors lead nowhere: a router would take the address "#" for one of its own.
    event.preventDefault();
    event.stopPropagation();
    this._choose(item, event.originalEvent as Event);
  }

  _handleKeyDown(jQueryEvent: JQuery.TriggeredEvent): void {
    this._hovered = undefined;
    const event = jQueryEvent.originalEvent as KeyboardEvent;
    const current = this._findItem(document.activeElement);
    const command = this._keyboard.read(event, this._items, current);
    if (!command) return;
    event.stopPropagation();
    if (command === 'leave') {
      this._getRootMenu()._closeNow();
      return;
    }
    event.preventDefault();
    if (typeof command === 'object') command.to.anchor.focus();
    else if (command === 'close' || (command === 'closeSubmenu' && this._parent)) this._closeNow();
    else if (current && (command === 'choose' || current.submenu)) this._choose(current, event);
  }

  /**
   * The item to which the mouse moves has the focus; its submenu opens when the mouse stays. Items that the keyboard
   * scrolls below a mouse at rest are left alone.
   */
  _handleHover({ target, timeStamp }: JQuery.TriggeredEvent): void {
    if (this._hovered?.contains(target as Node) || DomUtils.recentTouchEnd(timeStamp)) return;
    const item = this._findItem(target);
    this._hovered = item?.element;
    if (!item) return;
    window.clearTimeout(this._hoverTimer);
    if (!isEnabled(item)) return;
    if (this._openSubmenu?.item.element !== item.element) item.anchor.focus({ preventScroll: true });
    this._hoverTimer = window.setTimeout(() => {
      if (this._openSubmenu?.item.element === item.element) return;
      this._openSubmenu?.menu._closeNow();
      if (item.submenu) this._showSubmenu(item, undefined, 'menu');
    }, SUBMENU_DELAY);
  }

  _choose(item: MenuItem, event: Event): void {
    if (!isEnabled(item)) return;
    if (item.submenu) {
      this._showSubmenu(item, event, 'firstItem');
      return;
    }
    const root = this._getRootMenu();
    // Several boxes can be checked in one go.
    const staysOpen = item.anchor.hasAttribute('aria-checked');
    // First, so that the event passes the menus around this one, and finds the focus where the user left it.
    if (!staysOpen) root._closeNow();
    if (this._IsCustomElement()) {
      const detail = { originalEvent: event };
      item.element.dispatchEvent(new CustomEvent('zqAction', { bubbles: true, detail }));
    } else root._trigger('select', event, { item: $(item.element) });
  }

  _showSubmenu(item: MenuItem, event: Event | undefined, initialFocus: 'firstItem' | 'menu'): void {
    const menu = getMenuWidget(item.submenu!);
    if (this._openSubmenu?.menu === menu) {
      menu._focusInitially(initialFocus);
      return;
    }
    this._openSubmenu?.menu._closeNow();
    // Submenus that are elements know of it, and may have been given another place.
    const own = menu._IsCustomElement() ? menu._getWithDefaults('openOptions')?.position : null;
    const position = { my: 'start top', at: 'end top', collision: 'flipfit', ...own } as AnyPosition;
    menu.open(event, { launcher: item.anchor, initialFocus, position });
    if (!menu._isOpen()) return;
    menu._parent = this;
    this._openSubmenu = { menu, item };
    item.anchor.setAttribute('aria-expanded', 'true');
  }

  _getRootMenu(): MenuWidget {
    return this._parent?._getRootMenu() ?? this;
  }

  /** Whether the browser may still make up mouse events for the touch that has opened the menu. */
  __contextMenuPressHoldJustEnded(): boolean {
    return this._wasOpenedByTouch && DomUtils.recentTouchEnd();
  }
}

function getMenuWidget(element: HTMLElement): MenuWidget {
  const getWidget = () => Components.__GetWidgetConstructor(element, WIDGET_NAME)?.('instance') as MenuWidget;
  if (!getWidget()) ($(element) as unknown as Record<string, () => void>)[WIDGET_NAME]();
  return getWidget();
}

function findLauncher(launcher: unknown): HTMLElement | undefined {
  const [element] = typeof launcher === 'string' ? $(document).find(launcher) : $(launcher as HTMLElement);
  return element instanceof HTMLElement ? element : undefined;
}

function getFocusTarget(element: HTMLElement): HTMLElement | null {
  return FocusUtils.isFocusable(element) ? element : FocusUtils.getFirstTabStop(element);
}

__registerWidget(`zq.${WIDGET_NAME}`, BaseComponent, MenuWidget);

const BELOW_LAUNCHER = {
  my: { horizontal: 'start', vertical: 'top' },
  at: { horizontal: 'start', vertical: 'bottom' },
  offset: { x: 0, y: 0 },
  collision: 'flipfit',
};

setDefaultOptions({
  [WIDGET_NAME]: {
    openOptions: {
      position: createDynamicPropertyGetter(({ isCustomElement, element }) => {
        if (!isCustomElement) return { my: 'start top', at: 'start bottom', collision: 'flipfit' };
        const isSubmenu = element.parentElement?.closest(
          `[${Components._ZQ_CONTAINER_ATTR}="${WIDGET_NAME}"]`,
        );
        return isSubmenu ? { ...BELOW_LAUNCHER, at: { horizontal: 'end', vertical: 'top' } } : BELOW_LAUNCHER;
      }),
    },
  },
});

declare global {
  interface TorvikComponents {
    /** A menu of options, which may hold menus of their own. */
    'zq-menu': {
      props: MenuProps;
      methods: Pick<MenuWidget, 'open' | 'close' | 'getNodeBySubId' | 'getSubIdByNode' | 'refresh'>;
    };
  }
}

CustomElementBridge.register('zq-menu', {
  metadata: {
    properties: {
      disabled: { type: 'boolean', value: false },
      openOptions: {
        type: 'object',
        properties: {
          launcher: { type: 'string|object|null' },
          initialFocus: { type: 'string', enumValues: ['firstItem', 'menu'] },
          display: { type: 'string', enumValues: ['auto', 'dropDown'] },
          position: POSITION_METADATA,
        },
      },
    },
    events: {
      zqBeforeOpen: { bubbles: true, cancelable: true },
      zqOpen: { bubbles: true },
      zqClose: { bubbles: true },
      zqAction: { bubbles: true },
    },
    methods: { open: {}, close: {}, getNodeBySubId: {}, getSubIdByNode: {}, refresh: {} },
    slots: {
      /** The items, each a `zq-option`, a `zq-menu-select-many` or, for a submenu, a `zq-menu`. */
      '': {},
    },
    extension: { _WIDGET_NAME: WIDGET_NAME, _TRACK_CHILDREN: 'nearestCustomElement' },
  },
});
