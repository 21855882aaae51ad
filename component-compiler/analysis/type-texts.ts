/*
 * Describes a type in the words of the metadata: short names for the element layer, the declared
 * text for people, and the values if it is a choice of texts. describeType works from two sources,
 * the declaration and the checker's type. The declaration is preferred because it keeps the order
 * of members, and the checker's type steps in where there is no declaration or where it depends on
 * a type parameter. The names found for single members meet in joinNames, which removes duplicates
 * and settles their order.
 */
import { type IndexedAccessTypeNode, SyntaxKind, type TypeNode } from 'typescript/ast';
import * as is from 'typescript/ast/is';
import {
  type Checker,
  SymbolFlags,
  type Type,
  TypeFlags,
  TypeFormatFlags,
  type TypeReference,
} from 'typescript/sync';
import { getDeclaration, getTypeNode, resolveName } from './declared-types';
import type { TypeRecord } from './metadata-records';

/** The members of a type in the order in which they are declared, which the checker doesn't keep. */
function listMembers(node: TypeNode, checker: Checker): TypeNode[] {
  if (is.isParenthesizedTypeNode(node)) return listMembers(node.type, checker);
  // An optional member and one with `| undefined` are described alike, so this leaves no trace.
  if (node.kind === SyntaxKind.UndefinedKeyword) return [];
  if (is.isUnionTypeNode(node)) return node.types.flatMap((member) => listMembers(member, checker));
  if (is.isIndexedAccessTypeNode(node)) return listIndexedMembers(node, checker) ?? [node];
  // A reference with type arguments stays whole, as its declaration would show parameters in place
  // of what they are given.
  if (!is.isTypeReferenceNode(node) || node.typeArguments) return [node];
  const declaration = getDeclaration(resolveName(node.typeName, checker));
  const isAlias = declaration && is.isTypeAliasDeclaration(declaration) && !declaration.typeParameters;
  // Aliases are opened however deep they lie, but interfaces and classes remain as one member.
  return isAlias ? listMembers(declaration.type, checker) : [node];
}

/** The members of a type that another type's property has: `Options['mode']`. */
function listIndexedMembers(
  { objectType, indexType }: IndexedAccessTypeNode,
  checker: Checker,
): TypeNode[] | undefined {
  // Only a single text as index leads to one property. For others, such as `Options[keyof
  // Options]`, undefined makes the caller keep the node as it is.
  if (!is.isLiteralTypeNode(indexType) || !is.isStringLiteral(indexType.literal)) return undefined;
  const property = checker.getTypeFromTypeNode(objectType).getProperty(indexType.literal.text);
  const node = getTypeNode(property);
  return node && listMembers(node, checker);
}

/**
 * The first match wins. `undefined` is missing because getTypeNames leaves it out altogether.
 */
const NAMES: [flags: TypeFlags, name: string][] = [
  [TypeFlags.Any | TypeFlags.Unknown, 'any'],
  [TypeFlags.StringLike, 'string'],
  [TypeFlags.NumberLike, 'number'],
  [TypeFlags.BooleanLike, 'boolean'],
  [TypeFlags.Null, 'null'],
  [TypeFlags.Void, 'void'],
];

/**
 * Types that can be written out in full without losing the name of a record.
 */
const SIMPLE =
  TypeFlags.StringLike | TypeFlags.NumberLike | TypeFlags.BooleanLike | TypeFlags.Null | TypeFlags.Undefined;

/** What a list holds. */
export function getItemTypes(type: Type, checker: Checker): readonly Type[] {
  return type.isObjectType() && type.isTypeReference() ? checker.getTypeArguments(type as TypeReference) : [];
}

/**
 * Gives one name for each member, with duplicates, which joinNames removes. The order of the tests
 * matters: unions are split before anything looks at flags, and lists and functions are told apart
 * before all that remains becomes "object".
 */
function getTypeNames(type: Type, checker: Checker): string[] {
  // The checker holds `boolean` as the union of true and false, so "boolean" comes twice here.
  if (type.isUnionType()) return type.getTypes().flatMap((member) => getTypeNames(member, checker));
  const primitive = NAMES.find(([flags]) => type.flags & flags);
  if (primitive) return [primitive[1]];
  // Gives no name, not an empty one. If nothing else is left, joinNames makes "any" of it.
  if (type.flags & (TypeFlags.Undefined | TypeFlags.Never)) return [];
  if (type.isTypeParameter()) {
    // `T extends string` is described as "string", and a bare `T` as "any".
    const constraint = type.getConstraint();
    return constraint ? getTypeNames(constraint, checker) : ['any'];
  }
  // A text or number that carries a mark, such as `string & {}`.
  const marked = type.isIntersectionType()
    ? type.getTypes().find(({ flags }) => flags & (TypeFlags.StringLike | TypeFlags.NumberLike))
    : undefined;
  if (marked) return getTypeNames(marked, checker);
  if (checker.isArrayLikeType(type)) {
    // A tuple has several type arguments, so `[string, number]` becomes "Array<string|number>".
    const items = getItemTypes(type, checker).flatMap((item) => getTypeNames(item, checker));
    return [`Array<${joinNames(items)}>`];
  }
  if (type.getCallSignatures().length > 0) return ['function'];
  return [type.getSymbol()?.name === 'Promise' ? 'Promise' : 'object'];
}

/**
 * Puts null last and each name in once: string, null, number, string gives "string|number|null".
 * "any" swallows all others, and also stands for an empty list.
 */
function joinNames(names: readonly string[]): string {
  if (names.includes('any') || names.length === 0) return 'any';
  const others = new Set(names.filter((name) => name !== 'null'));
  return [...others, ...(names.includes('null') ? ['null'] : [])].join('|');
}

/** The texts, and null, that a type allows, where it allows nothing else. */
function getEnumValues(members: readonly TypeNode[]): (string | null)[] | undefined {
  // Null is a value here, while undefined marks a member that is no text, so the two must not be
  // mixed up below.
  const values = members.map((member) => {
    if (!is.isLiteralTypeNode(member)) return undefined;
    if (member.literal.kind === SyntaxKind.NullKeyword) return null;
    return is.isStringLiteral(member.literal) ? member.literal.text : undefined;
  });
  // A choice needs at least one text and two values in all: `'a' | null` counts, a lone `'a'` or
  // `null` doesn't.
  const isEnum = values.every((value) => value !== undefined) && values.some((value) => value !== null);
  return isEnum && values.length > 1 ? (values as (string | null)[]) : undefined;
}

/** Whether a declared type depends on what the generic type around it is given. */
function isGeneric(node: TypeNode, checker: Checker): boolean {
  if (!is.isTypeReferenceNode(node)) return false;
  const flags = resolveName(node.typeName, checker)?.flags ?? 0;
  return Boolean(flags & SymbolFlags.TypeParameter);
}

function getUnionMembers(type: Type): readonly Type[] {
  return type.isUnionType() ? type.getTypes() : [type];
}

/** The texts that a type allows which is computed, so that no declaration lists them. */
function getComputedValues(type: Type): (string | null)[] | undefined {
  // Finds the texts of types such as `keyof Options`, in the checker's order, as there is no
  // declared one. A member that is neither text nor null rules out the list.
  const values = getUnionMembers(type)
    .filter(({ flags }) => !(flags & TypeFlags.Undefined))
    .map((member) =>
      member.isStringLiteralType() ? member.value : member.flags & TypeFlags.Null ? null : undefined,
    );
  return values.includes(undefined) || values.length < 2 ? undefined : (values as (string | null)[]);
}

/**
 * InTypeAlias has the checker write the content of an alias instead of its name, and NoTruncation
 * keeps long unions whole.
 */
const WRITTEN_OUT =
  TypeFormatFlags.InTypeAlias |
  TypeFormatFlags.NoTruncation |
  TypeFormatFlags.UseSingleQuotesForStringLiteralType;

/** A type as it is declared, unless it is computed and says more when it is written out: `Option<'size'>`. */
function writeType(type: Type, node: TypeNode | undefined, checker: Checker): string {
  if (!node) return checker.typeToString(type);
  const declared = checker.getTypeFromTypeNode(node);
  const isComputed = is.isTypeReferenceNode(node) && node.typeArguments !== undefined;
  // Only primitives are written out. A computed type with records keeps its declared text, which
  // names them.
  const isSimple = getUnionMembers(declared).every(({ flags }) => flags & SIMPLE);
  if (isComputed && isSimple) return checker.typeToString(declared, undefined, WRITTEN_OUT);
  // Declarations may run over several lines, but the metadata wants one.
  return node.getText().replace(/\s+/g, ' ');
}

/** @param node the type as it is declared, where it is */
export function describeType(type: Type, node: TypeNode | undefined, checker: Checker): TypeRecord {
  // With `type Mode = 'a' | 'b' | null`, a property `mode?: Mode` has three members here. They
  // give the type "string|null", the reftype "Mode" and the enumValues 'a', 'b' and null.
  const members = node ? listMembers(node, checker) : [];
  // A member that is a type parameter would only say `T`, whereas the checker's type has what was
  // given for it. That one is used too if no members are left.
  const isDeclared = members.length > 0 && !members.some((member) => isGeneric(member, checker));
  const types = isDeclared ? members.map((member) => checker.getTypeFromTypeNode(member)) : [type];
  const enumValues = getEnumValues(members) ?? getComputedValues(type);
  return {
    type: joinNames(types.flatMap((member) => getTypeNames(member, checker))),
    reftype: writeType(type, node, checker),
    ...(enumValues && { enumValues }),
  };
}
