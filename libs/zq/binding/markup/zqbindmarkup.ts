/** What live pages and compiled templates share when they read binding markup. */
export { isControlState, toAttributeValue } from '../components/attribute-texts';
export { type BindableElement, BoundProperty } from '../components/bound-property';
export { parseStyles } from '../components/classes-and-styles';
export { createAssign } from '../expressions/write-back';
export { isSameValue } from '../observables/observed-values';
export type {
  PropertyValidator,
  ResolvedProperties,
  TemplateEngine,
} from '../templates/observable-template-engine';
export { type TemplateContextProvider, TemplateEngineUtils } from '../templates/template-context';
export { getRequiredAttribute, getRowsExpression, requireRowTemplate } from './binding-attributes';
export { addBusyState } from './busy-state';
export { loadDataProviderHandler, type ProvidedRow, type ProviderProps } from './data-provider-handler';
