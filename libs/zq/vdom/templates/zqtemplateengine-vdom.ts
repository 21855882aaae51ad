import { VDomTemplateEngine } from './vdom-template-engine';

/** The one template engine of elements inside virtual-DOM components whose templates read no observables. */
export default new VDomTemplateEngine();
