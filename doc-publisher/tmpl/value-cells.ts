/*
 * Decides which columns a table of values needs and renders the cells for its notes, defaults and
 * types. findColumns looks at the whole list once, while the render functions take one value at a
 * time. The type functions look up names as the value's own source file means them, which getPlace
 * arranges.
 */
import type { Doclet, ValueDoclet } from '../../component-compiler/output/doclet';
import { splitTypes } from '../../component-compiler/split-types';
import { html, join, type Markup } from '../markup';
import { getTypeExpression } from '../value-rows';
import type { View } from '../view';
import { renderTypeCell } from './typewrapper.tmpl';

/** Which columns a table of values needs. */
export function findColumns(values: readonly ValueDoclet[]) {
  // A nullable of false is a statement too, so its type is tested. Defaults such as null, 0 or ''
  // still call for the column.
  return {
    hasName: values.some(({ name }) => name),
    hasArgument: values.some(({ optional, nullable }) => optional || typeof nullable === 'boolean'),
    hasDefault: values.some(({ defaultvalue }) => defaultvalue !== undefined),
  };
}

export function renderArgument({ optional, nullable }: ValueDoclet): Markup {
  const notes = [
    optional && '<optional>',
    nullable === true && '<nullable>',
    nullable === false && '<not nullable>',
  ];
  return join(
    notes.filter(Boolean).map((note) => html`<span class="note">${note}</span>`),
    '',
  );
}

export function renderDefault({ defaultvalue }: ValueDoclet): Markup | undefined {
  return defaultvalue === undefined ? undefined : html`<code>${writeValue(defaultvalue)}</code>`;
}

export function writeValue(value: unknown): string {
  // Null counts as an object here and gives "null", and an empty string gives two quotes, so that
  // it stays visible. Other strings stand without quotes.
  return typeof value === 'object' || value === '' ? JSON.stringify(value) : String(value);
}

/** Types of a value mean what they do where it is declared. */
function getPlace({ meta }: ValueDoclet, owner: Doclet | undefined): Doclet | undefined {
  // Only meta is replaced: findType reads the file name from it, but the long name and module from
  // the owner.
  return owner && meta ? { ...owner, meta } : owner;
}

/** Whether the type has a name and a description of its own, so that its fields needn't stand here. */
export function isNamedType(view: View, value: ValueDoclet, owner?: Doclet): boolean {
  const [signature] = value.tytype ?? [];
  if (signature?.target?.toLowerCase() !== 'type' || !signature.value) return false;
  // findType also returns classes and interfaces, hence the check of the kind.
  return view.links.findType(signature.value, getPlace(value, owner))?.kind === 'typedef';
}

export function renderValueType(
  view: View,
  value: ValueDoclet,
  owner?: Doclet,
  functions?: RegExp,
): Markup | Markup[] | undefined {
  const place = getPlace(value, owner);
  const { type, tytype, tydeprecated: deprecations } = value;
  if (!type?.names.length) return undefined;
  // A signature given for the type wins over the parsed type, but only where the type has names at
  // all.
  if (tytype?.[0]?.target?.toLowerCase() === 'type') {
    return renderTypeCell(view, { deprecations, signatures: tytype }, place);
  }
  const expression = getTypeExpression(value, functions);
  return renderTypeCell(
    view,
    { deprecations, types: expression ? splitTypes(expression) : type.names },
    place,
  );
}
