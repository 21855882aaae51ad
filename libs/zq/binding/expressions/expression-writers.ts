import { type ExpressionNode, NODE } from './expression-nodes';
import { parseExpression } from './expression-parser';

type PropertyWriter = (value: unknown) => void;

/** No expression of a page would name its own values so. */
const VALUE = '__zq_written_value';

/** The browser compiles more syntax than the parser knows. What holds such syntax is never written back. */
function parseKnownSyntax(expression: string): ExpressionNode | undefined {
  try {
    return parseExpression(expression);
  } catch {
    return undefined;
  }
}

/** What to write before "=", or none when the expression is neither a name nor the member of something. */
function getAssignmentTarget(expression: string): string | undefined {
  const node = parseKnownSyntax(expression);
  if (!node || expression.endsWith(')')) return undefined;
  if (node.type === NODE.IDENTIFIER) return expression;
  if (node.type !== NODE.MEMBER || !node.place) return undefined;
  const object = expression.slice(0, node.place.index);
  const access = expression.slice(node.place.index);
  // Through `Object` a value meant for an absent object is lost, instead of failing the change that brought it.
  return access.startsWith('?') ? undefined : `Object(${object})${access}`;
}

/** How a value finds its way back into the view model, through the expression that it came from. */
export const __ExpressionUtils = {
  /** The expression that yields the writer of an assignable expression, or none. */
  getPropertyWriterExpression(expression: string | null | undefined): string | undefined {
    const target = expression && getAssignmentTarget(expression.trim());
    return target ? `{_property_writers: function(${VALUE}) {${target} = ${VALUE};}}` : undefined;
  },

  /** The writer in the record that a writer expression yields. */
  getWriter(evaluated: unknown): PropertyWriter {
    return (evaluated as { _property_writers: PropertyWriter })._property_writers;
  },
};

/** The error of an expression that can't be compiled, with the expression's text after its own message. */
export function nameExpression(error: unknown, expression: string): Error {
  const message = error instanceof Error ? error.message : String(error);
  return new Error(`${message} in expression "${expression}"`, { cause: error });
}
