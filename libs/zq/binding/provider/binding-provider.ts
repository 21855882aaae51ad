import ko, { type BindingAccessors, type BindingContext } from 'knockout';
import { BINDING_PROVIDER_ATTR } from 'zqs/zqattributes';
import {
  type BindingProviderMarks,
  CHILD_BINDING_PROVIDER,
  CustomElementUtils,
  IN_TREE,
} from 'zqs/zqcustomelement-utils';
import { type BindingsTextProvider, readBindingsText } from '../expressions/bindings-text';
import {
  createBindingExpressionEvaluator,
  type Evaluator,
  getCachedEvaluator,
} from '../expressions/expression-evaluators';
import { extendBindingContext } from './binding-context';
import { bindFloatingElement, isLayerWithPlace } from './zqbindfloating';

/** Changes a node before it is bound. A list in return holds the nodes that now stand in the node's place. */
export type Preprocessor = (node: Element) => Node[] | undefined;

/** Handlers that get the result of one of the provider's operations after its arguments, and give it changed. */
export interface Postprocessor {
  nodeHasBindings?(node: Node, result: boolean, wrapped: BindingsTextProvider): boolean;
  getBindingAccessors?(
    node: Node,
    context: BindingContext,
    accessors: BindingAccessors | null,
    wrapped: BindingsTextProvider,
  ): BindingAccessors | null;
}

/** Whether the subtree of a node is left to another binding provider, to none, or to where it has its place. */
function isServedElsewhere(node: Node): boolean {
  if (!(node instanceof Element)) return false;
  const type = node.getAttribute(BINDING_PROVIDER_ATTR);
  return (Boolean(type) && type !== 'observable') || isLayerWithPlace(node) || hasBoundItself(node);
}

/**
 * Whether an element of a virtual tree has bound its own content. Such trees don't wait for the page's binding, which may
 * come later.
 */
function hasBoundItself(element: Element & BindingProviderMarks): boolean {
  if (!element[IN_TREE]) return false;
  // The view of a composite is its own also while nothing binds it.
  const hasView = element[CHILD_BINDING_PROVIDER] === 'observable';
  if (hasView && !CustomElementUtils.getElementState(element)?.getBindingProvider()) return true;
  return [...element.childNodes].some((node) => ko.contextFor(node));
}

/** Keeps the library out of a subtree that it doesn't serve. */
ko.bindingHandlers._zqServedElsewhere_ = {
  init(node, _valueAccessor, _allBindings, _viewModel, context) {
    bindFloatingElement(node, context);
    return { controlsDescendantBindings: true };
  },
};

/** Stands between the page's markup and the binding library, around the provider that was in place before. */
export class CustomBindingProvider {
  readonly #wrapped: BindingsTextProvider;
  readonly #postprocessors: Postprocessor[] = [];
  readonly #preprocessors = new Map<string, Preprocessor>();

  constructor(wrapped: BindingsTextProvider) {
    this.#wrapped = wrapped;
  }

  getWrapped(): BindingsTextProvider {
    return this.#wrapped;
  }

  addPostprocessor(postprocessor: Postprocessor): void {
    this.#postprocessors.push(postprocessor);
  }

  /** @param tagName in lower case */
  addPreprocessor(tagName: string, preprocessor: Preprocessor): void {
    this.#preprocessors.set(tagName, preprocessor);
  }

  nodeHasBindings(node: Node): boolean {
    if (!(node instanceof Element) && !(node instanceof Comment)) return false;
    let hasBindings = this.#wrapped.nodeHasBindings?.(node) ?? false;
    this.#postprocess((handlers) => {
      if (handlers.nodeHasBindings) hasBindings = handlers.nodeHasBindings(node, hasBindings, this.#wrapped);
    });
    return hasBindings;
  }

  getBindingAccessors(node: Node, context: BindingContext): BindingAccessors | null {
    if (isServedElsewhere(node)) return { _zqServedElsewhere_: () => true };
    let accessors = this.#wrapped.getBindingAccessors?.(node, context) ?? null;
    this.#postprocess((handlers) => {
      if (handlers.getBindingAccessors)
        accessors = handlers.getBindingAccessors(node, context, accessors, this.#wrapped);
    });
    return accessors;
  }

  /** What a handler evaluates must not subscribe the binding that is being applied. */
  #postprocess(ask: (handlers: Postprocessor) => void): void {
    ko.ignoreDependencies(() => this.#postprocessors.forEach(ask));
  }

  preprocessNode(node: Node): Node[] | undefined {
    const preprocess = node instanceof Element ? this.#preprocessors.get(node.localName) : undefined;
    if (!preprocess && !this.#wrapped.preprocessNode) return undefined;
    const nodes = ko.ignoreDependencies(() =>
      preprocess ? preprocess(node as Element) : this.#wrapped.preprocessNode?.(node),
    );
    return Array.isArray(nodes) ? this.#preprocessNewNodes(node, nodes) : nodes;
  }

  /**
   * Preprocesses the nodes that a preprocessor made. Those inside a virtual element wait until the library enters it.
   */
  #preprocessNewNodes(preprocessed: Node, nodes: Node[]): Node[] {
    const result = [...nodes];
    for (let index = 0; index >= 0 && index < nodes.length; ) {
      const node = nodes[index];
      // Asked for first, since preprocessing may take the node away.
      const next = ko.virtualElements.nextSibling(node);
      const replacement =
        node === preprocessed ? undefined : ko.bindingProvider.instance.preprocessNode?.(node);
      if (replacement) result.splice(index + result.length - nodes.length, 1, ...replacement);
      index = next ? nodes.indexOf(next, index + 1) : -1;
    }
    return result;
  }

  getBindingsString(node: Node, wrapped: BindingsTextProvider, context?: BindingContext): string | null {
    return wrapped.getBindingsString ? wrapped.getBindingsString(node, context) : readBindingsText(node);
  }

  extendBindingContext = extendBindingContext;
  createBindingExpressionEvaluator = createBindingExpressionEvaluator;

  /** The evaluator of an expression, compiled once for all contexts that share a scope. */
  createEvaluator(expression: string, context?: BindingContext | null): Evaluator {
    const create = () => createBindingExpressionEvaluator(expression, context);
    return context ? getCachedEvaluator(context, expression, create) : create();
  }
}
