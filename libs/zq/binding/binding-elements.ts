import ko, { type Observable } from 'knockout';
import { AttributeUtils } from 'zqs/zqcustomelement-utils';
import { HtmlUtils } from 'zqs/zqhtmlutils';
import { followUntilCleaned } from './following';
import { stampTemplate } from './stamping';
import { BindingProviderImpl, createRowContext } from './zqbindingprovider';

/** What `zq-bind-for-each` gives its template for one item. */
interface Row {
  data: unknown;
  /** The item's place in the list, from 0. It stays right when items come and go. */
  readonly index: number;
  observableIndex: Observable<number>;
}

/** Puts a virtual element with the bindings in an element's place, around what the element held. */
export function replaceWithVirtualElement(element: Element, bindings: string): Node[] {
  const nodes = [
    document.createComment(`ko ${bindings}`),
    ...element.childNodes,
    document.createComment('/ko'),
  ];
  element.replaceWith(...nodes);
  return nodes;
}

/** The expression that an attribute contributes to a bindings text: its own, or its text as a literal. */
export function toBindingExpression(text: string): string {
  return AttributeUtils.getExpressionInfo(text).expr ?? JSON.stringify(text);
}

function getDataExpression(text: string | null): string {
  const { expr } = AttributeUtils.getExpressionInfo(text);
  if (expr) return expr;
  try {
    if (Array.isArray(JSON.parse(text as string))) return text as string;
    throw new Error(`got value ${text}`);
  } catch (error) {
    throw new Error(
      `The value on the zq-bind-for-each data attribute should be either a JSON array or an expression : ${error}`,
    );
  }
}

/** The name becomes a member of the rows' contexts, so it must be one that expressions can use. */
export function getAliasExpression(text: string): string {
  const { expr } = AttributeUtils.getExpressionInfo(text);
  if (expr) return expr;
  if (!/^[$_\p{ID_Start}][$\p{ID_Continue}]*$/u.test(text)) {
    throw new Error(`The value on the zq-bind-for-each as attribute should be a name : ${text}`);
  }
  return `'${text}'`;
}

BindingProviderImpl.addPreprocessor('zq-bind-text', (element) =>
  replaceWithVirtualElement(element, `text:${toBindingExpression(element.getAttribute('value') ?? '')}`),
);

BindingProviderImpl.addPreprocessor('zq-bind-if', (element) => {
  const test = element.getAttribute('test');
  if (test === null) throw new Error("Missing the retuired 'test' attribute on <zq-bind-if>");
  return replaceWithVirtualElement(element, `_zqBindIf_:${toBindingExpression(test)}`);
});

BindingProviderImpl.addPreprocessor('zq-bind-for-each', (element) => {
  const data = getDataExpression(element.getAttribute('data'));
  const alias = element.getAttribute('as');
  const as = alias === null ? '' : `,as:${getAliasExpression(alias)}`;
  return replaceWithVirtualElement(element, `_zqBindForEach_:{data:${data}${as}}`);
});

/** Empties a virtual element of all that it holds, and gives the template that was there. */
export function takeTemplate(start: Node): HTMLTemplateElement | undefined {
  const template = ko.virtualElements.childNodes(start).find((node) => node instanceof HTMLTemplateElement);
  ko.virtualElements.emptyNode(start);
  return template;
}

/** Takes out what a virtual element holds, node by node: cleaning one may move others to safety. */
export function removeContent(start: Node): void {
  const end = ko.virtualElements.childNodes(start).at(-1)?.nextSibling;
  while (end && start.nextSibling && start.nextSibling !== end) ko.removeNode(start.nextSibling);
}

/** Copies content that nothing has bound yet into a template, where no element of it is upgraded. */
function saveContent(start: Node): HTMLTemplateElement {
  const template = document.createElement('template');
  const { content } = template;
  for (const node of ko.virtualElements.childNodes(start)) {
    content.append(content.ownerDocument.importNode(node, true));
  }
  return template;
}

ko.virtualElements.allowedBindings._zqBindIf_ = true;
ko.bindingHandlers._zqBindIf_ = {
  init(element: Node, valueAccessor, _allBindings, _viewModel, context) {
    const content = saveContent(element);
    // At first the authored content stands there, and is bound in place.
    let isShown: boolean | undefined;
    followUntilCleaned(element, () => {
      const isWanted = Boolean(ko.unwrap(valueAccessor()));
      if (isWanted === isShown) return;
      const nodes = isShown === undefined ? undefined : HtmlUtils.getTemplateContent(content);
      isShown = isWanted;
      ko.ignoreDependencies(() => {
        if (!isWanted) {
          removeContent(element);
          return;
        }
        if (nodes) ko.virtualElements.setDomNodeChildren(element, nodes);
        ko.applyBindingsToDescendants(context, element);
      });
    });
    return { controlsDescendantBindings: true };
  },
};

/** The names by which the template's expressions know a row. */
function nameRow(data: unknown, position: Observable<number>, alias?: string | null): object {
  const row: Row = {
    data,
    observableIndex: position,
    get index() {
      return position();
    },
  };
  return alias ? { $current: row, [alias]: row } : { $current: row };
}

ko.virtualElements.allowedBindings._zqBindForEach_ = true;
ko.bindingHandlers._zqBindForEach_ = {
  init(element: Node, valueAccessor, _allBindings, _viewModel, context) {
    const template = takeTemplate(element);
    if (!template) {
      throw new Error(
        'Template not found: zq-bind-for-each requires a single template element as its direct child',
      );
    }
    followUntilCleaned(element, () => {
      const { data, as } = valueAccessor();
      const rows = ko.unwrap(data) ?? [];
      const alias = template.getAttribute('data-zq-as') ?? ko.unwrap(as);
      // The library's types know the position as a number, but it is observable.
      const stamp = (row: unknown, position: unknown) => {
        const names = nameRow(row, position as Observable<number>, alias);
        return stampTemplate(template, createRowContext(context, names));
      };
      ko.ignoreDependencies(() =>
        ko.utils.setDomNodeChildrenFromArrayMapping(element, rows, (row, position) =>
          ko.ignoreDependencies(() => stamp(row, position)),
        ),
      );
    });
    return { controlsDescendantBindings: true };
  },
};
