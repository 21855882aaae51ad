import './agent-classes';

export {
  type BridgeClass,
  BridgedElement,
  type BridgedElementClass,
  registerBridgedElement,
} from './bridged-element';
export { BaseCustomElementBridge, type PropertiesObject } from './element-bridge';
export type { ElementEventListener } from './listener-properties';
export type { PropertyChangeDetail } from './property-bridge';
