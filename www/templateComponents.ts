import ko from 'knockout';
import { Context } from 'zqs/zqcontext';
import { loadModule } from 'zqs/zqloader';
import { Logger } from 'zqs/zqlogger';

const templates = new Map<string, Promise<string>>();

/**
 * Registers a page component that is only a template. Its parameters are its data. The template loads at once, so
 * that the screens which use it don't wait for it.
 */
export function registerTemplateComponent(name: string, templateId: string): void {
  templates.set(name, loadTemplate(templateId));
  // The library asks its loaders only for names that are registered.
  if (!ko.components.isRegistered(name)) ko.components.register(name, {});
}

async function loadTemplate(id: string): Promise<string> {
  const busyContext = Context.getPageContext().getBusyContext();
  const resolve = busyContext.addBusyState({ description: `loading the template ${id}` });
  try {
    return await loadModule<string>(`text!${id}.html`);
  } catch (error) {
    Logger.error('The template %s could not be loaded: %o', id, error);
    return '';
  } finally {
    resolve();
  }
}

ko.components.loaders.unshift({
  loadComponent(name, _config, callback) {
    const template = templates.get(name);
    if (template) template.then((text) => callback({ template: ko.utils.parseHtmlFragment(text, document) }));
    else callback(null);
  },
});
