import { type ComponentChildren, isValidElement, options, render, toChildArray, type VNode } from 'preact';
import type { PropertyValidator } from 'zqs/zqbindmarkup';
import type { PlainRecord } from 'zqs/zqcore-base';
import { exchangeClassesAlone, getPropertiesForElementTag } from 'zqs/zqcustomelement-registry';
import { transformVDomValue } from 'zqs/zqcustomelement-utils';
import { Logger } from 'zqs/zqlogger';
import { MetadataUtils } from 'zqs/zqmetadatautils';
import { ObservableProperty } from './observable-property';
import {
  createPlaceholder,
  findRow,
  getPlacedNodes,
  isTextRoot,
  keepRowTogether,
  ROOT_SELECTOR,
  type TemplateRow,
} from './template-rows';

/** Gives the virtual nodes of a template for a context, which the template knows as its current record. */
export type RenderFunction = (context: unknown) => ComponentChildren;

/** A template element of a virtual-DOM tree, once an engine works with it. */
export interface VDomTemplateElement<Cache = unknown> extends HTMLTemplateElement {
  /** Replaced by the enclosing component whenever that renders again. */
  render?: RenderFunction | null;
  _cachedRows?: Cache;
}

/** Live resolved properties of a template, and what takes one out of them. */
type PropertiesCache = [Set<ObservableProperty>, (property: ObservableProperty) => void];

/** Those that their virtual-DOM trees have taken out. */
const droppedTemplates = new WeakSet<Node>();

/** Renders without the library's complaint about table rows that stand in no table yet. */
function renderQuietly(vnode: ComponentChildren, parent: Element): void {
  const { error } = console;
  console.error = (...message: unknown[]) => {
    if (!message.some((part) => String(part).includes('Improper nesting of table.'))) error(...message);
  };
  try {
    render(vnode, parent);
  } finally {
    console.error = error;
  }
}

/** Rows keep the classes that a component gives them. Custom elements do so anyway, and drawings have none. */
function keepRowClasses(nodes: ComponentChildren): void {
  for (const node of toChildArray(nodes)) {
    if (isValidElement(node) && typeof node.type === 'string' && !/-|^svg$|^math$/.test(node.type))
      exchangeClassesAlone(node.props as PlainRecord);
  }
}

/** Renders the templates of virtual-DOM trees into nodes that others then move about the page. */
export class VDomTemplate {
  static _ROW_CACHE_FACTORY = (): TemplateRow[] => [];

  static _COMPUTED_PROPS_CACHE_FACTORY = (): PropertiesCache => {
    const properties = new Set<ObservableProperty>();
    return [properties, (property) => properties.delete(property)];
  };

  /** Renders the row where its nodes are now, and records its new top-level nodes. */
  static renderNodes(vnode: ComponentChildren, row: TemplateRow): void {
    keepRowTogether(row);
    keepRowClasses(vnode);
    renderQuietly(vnode, row.parentStub);
    row.vnode = vnode;
    row.nodes = getPlacedNodes(row);
    if (row.nodes.length === 0) row.parentStub.append(createPlaceholder(row));
  }

  /** Lists a new row with its template, to follow what that gives, unless a late component shows what is gone. */
  static addRow(row: TemplateRow): void {
    (row.template._cachedRows as TemplateRow[]).push(row);
    if (droppedTemplates.has(row.template)) VDomTemplate.clean(row.nodes[0]);
  }

  /** Ends the rendering behind a top-level node of a row. The row's nodes stay where they are. */
  static clean(node: Node): void {
    const row = findRow(node);
    if (!row || row.cleaned) return;
    row.cleaned = true;
    const nodes = getPlacedNodes(row);
    const last = nodes.at(-1);
    const parent = last?.parentNode;
    const next = last?.nextSibling;
    render(null, row.parentStub);
    if (next) next.before(...nodes);
    else parent?.append(...nodes);
    row.computedVNode?.dispose();
    const rows = row.template._cachedRows as TemplateRow[];
    rows.splice(rows.indexOf(row), 1);
  }

  /** The rendered top-level nodes in a subtree. Texts count only where no element does. */
  static findTemplateRoots(node: Node): Node[] {
    const roots: Node[] = node instanceof Element ? [...node.querySelectorAll(ROOT_SELECTOR)] : [];
    if (node instanceof Element && node.matches(ROOT_SELECTOR)) roots.push(node);
    if (roots.length > 0) return roots;
    if (isTextRoot(node)) return [node];
    const texts = document.createTreeWalker(node, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) if (isTextRoot(texts.currentNode)) roots.push(texts.currentNode);
    return roots;
  }

  /**
   * Follows the properties that a template sets on its top-level element of a tag.
   * @param propertySet the properties to resolve; others are left out
   * @param evaluate runs each calculation, for callers that follow what it reads
   */
  static resolveVDomTemplateProps(
    template: VDomTemplateElement,
    renderer: RenderFunction,
    elementTagName: string,
    propertySet: Set<string>,
    data: unknown,
    defaultValues: PlainRecord,
    propertyValidator?: PropertyValidator | null,
    evaluate = (calculation: () => PlainRecord) => calculation(),
  ): ObservableProperty {
    const metadata = getPropertiesForElementTag(elementTagName);
    const [properties, remove] = VDomTemplate.extendTemplate(
      template,
      VDomTemplate._COMPUTED_PROPS_CACHE_FACTORY,
      (newRenderer) => {
        for (const property of properties) property.recalculateValue(newRenderer);
      },
    );

    const isValid = (name: string, value: unknown) => {
      try {
        propertyValidator?.([name], value);
        return true;
      } catch (error) {
        Logger.error(error);
        return false;
      }
    };
    const calculate = (currentRenderer: RenderFunction) => {
      const nodes = toChildArray(currentRenderer(data));
      const node = nodes.find((child) => isValidElement(child) && child.type === elementTagName);
      if (!isValidElement(node))
        throw new Error(`Item template must contain an element named ${elementTagName}`);
      const values = Object.entries(node.props)
        .filter(([name]) => propertySet.has(name))
        .map(([name, value]) => [
          name,
          transformVDomValue(null, MetadataUtils.getPropertyMetadata(name, metadata), value),
        ]);
      return Object.fromEntries(values.filter(([name, value]) => isValid(name as string, value)));
    };

    const property = new ObservableProperty(
      (currentRenderer) => evaluate(() => calculate(currentRenderer)),
      renderer,
      defaultValues,
      remove,
    );
    properties.add(property);
    return property;
  }

  /**
   * Gives a template a cache, and has its owner told of each new render function. Only the first call for a
   * template decides on both; later ones get the same cache.
   */
  static extendTemplate<Cache>(
    template: VDomTemplateElement,
    initialCacheFactory: () => Cache,
    renderChangeCallback: (renderer: RenderFunction) => void,
  ): Cache {
    if (template._cachedRows === undefined) {
      let renderer = template.render;
      Object.defineProperties(template, {
        _cachedRows: { value: initialCacheFactory(), writable: true },
        render: {
          enumerable: true,
          get: () => renderer,
          set: (newRenderer: RenderFunction | null | undefined) => {
            renderer = newRenderer;
            if (newRenderer) renderChangeCallback(newRenderer);
          },
        },
      });
    }
    return template._cachedRows as Cache;
  }
}

const previousHook = options.unmount;

/** The rows of a template end with it, since the component that shows them is mostly gone too. */
options.unmount = (vnode) => {
  const { type, __e: template } = vnode as VNode & { __e?: VDomTemplateElement<(TemplateRow | object)[]> };
  if (type === 'template' && template) {
    droppedTemplates.add(template);
    const rows = (template._cachedRows ?? []).filter((entry) => 'parentStub' in entry);
    for (const { nodes } of rows) VDomTemplate.clean(nodes[0]);
  }
  previousHook?.(vnode);
};
