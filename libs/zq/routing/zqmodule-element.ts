/** The element `zq-module`: a region of the page that is given its views and view models. */
import ko from 'knockout';
import 'zqs/zqbindings';
import { type Action, Composite, type CompositeContext } from 'zqs/zqcomposite';
import { Context } from 'zqs/zqcontext';
import './zqmodule';
import type { ModuleAnimation, ModuleConfig } from './zqmodule';

/** What a `zq-module` element shows. */
export interface ModuleElementConfig extends Pick<ModuleConfig, 'viewModel' | 'cleanupMode'> {
  view?: Node[];
}

type ModuleDetail = Pick<ModuleElementConfig, 'view' | 'viewModel'>;

export interface ModuleElementProps {
  /** The view and view model to show. Without them, what is shown stays away. */
  config?: ModuleElementConfig | Promise<ModuleElementConfig>;
  /** How one view makes room for the next. Without an animation they change places at once. */
  animation?: ModuleAnimation;
  /** Raised before the new view comes into the page. */
  onZqTransitionStart?: Action<ModuleDetail>;
  /** A view has come into the page. */
  onZqViewConnected?: Action<ModuleDetail>;
  /** A view has left the page. */
  onZqViewDisconnected?: Action<ModuleDetail>;
  /** Raised when the new view has the region to itself. */
  onZqTransitionEnd?: Action<Pick<ModuleDetail, 'viewModel'>>;
}

declare global {
  interface TorvikComponents {
    /** Shows a page module: the view of a name, bound to its view model. */
    'zq-module': { props: ModuleElementProps };
  }
}

class ModuleElementModel {
  readonly moduleConfig = ko.observable<ModuleConfig>({});
  /** The latest wish. Those before it are dropped. */
  #wish?: object;
  #lastView?: unknown;
  #endWait?: () => void;

  constructor(private readonly context: CompositeContext<ModuleElementProps>) {}

  connected(): void {
    this.#follow(true);
  }

  disconnected(): void {
    this.#follow();
  }

  propertyChanged({ property }: { property: string }): void {
    if (property === 'config') this.#follow();
  }

  /**
   * Shows what the element's properties say, and nothing while it is out of the page. That is seen when the current
   * task is over: sub-properties are set one by one, and an element that moves leaves the page for a moment.
   */
  async #follow(isArrival = false): Promise<void> {
    const { element, properties } = this.context;
    const wish = {};
    this.#wish = wish;
    // The config of the last wish may never come.
    this.#endWait?.();
    this.#endWait = Context.getContext(element)
      .getBusyContext()
      .addBusyState({ description: () => `zq-module '${element.id}' waits for its config` });
    try {
      const config = await (element.isConnected ? properties.config : undefined);
      if (this.#wish !== wish) return;
      const { view, viewModel, cleanupMode } = config ?? {};
      // Either the view is still there, or it was cleaned when the element left and can't come back.
      if (isArrival && view === this.#lastView && cleanupMode !== 'none') return;
      if (view) this.#lastView = view;
      this.moduleConfig({ view, viewModel, cleanupMode, animation: properties.animation });
    } catch (error) {
      // What the element shows stays.
      if (this.#wish === wish) throw error;
    } finally {
      if (this.#wish === wish) {
        this.#endWait();
        this.#endWait = undefined;
      }
    }
  }
}

Composite.register('zq-module', {
  view: '<!-- ko zqModule: moduleConfig --><!-- /ko -->',
  viewModel: ModuleElementModel,
  metadata: {
    properties: {
      animation: { type: 'object' },
      config: {
        type: 'object|Promise',
        properties: {
          cleanupMode: { type: 'string', enumValues: ['none', 'onDisconnect'], value: 'onDisconnect' },
          view: { type: 'Array<Node>' },
          viewModel: { type: 'object' },
        },
      },
    },
    events: { zqTransitionStart: {}, zqViewConnected: {}, zqViewDisconnected: {}, zqTransitionEnd: {} },
  },
});
