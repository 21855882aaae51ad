/**
 * Decorators by which a component's code can say which values it provides to its descendants and which it consumes.
 * They do nothing: what counts are the `binding` entries of the properties in the component's metadata.
 */

/** @param _provides the names under which the component provides values, each with its prop or its value */
export function providedBindings(_provides: Record<string, unknown>): (componentClass: Function) => void {
  return () => {};
}

/** @param _consumes the names whose values the component takes, each with its prop */
export function consumedBindings(_consumes: Record<string, unknown>): (componentClass: Function) => void {
  return () => {};
}
