import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { _getZqModuleRequirePromise, makeViewModel, type RequireFunction } from './module-loading';
import { toNodes } from './module-view';

export interface ModuleElementOptions {
  /** The id of the view's text, as "incidents/details.html". Without one the view is empty. */
  viewPath?: string;
  /** The id of the module that gives the class of the view model, or the view model itself. */
  viewModelPath?: string;
  /** Handed to the class. */
  params?: unknown;
  /** Aborted, no view model is made any more. */
  signal?: AbortSignal;
  /** Loads in place of the page's loader: one function for both parts, or one for each. */
  require?: RequireFunction | { view?: RequireFunction; viewModel?: RequireFunction };
}

function load(options: ModuleElementOptions, part: 'view' | 'viewModel', id: string): Promise<unknown> {
  const { require } = options;
  return _getZqModuleRequirePromise(typeof require === 'function' ? require : require?.[part], part, id);
}

/**
 * Loads what makes the view model. It is only made once its view is there: nobody would end one that is never shown.
 */
async function prepareViewModel(options: ModuleElementOptions): Promise<() => object | undefined> {
  if (!options.viewModelPath) return () => undefined;
  const module = await load(options, 'viewModel', options.viewModelPath);
  return () => {
    options.signal?.throwIfAborted();
    return makeViewModel(module, options.params);
  };
}

/** Makes what a `zq-module` element shows. */
export const ModuleElementUtils = {
  async createView(options: ModuleElementOptions): Promise<Node[]> {
    return options.viewPath ? toNodes(await load(options, 'view', `text!${options.viewPath}`)) : [];
  },

  async createViewModel(options: ModuleElementOptions): Promise<object | undefined> {
    return (await prepareViewModel(options))();
  },

  async createConfig(options: ModuleElementOptions): Promise<{ view: Node[]; viewModel?: object }> {
    const [view, make] = await Promise.all([
      ModuleElementUtils.createView(options),
      prepareViewModel(options),
    ]);
    return { view, viewModel: make() };
  },
};

registerLegacyNamespaceProp('ModuleElementUtils', ModuleElementUtils);
