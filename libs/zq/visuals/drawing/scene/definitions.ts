import { createElement } from '../page/svg-elements';

/** What a drawing refers to by ids: clip paths, masks, gradients, patterns, shadows and the targets of `use`. */
export class Definitions {
  readonly element = createElement('defs');
  readonly #elements = new Map<string, Element>();
  /** How many use a definition that goes by a name of their own. */
  readonly #users = new Map<string, number>();

  append(element: Element): void {
    this.element.append(element);
    if (element.id) this.#elements.set(element.id, element);
  }

  remove(element: Element): void {
    if (element.parentNode !== this.element) return;
    element.remove();
    if (this.#elements.get(element.id) === element) this.#elements.delete(element.id);
  }

  find(id: string): Element | undefined {
    return this.#elements.get(id);
  }

  removeById(id: string): void {
    const element = this.find(id);
    if (element) this.remove(element);
  }

  isUsed(id: string): boolean {
    return this.#users.has(id);
  }

  /** Counts one more user of the id. */
  hold(id: string): void {
    this.#users.set(id, (this.#users.get(id) ?? 0) + 1);
  }

  /** Counts one user less. The definition goes with the last one. */
  release(id?: string | null): void {
    if (!id) return;
    const users = this.#users.get(id) ?? 0;
    if (users > 1) {
      this.#users.set(id, users - 1);
      return;
    }
    this.#users.delete(id);
    this.removeById(id);
  }
}
