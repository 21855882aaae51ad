import ko from 'knockout';
import { AttributeUtils } from 'zqs/zqcustomelement-utils';
import { HtmlUtils } from 'zqs/zqhtmlutils';
import { followUntilCleaned } from '../observables/following';
import { BindingProviderImpl } from '../provider/zqbindingprovider';
import { getRequiredAttribute } from './binding-attributes';
import { keepSlotName } from './zqbindslots';

declare global {
  /** The elements that only bindings fill, with their attributes. */
  interface TorvikBindingElements {
    /** Shows a text. */
    'zq-bind-text': {
      props: {
        /** The text, or an expression that gives it: `[[machine.name]]`. */
        value?: unknown;
      };
    };
    /** Shows what it holds while a test succeeds. Otherwise the content isn't in the page. */
    'zq-bind-if': {
      props: {
        /** The expression to test: `[[isOpen]]`. */
        test: unknown;
      };
    };
  }
}

/**
 * Puts a virtual element with the bindings in an element's place, around what the element held. The element's name
 * stands before it, for layouts that move nodes about and have to know where a binding element begins.
 */
export function replaceWithVirtualElement(element: Element, bindings: string): Node[] {
  const nodes = [
    document.createComment(element.localName),
    document.createComment(`ko ${bindings}`),
    ...element.childNodes,
    document.createComment('/ko'),
  ];
  keepSlotName(element, nodes[0]);
  element.replaceWith(...nodes);
  return nodes;
}

/** The expression that an attribute contributes to a bindings text: its own, or its text as a literal. */
export function toBindingExpression(text: string): string {
  return AttributeUtils.getExpressionInfo(text).expr ?? JSON.stringify(text);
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
  const test = toBindingExpression(getRequiredAttribute(element, 'test'));
  return replaceWithVirtualElement(element, `_zqBindIf_:${test}`);
});

const SETS = 'zq-radioset, zq-checkboxset, zq-buttonset-one, zq-buttonset-many';

/**
 * Sets put an element around each option. The library's own `foreach` finds a row by its first and last node, so these are
 * texts, as the white space is that most pages have there.
 */
BindingProviderImpl.addPreprocessor('zq-option', (option) => {
  if (!option.parentElement?.closest(SETS)) return undefined;
  const [start, end] = [new Text(), new Text()];
  option.before(start);
  option.after(end);
  return [start, option, end];
});

/** What virtual elements make their content from. They need it again when they are bound anew. */
const templates = new WeakMap<Node, HTMLTemplateElement>();

/** Empties a virtual element of all that it holds, and gives the template that was there. */
export function takeTemplate(start: Node): HTMLTemplateElement | undefined {
  const template =
    templates.get(start) ??
    ko.virtualElements.childNodes(start).find((node) => node instanceof HTMLTemplateElement);
  if (template) templates.set(start, template);
  ko.virtualElements.emptyNode(start);
  return template;
}

/** Takes out what stands between two siblings, node by node: cleaning one may move others to safety. */
export function removeBetween(start: Node, end: Node | null): void {
  while (start.nextSibling && start.nextSibling !== end) ko.removeNode(start.nextSibling);
}

/** Takes out what a virtual element holds. */
export function removeContent(start: Node): void {
  const last = ko.virtualElements.childNodes(start).at(-1);
  if (last) removeBetween(start, last.nextSibling);
}

/** Copies content that nothing has bound yet into a template, where no element of it is upgraded. */
export function saveContent(start: Node): HTMLTemplateElement {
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
    const known = templates.get(element);
    if (known) removeContent(element);
    const content = known ?? saveContent(element);
    templates.set(element, content);
    // At first the authored content stands there, and is bound in place.
    let isShown = known ? false : undefined;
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
        try {
          ko.applyBindingsToDescendants(context, element);
        } catch (error) {
          // The content comes whole or not at all, and anew when the test runs again.
          removeContent(element);
          isShown = false;
          throw error;
        }
      });
    });
    return { controlsDescendantBindings: true };
  },
};
