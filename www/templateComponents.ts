import ko from 'knockout';
import { loadModule } from 'zqs/zqloader';

const templates = new Map<string, string>();

/** Registers a page component that is only a template. Its parameters are its data. */
export function registerTemplateComponent(name: string, templateId: string): void {
  templates.set(name, templateId);
  // The library asks its loaders only for names that are registered.
  if (!ko.components.isRegistered(name)) ko.components.register(name, {});
}

ko.components.loaders.unshift({
  loadComponent(name, _config, callback) {
    const templateId = templates.get(name);
    if (!templateId) {
      callback(null);
      return;
    }
    loadModule<string>(`text!${templateId}.html`).then((text) => {
      callback({ template: ko.utils.parseHtmlFragment(text, document) });
    });
  },
});
