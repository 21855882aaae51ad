/** `zq-swipe-actions`: an item of a list whose actions a finger uncovers. */

import { CONTEXT_ATTR } from 'zqs/zqattributes';
import {
  __registerWidget,
  type Action,
  BaseComponent,
  type ComponentOptions,
  CustomElementBridge,
} from 'zqs/zqcomponentcore';
import { Config } from 'zqs/zqconfig';
import { Context } from 'zqs/zqcontext';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import type { OptionElement } from 'zqs/zqoption';
import 'zqs/zqoption';
import type { TemplateEngine } from 'zqs/zqtemplateengine-utils';
import { OffcanvasUtils } from './zqoffcanvas';
import { DEFAULT_ACTION, setupSwipeActions, tearDownSwipeActions } from './zqswipetoreveal';

type Side = 'start' | 'end';

export interface SwipeActionsProps {
  /** Texts that replace the toolkit's own. */
  translations?: {
    ariaShowStartActionsDescription?: string;
    ariaShowEndActionsDescription?: string;
    ariaHideActionsDescription?: string;
  };
  /** Raised on the chosen option. */
  onZqAction?: Action<{ originalEvent?: Event }>;
}

const OPTION = 'zq-option';
const HIDDEN_CLASS = 'zq-helper-hidden-accessible';
const LINK_CLASS = 'zq-swipeactions-accessible-link';

class SwipeActionsWidget extends BaseComponent {
  declare options: ComponentOptions & SwipeActionsProps;
  /** By drawer, what its actions are made of. */
  declare _drawers: Map<HTMLElement, HTMLTemplateElement>;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._drawers = new Map();
    this._setup();
  }

  _setup(): void {
    const [root] = this.element;
    root.classList.add('zq-offcanvas-inner-wrapper', 'zq-swipeactions', 'zq-component');
    root.parentElement?.classList.add('zq-offcanvas-outer-wrapper');
    const slots = CustomElementUtils.getSlotMap(root);
    for (const side of ['start', 'end'] as const) {
      const [template] = slots[side] ?? [];
      if (template instanceof HTMLTemplateElement) this._createDrawer(side, template);
    }
    this._on(this.element, {
      zqpanstart: (event) => {
        if (this._drawers.has(event.target) && !event.isDefaultPrevented())
          this._renderOffcanvas(event.target);
      },
      zqdefaultaction: ({ target }) => {
        const option = target.querySelector(DEFAULT_ACTION);
        if (option) this._raiseAction(option);
      },
      click: (event) => {
        // What holds the item must not take the choice of an action for a choice of the item.
        if (this._handleAction(event)) event.stopPropagation();
      },
      keydown: (event) => {
        const isPress = event.key === 'Enter' || event.key === ' ';
        if (isPress && this._handleAction(event)) event.preventDefault();
      },
    });
  }

  _createDrawer(side: Side, template: HTMLTemplateElement): void {
    const drawer = document.createElement('div');
    drawer.className = `zq-offcanvas-${side}`;
    this._drawers.set(drawer, template);
    this.element.append(drawer, this._createLink(drawer, side));
  }

  /** For those who can't swipe. */
  _createLink(drawer: HTMLElement, side: Side): HTMLElement {
    const showText = this.getTranslatedString(
      side === 'start' ? 'ariaShowStartActionsDescription' : 'ariaShowEndActionsDescription',
    );
    const link = document.createElement('a');
    link.href = '#';
    link.className = HIDDEN_CLASS;
    link.textContent = showText;
    link.addEventListener('focus', () => this._showLinks(true));
    link.addEventListener('blur', () => this._showLinks(false));
    link.addEventListener('click', async (event) => {
      // It leads nowhere: a router would take the address for one of its own.
      event.preventDefault();
      event.stopPropagation();
      if (drawer.childElementCount === 0) await this._renderOffcanvas(drawer);
      link.textContent = this.getTranslatedString('ariaHideActionsDescription');
      await OffcanvasUtils.toggle({ selector: drawer, displayMode: 'push' });
    });
    $(drawer).on('zqclose', () => {
      link.textContent = showText;
    });
    return link;
  }

  override _SetupResources(): void {
    super._SetupResources();
    for (const drawer of this._drawers.keys()) setupSwipeActions(drawer);
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    for (const drawer of this._drawers.keys()) tearDownSwipeActions(drawer);
  }

  /** Makes the actions of a drawer anew. Resolves when they are ready. */
  async _renderOffcanvas(drawer: HTMLElement): Promise<void> {
    const element = this._GetCustomElement();
    const template = this._drawers.get(drawer) as HTMLTemplateElement;
    const endBusyState = Context.getContext(element)
      .getBusyContext()
      .addBusyState({ description: 'rendering zqoptions' });
    drawer.setAttribute('role', 'toolbar');
    drawer.setAttribute(CONTEXT_ATTR, '');
    try {
      const engine = await getTemplateEngine(element);
      for (const option of $(drawer).children(OPTION)) {
        engine.clean(option);
        option.remove();
      }
      const nodes = engine.execute(element, template, {}, null, drawer) as Node[];
      const options = nodes.filter((node) => node instanceof HTMLElement && node.localName === OPTION);
      for (const option of options) Object.assign(option, { customOptionRenderer: renderAction });
      drawer.append(...options);
      await Context.getContext(drawer).getBusyContext().whenReady();
    } finally {
      endBusyState();
    }
  }

  /** Closes the actions and tells which one was chosen. Answers false when the event is for none. */
  _handleAction(event: JQuery.TriggeredEvent, target?: OptionElement): boolean {
    const option = target ?? (event.target as Element).closest<OptionElement>(OPTION);
    const drawer = option?.parentElement;
    if (!option || !drawer || !this._drawers.has(drawer)) return false;
    if (!option.disabled) this._act(drawer, option, event, !target);
    return true;
  }

  async _act(
    drawer: HTMLElement,
    option: OptionElement,
    { originalEvent }: JQuery.TriggeredEvent,
    movesFocus: boolean,
  ): Promise<void> {
    try {
      await OffcanvasUtils.close({ selector: drawer });
    } catch {
      // The drawer stays open, so nothing was chosen.
      return;
    }
    this._raiseAction(option, originalEvent);
    if (movesFocus) this.element[0].parentElement?.focus();
  }

  /** Runs an action by the name in its "data-zq-action". */
  async _doAction(action: string): Promise<void> {
    const find = () =>
      [...this.element[0].querySelectorAll<HTMLElement>(OPTION)].find(
        ({ dataset }) => dataset.zqAction === action,
      );
    let option = find();
    for (const drawer of this._drawers.keys()) {
      if (option || drawer.childElementCount > 0) continue;
      await this._renderOffcanvas(drawer);
      option = find();
    }
    if (option) this._raiseAction(option);
  }

  _raiseAction(option: Element, originalEvent?: Event): void {
    const detail = originalEvent ? { originalEvent } : {};
    DomUtils.dispatchEvent(option, new CustomEvent('zqAction', { bubbles: true, cancelable: true, detail }));
  }

  /** Both at once, since both may be needed. */
  _showLinks(isShown: boolean): void {
    for (const link of this.element[0].querySelectorAll(`a:is(.${HIDDEN_CLASS}, .${LINK_CLASS})`)) {
      link.className = isShown ? LINK_CLASS : HIDDEN_CLASS;
    }
  }
}

async function getTemplateEngine(customElement: HTMLElement): Promise<TemplateEngine> {
  try {
    return (await Config.__getTemplateEngine({ customElement })) as TemplateEngine;
  } catch (reason) {
    throw new Error(`Error loading template engine: ${reason}`);
  }
}

/** An option shows as it stands. It only has to be within reach of keys and screen readers. */
function renderAction(option: OptionElement): void {
  option.setAttribute('role', 'button');
  option.setAttribute('aria-disabled', String(Boolean(option.disabled)));
  option.tabIndex = 0;
}

declare global {
  interface TorvikComponents {
    /**
     * A row that a swipe opens, to show its actions.
     * @zqmetadata styleClasses [
     *   { name: 'zq-swipetoreveal-default', description: 'On an action: a swipe over the whole row chooses it.' },
     * ]
     */
    'zq-swipe-actions': {
      props: SwipeActionsProps;
      methods: Pick<BaseComponent, 'refresh' | 'getNodeBySubId' | 'getSubIdByNode'>;
    };
  }
}

__registerWidget('zq.zqSwipeActions', BaseComponent, SwipeActionsWidget);
CustomElementBridge.register('zq-swipe-actions', {
  metadata: {
    properties: {
      translations: {
        type: 'object',
        properties: {
          ariaShowStartActionsDescription: { type: 'string' },
          ariaShowEndActionsDescription: { type: 'string' },
          ariaHideActionsDescription: { type: 'string' },
        },
      },
    },
    events: { zqAction: { bubbles: true } },
    methods: { refresh: {}, getNodeBySubId: {}, getSubIdByNode: {} },
    slots: {
      /** What the item shows. */
      '': {},
      /** A template with the actions at the start of the item, each a `zq-option`. */
      start: {},
      /** A template with the actions at the end of the item, each a `zq-option`. */
      end: {},
    },
    extension: { _WIDGET_NAME: 'zqSwipeActions', _KEEPS_SLOTS: true },
  },
});
