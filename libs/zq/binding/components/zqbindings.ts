/**
 * Binds page markup to view models: expressions in attributes, binding elements and components. Loading this
 * module is all that a page needs.
 */
import '../markup/binding-elements';
import './bound-attributes';
import './context-menu-binding';
import './custom-element-binding';
import './field-bindings';
import '../markup/deferred-content';
import '../markup/filled-elements';
import '../markup/for-each';
import '../observables/lasting-updates';
import '../templates/template-options';
import '../markup/template-slot';
import '../markup/zqcomposite-bindings';
import { registerModules } from 'zqs/zqloader';

export { __ExpressionUtils } from '../expressions/expression-writers';
export { _ObservableBindingProvider } from '../provider/observable-binding-provider';
export type { BindableElement } from './bound-property';
export { ComponentBinding, type ComponentBindingOptions } from './component-binding';
export { ComponentChangeTracker } from './component-change-tracker';
export { ExpressionPropertyUpdater } from './expression-property-updater';
export type { ManagedAttributes, ManagedBinding } from './managed-attributes';

// The engine is handed over as a function, not as a module: `import()` starts only when that
// function is called, so this statement alone doesn't load it. A static import would make every
// page that binds load the engine up front. Whoever calls the function gets a promise, and
// repeated calls yield the same module instance. The path is relative to this module, unlike the
// key.
registerModules({
  'zqs/zqtemplateengine-observable': () => import('../templates/zqtemplateengine-observable'),
});
