import { SyntaxKind, type TypeNode } from 'typescript/ast';
import * as is from 'typescript/ast/is';
import { type Checker, SymbolFlags, type Type, type Symbol as TypeSymbol } from 'typescript/sync';
import { readAnnotations } from './annotations';
import { getDeclaration, getDeclaringFile, getPlace, getTypeNode } from './declared-types';
import type { DocComment, PropertyRecord, PropertyRecords, TypeDefinition } from './metadata-records';
import { describeType, getItemTypes } from './type-texts';

/** The way from a component's property down to where the analysis is. */
interface Walk {
  /** The types on the way. */
  seen: ReadonlySet<TypeSymbol>;
  /** Set once a type has turned up inside itself. */
  cycle: { isFound: boolean };
}

export interface SharedFacts {
  annotations: Record<string, unknown>;
  description?: string;
  docComment: DocComment;
}

const CLASSES = [SyntaxKind.ClassDeclaration, SyntaxKind.ClassExpression];

/** Whether a type is a plain record of named fields, whose fields are properties of their own. */
function isRecord(type: Type, checker: Checker): boolean {
  if (!type.isObjectType() && !type.isIntersectionType()) return false;
  const symbol = type.getSymbol();
  const [declaration] = symbol?.declarations ?? [];
  const isForeign = /\/lib\.dom[^/]*$/.test(getDeclaringFile(symbol)) || CLASSES.includes(declaration?.kind);
  if (isForeign || checker.isArrayLikeType(type)) return false;
  const members = type.getProperties();
  const isField = (member: TypeSymbol) => member.declarations[0]?.kind === SyntaxKind.PropertySignature;
  return members.length > 0 && type.getIndexInfos().length === 0 && members.every(isField);
}

/** Reads what members of interfaces are: their types, comments and annotations, and the fields of records. */
export class MemberReader {
  constructor(
    readonly checker: Checker,
    /** Whose members they are, for reports. */
    readonly componentName: string,
    /** Whether they may have been written without a thought of elements. */
    readonly isForTrees = false,
  ) {}

  /** What the comment of a declaration says. */
  readFacts(symbol: TypeSymbol): SharedFacts {
    const tags = symbol.getJsDocTags(this.checker);
    const declaration = getDeclaration(symbol);
    const annotations = readAnnotations(tags, this.componentName, declaration);
    const comment = symbol.getDocumentationComment(this.checker) || undefined;
    const returns = tags.find(({ name }) => name === 'returns')?.text;
    const isIgnored = tags.some(({ name }) => name === 'ignore');
    return {
      annotations,
      description: (annotations.description as string | undefined) ?? comment,
      docComment: {
        description: comment,
        ...(isIgnored && { ignore: true }),
        ...(returns && { returns }),
        ...(declaration && { meta: getPlace(declaration) }),
      },
    };
  }

  /**
   * @param type the member's type where it isn't that of its declaration
   * @param owner the type that the member belongs to
   */
  readProperty(
    symbol: TypeSymbol,
    owner: Type | undefined,
    type = this.checker.getTypeOfSymbol(symbol),
    node = getTypeNode(symbol),
  ): PropertyRecord {
    const seen = new Set([owner && getTypeSymbol(owner)].filter((known) => known !== undefined));
    return this.#readMember(symbol, type, node, { seen, cycle: { isFound: false } });
  }

  /** The fields of a record, such as the detail of an event. */
  readFields(type: Type): PropertyRecords {
    return this.#mapFields(type, (field) => this.readProperty(field, type));
  }

  #mapFields(type: Type, read: (field: TypeSymbol) => PropertyRecord): PropertyRecords {
    return Object.fromEntries(type.getProperties().map((field) => [field.name, read(field)]));
  }

  #readMember(symbol: TypeSymbol, type: Type, node: TypeNode | undefined, walk: Walk): PropertyRecord {
    const { annotations, description, docComment } = this.readFacts(symbol);
    const described = describeType(type, node, this.checker);
    const itemType = this.#getRecordItem(type);
    const typedef = this.describeTypeDefinition(symbol, itemType ?? type);
    const { properties, extension } = this.#readSubProperties(type, described.type, itemType, walk);
    // The fields of a type that holds itself have no end.
    const hasFields = !walk.cycle.isFound;
    return {
      ...annotations,
      ...described,
      ...(itemType && { isArrayOfObject: true }),
      ...(description && { description }),
      ...(symbol.flags & SymbolFlags.Optional && { optional: true }),
      docComment: { ...docComment, ...(typedef && { typedef }) },
      ...(hasFields && properties && { properties }),
      ...(hasFields && extension && { extension: { ...(annotations.extension as object), ...extension } }),
    };
  }

  #readSubProperties(
    type: Type,
    typeText: string,
    itemType: Type | undefined,
    walk: Walk,
  ): Pick<PropertyRecord, 'properties' | 'extension'> {
    if (itemType) {
      const itemProperties = this.#descend(itemType, walk);
      return itemProperties ? { extension: { quelt: { itemProperties } } } : {};
    }
    // A value that may be something else as well has no properties to rely on.
    if (typeText !== 'object') return {};
    const ownType = this.checker.getNonNullableType(type);
    const properties = isRecord(ownType, this.checker) ? this.#descend(ownType, walk) : undefined;
    return properties ? { properties } : {};
  }

  #descend(type: Type, { seen, cycle }: Walk): PropertyRecords | undefined {
    const symbol = getTypeSymbol(type);
    if (symbol && seen.has(symbol)) {
      cycle.isFound = true;
      return undefined;
    }
    const inner = { seen: new Set(symbol ? [...seen, symbol] : seen), cycle };
    return this.#mapFields(type, (field) =>
      this.#readMember(field, this.checker.getTypeOfSymbol(field), getTypeNode(field), inner),
    );
  }

  /** The record that a list holds, if it holds records. */
  #getRecordItem(type: Type): Type | undefined {
    const list = this.checker.getNonNullableType(type);
    if (!this.checker.isArrayLikeType(list)) return undefined;
    const items = getItemTypes(list, this.checker).map((item) => this.checker.getNonNullableType(item));
    return items.length === 1 && isRecord(items[0], this.checker) ? items[0] : undefined;
  }

  /** A record with a name, when it stands beside the member. Others are described with the module they come from. */
  describeTypeDefinition(member: TypeSymbol, memberType: Type): TypeDefinition | undefined {
    const type = this.checker.getNonNullableType(memberType);
    if (!isRecord(type, this.checker)) return undefined;
    const symbol = getTypeSymbol(type);
    const declaration = getDeclaration(symbol);
    if (!symbol || !declaration) return undefined;
    if (!is.isInterfaceDeclaration(declaration) && !is.isTypeAliasDeclaration(declaration)) return undefined;
    if (declaration.parent !== getDeclaration(member)?.getSourceFile()) return undefined;
    const { description, docComment } = this.readFacts(symbol);
    const parameters = declaration.typeParameters?.map((parameter) => parameter.getText());
    return {
      name: symbol.name,
      ...(description && { description }),
      ...(docComment.ignore && { ignore: true }),
      ...(parameters && { genericsDeclaration: `<${parameters.join(',')}>` }),
      meta: docComment.meta,
      readFields: () => this.readFields(type),
    };
  }
}

/** The name by which a type is known: that of its alias, interface or class. */
function getTypeSymbol(type: Type): TypeSymbol | undefined {
  return type.getAliasSymbol() ?? type.getSymbol();
}
