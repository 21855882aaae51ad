import 'zqs/zqvdom-elements';
import './class-operations';

export type {
  Action,
  CancelableAction,
  MetadataOf,
  OwnProperties,
  PropertyChanged,
  ReadOnlyPropertyChanged,
} from 'zqs/zqcustomelement';
export { BaseComponent, type SubIdLocator } from './base-component';
export {
  ComponentMessaging,
  type DisplayOptions,
  type MessagingArtifact,
  type MessagingComponent,
  type MessagingContent,
} from './component-messaging';
export type {
  ComponentOptions,
  OptionCallback,
  OptionChange,
  OptionFlags,
  RootAttributes,
} from './component-options';
export { ComponentValidity } from './component-validity';
export { Components } from './components';
export type { Menu, MenuOpenOptions } from './context-menu';
export { DataProviderFeatureChecker } from './data-provider-feature-checker';
export { DefaultMessagingStrategy } from './default-messaging-strategy';
export {
  DefinitionalElementBridge,
  type DefinitionalElementContext,
  type DefinitionalImplementation,
} from './definitional-element-bridge';
export { MessagingStrategy } from './messaging-strategy';
export {
  createDynamicPropertyGetter,
  type DynamicPropertyContext,
  setDefaultOptions,
} from './option-defaults';
export { getOwnContent } from './own-content';
export { PlaceholderMessagingStrategy } from './placeholder-messaging-strategy';
export { __registerWidget, type WidgetClass, type WidgetDefinition } from './registration';
export type { StateTarget } from './state-classes';
export { CustomElementBridge } from './widget-element-bridge';
export { WidgetState } from './widget-state';
