import type { Doclet, Signature } from '../component-compiler/output/doclet';
import { getDeprecatedClass } from './deprecations';
import { type Content, classes, html, join, type Markup } from './markup';
import type { DocletStore } from './store';
import type { TypeLinks } from './type-links';

/** Signatures as pages show them. Code that is typed, typed with what is deprecated, or plain may each have its own. */
export interface RenderedSignatures {
  signature?: Markup;
  tydepsignature?: Markup;
  plsignature?: Markup;
  genericSignature?: Markup;
  /** What a class or type definition begins with. */
  classsignature?: Markup;
  /** The types that may be set, where others are read. */
  accessortypes?: Markup;
}

function isStringEnum({ zqvalues: [first] = [] }: Doclet): boolean {
  return first?.type?.names[0] === 'string';
}

/** Writes the signatures of doclets, with links to all types in them. */
export class SignatureWriter {
  readonly #links: TypeLinks;
  readonly #store: DocletStore;

  constructor(links: TypeLinks, store: DocletStore) {
    this.#links = links;
    this.#store = store;
  }

  #wrap(pieces: Content): Markup {
    return html`<span class="type-signature">${pieces}</span>`;
  }

  /** The types of an entry. A function's is only known from the comment. */
  allowNormalProcessing(item: Doclet): Markup[] {
    const { names = [], parsedType } = item.type ?? {};
    const pieces: Markup[] = [];
    for (const name of names) {
      if (name !== 'function') pieces.push(this.#linkWhole(name, item));
      else if (parsedType) return [this.#linkWhole(parsedType.typeExpression, item)];
    }
    return pieces;
  }

  #linkWhole(text: string, item: Doclet): Markup {
    return html`${this.#links.tryToFindAllPossibleLinks(text, item)}`;
  }

  /** The values that an entry may have, and the type of others where it may have these as well. */
  getTypeForEnums(item: Doclet): Markup[] {
    const { zqvalues = [] } = item;
    const isText = isStringEnum(item);
    const values = zqvalues.map((value) => {
      const isWord = isText && value.type?.names[0] !== 'null';
      const name = html`${isWord ? `"${value.name}"` : value.name}`;
      return value.tydeprecated ? html`<span class="deprecated-hidden-only">${name}</span>` : name;
    });
    if (!zqvalues.some(({ optional }) => optional)) return values;
    return [...values, html`${zqvalues[0].type?.names[0] === 'number' ? 'number' : 'string'}`];
  }

  buildClassSignature2(item: Doclet, { value }: Signature): Markup[] {
    return value ? this.#links.tryToFindAllPossibleLinks(value.replace(/^[?!]/, ''), item) : [];
  }

  buildTDGenericSignature(item: Doclet): Markup[] {
    return item.tygenerictype ? this.buildClassSignature2(item, item.tygenerictype) : [];
  }

  buildClassSignature(item: Doclet): Markup[] {
    const [signature] = [item.tytype ?? []].flat();
    if (!signature?.value) return [];
    const { name, domInterface, zqcomponent } = item;
    let value = this.#withoutAbstractParents(signature.value.replace(/^[?!]/, ''), item);
    if (zqcomponent) value = value.replace(/^class/, 'interface');
    if (zqcomponent && domInterface) {
      const words = new RegExp(`(?<![\\w-])${name}(?![\\w-])`, 'g');
      value = value.replace(words, domInterface);
    }
    return this.#links.tryToFindAllPossibleLinks(value, item);
  }

  /** Nobody can import a class that is only there to be extended by the toolkit. */
  #withoutAbstractParents(signature: string, item: Doclet): string {
    return signature.replace(/ extends ([\w.]+)(<[^{]*>)?/, (clause, parent: string) =>
      this.#links.findType(parent, item)?.virtual ? '' : clause,
    );
  }

  /** Everything that a page shows of an entry's signature. */
  render(item: Doclet): RenderedSignatures {
    const rendered: RenderedSignatures = {};
    if (item.kind === 'class' || item.kind === 'interface') this.addClassSignature(item, rendered);
    else if (item.zqvalues && item.kind === 'member') {
      rendered.signature = html`: ${this.#wrap(join(this.getTypeForEnums(item), '|'))}`;
    } else this.replaceSignature(item, rendered);
    if (!rendered.signature && !item.tytype && item.type && item.kind === 'member') {
      rendered.signature = html`: ${this.#wrap(join(this.allowNormalProcessing(item), '|'))}`;
    }
    this.addGenericSignature(item, rendered);
    this.addAccessorType(item, rendered);
    return rendered;
  }

  replaceSignature(item: Doclet, rendered: RenderedSignatures): void {
    const separator = item.kind === 'member' ? ': ' : '';
    for (const signature of [item.tytype ?? []].flat()) {
      if (signature.for === 'setter' || signature.for === 'getter') continue;
      const text = html`${separator}${this.#wrap(this.buildClassSignature2(item, signature))}`;
      if (signature.consumedBy === 'tydep') rendered.tydepsignature = text;
      else if (signature.consumedBy === 'pl') rendered.plsignature = text;
      else rendered.signature = text;
    }
  }

  addGenericSignature(item: Doclet, rendered: RenderedSignatures): void {
    const pieces = this.buildTDGenericSignature(item);
    if (pieces.length === 0) return;
    rendered[item.kind === 'function' ? 'genericSignature' : 'signature'] = this.#wrap(pieces);
  }

  addClassSignature(item: Doclet, rendered: RenderedSignatures): void {
    const pieces = this.buildClassSignature(item);
    if (pieces.length === 0) return;
    if (item.readonly) pieces.unshift(html`final `);
    rendered.classsignature = html`<dt${classes(getDeprecatedClass(item))}>
      <h5>Signature: </h5>
      <p><span class="name type-signature">${pieces}</span></p>
    </dt>`;
  }

  /** What may be set and what is read, where these differ. */
  addAccessorType(item: Doclet, rendered: RenderedSignatures): void {
    const [setter, getter] = (['setter', 'getter'] as const).map((accessor) => {
      const signatures = [item.tytype ?? []].flat().filter((signature) => signature.for === accessor);
      return join(
        signatures.map((signature) => html`${this.buildClassSignature2(item, signature)}`),
        '|',
      );
    });
    if (!setter.text && !getter.text) return;
    rendered.accessortypes = html`<table class="keyboard-table">
      <tr><td><b>Setter Type</b></td><td>${setter}</td></tr>
      <tr><td><b>Getter Type</b></td><td>${getter}</td></tr>
    </table>`;
  }

  /** What functions take and give is only known of the entry that others inherit. */
  augmentInheritedTypes(item: Doclet): void {
    const parent = item.inherited && item.inherits ? this.#store.get(item.inherits) : undefined;
    if (!parent) return;
    for (const list of ['params', 'properties'] as const) {
      for (const [i, { type }] of (item[list] ?? []).entries()) {
        const parsedType = parent[list]?.[i]?.type?.parsedType;
        if (type?.names.includes('function') && !type.parsedType && parsedType) type.parsedType = parsedType;
      }
    }
  }
}
