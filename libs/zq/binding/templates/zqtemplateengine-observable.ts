import { TorvikTemplateEngine } from './observable-template-engine';

/** The one template engine of all elements under the observable binding. */
export default new TorvikTemplateEngine();
