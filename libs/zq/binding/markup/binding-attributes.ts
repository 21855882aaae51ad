/** What binding elements say in their attributes and templates, in live pages and compiled templates alike. */
import { AttributeUtils } from 'zqs/zqcustomelement-utils';

const MISSING = {
  test: "Missing the retuired 'test' attribute on <zq-bind-if>",
  config: "Missing the required 'config' attribute on <zq-bind-dom>",
};

export function getRequiredAttribute(element: Element, name: keyof typeof MISSING): string {
  const text = element.getAttribute(name);
  if (text === null) throw new Error(MISSING[name]);
  return text;
}

/** The expression that gives a `zq-bind-for-each` its rows. */
export function getRowsExpression(element: Element): string {
  const text = element.getAttribute('data');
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

/** Refuses a `zq-bind-for-each` that has nothing to repeat. */
export function requireRowTemplate(template: HTMLTemplateElement | null | undefined): HTMLTemplateElement {
  if (template) return template;
  throw new Error(
    'Template not found: zq-bind-for-each requires a single template element as its direct child',
  );
}
