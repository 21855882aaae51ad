/** Compiles templates in binding markup to virtual nodes, for the template slots of virtual-DOM elements. */
import { VTemplateEngine } from './template-engine';

export type { TemplateOutput } from './template-nodes';
export { cleanupTemplateCache, type TemplateBindingProvider } from './template-tracking';

const engine = new VTemplateEngine();

export const execute = engine.execute.bind(engine);
export const executeFragment = engine.executeFragment.bind(engine);
