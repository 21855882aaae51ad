/** The base of all visualizations in a page: what their elements have in common, whatever draws in them. */
import 'zqdnd';
import './zqattributegrouphandler';
import { LumoAttributeUtils } from './shape-attributes';

export type { VisualEvent } from './component-events';
export type { Renderer, RendererContext, RendererOption } from './content-renderers';
export type { DeferredDataPaths } from './deferred-data';
export { VISUAL_METHODS, type VisualMethods } from './element-methods';
export { setExpandedDefault } from './expanded-default';
export { makeItemLocators } from './item-locators';
export type { TemplateHandler } from './item-templates';
export { LumoBaseComponent, type VisualOptions } from './lumo-base-component';
export { LumoJsonPath } from './option-path';
export type { DataProviderConfig, DataProviderConfigs } from './provider-config';
export type { FetchedData } from './provider-rows';
export type { PlacedValues } from './render-pass';
export type { RowContext } from './row-records';
export { LumoStyleProcessor, type StyleDefinition, type StyleDefinitions } from './theme-styles';
export type { VisualComponent } from './visual-component';
/**
 * Importers get the attribute helpers as the default and everything else by name. Loading this
 * module for any of them first runs its imports, among them the one that registers the attribute
 * group handlers in the legacy namespace. That import binds no name here, so it looks idle, but
 * without it nothing in this module would ask for that registration.
 */
export default LumoAttributeUtils;
