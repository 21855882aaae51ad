/*
 * Renders a type cell that can hold up to three versions of the same type: plain, typed with
 * deprecated types, and clean. Class names on the spans tell which reader a version is for.
 * renderTypeCell lets signatures aimed at the type win over the list of types, and TypeCellWriter
 * writes either, using the type deprecations that its constructor has split into old and recent
 * ones. Without a need for versions the types are written with no extra span.
 */
import type { Deprecation, Doclet, Signature } from '../../component-compiler/output/doclet';
import { splitTypes } from '../../component-compiler/split-types';
import { getDeprecatedTypes, isTypeDeprecation, splitByAge } from '../deprecations';
import { classes, html, type Markup } from '../markup';
import type { View } from '../view';
import { renderDeprecationBlock } from './deprecated.tmpl';
import { renderTypes, type TypeItem } from './type.tmpl';

export interface TypeCell {
  deprecations?: readonly Deprecation[];
  /** What the entry says of its type, or else the types themselves. */
  signatures?: readonly Signature[];
  types?: readonly string[];
}

function isTypeSignature({ target }: Signature): boolean {
  return target?.toLowerCase() === 'type';
}

function includesAny(records: readonly Deprecation[], type: string): boolean {
  return records.some((record) => getDeprecatedTypes(record).includes(type));
}

/** A type cell in which each kind of reader finds the types that are for him: typed, typed and deprecated, plain. */
class TypeCellWriter {
  readonly #view: View;
  readonly #place?: Doclet;
  /**
   * Types in these records appear in the plain version alone when writeTypes makes the cell.
   */
  readonly #old: Deprecation[];
  /**
   * Types in these records appear in the deprecated version too, but not in the clean one.
   */
  readonly #recent: Deprecation[];

  constructor(view: View, place: Doclet | undefined, deprecations: readonly Deprecation[] = []) {
    this.#view = view;
    this.#place = place;
    // Deprecations that don't concern the type are dropped first, so they can't cause extra
    // versions.
    const { old, recent } = splitByAge(deprecations.filter(isTypeDeprecation));
    this.#old = old;
    this.#recent = recent;
  }

  get #all(): Deprecation[] {
    return [...this.#old, ...this.#recent];
  }

  #span(types: readonly TypeItem[], ...names: (string | false)[]): Markup {
    return html`<span${classes(...names)}>${renderTypes(this.#view, types, this.#place)}</span>`;
  }

  #mark(types: readonly string[], className: string): TypeItem[] {
    // A type named in a record gets the class, and the others stay bare strings.
    return types.map((text) => (includesAny(this.#all, text) ? { text, className } : text));
  }

  #plain(types: readonly string[]): Markup[] {
    const span = this.#span(this.#mark(types, 'pldeprecated-hidden-only'), 'pldoc-type');
    // Old records are needed for the block to be written, but it then lists the recent ones as
    // well.
    const block = this.#old.length > 0 && renderDeprecationBlock(this.#all, 'pldeprecated-hidden-only');
    return block ? [span, block] : [span];
  }

  /**
   * With isForPlain the span also takes the class of the plain version, which the callers ask for
   * when they write no plain span.
   */
  #deprecated(types: readonly string[], isForPlain: boolean): Markup[] {
    const span = this.#span(
      this.#mark(types, 'deprecated-hidden-only'),
      'dep-type',
      isForPlain && 'pldoc-type',
    );
    const block = renderDeprecationBlock(this.#recent, 'deprecated-hidden-only');
    return block ? [span, block] : [span];
  }

  writeSignatures(signatures: readonly Signature[]): Markup | Markup[] {
    const find = (consumer: Signature['consumedBy']) => {
      // A signature without consumedBy counts as ty. If several have the same consumer, the last
      // one wins.
      const own = signatures.filter((signature) => (signature.consumedBy ?? 'ty') === consumer);
      const value = own[own.length - 1]?.value;
      return value === undefined ? undefined : splitTypes(value);
    };
    const [clean, deprecated, plain] = [find('ty'), find('tydep'), find('pl')];
    if (clean && !deprecated && !plain) return renderTypes(this.#view, clean, this.#place);
    // When a version is absent, a later span takes over its class: without a deprecated version,
    // for example, the clean span gets dep-type.
    return [
      ...(plain ? this.#plain(plain) : []),
      ...(deprecated ? this.#deprecated(deprecated, !plain) : []),
      ...(clean
        ? [this.#span(clean, 'clean-only', !deprecated && 'dep-type', !deprecated && !plain && 'pldoc-type')]
        : []),
    ];
  }

  writeTypes(types: readonly string[]): Markup | Markup[] {
    // With no type deprecations the versions would be the same, so one is enough.
    if (this.#all.length === 0) return renderTypes(this.#view, types, this.#place);
    // Example with the types A, B and C, where A is in an old record and B in a recent one: the
    // plain span has A, B and C, the deprecated span B and C, and the clean span C.
    const withoutOld = types.filter((type) => !includesAny(this.#old, type));
    const hasOld = this.#old.length > 0;
    const hasRecent = this.#recent.length > 0;
    return [
      ...(hasOld ? this.#plain(types) : []),
      ...(hasRecent ? this.#deprecated(withoutOld, !hasOld) : []),
      this.#span(
        types.filter((type) => !includesAny(this.#all, type)),
        'clean-only',
        !hasRecent && 'dep-type',
      ),
    ];
  }
}

export function renderTypeCell(view: View, cell: TypeCell, place?: Doclet): Markup | Markup[] {
  const { deprecations, signatures = [], types = [] } = cell;
  const writer = new TypeCellWriter(view, place, deprecations);
  // Signatures with another target say nothing of the type; if no others are there, the list of
  // types is used.
  const own = signatures.filter(isTypeSignature);
  return own.length > 0 ? writer.writeSignatures(own) : writer.writeTypes(types);
}
