export { addBusyState } from './busy-state';
export { parseStyles } from './classes-and-styles';
export { loadDataProviderHandler, type ProvidedRow, type ProviderProps } from './data-provider-handler';
export { ObservableProperty } from './observable-property';
export { getSlotName } from './slot-names';
export { type TemplateContextProvider, TemplateEngineUtils } from './template-context';
export type { PropertyValidator, ResolvedProperties, TemplateEngine } from './template-engine';
export type { TemplateRow } from './template-rows';
export { type RenderFunction, VDomTemplate, type VDomTemplateElement } from './vdom-template';
