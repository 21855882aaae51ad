/**
 * Binds page markup to view models: expressions in attributes, binding elements and components. Loading this
 * module is all that a page needs.
 */
import './binding-elements';
import './bound-attributes';
import './context-menu-binding';
import './custom-element-binding';
import './deferred-content';
import './for-each';
import './lasting-updates';
import './template-options';
import './template-slot';
import './zqcomposite-bindings';
import { registerModules } from 'zqs/zqloader';

export { ComponentBinding, type ComponentBindingOptions } from './component-binding';
export { ComponentChangeTracker } from './component-change-tracker';
export { type BindableElement, ExpressionPropertyUpdater } from './expression-property-updater';
export { __ExpressionUtils } from './expression-writers';
export type { ManagedAttributes, ManagedBinding } from './managed-attributes';
export { _ObservableBindingProvider } from './observable-binding-provider';

registerModules({ 'zqs/zqtemplateengine-observable': () => import('./zqtemplateengine-observable') });
