/** Components written for the virtual-DOM library as elements of the page. */
import { registerModules } from 'zqs/zqloader';
import './scheduling';
import './zqvdom-elements';

export type {
  Action,
  Bubbling,
  CancelableAction,
  DynamicSlots,
  DynamicTemplateSlots,
  GlobalProps,
  ImplicitBusyContext,
  MetadataOf,
  ObservedGlobalProps,
  PropertyChanged,
  ReadOnlyPropertyChanged,
  Slot,
  TemplateSlot,
} from 'zqs/zqcustomelement';
export type { VComponentClass } from './component-class';
export { customElement, HTMLVComponentElement } from './element-registration';
export { extendMetadata } from './environment-metadata';
export { type ContextMap, EnvironmentWrapper } from './environment-wrapper';
export { IntrinsicElement, type MovableComponent } from './intrinsic-element';
export type { ElementAttributes } from './jsx-elements';
export { Parking } from './parking';
export { Root, type RootProps } from './root';
export { _getRef, convertToVNode } from './slot-nodes';
export { VComponentState } from './vcomponent-state';

// Registering hands over functions, not modules: this call loads neither template engine, and the
// code of one is fetched when its function runs import(). Static imports here would bring both
// along with every component, also to pages that use neither. The paths stand as literal strings
// inside import(), so that a bundler can find them and split them off.
registerModules({
  'zqs/zqtemplateengine-vdom': () => import('./templates/zqtemplateengine-vdom'),
  'zqs/zqtemplateengine-vdom-observable': () => import('./templates/zqtemplateengine-vdom-observable'),
});
