/** The element `zq-module`: a region of the page that is given its views and view models. */
import ko from 'knockout';
import 'zqs/zqbindings';
import { Composite, type CompositeContext } from 'zqs/zqcomposite';
import { Context } from 'zqs/zqcontext';
import './zqmodule';
import type { ModuleAnimation, ModuleConfig } from './zqmodule';

/** What a `zq-module` element shows. */
export type ModuleElementConfig = Pick<ModuleConfig, 'view' | 'viewModel' | 'cleanupMode'>;

class ModuleElementModel {
  readonly moduleConfig = ko.observable<ModuleConfig>({});
  /** The latest wish. Those before it are dropped. */
  #wish?: object;
  #lastView?: unknown;

  constructor(private readonly context: CompositeContext) {}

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
    const resolve = Context.getContext(element)
      .getBusyContext()
      .addBusyState({ description: () => `zq-module '${element.id}' waits for its config` });
    try {
      const config = await (element.isConnected ? (properties.config as ModuleElementConfig) : undefined);
      if (this.#wish !== wish) return;
      const { view, viewModel, cleanupMode } = config ?? {};
      // Either the view is still there, or it was cleaned when the element left and can't come back.
      if (isArrival && view === this.#lastView && cleanupMode !== 'none') return;
      if (view) this.#lastView = view;
      const animation = properties.animation as ModuleAnimation | undefined;
      this.moduleConfig({ view, viewModel, cleanupMode, animation });
    } catch (error) {
      // What the element shows stays.
      if (this.#wish === wish) throw error;
    } finally {
      resolve();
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
