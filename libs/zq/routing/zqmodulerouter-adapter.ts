import ko from 'knockout';
import { Context } from 'zqs/zqcontext';
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import type { CoreRouterState } from './core-routes';
import { MODULE_DEFAULTS } from './module-defaults';
import { endWithView } from './module-loading';
import { noteMove } from './navigation-type';
import type { CoreRouter } from './zqcorerouter';
import type { ModuleAnimation } from './zqmodule';
import type { ModuleElementConfig } from './zqmodule-element';
import { type ModuleElementOptions, ModuleElementUtils } from './zqmodule-element-utils';
import { ModuleAnimations } from './zqmoduleanimations';

/** What the class of a routed view model is constructed with. */
export interface RoutedModuleParameters {
  parentRouter: CoreRouter;
  state: CoreRouterState;
}

/**
 * Shows the states of a core router in a `zq-module` element, which takes `config` and `animation` from here. A route
 * names its module in its detail: `{ path: 'machines', detail: { module: 'machines/list' } }`. A path won't do, since
 * it may come from the address. Each state gets a view model of its own, which ends what it began in `dispose`.
 */
export class ModuleRouterAdapter {
  readonly config = ko.observable<ModuleElementConfig>({});
  readonly animation = ko.observable<ModuleAnimation>();
  /** Ends the adapter. */
  readonly dispose: () => void;
  readonly #way: string[] = [];
  #loading = new AbortController();

  /** @param options with the functions that load views and view models, if it isn't the page's loader */
  constructor(
    private readonly router: CoreRouter,
    private readonly options: Pick<ModuleElementOptions, 'require'> = {},
  ) {
    this.dispose = router.currentState.subscribe(({ state, complete }) => complete(this.#show(state)));
    // A failure is logged there, and nobody waits here.
    if (router._activeState) this.#show(router._activeState).catch(() => {});
  }

  async #show(state: CoreRouterState): Promise<void> {
    this.#loading.abort();
    this.#loading = new AbortController();
    const { signal } = this.#loading;
    const { module } = state.detail;
    const params: RoutedModuleParameters = { parentRouter: this.router, state };
    const { modelPath, viewPath, viewSuffix } = MODULE_DEFAULTS;
    // `createConfig` loads views as texts in any case.
    const folder = viewPath.replace(/^text!/, '');
    const paths = module ? { viewPath: folder + module + viewSuffix, viewModelPath: modelPath + module } : {};
    const resolve = Context.getPageContext()
      .getBusyContext()
      .addBusyState({ description: `loading the module '${module}' of ${state.path}` });
    try {
      const config = await ModuleElementUtils.createConfig({ ...this.options, ...paths, params, signal });
      signal.throwIfAborted();
      endWithView(config.viewModel);
      const id = [state.path, ...Object.entries(state.params).sort()].join(';');
      this.animation(ModuleAnimations.getNavigateAnimation(noteMove(this.#way, id)));
      this.config(config);
    } catch (error) {
      if (!signal.aborted) Logger.error('The module of %s could not be shown: %o', state.path, error);
      throw error;
    } finally {
      resolve();
    }
  }
}

registerLegacyNamespaceProp('ModuleRouterAdapter', ModuleRouterAdapter);
