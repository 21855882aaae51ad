import ko, { type BindingAccessors, type BindingContext } from 'knockout';
import { BindingProviderImpl } from '../provider/zqbindingprovider';
import type { BindingsTextProvider } from './bindings-text';

/** On the options record of an inline binding: the expression of each option, by its name. */
export const OPTION_MAP = Symbol('expressions by option');

export type OptionsRecord = Record<string, unknown> & { [OPTION_MAP]?: ReadonlyMap<string, string> };

/** The value text that a node's bindings give for one binding. */
function findBindingText(
  name: string,
  node: Node,
  context: BindingContext,
  wrapped: BindingsTextProvider,
): string | undefined {
  const text = BindingProviderImpl.getBindingsString(node, wrapped, context);
  if (!text) return undefined;
  return ko.expressionRewriting.parseObjectLiteral(text).find(({ key }) => key === name)?.value;
}

/**
 * Splits the inline record of a component binding, so that each option is evaluated and followed by itself. Any
 * other value keeps the library's accessor.
 */
export function splitBindingValue(
  name: string,
  node: Node,
  context: BindingContext,
  accessors: BindingAccessors,
  wrapped: BindingsTextProvider,
): BindingAccessors {
  const text = findBindingText(name, node, context, wrapped);
  if (!text?.startsWith('{')) return accessors;
  const expressions = new Map<string, string>();
  for (const { key, value } of ko.expressionRewriting.parseObjectLiteral(text)) {
    if (key && value) expressions.set(key, value);
  }

  const accessor = () => {
    const options: OptionsRecord = Object.defineProperty({}, OPTION_MAP, { value: expressions });
    for (const [option, expression] of expressions) {
      const get = () => BindingProviderImpl.createEvaluator(expression, context)(context, node);
      Object.defineProperty(options, option, { get, enumerable: true });
    }
    return options;
  };
  // The library shows the accessor's text in the errors of the binding.
  accessor.toString = () => text;
  return { ...accessors, [name]: accessor };
}
