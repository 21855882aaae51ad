/**
 * A template is compiled into an expression tree whose value is the template's virtual nodes. Its nodes are those
 * of binding expressions; here are the ones that templates are made of.
 */
import { type ComponentType, h, type JSX } from 'preact';
import { type ExpressionNode, evaluateNode, NODE } from 'zqs/zqexpression';

/** The binding context of one render: what the expressions of a template see. */
export type TemplateContext = Record<string, unknown>;

export type TemplateOutput = (JSX.Element | string)[];

/** Asks whoever shows a render for a new one. */
export type Invalidate = () => void;

export type Properties = Record<string, ExpressionNode>;

/** The function in the scope of a render by which nested renders ask for a new one of the whole. */
export const INVALIDATE: ExpressionNode = { type: NODE.IDENTIFIER, name: '$invalidate' };

export function literal(value: unknown): ExpressionNode {
  return { type: NODE.LITERAL, value };
}

export function list(elements: ExpressionNode[]): ExpressionNode {
  return { type: NODE.ARRAY, elements };
}

export function record(properties: Properties): ExpressionNode {
  return {
    type: NODE.OBJECT,
    properties: Object.entries(properties).map(([key, value]) => ({ key, value })),
  };
}

/** Makes a virtual node of an element or a component. */
export function _createHFunctionCallNode(
  // biome-ignore lint/suspicious/noExplicitAny: the props of all components that templates use
  type: string | ComponentType<any>,
  properties: Properties,
  children?: ExpressionNode,
): ExpressionNode {
  const values = [literal(type), record(properties), ...(children ? [children] : [])];
  return { type: NODE.CALL, callee: literal(h), arguments: values };
}

/** Calls the function with the context of the render and the values of further nodes. */
export function _createCallNodeWithContext<A extends unknown[]>(
  call: (context: TemplateContext, ...values: A) => unknown,
  ...nodes: { [index in keyof A]: ExpressionNode }
): ExpressionNode {
  const context: ExpressionNode = { type: NODE.IDENTIFIER, name: '$context' };
  return { type: NODE.CALL, callee: literal(call), arguments: [context, ...nodes] };
}

/** The virtual nodes of one render of a compiled template. */
export function renderTree(
  tree: ExpressionNode,
  context: TemplateContext,
  invalidate?: Invalidate,
): TemplateOutput {
  return evaluateNode(tree, [{ $context: context, $invalidate: invalidate }]) as TemplateOutput;
}

/** A copy of the context with further names. */
export function extendContext(context: TemplateContext, names: object): TemplateContext {
  return Object.assign(Object.create(Object.getPrototypeOf(context)), context, names);
}

/** A context that knows the item as `$current`, and under the alias that the template's author gave it. */
export function createItemContext(
  context: TemplateContext,
  item: unknown,
  alias?: string | null,
): TemplateContext {
  return extendContext(context, alias ? { $current: item, [alias]: item } : { $current: item });
}
