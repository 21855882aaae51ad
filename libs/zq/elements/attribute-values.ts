import { TorvikElementError } from './element-error';
import type { PropertyMetadata } from './metadata';

/** What a metadata type text admits. */
export interface SupportedTypes {
  string?: boolean;
  number?: boolean;
  boolean?: boolean;
  object?: boolean;
  array?: boolean;
  any?: boolean;
  /** A type that is none of these, such as "function" or "Promise". */
  other?: boolean;
  /** How many types the text names. */
  typeCount: number;
}

type TypeFlag = Exclude<keyof SupportedTypes, 'typeCount'>;

const FLAGS = new Set<string>(['string', 'number', 'boolean', 'object', 'array', 'any'] satisfies TypeFlag[]);

/** By type text, which only metadata writes, so the cache stays small. */
const parsedTypes = new Map<string, SupportedTypes>();

function parseTypes(typeText: string): SupportedTypes {
  // What stands in angle brackets is the type of members, and may hold "|" of its own.
  let outerTypes = typeText;
  while (/<[^<>]*>/.test(outerTypes)) outerTypes = outerTypes.replace(/<[^<>]*>/g, '');

  const names = outerTypes.split('|').map((name) => name.trim().toLowerCase());
  const types: SupportedTypes = { typeCount: names.length };
  for (const name of names) {
    if (name.endsWith('[]')) types.array = true;
    else types[FLAGS.has(name) ? (name as TypeFlag) : 'other'] = true;
  }
  return types;
}

/** Reads a metadata type text, such as "Array<string>" or "string|function". */
export function getSupportedTypes(typeText: string): SupportedTypes {
  let types = parsedTypes.get(typeText);
  if (!types) {
    types = parseTypes(typeText);
    parsedTypes.set(typeText, types);
  }
  return types;
}

/** The list or record that the text holds as JSON, if it holds one of an admitted kind. */
function parseRecord(text: string, types: SupportedTypes): unknown {
  const admitted = types.any || types.object || (types.array && text.startsWith('['));
  if (!admitted || !/^[[{]/.test(text)) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** An attribute without a value, or with its own name as value, says yes, as in HTML. */
function parseBoolean(attribute: string, text: string): boolean | undefined {
  if (text === 'true' || text === '' || text.toLowerCase() === attribute) return true;
  return text === 'false' ? false : undefined;
}

function parseNumber(text: string): number | undefined {
  const number = Number(text);
  return text !== '' && Number.isFinite(number) ? number : undefined;
}

/**
 * Converts an attribute's text to a value of the type. A type that admits several kinds of value takes the
 * narrowest that the text fits: "15" is a number for "number|string".
 */
export function coerceValue(element: Element, attribute: string, text: string, type: string): unknown {
  const types = getSupportedTypes(type);
  const trimmed = text.trim();
  const value =
    parseRecord(trimmed, types) ??
    (types.boolean && (trimmed !== '' || !types.string) ? parseBoolean(attribute, trimmed) : undefined) ??
    (types.number ? parseNumber(trimmed) : undefined) ??
    (types.string || types.any ? text : undefined);
  if (value !== undefined) return value;
  throw new TorvikElementError(
    element,
    `The value '${text}' of attribute '${attribute}' cannot be converted to the type '${type}'.`,
  );
}

export function coerceBooleanValue(
  element: Element,
  attribute: string,
  text: string,
  type = 'boolean',
): boolean {
  return coerceValue(element, attribute, text, type) as boolean;
}

/** Converts an attribute's text to a value of its property. A property without a type takes the text. */
export function attributeToPropertyValue(
  element: Element,
  attribute: string,
  text: string,
  metadata: PropertyMetadata,
): unknown {
  return coerceValue(element, attribute, text, metadata.type ?? 'string');
}
