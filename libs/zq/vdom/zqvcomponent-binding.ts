/**
 * Decorators that say which values a component provides to its descendants and which it consumes. The component
 * compiler reads them and writes them into the metadata, so they do nothing when the class runs.
 */

/** @param _provides the names under which the component provides values, each with its prop or its value */
export function providedBindings(_provides: Record<string, unknown>): (componentClass: Function) => void {
  return () => {};
}

/** @param _consumes the names whose values the component takes, each with its prop */
export function consumedBindings(_consumes: Record<string, unknown>): (componentClass: Function) => void {
  return () => {};
}
