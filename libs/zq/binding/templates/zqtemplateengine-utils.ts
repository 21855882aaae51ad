export { parseStyles } from '../components/classes-and-styles';
export { addBusyState } from '../markup/busy-state';
export {
  loadDataProviderHandler,
  type ProvidedRow,
  type ProviderProps,
} from '../markup/data-provider-handler';
export { getSlotName } from '../markup/slot-names';
export { ObservableProperty } from './observable-property';
export { type TemplateContextProvider, TemplateEngineUtils } from './template-context';
export type { PropertyValidator, ResolvedProperties, TemplateEngine } from './template-engine';
export type { TemplateRow } from './template-rows';
export { type RenderFunction, VDomTemplate, type VDomTemplateElement } from './vdom-template';
