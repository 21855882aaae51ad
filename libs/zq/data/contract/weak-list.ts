/** Holds its members only for as long as somebody else does. */
export class WeakList<T extends object> {
  #references: WeakRef<T>[] = [];

  add(member: T): void {
    this.#references.push(new WeakRef(member));
  }

  *[Symbol.iterator](): Generator<T> {
    this.#references = this.#references.filter((reference) => reference.deref());
    for (const reference of this.#references) {
      const member = reference.deref();
      if (member) yield member;
    }
  }
}
