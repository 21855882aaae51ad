import ko from 'knockout';
import { BoundProperty, createAssign, isSameValue } from 'zqs/zqbindmarkup';
import { AttributeUtils } from 'zqs/zqcustomelement-utils';
import { type ExpressionNode, nameExpression, safeEvaluatorFactory } from 'zqs/zqexpression';
import type { HTMLTorvikElement } from '../torvik-element';
import { _createCallNodeWithContext, literal, type TemplateContext } from './template-nodes';

type Evaluate = (context: TemplateContext) => unknown;
type Postprocess = (value: unknown) => unknown;

/** Handles an event of an element that was rendered with the context. */
export type EventHandler = (event: CustomEvent, context: TemplateContext) => void;

/** Compiles an expression, whose value may be an observable. */
function compile(expression: string): Evaluate {
  try {
    const evaluator = safeEvaluatorFactory.createEvaluator(expression);
    return (context) => evaluator.evaluate([context, context.$data]);
  } catch (error) {
    throw nameExpression(error, expression);
  }
}

/** The list that elements hold, by the list in the view model that it has to match. */
const elementLists = new WeakMap<unknown[], unknown[]>();

/**
 * The value that elements get. An observable's list may change in place, which they wouldn't notice, so they get a
 * copy of it: a new one after each change, and only then.
 */
function readValue(result: unknown): unknown {
  const value = ko.unwrap(result);
  if (!Array.isArray(value) || value === result) return value;
  const known = elementLists.get(value);
  if (known && isSameValue(known, value)) return known;
  const copy = [...value];
  elementLists.set(value, copy);
  return copy;
}

export function _createExpressionEvaluator(expression: string, postprocess?: Postprocess): ExpressionNode {
  const evaluate = compile(expression);
  return _createCallNodeWithContext((context) => {
    const value = readValue(evaluate(context));
    return postprocess ? postprocess(value) : value;
  });
}

/** The value of an attribute's text: of the expression in it, or the text itself. */
export function _createExpressionNode(text: string, postprocess?: Postprocess): ExpressionNode {
  const { expr } = AttributeUtils.getExpressionInfo(text);
  return expr ? _createExpressionEvaluator(expr, postprocess) : literal(text);
}

/** Class names from a text, a list, or a record that tells for each whether it applies. */
export function _postprocessClassNameValue(value: unknown): string {
  if (Array.isArray(value)) return value.filter(Boolean).join(' ');
  if (typeof value !== 'object' || value === null) return String(value || '');
  return Object.entries(value)
    .flatMap(([name, applies]) => (ko.unwrap(applies) ? [name] : []))
    .join(' ');
}

/** Styles as a text, or as a record in which those that don't apply are absent. */
export function readStyles(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  const styles = Object.entries(value).map(([name, style]) => [name, ko.unwrap(style)]);
  return Object.fromEntries(styles.filter(([, style]) => style !== false));
}

/** Calls the listener that an expression gives. The expression is compiled and evaluated when events come. */
export function createListenerHandler(expression: string): EventHandler {
  let evaluate: Evaluate | undefined;
  return (event, context) => {
    evaluate ??= compile(expression);
    const listener = ko.unwrap(evaluate(context)) as Function | null | undefined;
    listener?.call(context.$data, event, context.$current ?? context.$data, context);
  };
}

/** What a template does for a property that follows an expression and reports changes back to it. */
export interface TwoWayBinding {
  evaluate: ExpressionNode;
  give(element: HTMLTorvikElement, value: unknown): void;
  handleChange: EventHandler;
}

/** @param path the name of the property, or the dotted path of a sub-property */
export function createTwoWayBinding(path: string, expression: string): TwoWayBinding {
  const evaluate = compile(expression);
  const assign = createAssign(expression, compile);
  const properties = new WeakMap<Element, BoundProperty>();
  const getProperty = (element: HTMLTorvikElement) => {
    let property = properties.get(element);
    if (!property) {
      property = new BoundProperty(element, path);
      properties.set(element, property);
    }
    return property;
  };
  return {
    evaluate: _createExpressionEvaluator(expression),
    give: (element, value) => getProperty(element).give(value),
    handleChange: ({ currentTarget, detail }, context) =>
      getProperty(currentTarget as HTMLTorvikElement).handleChange(detail, {
        read: () => evaluate(context),
        assign: (value) => assign(context, value),
      }),
  };
}
