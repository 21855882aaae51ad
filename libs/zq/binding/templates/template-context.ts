import type { BindingContext } from 'knockout';

/** The template engines' view of the element binding provider. */
export interface TemplateContextProvider {
  __ContextFor(node: Node): BindingContext | undefined;
  __ExtendBindingContext(
    context: BindingContext | null | undefined,
    properties: unknown,
    alias: string | null | undefined,
    templateAlias: string | null | undefined,
    componentElement: Element,
  ): BindingContext;
}

export class TemplateEngineUtils {
  /**
   * The context in which a template's expressions are evaluated: `$current` and both aliases are the data record.
   * A template that nobody bound takes the surroundings of its component.
   */
  static getContext(
    provider: TemplateContextProvider | null | undefined,
    componentElement: Element,
    templateElement: Element,
    properties: unknown,
    alias?: string | null,
    templateAlias?: string | null,
  ): BindingContext {
    if (provider) {
      const context = provider.__ContextFor(templateElement) ?? provider.__ContextFor(componentElement);
      return provider.__ExtendBindingContext(context, properties, alias, templateAlias, componentElement);
    }
    const names = ['$current', alias, templateAlias].filter(Boolean);
    return Object.fromEntries(names.map((name) => [name, properties])) as BindingContext;
  }
}
