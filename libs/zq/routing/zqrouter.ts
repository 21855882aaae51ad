/*
 * Gathers the router's public classes, functions and types from their modules, so that callers
 * import from one place. Loading it also hands `Router` and `RouterState` to
 * `registerLegacyNamespaceProp`. `Router` is offered both by name and as the default.
 */
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { Router } from './router';
import { RouterState } from './router-state';

export type { Bookmarks } from './bookmarks';
export type { RouterModuleConfig, RouterParameters } from './module-config';
export { NAVIGATION } from './navigation-type';
export { readQueryParameters, writeQuery } from './query-text';
export { Router } from './router';
export type { NamedState, RouterUrlAdapter } from './router-addresses';
export { type Guard, type RoutedViewModel, RouterState, type RouterStateConfig } from './router-state';
export type { StateChange } from './state-changes';
export type { TransitionResult } from './transitions';

registerLegacyNamespaceProp('Router', Router);
registerLegacyNamespaceProp('RouterState', RouterState);

export default Router;
