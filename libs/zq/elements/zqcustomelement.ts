import './agent-classes';

export {
  type BridgeClass,
  BridgedElement,
  type BridgedElementClass,
  registerBridgedElement,
} from './bridged-element';
export type {
  Action,
  Bubbling,
  CancelableAction,
  DynamicSlots,
  DynamicTemplateSlots,
  GlobalProps,
  ImplicitBusyContext,
  ObservedGlobalProps,
  PropertyChanged,
  ReadOnlyPropertyChanged,
  Slot,
  TemplateSlot,
} from './component-types';
export { BaseCustomElementBridge, type PropertiesObject } from './element-bridge';
export type {
  ElementEvents,
  MethodsOf,
  OwnProperties,
  PropsOf,
  SettableProperties,
  TorvikElement,
} from './element-types';
export type { ElementEventListener } from './listener-properties';
export type { MetadataFor, MetadataOf } from './metadata-types';
export type { PropertyChangeDetail, PropertyChangeEvent } from './property-change';
