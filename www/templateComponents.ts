import ko from 'knockout';
import { Context } from 'zqs/zqcontext';
import { loadModule } from 'zqs/zqloader';

/**
 * Loads a template and makes it a page component, whose parameters are its data. Rejects when it can't be loaded; the
 * next call tries again.
 */
export async function registerTemplateComponent(name: string, templateId: string): Promise<void> {
  const busyContext = Context.getPageContext().getBusyContext();
  const resolve = busyContext.addBusyState({ description: `loading the template ${templateId}` });
  try {
    const template = await loadModule<string>(`text!${templateId}.html`);
    // Somebody else may have asked for it too.
    if (!ko.components.isRegistered(name)) ko.components.register(name, { template, synchronous: true });
  } finally {
    resolve();
  }
}
