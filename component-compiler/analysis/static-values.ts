/** Reads values from the source without running it: literals, constants, and what records take over from others. */
import { type Expression, type Node, SyntaxKind } from 'typescript/ast';
import * as is from 'typescript/ast/is';
import type { Checker } from 'typescript/sync';
import { readLiteral } from '../read-literal';
import { getDeclaration, resolveName } from './declared-types';

/** A member of a record where it is written, with its comment. */
export interface StaticMember {
  declaration: Node & { name: Node };
  value: Node | undefined;
}

/**
 * Quotes are no part of a name: `'a-b': 1` and `a: 1` give "a-b" and "a".
 */
function getName(name: Node): string {
  return is.isStringLiteral(name) ? name.text : name.getText();
}

/**
 * Follows names through the checker to what they stand for. `resolve` and `listMembers` call each
 * other, so that a chain such as `Defaults.sizes.small` is followed step by step, and `read` turns
 * the node at its end into a value.
 */
export class StaticValues {
  constructor(readonly checker: Checker) {}

  /** What stands behind the names and assertions of an expression: a literal, a class, a call. */
  resolve(node: Node | undefined): Node | undefined {
    if (!node) return undefined;
    // These wrappers change nothing at run time. For `const SIZE = 'm' as const`, the name leads
    // to the assertion and that to the literal 'm'.
    if (is.isAsExpression(node) || is.isSatisfiesExpression(node) || is.isParenthesizedExpression(node)) {
      return this.resolve(node.expression);
    }
    if (is.isPropertyAccessExpression(node)) return this.getMember(node.expression, node.name.getText());
    if (!is.isIdentifier(node)) return node;
    const declaration = getDeclaration(resolveName(node, this.checker));
    // Only a variable has an initializer to go on with. A class or another declaration is itself
    // the answer, and a name without a declaration gives undefined.
    return declaration && is.isVariableDeclaration(declaration)
      ? this.resolve(declaration.initializer)
      : declaration;
  }

  /** The value of a member of a record, or of a class itself. */
  getMember(owner: Node | undefined, name: string): Node | undefined {
    return this.resolve(this.listMembers(owner).get(name)?.value);
  }

  /**
   * Lists the static fields of a class or the members of an object literal. Anything else gives an
   * empty map, so callers needn't test the owner first.
   */
  listMembers(owner: Node | undefined): Map<string, StaticMember> {
    const record = this.resolve(owner);
    const members = new Map<string, StaticMember>();
    if (record && (is.isClassDeclaration(record) || is.isClassExpression(record))) {
      for (const declaration of record.members) {
        const isStatic =
          is.isPropertyDeclaration(declaration) &&
          declaration.modifiers?.some(({ kind }) => kind === SyntaxKind.StaticKeyword);
        if (isStatic) members.set(getName(declaration.name), { declaration, value: declaration.initializer });
      }
    }
    if (!record || !is.isObjectLiteralExpression(record)) return members;
    // Goes in the order of the source, since a later member replaces an earlier one as it does at
    // run time: `{ ...{ a: 1, b: 2 }, a: 3 }` gives a = 3 and b = 2. Methods and accessors are
    // passed over.
    for (const declaration of record.properties) {
      if (is.isSpreadAssignment(declaration)) {
        for (const [name, member] of this.listMembers(declaration.expression)) members.set(name, member);
      } else if (is.isPropertyAssignment(declaration)) {
        members.set(getName(declaration.name), { declaration, value: declaration.initializer });
      } else if (is.isShorthandPropertyAssignment(declaration)) {
        // In `{ size }` the name means both a member and a variable. This asks for the variable,
        // whose initializer is the value. If the name leads to something else, the value is
        // undefined, and `read` throws for it.
        const symbol = this.checker.getShorthandAssignmentValueSymbol(declaration);
        const source = getDeclaration(symbol);
        const value = source && is.isVariableDeclaration(source) ? source.initializer : undefined;
        members.set(getName(declaration.name), { declaration, value });
      }
    }
    return members;
  }

  /** Throws for whatever only the running page knows. */
  read(node: Node | undefined): unknown {
    const value = this.resolve(node);
    if (!value) throw new SyntaxError('Not a constant');
    // Elements and members are read by the same method, so one that isn't constant makes the whole
    // list or record fail.
    if (is.isArrayLiteralExpression(value)) return value.elements.map((element) => this.read(element));
    if (is.isTemplateExpression(value)) {
      // With PREFIX = 'a', `${PREFIX}-x` has an empty head and one span, "a" and "-x", which gives
      // "a-x".
      const spans = value.templateSpans.map(
        ({ expression, literal }) => `${this.read(expression)}${literal.text}`,
      );
      return value.head.text + spans.join('');
    }
    if (!is.isObjectLiteralExpression(value)) return readLiteral((value as Expression).getText());
    // Uses the list and not the literal's own properties, so that spreads are already merged.
    const members = [...this.listMembers(value)];
    return Object.fromEntries(members.map(([name, member]) => [name, this.read(member.value)]));
  }
}
