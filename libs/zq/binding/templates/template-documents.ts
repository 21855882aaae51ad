import ko from 'knockout';
import { HtmlUtils } from 'zqs/zqhtmlutils';

function findTemplateNodes(config: unknown): Node[] | undefined {
  if (typeof config === 'string') return HtmlUtils.stringToNodeArray(config);
  const { element } = (config ?? {}) as { element?: unknown };
  if (!element) return undefined;
  if (element instanceof Element) return HtmlUtils.getTemplateContent(element);
  if (typeof element !== 'string') throw new Error(`Unknown element type: ${element}`);
  const template = document.getElementById(element);
  if (!template) throw new Error(`Cannot find element with ID ${element}`);
  return HtmlUtils.getTemplateContent(template);
}

/**
 * Makes the library create what its templates hold in the page's own document, so that toolkit elements in them
 * are upgraded at once.
 */
export function renderTemplatesInDocument(): void {
  const engine = ko.nativeTemplateEngine.prototype;
  const { renderTemplateSource } = engine;
  engine.renderTemplateSource = function (source, context, options, templateDocument = document) {
    return renderTemplateSource.call(this, source, context, options, templateDocument);
  };

  const source = ko.templateSources.domElement.prototype;
  const { nodes } = source;
  source.nodes = function (this: typeof source, ...value: Parameters<typeof nodes>) {
    const result: unknown = nodes.apply(this, value);
    return result instanceof DocumentFragment ? document.importNode(result, true) : result;
  } as typeof nodes;

  ko.components.loaders.unshift({
    loadTemplate(name, config, callback) {
      const templateNodes = findTemplateNodes(config);
      if (templateNodes) ko.components.defaultLoader.loadTemplate(name, templateNodes, callback);
      else callback(null);
    },
  });
}
