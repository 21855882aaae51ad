import {
  type Declaration,
  type ExpressionWithTypeArguments,
  type Node,
  SyntaxKind,
  type TypeNode,
  type TypeReferenceNode,
} from 'typescript/ast';
import * as is from 'typescript/ast/is';
import { type Checker, SymbolFlags, type Symbol as TypeSymbol } from 'typescript/sync';

/** The types with which props say what they are to the element. */
export type ToolkitType =
  | 'Action'
  | 'Bubbling'
  | 'CancelableAction'
  | 'ComponentChildren'
  | 'DynamicSlots'
  | 'DynamicTemplateSlots'
  | 'ImplicitBusyContext'
  | 'ObservedGlobalProps'
  | 'PropertyChanged'
  | 'ReadOnlyPropertyChanged'
  | 'Slot'
  | 'TemplateSlot';

type Reference = TypeReferenceNode | ExpressionWithTypeArguments;

const TOOLKIT_FILE = /\/elements\/component-types\.(d\.)?ts$/;
const LIBRARY_FILE = /\/preact\/.*\.d\.ts$/;
/** What the language and the page bring. */
const PLATFORM_FILE = /\/lib\.[^/]*$/;

export function getDeclaration(symbol: TypeSymbol | undefined): Declaration | undefined {
  return symbol?.declarations[0]?.resolve();
}

/** The type that a member has in an interface or a record. */
export function getTypeNode(symbol: TypeSymbol | undefined): TypeNode | undefined {
  const declaration = symbol && symbol.flags & SymbolFlags.Method ? undefined : getDeclaration(symbol);
  return declaration && 'type' in declaration ? (declaration.type as TypeNode | undefined) : undefined;
}

/** What a signature says of a parameter beside its type. One that is taken apart goes by the last word of its type. */
export function readParameterFacts(symbol: TypeSymbol): { name: string; optional?: true; isRest?: true } {
  const declaration = getDeclaration(symbol);
  if (!declaration || !is.isParameterDeclaration(declaration)) return { name: symbol.name };
  const { dotDotDotToken, initializer, name, questionToken, type } = declaration;
  const [, word = 'options'] = type?.getText().match(/^(?!Pick<|Partial<)[\w.]*([A-Z][a-z]+)(<.*>)?$/s) ?? [];
  return {
    name: is.isIdentifier(name) ? symbol.name : word.toLowerCase(),
    ...((questionToken || initializer) && { optional: true }),
    ...(dotDotDotToken && { isRest: true }),
  };
}

/** Where something is declared: the file, and the line in it from 1. */
export function getPlace(node: Node): { filename: string; lineno: number } {
  const file = node.getSourceFile();
  return {
    filename: file.fileName,
    lineno: file.getLineAndCharacterOfPosition(node.getStart(file)).line + 1,
  };
}

/** The path of the file that a symbol comes from. Reading the file itself takes long where it is large. */
export function getDeclaringFile(symbol: TypeSymbol | undefined): string {
  return symbol?.declarations[0]?.path ?? '';
}

/** Whether a prop is one that the virtual-DOM library knows, such as "ref" and the attributes of every element. */
export function isLibraryProp(symbol: TypeSymbol): boolean {
  return LIBRARY_FILE.test(getDeclaringFile(symbol));
}

/** The symbol that a name stands for, whatever it is called where it is imported. */
export function resolveName(name: Node, checker: Checker): TypeSymbol | undefined {
  const symbol = checker.getSymbolAtLocation(name);
  return symbol && symbol.flags & SymbolFlags.Alias ? checker.getAliasedSymbol(symbol) : symbol;
}

function getName(node: Reference): Node {
  return is.isTypeReferenceNode(node) ? node.typeName : node.expression;
}

/** The toolkit's name of a type that comes from it. */
function getToolkitName(symbol: TypeSymbol | undefined): ToolkitType | undefined {
  const file = getDeclaringFile(symbol);
  const isKnown =
    TOOLKIT_FILE.test(file) || (symbol?.name === 'ComponentChildren' && LIBRARY_FILE.test(file));
  return isKnown ? (symbol?.name as ToolkitType) : undefined;
}

/** What an alias stands for, or an interface extends. */
function getSources(declaration: Declaration | undefined): readonly (TypeNode | Reference)[] {
  if (!declaration) return [];
  if (is.isTypeAliasDeclaration(declaration)) return [declaration.type];
  if (!is.isInterfaceDeclaration(declaration)) return [];
  return declaration.heritageClauses?.flatMap(({ types }) => [...types]) ?? [];
}

/** What a list holds: `Slot[]`, `readonly Slot[]`, `Array<Slot>`. */
function getItemNode(node: TypeNode | Reference, checker: Checker): TypeNode | undefined {
  if (is.isTypeOperatorNode(node)) return getItemNode(node.type, checker);
  if (is.isArrayTypeNode(node)) return node.elementType;
  if (!is.isTypeReferenceNode(node)) return undefined;
  const symbol = resolveName(node.typeName, checker);
  const isList =
    PLATFORM_FILE.test(getDeclaringFile(symbol)) && /^(Readonly)?Array$/.test(symbol?.name ?? '');
  return isList ? node.typeArguments?.[0] : undefined;
}

/** The types of the toolkit that a declared type consists of, also by way of other names, with where they stand. */
export function findToolkitTypes(
  node: TypeNode | Reference | undefined,
  checker: Checker,
  found = new Map<ToolkitType, Reference>(),
): Map<ToolkitType, Reference> {
  if (!node) return found;
  if (is.isParenthesizedTypeNode(node)) return findToolkitTypes(node.type, checker, found);
  const item = getItemNode(node, checker);
  if (item) {
    // A list of slot content is content too. A list of anything else is a plain value.
    for (const [name, reference] of findToolkitTypes(item, checker))
      if (name === 'Slot' || name === 'ComponentChildren') found.set(name, reference);
    return found;
  }
  if (is.isIntersectionTypeNode(node) || is.isUnionTypeNode(node)) {
    for (const member of node.types) findToolkitTypes(member, checker, found);
  } else if (is.isTypeReferenceNode(node) || node.kind === SyntaxKind.ExpressionWithTypeArguments) {
    const reference = node as Reference;
    const symbol = resolveName(getName(reference), checker);
    const name = getToolkitName(symbol);
    if (name) found.set(name, reference);
    else if (!PLATFORM_FILE.test(getDeclaringFile(symbol))) {
      for (const source of getSources(getDeclaration(symbol))) findToolkitTypes(source, checker, found);
    }
  }
  return found;
}
