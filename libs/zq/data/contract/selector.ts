import { toCapitals } from 'zqs/zqtextmatches';
import { readPath } from './row-access';

/**
 * Conditions on a row: `{field: {$eq: 5}}` or `{field: 5}`, joined by `{$and: […]}` and `{$or: […]}`. All members must
 * hold.
 */
export type Selector = Record<string, unknown>;

export const NESTED = '$nestedAttr';
export const TEXT = '$text';
/** Beside its operator a condition may name how to compare texts. */
export const COLLATOR = Symbol('collator');

/** An operator with its operand. */
export interface Condition {
  [operator: string]: unknown;
  [COLLATOR]?: Intl.Collator;
}

export type RowTest = (row: unknown) => boolean;
type Test = (value: unknown, operand: unknown) => boolean;

/** When two values count as the same. Whoever reads what addresses say hands in a looser one. */
export interface Equality {
  isSame: Test;
  /** Makes a test for lists that may be long. */
  isOneOf(list: unknown[]): (value: unknown) => boolean;
}

/** Dates are the same when they are the same instant, and what is absent is the same as null. */
const STRICT: Equality = {
  isSame: (value, operand) => (value?.valueOf() ?? null) === (operand?.valueOf() ?? null),
  isOneOf(list) {
    const values = new Set(list.map((value) => value?.valueOf() ?? null));
    return (value) => values.has(value?.valueOf() ?? null);
  },
};

const OPERATORS = new Map<string | undefined, Test>([
  ['$lt', (value, operand) => (value as number) < (operand as number)],
  ['$lte', (value, operand) => (value as number) <= (operand as number)],
  ['$gt', (value, operand) => (value as number) > (operand as number)],
  ['$gte', (value, operand) => (value as number) >= (operand as number)],
  ['$regex', (value, operand) => String(value ?? '').search(operand as string | RegExp) >= 0],
  ['$exists', (value, operand) => (value != null && value !== '') === Boolean(operand)],
]);

/** Beside a text, a missing value counts as the empty text. */
function reconcile(value: unknown, other: unknown): unknown {
  return value == null && typeof other?.valueOf() === 'string' ? '' : value;
}

function findTest(operator: string | undefined, { isSame }: Equality): Test | undefined {
  if (operator === '$eq') return isSame;
  if (operator === '$ne') return (value, operand) => !isSame(value, operand);
  return OPERATORS.get(operator);
}

function compileCondition(path: string, condition: Condition, equality: Equality): RowTest {
  const [[operator, operand] = [], ...others] = Object.entries(condition);
  if (operator === NESTED) {
    const test = compile(operand as Selector, equality);
    return (row) => [readPath(row, path) ?? []].flat().some(test);
  }
  if (operator === '$nin' && Array.isArray(operand) && others.length === 0) {
    const isListed = equality.isOneOf(operand);
    return (row) => !isListed(readPath(row, path));
  }
  const test = findTest(operator, equality);
  if (!test || others.length > 0) throw new Error(`parsing error ${JSON.stringify(condition)}`);
  const collator = condition[COLLATOR];
  return (row) => {
    const field = readPath(row, path);
    const [value, wanted] = [reconcile(field, operand), reconcile(operand, field)];
    const areTexts = typeof value === 'string' && typeof wanted === 'string';
    return collator && areTexts ? test(collator.compare(value, wanted), 0) : test(value, wanted);
  };
}

/** Records and functions have no text that anybody sees. */
function isPlain(value: unknown): boolean {
  return value != null && Object(value) !== value;
}

/** Looks for a text in the fields, whatever the case of its letters. */
function compileTextSearch(text: string, attributes: string[] | null): RowTest {
  const wanted = toCapitals(text);
  return (row) => {
    const values = attributes?.map((attribute) => readPath(row, attribute)) ?? Object.values(Object(row));
    return values.some((value) => isPlain(value) && toCapitals(value).includes(wanted));
  };
}

function allOf(tests: RowTest[]): RowTest {
  return tests.length === 1 ? tests[0] : (row) => tests.every((test) => test(row));
}

function compileMember(name: string, member: unknown, equality: Equality): RowTest {
  if (name === TEXT) {
    const { text, attributes } = member as { text: string; attributes: string[] | null };
    return compileTextSearch(text, attributes);
  }
  if (name !== '$and' && name !== '$or') {
    const condition = member != null && typeof member === 'object' ? (member as Condition) : { $eq: member };
    return compileCondition(name, condition, equality);
  }
  const parts = (member as Selector[]).map((part) => compile(part, equality));
  return name === '$and' ? allOf(parts) : (row) => parts.some((part) => part(row));
}

/** Turns a selector into a function once, since it may have to test very many rows. */
export function compile(selector: Selector | null | undefined, equality = STRICT): RowTest {
  const tests = Object.entries(selector ?? {}).map(([name, member]) => compileMember(name, member, equality));
  return allOf(tests);
}

export const FilterUtils = {
  /** Whether a row meets a selector. Without one every row does. */
  satisfy: (selector: Selector | null | undefined, row: unknown): boolean => compile(selector)(row),
};
