import { BINDING_PROVIDER_ATTR } from 'zqs/zqattributes';
import { services } from 'zqs/zqservices';
import { TorvikElementError } from './element-error';

/**
 * What binds the elements of a subtree: the binding provider over the observable-binding library, the
 * virtual-DOM layer, or nothing.
 */
export type BindingProviderType = 'observable' | 'vdom' | 'none';

/** The member that holds an element's own type, once found or set in advance by what stamped the element. */
export const CACHED_BINDING_PROVIDER = Symbol('cachedBindingProvider');

/** The member that holds the type of an element's descendants, where it differs from the element's own. */
export const CHILD_BINDING_PROVIDER = Symbol('childBindingProvider');

/** The member that tells that a virtual tree has made the element. It waits for no binding, wherever the tree stands. */
export const IN_TREE = Symbol('inTree');

export interface BindingProviderMarks {
  [IN_TREE]?: boolean;
  [CACHED_BINDING_PROVIDER]?: BindingProviderType;
  [CHILD_BINDING_PROVIDER]?: BindingProviderType | null;
}

/** The type of an element's binding provider. Every element on the way to the answer remembers it. */
export function _walkBindingProviders(
  element: Element & BindingProviderMarks,
  startElement: Element = element,
): BindingProviderType {
  element[CACHED_BINDING_PROVIDER] ??=
    (element.getAttribute(BINDING_PROVIDER_ATTR) as BindingProviderType) ||
    inheritBindingProvider(element, startElement);
  return element[CACHED_BINDING_PROVIDER];
}

function inheritBindingProvider(
  element: Element & BindingProviderMarks,
  startElement: Element,
): BindingProviderType {
  // An open popup still belongs to the place that it has left.
  const place = services.popups?.getPlaceholder(element)?.parentElement;
  const parent: (Element & BindingProviderMarks) | null = place ?? element.parentElement;
  if (parent) {
    const type = parent[CHILD_BINDING_PROVIDER] ?? _walkBindingProviders(parent, startElement);
    return type === 'observable' && element[IN_TREE] ? 'vdom' : type;
  }
  if (element === document.documentElement) return 'observable';
  throw new TorvikElementError(startElement, 'Cannot determine binding provider for a disconnected subtree.');
}
