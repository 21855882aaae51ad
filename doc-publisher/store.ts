/*
 * Indexes the doclets once, in the constructor, so that a thing can be had by its longname, or the
 * members of an owner by kind, without searching them all.
 */
import type { Doclet } from '../component-compiler/output/doclet';

const PAGE_KINDS = new Set(['class', 'interface', 'namespace', 'module', 'mainpage', 'globalobj']);

/** Whether a thing has a page of its own. */
export function hasPage({ kind, zqhidden, zqstylingdoc, zqoverviewdoc }: Doclet): boolean {
  return !zqhidden && (PAGE_KINDS.has(kind) || zqstylingdoc === true || zqoverviewdoc === true);
}

/** All that is documented. */
export class DocletStore {
  readonly all: readonly Doclet[];
  readonly #byLongname = new Map<string, Doclet>();
  readonly #byOwner = new Map<string | undefined, Doclet[]>();

  constructor(doclets: readonly Doclet[]) {
    this.all = doclets;
    for (const doclet of doclets) {
      // The first of several doclets with one longname wins in get, while the list of their owner
      // keeps them all.
      if (!this.#byLongname.has(doclet.longname)) this.#byLongname.set(doclet.longname, doclet);
      const members = this.#byOwner.get(doclet.memberof);
      if (members) members.push(doclet);
      else this.#byOwner.set(doclet.memberof, [doclet]);
    }
  }

  get(longname: string): Doclet | undefined {
    return this.#byLongname.get(longname);
  }

  /**
   * The undefined owner holds what has no memberof; without kinds the result is empty.
   */
  getMembers(owner: string | undefined, ...kinds: Doclet['kind'][]): Doclet[] {
    return (this.#byOwner.get(owner) ?? []).filter(({ kind }) => kinds.includes(kind));
  }
}
