import {
  type ArrowFunction,
  type CallExpression,
  type ClassDeclaration,
  type ClassExpression,
  type Expression,
  type ExpressionWithTypeArguments,
  type FunctionDeclaration,
  type FunctionExpression,
  type Node,
  type SourceFile,
  SyntaxKind,
  type TypeNode,
} from 'typescript/ast';
import * as is from 'typescript/ast/is';
import type { Checker, Type } from 'typescript/sync';
import { findToolkitTypes, getDeclaration, resolveName } from './declared-types';

export type ClassNode = ClassDeclaration | ClassExpression;
export type FunctionNode = FunctionDeclaration | FunctionExpression | ArrowFunction;

/** A virtual-DOM component where it is registered as an element. */
export interface ComponentSource {
  tagName: string;
  /** Its own name or, where it has none, that of its element. */
  name: string;
  node: ClassNode | FunctionNode;
  /** What the registration is called with, unless it decorates a class. */
  argument?: Expression;
  /** The constant that holds what the registration makes of a function. */
  constant?: string;
}

/** "ListViewElement" for "zq-list-view". Tags of others keep their prefix: "AppCardElement". */
export function getElementInterfaceName(tagName: string): string {
  const words = tagName.replace(/^zq-/, '').split('-');
  return `${words.map((word) => word.charAt(0).toUpperCase() + word.slice(1)).join('')}Element`;
}

export function isClass(node: Node | undefined): node is ClassNode {
  return node !== undefined && (is.isClassDeclaration(node) || is.isClassExpression(node));
}

function isFunction(node: Node | undefined): node is FunctionNode {
  if (!node) return false;
  return is.isFunctionDeclaration(node) || is.isFunctionExpression(node) || is.isArrowFunction(node);
}

/** The classes that a component extends, nearest first, as they are named there. */
function listBases(node: ClassNode, checker: Checker): ExpressionWithTypeArguments[] {
  const clause = node.heritageClauses?.find(({ token }) => token === SyntaxKind.ExtendsKeyword);
  const base = clause?.types[0] as ExpressionWithTypeArguments | undefined;
  if (!base) return [];
  const declaration = getDeclaration(resolveName(base.expression, checker));
  return [base, ...(isClass(declaration) ? listBases(declaration, checker) : [])];
}

/** The props that a component takes, a class as the first argument of its constructor. */
export function findPropsType({ node }: ComponentSource, checker: Checker): Type | undefined {
  const classSymbol = isClass(node) && checker.getTypeAtLocation(node).getSymbol();
  const signature = classSymbol
    ? checker.getTypeOfSymbol(classSymbol).getConstructSignatures()[0]
    : checker.getSignatureFromDeclaration(node);
  const [parameter] = signature?.getParameters() ?? [];
  if (parameter) return checker.getNonNullableType(checker.getTypeOfSymbol(parameter));
  // A constructor of its own may take nothing. The props of an instance also have what the library gives to all.
  const instance = classSymbol && signature?.getReturnType();
  const props = instance ? checker.getTypeOfPropertyOfType(instance, 'props') : undefined;
  return props?.getAliasSymbol()?.name === 'RenderableProps' ? props.getAliasTypeArguments()[0] : undefined;
}

/** The global properties of its element that a component takes as props. */
export function findObservedGlobalProps({ node }: ComponentSource, checker: Checker): string[] {
  const props = isClass(node)
    ? listBases(node, checker).flatMap(({ typeArguments }) => typeArguments?.[0] ?? [])
    : [node.parameters[0]?.type].filter((type) => type !== undefined);
  const observed = props.flatMap((type) => findToolkitTypes(type, checker).get('ObservedGlobalProps') ?? []);
  return observed.flatMap(({ typeArguments }) => _getObservedGlobalPropsArray(typeArguments?.[0]));
}

function _getObservedGlobalPropsArray(names: TypeNode | undefined): string[] {
  if (!names) return [];
  const members = is.isUnionTypeNode(names) ? [...names.types] : [names];
  const texts = members.map((member) =>
    is.isLiteralTypeNode(member) && is.isStringLiteral(member.literal) ? member.literal.text : undefined,
  );
  return texts.includes(undefined) ? [] : (texts as string[]);
}

/** Whether a call is `customElement('…')`. */
function isRegistration(node: Node, checker: Checker): node is CallExpression {
  if (!is.isCallExpression(node) || !is.isIdentifier(node.expression)) return false;
  return resolveName(node.expression, checker)?.name === 'customElement';
}

/** What a name stands for, also where a variable or a default export has no more of it than the value. */
function findValue(name: Node, checker: Checker): Node | undefined {
  const declaration = getDeclaration(resolveName(name, checker));
  if (!declaration) return undefined;
  if (is.isVariableDeclaration(declaration)) return declaration.initializer;
  return is.isExportAssignment(declaration) ? declaration.expression : declaration;
}

/** The declaration of a component that a registration is called with. */
function findArgument(argument: Expression, checker: Checker): ClassNode | FunctionNode | undefined {
  if (isClass(argument) || isFunction(argument)) return argument;
  const component = findValue(argument, checker);
  const isHere = component?.getSourceFile() === argument.getSourceFile();
  // Its own file may have written by hand what there is to say.
  if (!isHere && checker.getTypeAtLocation(argument).getProperty('_metadata')) return undefined;
  return isFunction(component) || isClass(component) ? component : undefined;
}

/** The name of the variable that holds a value. */
function getHolderName({ parent }: Node): string | undefined {
  return is.isVariableDeclaration(parent) ? parent.name.getText() : undefined;
}

/** What a registration is for: the class that it decorates, or what it is called with. */
function findComponent(
  { parent }: CallExpression,
  checker: Checker,
): Pick<ComponentSource, 'node' | 'argument' | 'constant'> | undefined {
  if (is.isDecorator(parent)) return isClass(parent.parent) ? { node: parent.parent } : undefined;
  const [argument] = is.isCallExpression(parent) ? parent.arguments : [];
  const node = argument && findArgument(argument, checker);
  // The compiler names what a file exports by default.
  const constant = is.isExportAssignment(parent.parent) ? '_default' : getHolderName(parent);
  return node && { node, argument, constant };
}

/** The name by which a file knows a component: its own or that of the variable that holds it. */
function getOwnName(node: ClassNode | FunctionNode): string | undefined {
  return getHolderName(node) ?? ('name' in node ? node.name?.getText() : undefined);
}

/** The virtual-DOM components that a file registers, in their order. */
export function findComponents(file: SourceFile, checker: Checker): ComponentSource[] {
  const components: ComponentSource[] = [];
  const visit = (node: Node): void => {
    if (isRegistration(node, checker)) {
      const [tag] = node.arguments;
      const component = findComponent(node, checker);
      // Also a constant tells the tag.
      const tagType = tag && checker.getTypeAtLocation(tag);
      if (component && tagType?.isStringLiteralType()) {
        const tagName = tagType.value;
        const name = getOwnName(component.node) ?? getElementInterfaceName(tagName);
        components.push({ tagName, name, ...component });
      }
    }
    node.forEachChild(visit);
  };
  visit(file);
  return components;
}
