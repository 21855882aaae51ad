import ko, { type BindingContext } from 'knockout';
import { REPORT_BUSY } from 'zqs/zqattributes';
import { type BindingProviderMarks, CACHED_BINDING_PROVIDER } from 'zqs/zqcustomelement-utils';
import { HtmlUtils } from 'zqs/zqhtmlutils';

/** A detached element with a fresh copy of a template's content, which nothing has bound yet. */
export function copyTemplate(template: Element, reportBusy?: Element | null): HTMLElement {
  const container = document.createElement('div');
  if (reportBusy) Object.assign(container, { [REPORT_BUSY]: reportBusy });
  container.append(...HtmlUtils.getTemplateContent(template));
  return container;
}

/**
 * Copies and binds the content of a template.
 * @param reportBusy the element that is busy while the content is, until the nodes find their place
 */
export function stampTemplate(
  template: Element,
  context: BindingContext,
  reportBusy?: Element | null,
): Node[] {
  const container = copyTemplate(template, reportBusy);
  // Elements are created here before they have ancestors that could tell their binding provider.
  for (const node of [container, ...container.childNodes]) {
    (node as BindingProviderMarks)[CACHED_BINDING_PROVIDER] = 'observable';
  }
  try {
    ko.applyBindingsToDescendants(context, container);
  } catch (error) {
    ko.cleanNode(container);
    throw error;
  }
  return [...container.childNodes];
}
