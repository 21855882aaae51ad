/*
 * Parses a text with Vite's parser and builds the value from the syntax tree, so nothing is
 * evaluated. Node kinds that aren't handled end in a SyntaxError.
 */
import { type ESTree, parseSync } from 'vite';

type Expression = ESTree.Expression | ESTree.PrivateIdentifier;

function readKey(key: ESTree.PropertyKey): string {
  if (key.type === 'Identifier') return key.name;
  const value = readExpression(key as Expression);
  // A number as key becomes text, as in JavaScript: 2 turns into "2".
  if (typeof value === 'string' || typeof value === 'number') return String(value);
  throw new SyntaxError('Not a literal');
}

function readExpression(node: Expression): unknown {
  switch (node.type) {
    case 'ParenthesizedExpression':
    case 'TSAsExpression':
    case 'TSSatisfiesExpression':
    case 'TSTypeAssertion':
      return readExpression(node.expression);
    case 'Literal':
      // Only texts may be written otherwise than in JSON.
      return typeof node.value === 'string' ? node.value : JSON.parse(node.raw ?? '');
    case 'UnaryExpression':
      if (node.operator !== '-' || node.argument.type !== 'Literal') break;
      return -Number(readExpression(node.argument));
    case 'ArrayExpression':
      // A hole, as in [,], is null in the tree and has no value to read.
      if (node.elements.includes(null)) break;
      return node.elements.map((element) => readExpression(element as Expression));
    case 'ObjectExpression':
      // Object.fromEntries makes "__proto__" an ordinary key, where an assignment would change the
      // prototype.
      return Object.fromEntries(
        node.properties.map((member) => {
          if (member.type !== 'Property' || member.computed) throw new SyntaxError('Not a literal');
          return [readKey(member.key), readExpression(member.value as Expression)];
        }),
      );
  }
  throw new SyntaxError('Not a literal');
}

/**
 * Reads a text as a literal: texts, numbers, true, false, null, lists and records. Nothing in it is ever run. Throws
 * for anything else.
 */
export function readLiteral(text: string): unknown {
  // The parentheses make braces a record, not a block. The line break ends a line comment in the
  // text, which would otherwise swallow the closing parenthesis.
  const { program, errors } = parseSync('literal.ts', `(${text}\n)`);
  const [statement] = program.body;
  if (errors.length > 0 || program.body.length !== 1 || statement.type !== 'ExpressionStatement') {
    throw new SyntaxError('Not a literal');
  }
  return readExpression(statement.expression);
}
