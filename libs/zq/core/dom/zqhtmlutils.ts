/**
 * Markup and templates as nodes of the current document. That is where toolkit elements are defined, so those
 * in the result are upgraded at once, even before it is attached.
 */
export class HtmlUtils {
  /** The top-level nodes of a piece of markup, detached. */
  static stringToNodeArray(html: string): Node[] {
    const template = document.createElement('template');
    template.innerHTML = html;
    return [...document.importNode(template.content, true).childNodes];
  }

  /** A fresh copy of what a template holds: one fragment for a `template`, the nodes themselves for others. */
  static getTemplateContent(template: Element): Node[] {
    if (template instanceof HTMLTemplateElement) return [document.importNode(template.content, true)];
    if (template instanceof HTMLScriptElement) return HtmlUtils.stringToNodeArray(template.text);
    return Array.from(template.childNodes, (node) => document.importNode(node, true));
  }
}
