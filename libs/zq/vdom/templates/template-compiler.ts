/*
 * Compiles the DOM nodes of a template into an expression tree, which a render then evaluates
 * against a binding context to get virtual nodes. Child nodes are walked recursively: text becomes
 * a literal, steering elements such as `zq-bind-if` get builders of their own, and other elements
 * become calls of `h`. Content that needs a context of its own, such as a row or a slot, is
 * compiled ahead where possible, kept in a closure and evaluated with `renderTree` once that
 * context is known. The invalidate callback travels down the same way, so that nested content can
 * ask for a new render.
 */
import { h, type JSX } from 'preact';
import { SLOTTED_INTO, USE_OBSERVABLES_ATTR } from 'zqs/zqattributes';
import { getRequiredAttribute, getRowsExpression, requireRowTemplate } from 'zqs/zqbindmarkup';
import type { PlainRecord } from 'zqs/zqcore-base';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import { type ExpressionNode, NODE } from 'zqs/zqexpression';
import { BindDom } from './template-bind-dom';
import { Defer } from './template-defer';
import type { VTemplateEngine } from './template-engine';
import { _createExpressionEvaluator, _createExpressionNode } from './template-expressions';
import { BindForEachWrapper, type ForEachItem } from './template-for-each';
import {
  _createCallNodeWithContext,
  _createHFunctionCallNode,
  createItemContext,
  INVALIDATE,
  type Invalidate,
  list,
  literal,
  type Properties,
  record,
  renderTree,
  type TemplateContext,
} from './template-nodes';
import { _getElementProps, readElement } from './template-props';
import { getConsumedProperties, getProvider } from './template-provided';
import { renderTracked, type TemplateBindingProvider, TrackedContent } from './template-tracking';
import './template-render-function';
import type { VDomTemplateElement } from './vdom-template';

/** What a template is compiled for, at its first render. */
export interface EngineContext {
  engine: VTemplateEngine;
  componentElement: Element | null;
  provider?: TemplateBindingProvider | null;
}

/**
 * Keyed weakly by node, so a tree doesn't keep its template alive. A hit ignores the caller's
 * engine context: the engine, provider and component element inside the tree stay those of the
 * first compilation.
 */
const _templateAstCache = new WeakMap<Node, ExpressionNode>();

/** The tree of what a template or a fragment holds. */
export function _getAstViaCache(engineContext: EngineContext, template: Node): ExpressionNode {
  let tree = _templateAstCache.get(template);
  if (!tree) {
    // A parsed `template` element keeps its nodes in `content` and not among its own children,
    // while a fragment holds them directly.
    const { childNodes } = template instanceof HTMLTemplateElement ? template.content : template;
    tree = _createAst(engineContext, childNodes);
    _templateAstCache.set(template, tree);
  }
  return tree;
}

/**
 * Every element gets a key from its place, so that it stays the same element when the content of a `zq-bind-if`
 * before it comes or goes.
 * @param keyPrefix tells nodes of different parents apart that end up in one list
 */
function _createAst(
  engineContext: EngineContext,
  nodes: NodeListOf<ChildNode>,
  keyPrefix = '',
): ExpressionNode {
  return list(
    Array.from(nodes).flatMap((node, index) => {
      // Text is kept as it stands, whitespace included. Comments yield nothing below but still
      // count in the index: in text, comment, `<b>`, the `<b>` gets key "2", or "3.2" with the
      // prefix "3.".
      if (node instanceof Text) return [literal(node.data)];
      if (!(node instanceof Element)) return [];
      const key = `${keyPrefix}${index}`;
      return [
        _processSpecialNodes(engineContext, node, key) ??
          _createElementNode(engineContext, node, { key: literal(key) }),
      ];
    }),
  );
}

function _createElementNode(
  engineContext: EngineContext,
  element: Element,
  added: Properties,
): ExpressionNode {
  const tagName = element.localName;
  const { properties: authored, toldProperties } = readElement(element);
  // Told properties are no props of the virtual node, yet they count here as if they were, and win
  // over an authored prop of the same name.
  const consumed = getConsumedProperties(tagName, { ...authored, ...toldProperties });
  // Later spreads win, so the positional key in `added` replaces an authored attribute named
  // `key`.
  const properties = { ...authored, ...consumed, ...added };
  const children = _createAst(engineContext, element.childNodes);
  const provideValues = getProvider(tagName);
  // Without a provider the children are a plain argument of `h`, evaluated in the same scope as
  // the element. With one they must wait inside the callback, because their context depends on the
  // element's evaluated properties.
  if (!provideValues) return _createHFunctionCallNode(tagName, properties, children);
  return _createCallNodeWithContext(
    (context, props: PlainRecord, toldProps: PlainRecord, invalidate: Invalidate) => {
      // The told values go to the child context only; `h` gets `props` without them, since the
      // element learns of them through its ref.
      const childContext = provideValues(context, { ...props, ...toldProps });
      return h(tagName, props, renderTree(children, childContext, invalidate));
    },
    record(properties),
    record(toldProperties),
    INVALIDATE,
  );
}

/** The elements that steer a template instead of standing in its output. */
function _processSpecialNodes(
  engineContext: EngineContext,
  element: Element,
  key: string,
): ExpressionNode | undefined {
  switch (element.localName) {
    case 'zq-bind-text':
      // Null and undefined show as empty text, while 0 and false show as "0" and "false".
      return _createExpressionNode(element.getAttribute('value') ?? '', (value) => String(value ?? ''));
    case 'zq-bind-if':
      return createConditionNode(engineContext, element, key);
    case 'zq-bind-for-each':
      return createForEachNode(engineContext, element, key);
    case 'zq-bind-dom':
      return createBindDomNode(engineContext, element, key);
    case 'zq-bind-template-slot':
      return _createBindTemplateNode(engineContext, element);
    case 'zq-defer':
      return _createDeferNode(engineContext, element, key);
    case 'template':
      return _createTemplateWithRenderCallback(engineContext, element as HTMLTemplateElement, key);
    default:
      return undefined;
  }
}

function createConditionNode(engineContext: EngineContext, element: Element, key: string): ExpressionNode {
  // Both branches give a list, which the spread operator merges into the surrounding list. The
  // children thus become siblings of the elements around the `zq-bind-if`, hence the prefix: under
  // key "2" they are "2.0", "2.1" and can't clash with a sibling "1" or "3".
  const argument: ExpressionNode = {
    type: NODE.CONDITIONAL,
    test: _createExpressionNode(getRequiredAttribute(element, 'test')),
    consequent: _createAst(engineContext, element.childNodes, `${key}.`),
    alternate: literal([]),
  };
  return { type: NODE.UNARY, operator: '...', argument };
}

function createForEachNode(engineContext: EngineContext, element: Element, key: string): ExpressionNode {
  const template = requireRowTemplate(element.querySelector('template'));
  // The alias on the row template wins over the `as` of the element around it.
  const alias = template.getAttribute('data-zq-as') ?? element.getAttribute('as');
  return _createHFunctionCallNode(BindForEachWrapper, {
    key: literal(key),
    data: _createExpressionEvaluator(getRowsExpression(element)),
    componentElement: literal(engineContext.componentElement),
    itemRenderer: _createNestedTemplateRendererNode(engineContext, template, alias),
  });
}

/** Each row follows its own observables, and is rendered again alone. */
function _createNestedTemplateRendererNode(
  engineContext: EngineContext,
  template: HTMLTemplateElement,
  alias: string | null,
): ExpressionNode {
  const { provider } = engineContext;
  // Compiled once, outside the callbacks, so that rows share one tree and differ only in their
  // item context.
  const tree = _getAstViaCache(engineContext, template);
  return _createCallNodeWithContext((context) => (item: ForEachItem): JSX.Element => {
    const itemContext = createItemContext(context, item, alias);
    const renderContent = (invalidate: Invalidate) => renderTree(tree, itemContext, invalidate);
    // The library compares keys by identity, but those of rows are equal by value.
    const key = (item.key instanceof Object ? JSON.stringify(item.key) : item.key) as string | undefined;
    // Rows of a plain array have no key and are matched by position. A key such as `{ id: 1 }`
    // becomes the text `{"id":1}`, which is equal again at the next render although the object may
    // be new.
    return h(TrackedContent, { key, provider, renderContent });
  });
}

function createBindDomNode(engineContext: EngineContext, element: Element, key: string): ExpressionNode {
  const { engine, provider, componentElement } = engineContext;
  // `executeFragment` is bound because it is handed over as a bare function and needs `this` to
  // reach `_execute`.
  return _createHFunctionCallNode(BindDom, {
    key: literal(key),
    config: _createExpressionNode(getRequiredAttribute(element, 'config'), (value) => Promise.resolve(value)),
    componentElement: literal(componentElement),
    bindingProvider: literal(provider),
    executeFragment: literal(engine.executeFragment.bind(engine)),
  });
}

type SlottedTemplate = VDomTemplateElement & { [SLOTTED_INTO]: Element };

function findSlottedTemplate(context: TemplateContext, slot: string): SlottedTemplate | undefined {
  // The context has no node storage outside a composite's content; then the result is undefined
  // and the caller falls back. Only the first node given for the slot counts, and only if it is a
  // template.
  const storage = context.__zq_nodestorage as Element | undefined;
  const template = storage && CustomElementUtils.getSlotMap(storage)[slot]?.[0];
  return template instanceof HTMLTemplateElement ? (template as SlottedTemplate) : undefined;
}

/** The template that the enclosing composite was given for a slot, or what the element itself holds in its place. */
function _createBindTemplateNode(engineContext: EngineContext, element: Element): ExpressionNode {
  const { engine, provider } = engineContext;
  const ownTemplate = element.querySelector('template');
  // Compiled even if a slotted template takes its place later, since that is known only at render.
  const ownTree = ownTemplate ? _getAstViaCache(engineContext, ownTemplate) : literal([]);
  const alias = ownTemplate?.getAttribute('data-zq-as') ?? element.getAttribute('as');
  return _createCallNodeWithContext(
    (context, invalidate: Invalidate, slot: string, data: unknown) => {
      const template = findSlottedTemplate(context, slot);
      // The fallback keeps the names of the surrounding context and adds the data as `$current`
      // and under the alias.
      if (!template) return renderTree(ownTree, createItemContext(context, data, alias), invalidate);
      // A template that brings its own `render` function is called directly, without compilation
      // or a binding context.
      if (template.render) return template.render(data);
      // The slotted template is rendered for the element recorded on it, not for the one that
      // holds this slot, so its expressions see the context that belongs to where it was written.
      return engine.execute(template[SLOTTED_INTO], template, data, provider, invalidate);
    },
    INVALIDATE,
    _createExpressionNode(element.getAttribute('name') ?? ''),
    _createExpressionNode(element.getAttribute('data') ?? ''),
  );
}

function _createDeferNode(engineContext: EngineContext, element: Element, key: string): ExpressionNode {
  // The children are compiled at once but evaluated only when `Defer` calls `renderContent`. They
  // need no key prefix, as they don't join the list of the parent.
  const tree = _createAst(engineContext, element.childNodes);
  return _createHFunctionCallNode(Defer, {
    key: literal(key),
    elementProps: record(_getElementProps(element)),
    provider: literal(engineContext.provider),
    renderContent: _createCallNodeWithContext(
      (context) => (invalidate: Invalidate) => renderTree(tree, context, invalidate),
    ),
  });
}

/** A template for the element that it stands in, which calls it with each record that it needs rendered. */
function _createTemplateWithRenderCallback(
  engineContext: EngineContext,
  template: HTMLTemplateElement,
  key: string,
): ExpressionNode {
  const { provider } = engineContext;
  const alias = template.getAttribute('data-zq-as');
  // `key` and `render` come after the spread, so that attributes of the same names can't replace
  // them.
  const properties: Properties = {
    ..._getElementProps(template),
    key: literal(key),
    render: _createCallNodeWithContext(
      (context, invalidate: Invalidate) => (item: unknown) => {
        // The tree is fetched inside the callback, so the template is compiled only when a first
        // record is rendered.
        const render = () =>
          renderTree(
            _getAstViaCache(engineContext, template),
            createItemContext(context, item, alias),
            invalidate,
          );
        // An engine that follows observables itself is evaluating a computed value now.
        const isFollowed = provider?.__ObservableIsInitial() !== undefined;
        return isFollowed ? render() : renderTracked(provider, render, invalidate);
      },
      INVALIDATE,
    ),
  };
  if (provider) properties[USE_OBSERVABLES_ATTR] = literal('');
  return _createHFunctionCallNode('template', properties);
}
