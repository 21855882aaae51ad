import type { BindingContext } from 'knockout';

/** Marks the contexts of templates, and names the object that owns what is compiled for them. */
const TEMPLATE_SCOPE = Symbol('template scope');

const PAGE_SCOPE = {};
const PAGE_TEMPLATES_SCOPE = {};

interface ScopedContext extends BindingContext {
  [TEMPLATE_SCOPE]?: object;
}

function markAsTemplateContext(context: BindingContext, scope: object): BindingContext {
  return Object.defineProperty(context, TEMPLATE_SCOPE, { value: scope });
}

/**
 * Whether the context belongs to a template. What the template adds to it, such as `$current`, then hides members
 * of the view model; elsewhere the view model comes first.
 */
export function isTemplateContext(context: BindingContext): boolean {
  return TEMPLATE_SCOPE in context;
}

/** The object with which the evaluators compiled for a context are kept, and go. */
export function getCacheScope(context: BindingContext): object {
  return (context as ScopedContext)[TEMPLATE_SCOPE] ?? PAGE_SCOPE;
}

/** Adds names to a context for what is nested in it. Names are looked up in the same order as before. */
export function extendNestedContext(context: BindingContext, names: object): BindingContext {
  const nested = context.extend(names);
  return isTemplateContext(context) ? markAsTemplateContext(nested, getCacheScope(context)) : nested;
}

/** The context of one row of a repeated template, in which everything around it stays visible. */
export function createRowContext(context: BindingContext, names: object): BindingContext {
  const scope = isTemplateContext(context) ? getCacheScope(context) : PAGE_TEMPLATES_SCOPE;
  return markAsTemplateContext(context.extend(names), scope);
}

/**
 * The context of a component's template. It hides the outer view models, since the component decides where the
 * template stands.
 * @param current becomes `$current`, and is known under both aliases too
 * @param cacheKey the component's element: all contexts made for it share their evaluators
 */
export function extendBindingContext(
  context: BindingContext | null | undefined,
  current: unknown,
  alias?: string | null,
  templateAlias?: string | null,
  cacheKey: object = PAGE_TEMPLATES_SCOPE,
): BindingContext {
  const names: Record<string, unknown> = {
    $current: current,
    $root: undefined,
    $parent: undefined,
    $parents: undefined,
  };
  if (alias) names[alias] = current;
  if (templateAlias) names[templateAlias] = current;
  const extended = context ? context.extend(names) : ({ $data: {}, ...names } as unknown as BindingContext);
  return markAsTemplateContext(extended, cacheKey);
}
