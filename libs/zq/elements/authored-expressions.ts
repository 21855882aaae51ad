import { AttributeUtils, type ExpressionInfo } from './attribute-utils';

/** By attribute. */
export type AuthoredExpressions = ReadonlyMap<string, ExpressionInfo>;

const NO_EXPRESSIONS: AuthoredExpressions = new Map();

/** Those of elements that were bound before their module was loaded. */
const noted = new WeakMap<Element, AuthoredExpressions>();

function findExpressions(element: Element): AuthoredExpressions {
  let expressions: Map<string, ExpressionInfo> | undefined;
  for (const name of element.getAttributeNames()) {
    const info = AttributeUtils.getExpressionInfo(element.getAttribute(name));
    if (!info.expr) continue;
    expressions ??= new Map();
    expressions.set(name, info);
  }
  // Most elements share this one.
  return expressions ?? NO_EXPRESSIONS;
}

/**
 * Notes the expressions of an element that may become a component's later. The binding layer calls it before any
 * binding writes text into the attributes, which would look like an expression then.
 */
export function noteAuthoredExpressions(element: Element): void {
  if (!noted.has(element)) noted.set(element, findExpressions(element));
}

export function readAuthoredExpressions(element: Element): AuthoredExpressions {
  return noted.get(element) ?? findExpressions(element);
}
