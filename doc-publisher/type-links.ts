import type { Doclet } from '../component-compiler/output/doclet';
import { html, type Markup } from './markup';
import { getAddress } from './page-names';
import { type DocletStore, hasPage } from './store';

/** Types of the page itself, which others describe. */
const DOM_INTERFACES = new Set(['DocumentFragment', 'Element', 'Event', 'EventTarget', 'Node']);
const DOM_REFERENCE = 'https://developer.mozilla.org/docs/Web/API/';

/** Letters, digits and dots. Whatever else stands beside a name isn't part of it. */
const NAMES = /[A-Za-z0-9.]+/g;

/** Whether a name stands in a text as a whole: "Item" doesn't in "zq.Chart.Item". */
export function isPossibleTypeReference(full: string, matched: string, startIndex = 0): boolean {
  const isPartOfName = (character: string | undefined) => /[A-Za-z0-9.]/.test(character ?? '');
  for (let i = full.indexOf(matched, startIndex); i >= 0; i = full.indexOf(matched, i + 1)) {
    if (!isPartOfName(full[i - 1]) && !isPartOfName(full[i + matched.length])) return true;
  }
  return false;
}

/** What the names of types mean in the sources: by file, then by name, "file#name" of the declaration. */
export type TypeNames = ReadonlyMap<string, ReadonlyMap<string, string>>;

type Place = Partial<Pick<Doclet, 'longname' | 'memberof' | 'zqmodule' | 'meta'>>;

export function isType({ kind, zqhidden }: Doclet): boolean {
  return !zqhidden && (kind === 'typedef' || kind === 'class' || kind === 'interface');
}

function getDeclaration({ meta, name, zqsourcename = name }: Doclet): string {
  return `${meta?.filename}#${zqsourcename}`;
}

/** Leads from the names in types and texts to the pages that describe them. */
export class TypeLinks {
  readonly #store: DocletStore;
  readonly #typeNames: TypeNames;
  readonly #byName = new Map<string, Doclet[]>();

  constructor(store: DocletStore, typeNames: TypeNames = new Map()) {
    this.#store = store;
    this.#typeNames = typeNames;
    for (const doclet of store.all.filter(isType)) {
      const { name, domInterface = name, zqsourcename = domInterface } = doclet;
      for (const each of new Set([domInterface, zqsourcename])) {
        const others = this.#byName.get(each);
        if (others) others.push(doclet);
        else this.#byName.set(each, [doclet]);
      }
    }
  }

  getHref(doclet: Doclet): string {
    if (hasPage(doclet) || !doclet.memberof) return getAddress(doclet.longname);
    const { memberof, id } = doclet;
    const owner = this.#store.get(memberof);
    // A type of a nested owner stands on the page of the outermost one.
    return getAddress(owner && hasPage(owner) ? owner.longname : memberof, id);
  }

  /** What a text names: a long name, or that of a type. */
  find(name: string): Doclet | undefined {
    return this.#store.get(name) ?? this.#byName.get(name)?.[0];
  }

  /** The type that a name means in the source of a place. Of several, only what the source says tells which. */
  findType(name: string, place: Place = {}): Doclet | undefined {
    const exact = this.#store.get(name);
    if (exact && isType(exact)) return exact;
    const candidates = this.#byName.get(name) ?? [];
    const owners = [place.longname, place.memberof];
    const nearest = candidates.find(
      ({ zqcomponent, memberof }) => zqcomponent || (memberof !== undefined && owners.includes(memberof)),
    );
    if (nearest) return nearest;
    const declaration = this.#typeNames.get(place.meta?.filename ?? '')?.get(name);
    const meant = declaration
      ? candidates.filter((doclet) => getDeclaration(doclet) === declaration)
      : candidates;
    // Several modules may export the same type.
    if (new Set(meant.map(getDeclaration)).size > 1) return undefined;
    return meant.find(({ zqmodule }) => zqmodule === place.zqmodule) ?? meant[0];
  }

  /** A link with its target's name, or just the text where nothing describes it. Pages of others go by their address. */
  link(longname: string, text?: string): Markup {
    const target = this.find(longname);
    const label = text ?? target?.name ?? longname;
    const href = target ? this.getHref(target) : /^https?:/.test(longname) && longname;
    return href ? html`<a href="${href}">${label}</a>` : html`${label}`;
  }

  /** The pieces of a type or signature, in which each known name is a link. */
  tryToFindAllPossibleLinks(text: string, place: Place = {}): Markup[] {
    const pieces: Markup[] = [];
    let end = 0;
    for (const { 0: name, index } of text.matchAll(NAMES)) {
      const link = this.#linkName(name, place);
      if (!link) continue;
      if (index > end) pieces.push(html`${text.slice(end, index)}`);
      pieces.push(link);
      end = index + name.length;
    }
    if (end < text.length) pieces.push(html`${text.slice(end)}`);
    return pieces;
  }

  #linkName(name: string, place: Place): Markup | undefined {
    const target = this.findType(name, place);
    // Pages import it by the name that modules give it.
    const text = name === target?.zqsourcename ? target.name : name;
    if (target) return html`<a href="${this.getHref(target)}">${text}</a>`;
    if (!DOM_INTERFACES.has(name)) return undefined;
    return html`<a href="${DOM_REFERENCE}${name}">${name}</a>`;
  }
}
