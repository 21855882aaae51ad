/** `zq-swipe-actions`: an item of a list whose actions a finger uncovers. */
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
import type { TemplateEngine } from 'zqs/zqtemplateengine-utils';
import { OffcanvasUtils } from './zqoffcanvas';
import { setupSwipeActions, tearDownSwipeActions } from './zqswipetoreveal';
import 'zqs/zqoption';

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

class SwipeActionsWidget extends BaseComponent {
  declare options: ComponentOptions & SwipeActionsProps;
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
      zqpanstart: ({ target }) => {
        if (this._drawers.has(target)) this._renderOffcanvas(target);
      },
      click: (event) => this._handleAction(event),
    });
  }

  _createDrawer(side: Side, template: HTMLTemplateElement): void {
    const drawer = document.createElement('div');
    drawer.className = `zq-offcanvas-${side}`;
    this._drawers.set(drawer, template);
    const link = document.createElement('a');
    link.href = '#';
    link.className = HIDDEN_CLASS;
    link.textContent = this.getTranslatedString(
      `ariaShow${side === 'start' ? 'Start' : 'End'}ActionsDescription`,
    );
    link.addEventListener('focus', () => this._showAccessibleLinks());
    link.addEventListener('click', (event) => {
      // It leads nowhere: a router would take the address for one of its own.
      event.preventDefault();
      event.stopPropagation();
      this._show(drawer);
    });
    this.element.append(drawer, link);
  }

  override _SetupResources(): void {
    super._SetupResources();
    for (const drawer of this._drawers.keys()) {
      setupSwipeActions(drawer, { runDefaultAction: () => this._runDefaultAction(drawer) });
    }
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    for (const drawer of this._drawers.keys()) tearDownSwipeActions(drawer);
  }

  /** Shows the actions to those who can't swipe. */
  async _show(drawer: HTMLElement): Promise<void> {
    await this._renderOffcanvas(drawer);
    await OffcanvasUtils.open({ selector: drawer, displayMode: 'push' });
  }

  /** Makes the options of a drawer anew. */
  async _renderOffcanvas(drawer: HTMLElement): Promise<void> {
    const element = this._GetCustomElement();
    const endBusyState = Context.getContext(element)
      .getBusyContext()
      .addBusyState({ description: 'rendering zqoptions' });
    drawer.setAttribute('role', 'toolbar');
    drawer.setAttribute('data-zq-context', '');
    try {
      const engine = (await Config.__getTemplateEngine({ customElement: element })) as TemplateEngine;
      $(drawer).children(OPTION).remove();
      const template = this._drawers.get(drawer)!;
      const nodes = engine.execute(element, template, {}, null, drawer) as Node[];
      const options = nodes.filter((node) => node instanceof HTMLElement && node.localName === OPTION);
      drawer.append(...options);
      for (const option of options as HTMLElement[]) makeOperable(option);
      await Context.getContext(drawer).getBusyContext().whenReady();
    } catch (reason) {
      throw new Error(`Error loading template engine: ${reason}`);
    } finally {
      endBusyState();
    }
  }

  /** Closes the actions and tells which one was chosen. Answers false when the event is for none. */
  _handleAction(event: JQuery.TriggeredEvent, target?: HTMLElement): boolean {
    const option = target ?? (event.target as Element).closest<HTMLElement>(OPTION);
    const drawer = option?.parentElement;
    if (!option || !drawer || !this._drawers.has(drawer)) return false;
    OffcanvasUtils.close({ selector: drawer }).then(
      () => {
        this._raiseAction(option, event.originalEvent as Event | undefined);
        if (!target) this.element[0].parentElement?.focus();
      },
      // The drawer stays open, so nothing was chosen.
      () => {},
    );
    return true;
  }

  /** Runs an action by the name in its "data-zq-action". */
  async _doAction(action: string): Promise<void> {
    for (const drawer of [undefined, ...this._drawers.keys()]) {
      if (drawer && drawer.childElementCount === 0) await this._renderOffcanvas(drawer);
      const options = this.element[0].querySelectorAll<HTMLElement>(OPTION);
      const option = [...options].find(({ dataset }) => dataset.zqAction === action);
      if (option) {
        this._raiseAction(option);
        return;
      }
    }
  }

  /** The first action is what a swipe all the way does. */
  _runDefaultAction(drawer: HTMLElement): void {
    const option = drawer.querySelector<HTMLElement>(OPTION);
    if (option) this._raiseAction(option);
  }

  _raiseAction(option: HTMLElement, originalEvent?: Event): void {
    const detail = originalEvent ? { originalEvent } : {};
    DomUtils.dispatchEvent(option, new CustomEvent('zqAction', { bubbles: true, cancelable: true, detail }));
  }

  /** Side by side, since both may be needed. */
  _showAccessibleLinks(): void {
    let offset = 0;
    for (const link of this.element[0].querySelectorAll<HTMLElement>(`a.${HIDDEN_CLASS}`)) {
      link.style.left = `${offset}px`;
      link.className = 'zq-swipeactions-accessible-link';
      offset += link.offsetWidth + 5;
    }
  }
}

function makeOperable(option: HTMLElement): void {
  option.setAttribute('role', 'button');
  option.tabIndex = 0;
  option.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    option.click();
  });
}

declare global {
  interface TorvikComponents {
    'zq-swipe-actions': { props: SwipeActionsProps; methods: { refresh(): void } };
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
    methods: { refresh: {} },
    slots: { '': {}, start: {}, end: {} },
    extension: { _WIDGET_NAME: 'zqSwipeActions' },
  },
});
