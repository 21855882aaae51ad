/** `zq-toolbar`: buttons behind one tab stop. */
import {
  __registerWidget,
  BaseComponent,
  type ComponentOptions,
  Components,
  CustomElementBridge,
  createDynamicPropertyGetter,
  type Menu,
  type OptionFlags,
  setDefaultOptions,
} from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { DomUtils } from 'zqs/zqdomutils';
import type { ContextMenuGesture } from 'zqs/zqgestureutils';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import { type Chroming, getThemeChroming, LOOK_PROPERTIES } from './button-classes';
import { type Button, RovingTabStop } from './roving-tab-stop';
import './zqbutton';

export interface ToolbarProps {
  /** The visual weight of the buttons inside. By default the theme's for toolbars. */
  chroming?: Chroming;
  /** Texts for the toolbar. */
  translations?: PlainRecord;
}

type ToolbarOptions = ComponentOptions & ToolbarProps;

const WIDGET_NAME = 'zqToolbar';
const _ZQ_TOOLBAR = 'zq-toolbar';
const BUTTONS = 'zq-button, zq-menu-button';
const SETS = 'zq-buttonset-one, zq-buttonset-many';
const TOGGLES = SETS.split(', ')
  .map((set) => `${set} .zq-button`)
  .join();
const BUTTON_WIDGETS = ['zqButton', 'zqMenuButton', 'zqButtonset'];

const DISABLED_REFUSED =
  "Caller attempted to set the 'disabled' option on Toolbar, but Toolbar does not support the 'disabled' " +
  'option.  See API doc.';

export class ToolbarWidget extends BaseComponent {
  static override options: Partial<ToolbarOptions> = {};
  declare options: ToolbarOptions;
  declare _tabStop: RovingTabStop;
  declare _buttonObserver?: MutationObserver;
  declare _sizeListener: () => void;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    if (this.options.disabled) Logger.warn(DISABLED_REFUSED);
    this.element
      .attr({ [Components._ZQ_CONTAINER_ATTR]: WIDGET_NAME, role: 'toolbar' })
      .addClass(`${_ZQ_TOOLBAR} zq-component`);
    this._tabStop = new RovingTabStop();
    this._sizeListener = () => this._refreshTabindex();
    this._setup();
  }

  /** Buttons that were there first take the toolbar's chroming only now. */
  _setup(): void {
    this._on(this.element, { focusin: this._handleFocus, keydown: this._handleKey });
    this._refreshButtons();
    this._refreshTabindex();
  }

  /** Without a button that can take the focus, nobody would reach the toolbar by keyboard. */
  override _SetupResources(): void {
    super._SetupResources();
    const [element] = this.element;
    this._buttonObserver = new MutationObserver(() => this._refreshTabindex());
    const attributeFilter = ['disabled', 'aria-disabled'];
    this._buttonObserver.observe(element, { childList: true, subtree: true, attributeFilter });
    // Its size tells when a toolbar shows that was hidden.
    DomUtils.addResizeListener(element, this._sizeListener, 0, true);
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this._buttonObserver?.disconnect();
    DomUtils.removeResizeListener(this.element[0], this._sizeListener);
  }

  _isElementForm(): boolean {
    return this._IsCustomElement();
  }

  _findButtons(): Button[] {
    if (!this._isElementForm()) {
      const widgets = this.element.find('.zq-component-initnode').toArray();
      return widgets
        .filter((element) => Components.__GetWidgetConstructor(element, 'zqButton'))
        .map((element) => ({ root: element, focusable: element }));
    }
    return this.element
      .find(`${BUTTONS}, ${TOGGLES}`)
      .not(this.element.find(':is(zq-popup, zq-dialog, zq-drawer-popup) *'))
      .toArray()
      .map((root) => ({ root, focusable: getFocusablePart(root) }));
  }

  _findButton(target: EventTarget): Button | undefined {
    return this._findButtons().find(({ focusable }) => focusable === target);
  }

  _refreshTabindex(): void {
    const buttons = this._findButtons();
    const isEnabled = ({ root }: Button) => !isDisabled(root) && $(root).is(':visible');
    this._tabStop.setButtons(buttons, buttons.filter(isEnabled));
  }

  /** Lets the buttons and button sets read the chroming of their container anew. */
  _refreshButtons(): void {
    for (const element of this.element.find(`${BUTTONS}, ${SETS}, .zq-component-initnode`).toArray()) {
      const name = BUTTON_WIDGETS.find((widget) => Components.__GetWidgetConstructor(element, widget));
      if (name) Components.__GetWidgetConstructor(element, name)?.('refresh');
    }
  }

  _handleFocus({ target }: JQuery.TriggeredEvent): void {
    const button = this._findButton(target);
    if (!button) return;
    // A button that was disabled or hidden when the toolbar last looked has the focus now.
    if (!this._tabStop.root) this._refreshTabindex();
    this._tabStop.stopAt(button.focusable);
  }

  _handleKey(event: JQuery.TriggeredEvent): void {
    const { key, target } = event as unknown as KeyboardEvent & { target: HTMLElement };
    const forward = DomUtils.getReadingDirection() === 'rtl' ? 'ArrowLeft' : 'ArrowRight';
    if (key !== 'Home' && key !== 'End' && key !== 'ArrowLeft' && key !== 'ArrowRight') return;
    // Fields between the buttons need these keys for themselves.
    if (!this._findButton(target)) return;
    const next =
      key === 'Home' || key === 'End'
        ? this._tabStop.findEnd(key === 'End')
        : this._tabStop.findNeighbour(target, key === forward ? 1 : -1);
    // Radios would also move their choice by the arrow keys.
    event.preventDefault();
    next?.focus();
  }

  override _NotifyContextMenuGesture(_menu: Menu, event: Event, gesture: ContextMenuGesture): void {
    const launcher = this._tabStop.root;
    if (!launcher) return;
    const position = gesture === 'keyboard' ? { of: launcher } : {};
    this._OpenContextMenu(event, gesture, { launcher, position });
  }

  override _setOption(name: string, value: unknown, flags?: OptionFlags): this {
    if (name === 'disabled') {
      Logger.warn(`${DISABLED_REFUSED}  Ignoring the call.`);
      return this;
    }
    super._setOption(name, value, flags);
    if (name === 'chroming') this._refreshButtons();
    return this;
  }

  /** Takes in buttons that were added, removed, enabled or disabled. */
  override refresh(): void {
    super.refresh();
    this._refreshTabindex();
  }

  override _destroy(): void {
    this._tabStop.release();
    this.element
      .removeClass(`${_ZQ_TOOLBAR} zq-component`)
      .removeAttr(`${Components._ZQ_CONTAINER_ATTR} role`);
    this._refreshButtons();
  }
}

/** The native part of a button, which its structure places directly inside. */
function getFocusablePart(root: HTMLElement): HTMLElement {
  const tag = root.classList.contains('zq-button-toggle') ? 'input' : 'button';
  return root.querySelector<HTMLElement>(`:scope > ${tag}`) ?? root;
}

function isDisabled(root: HTMLElement): boolean {
  return root.classList.contains('zq-disabled');
}

__registerWidget(`zq.${WIDGET_NAME}`, BaseComponent, ToolbarWidget);
setDefaultOptions({
  [WIDGET_NAME]: { chroming: createDynamicPropertyGetter(() => getThemeChroming('toolbar')) },
});

declare global {
  interface TorvikComponents {
    /** Buttons in a row with one tab stop; the arrow keys lead from one to the next. */
    'zq-toolbar': {
      props: ToolbarProps;
      methods: Pick<ToolbarWidget, 'getNodeBySubId' | 'getSubIdByNode' | 'refresh'>;
    };
  }
}

CustomElementBridge.register('zq-toolbar', {
  metadata: {
    properties: {
      chroming: {
        ...LOOK_PROPERTIES.chroming,
        binding: { provide: [{ name: 'containerChroming', default: getThemeChroming('toolbar') }] },
      },
      translations: { type: 'object', value: {} },
    },
    methods: { getNodeBySubId: {}, getSubIdByNode: {}, refresh: {} },
    slots: {
      /** The buttons and sets of buttons. */
      '': {},
      contextMenu: {},
    },
    extension: { _WIDGET_NAME: WIDGET_NAME, _TRACK_CHILDREN: 'nearestCustomElement' },
  },
});
