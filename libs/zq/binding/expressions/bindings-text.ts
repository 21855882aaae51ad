import ko, { type BindingContext, type BindingOptions, type IBindingProvider } from 'knockout';
import { Config } from 'zqs/zqconfig';
import { Logger } from 'zqs/zqlogger';
import { isTemplateContext } from '../provider/binding-context';
import { createBindingExpressionEvaluator, getCachedEvaluator } from './expression-evaluators';

/** A provider that reads bindings texts, or one around it. */
export interface BindingsTextProvider extends Partial<IBindingProvider> {
  getWrapped?(): BindingsTextProvider | undefined;
  getBindingsString?(node: Node, context?: BindingContext): string | null;
  parseBindingsString?: ParseBindings;
}

type ParseBindings = (text: string, context: BindingContext, node: Node, options?: BindingOptions) => object;

const VIRTUAL_ELEMENT = /^\s*ko\s+(\S[\s\S]*)$/;

/** The bindings text in an element's "data-bind" attribute or in the start comment of a virtual element. */
export function readBindingsText(node: Node): string | null {
  if (node instanceof Element) return node.getAttribute('data-bind');
  return (node instanceof Comment && VIRTUAL_ELEMENT.exec(node.data)?.[1]) || null;
}

/** The library shows the accessor's text when the binding fails: here the element's tag, as the page wrote it. */
export function nameAccessor<T extends object>(accessor: T, { localName, attributes }: Element): T {
  accessor.toString = () => {
    const texts = Array.from(attributes, ({ name, value }) => ` ${name}="${value}"`);
    return `<${localName}${texts.join('')}>`;
  };
  return accessor;
}

function parseSafely(text: string, context: BindingContext, node: Node, options?: BindingOptions): object {
  // No expression reads like this key, so the two can share a cache.
  const key = `bindings ${options?.valueAccessors ?? false} ${text}`;
  const evaluate = getCachedEvaluator(context, key, () =>
    createBindingExpressionEvaluator(
      `{${ko.expressionRewriting.preProcessBindings(text, options)}}`,
      context,
    ),
  );
  return evaluate(context, node) as object;
}

/**
 * Takes over the parsing of bindings texts where the library's own can't serve: in templates, which look names up
 * in another order, and wherever an expression evaluator is configured.
 */
export function takeOverParsing(first: BindingsTextProvider | undefined): void {
  let provider = first;
  while (provider && !provider.parseBindingsString) provider = provider.getWrapped?.();
  const parse = provider?.parseBindingsString;
  if (!provider || !parse) {
    Logger.error(
      'Unable to patch ko expression evaluation implementation. If you have a custom binding provider, ' +
        'make sure it implements the getWrapped() method that returns the default binding provider instance.',
    );
    return;
  }
  provider.parseBindingsString = (text, context, node, options) =>
    isTemplateContext(context) || Config.getExpressionEvaluator()
      ? parseSafely(text, context, node, options)
      : parse.call(provider, text, context, node, options);
}
