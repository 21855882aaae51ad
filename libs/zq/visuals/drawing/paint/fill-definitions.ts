import type { Definitions } from '../scene/definitions';
import type { DefinedFill } from './fill';

interface FillDefinition {
  readonly element: SVGElement;
  /** How many displayables have this fill now. */
  users: number;
}

/**
 * The definitions of gradients and patterns in one drawing. Several drawings may use one fill, so each has its own
 * element for it.
 */
export class FillDefinitions {
  readonly #known = new WeakMap<DefinedFill, FillDefinition>();

  constructor(private readonly definitions: Definitions) {}

  /** Puts the fill's definition in place and gives its id, which stays the same. */
  add(fill: DefinedFill): string {
    const { element } = this.#get(fill);
    if (!element.parentNode) this.definitions.append(element);
    return element.id;
  }

  /** As `add`, for one more user. */
  hold(fill: DefinedFill): string {
    this.#get(fill).users += 1;
    return this.add(fill);
  }

  /** The definition goes with the last user. */
  release(fill: DefinedFill): void {
    const definition = this.#get(fill);
    definition.users -= 1;
    if (definition.users === 0) this.definitions.remove(definition.element);
  }

  #get(fill: DefinedFill): FillDefinition {
    let definition = this.#known.get(fill);
    if (!definition) {
      definition = { element: fill.createElem(), users: 0 };
      this.#known.set(fill, definition);
    }
    return definition;
  }
}
