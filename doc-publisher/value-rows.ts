import type { ValueDoclet } from '../component-compiler/output/doclet';
import { byText } from './sorting';

/** A value with those that its name leads to: "a.b" belongs to "a". */
export interface ValueRow {
  value: ValueDoclet;
  /** The name within the owner. */
  name: string;
  children: ValueDoclet[];
}

/** Puts values below the ones that their names begin with. These stand right before them. */
export function nestValues(values: readonly ValueDoclet[], isSorted = false): ValueRow[] {
  const rows: ValueRow[] = [];
  for (const value of values) {
    const parent = rows[rows.length - 1];
    if (parent && value.name.startsWith(`${parent.name}.`)) {
      parent.children.push({ ...value, name: value.name.slice(parent.name.length + 1) });
    } else rows.push({ value, name: value.name, children: [] });
  }
  if (!isSorted) return rows;
  for (const row of rows) row.children.sort(byText(({ name }) => name));
  return rows.sort(byText(({ name }) => name));
}

/** A type as its author wrote it, without what belongs to the comment. Only used where it says more than the names. */
export function getTypeExpression({ type }: ValueDoclet, functions = /function/): string | undefined {
  const expression = type?.parsedType?.typeExpression;
  if (!expression) return undefined;
  const hasRecord = expression.includes('{') && expression.lastIndexOf('}') > 0;
  if (!functions.test(expression) && !hasRecord) return undefined;
  const bare = expression.replace(/=$/, '').replace(/^!/, '');
  return bare.replace(/^\((.*)\)$/s, '$1');
}

/** The list of parameters as signatures have it: "(name: string, ...others: unknown[])". */
export function writeParameters(parameters: readonly ValueDoclet[]): string {
  const list = parameters.map(
    ({ name, isRest, optional, type }) =>
      `${isRest ? '...' : ''}${name}${optional ? '?' : ''}${type ? `: ${type.names.join('|')}` : ''}`,
  );
  return `(${list.join(', ')})`;
}
