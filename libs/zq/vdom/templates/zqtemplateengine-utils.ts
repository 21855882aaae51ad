export {
  type PropertyValidator,
  type ResolvedProperties,
  type TemplateEngine,
  TemplateEngineUtils,
} from 'zqs/zqbindmarkup';
export { ObservableProperty } from './observable-property';
export type { TemplateRow } from './template-rows';
export { type RenderFunction, VDomTemplate, type VDomTemplateElement } from './vdom-template';
