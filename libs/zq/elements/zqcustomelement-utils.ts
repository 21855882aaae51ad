export { AttributeUtils, type ExpressionInfo } from './attribute-utils';
export type { SupportedTypes } from './attribute-values';
export { noteAuthoredExpressions } from './authored-expressions';
export { awaitFocus, endAwaitedFocus, keepAwaitedFocus } from './awaited-focus';
export {
  type BindingProviderMarks,
  type BindingProviderType,
  CACHED_BINDING_PROVIDER,
  CHILD_BINDING_PROVIDER,
  IN_TREE,
} from './binding-provider-type';
export {
  CustomElementUtils,
  orderGroups,
  relocatingSlots,
  type SlotMap,
  takeOverValues,
} from './custom-element-utils';
export { TorvikElementError } from './element-error';
export { ComponentState, type ElementBindingProvider, ElementState } from './element-state';
export { ElementUtils } from './element-utils';
export { getSlottedInto } from './slotted-into';
export { convertEmptyStringToUndefined, transformVDomValue } from './value-transform';
