import { loadModule } from 'zqs/zqloader';
import { Logger } from 'zqs/zqlogger';
import { MODULE_DEFAULTS } from './module-defaults';

/** An application's own loader of modules, in the callback form. */
export type RequireFunction = (
  ids: [string],
  success: (module: unknown) => void,
  failure: (error: unknown) => void,
) => void;

/** Tools that bundle an application replace this function by its name. */
export function _getZqModuleRequirePromise(
  requireFunction: RequireFunction | undefined,
  _type: 'viewModel' | 'view',
  moduleName: string,
): Promise<unknown> {
  const loading = requireFunction
    ? new Promise((resolve, reject) => requireFunction([moduleName], resolve, reject))
    : loadModule(moduleName);
  return loading.catch((error) => {
    Logger.error(`zqModule failed to load ${moduleName}`);
    throw error;
  });
}

type ViewModelClass = new (parameters: unknown) => object;

/** View models of classes, and those of them that end with their views. */
const made = new WeakSet<object>();
const ending = new WeakSet<object>();

/** A module gives either the class of its view models or the one that all share. */
export function makeViewModel(module: unknown, parameters: unknown): object {
  const exported = (module as { default?: unknown }).default ?? module;
  if (typeof exported !== 'function') return exported as object;
  const viewModel = new (exported as ViewModelClass)(parameters);
  made.add(viewModel);
  return viewModel;
}

/** Has a view model disposed of with its view, also where both are given to a region. One that all share goes on. */
export function endWithView(viewModel: object | undefined): void {
  if (viewModel && made.has(viewModel)) ending.add(viewModel);
}

export const endsWithView = (viewModel: object | undefined): boolean =>
  viewModel !== undefined && ending.has(viewModel);

/** Loads the view and the module of the view model that a module name stands for. */
export function loadModuleParts(
  name: string,
  requireFunction: RequireFunction | undefined,
): Promise<[view: unknown, module: unknown]> {
  const { modelPath, viewPath, viewSuffix } = MODULE_DEFAULTS;
  return Promise.all([
    _getZqModuleRequirePromise(requireFunction, 'view', viewPath + name + viewSuffix),
    _getZqModuleRequirePromise(requireFunction, 'viewModel', modelPath + name),
  ]);
}
