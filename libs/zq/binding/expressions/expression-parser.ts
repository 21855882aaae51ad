/*
 * Turns the text of one expression into a tree of nodes, and keeps each finished tree by its text.
 * The parser pulls tokens from `readToken` one at a time and holds the one not yet consumed in
 * `#next`, the state that its methods share. A parse method starts with `#next` on the first token
 * of its construct and leaves it on the first token after. Assignment, conditional, binary, unary
 * and chain call each other in that order, from loosest to tightest binding.
 */
import {
  type CallNode,
  type ExpressionNode,
  type FunctionNode,
  type LogicalNode,
  NODE,
  type ObjectNode,
  type Place,
  type UnaryNode,
} from './expression-nodes';
import { BINARY_OPERATORS } from './expression-operators';
import { readToken, type Token, unescapeText } from './expression-tokens';

type Property = ObjectNode['properties'][number];

/**
 * Looked up with `has`, because `undefined` is itself one of the values.
 */
const LITERALS = new Map<string, unknown>([
  ['true', true],
  ['false', false],
  ['null', null],
  ['undefined', undefined],
]);
const UNARY_OPERATORS = new Set(['!', '-', '+', '~', 'typeof', 'void']);
/**
 * Only a look ahead: `(a b) =>` matches too, and is refused when its parameters are read as
 * tokens.
 */
const ARROW_FUNCTION = /(?:[$\p{ID_Continue}]+|\([$\p{ID_Continue}\s,]*\))\s*=>/uy;
/**
 * Group 1 is the text, group 2 what ended it. A `$` without a brace stays text, and a backslash
 * takes the next character with it, so an escaped backtick doesn't end the template.
 */
const TEMPLATE_PART = /((?:[^`\\$]|\\.|\$(?!\{))*)(`|\$\{)/suy;

/** A recursive descent over one expression, with one token read ahead. */
class Parser {
  readonly #expression: string;
  #next: Token;

  constructor(expression: string) {
    this.#expression = expression;
    this.#next = readToken(expression, 0);
  }

  /**
   * Without the check for the end, `a b` would quietly yield just `a`.
   */
  parse(): ExpressionNode {
    const node = this.#parseExpression();
    if (this.#next.kind !== 'end') this.#refuse();
    return node;
  }

  #advance(): Token {
    const token = this.#next;
    this.#next = readToken(this.#expression, token.end);
    return token;
  }

  /**
   * Compares the source as written. A text token keeps its quotes, so `'('` is never taken for a
   * parenthesis.
   */
  #take(source: string): boolean {
    const found = this.#next.source === source;
    if (found) this.#advance();
    return found;
  }

  #expect(source: string): void {
    if (!this.#take(source)) this.#refuse();
  }

  /**
   * Positions count from 0 but messages from 1: for `a b` the token `b` starts at 2 and is
   * reported at character 3.
   */
  #refuse(): never {
    const { kind, source, start } = this.#next;
    const what = kind === 'end' ? 'end' : source;
    throw new SyntaxError(`Unexpected ${what} at character ${start + 1}`);
  }

  #getPlace(): Place {
    return { expression: this.#expression, index: this.#next.start };
  }

  /**
   * Arrow functions are tested first, since `(a, b)` would otherwise fail at its comma as a
   * parenthesised value. The value of an assignment is parsed by recursion, so `a = b = 1` assigns
   * to `b` first.
   */
  #parseExpression(): ExpressionNode {
    if (this.#isAtArrowFunction()) return this.#parseArrowFunction();
    const target = this.#parseConditional();
    if ((target.type !== NODE.IDENTIFIER && target.type !== NODE.MEMBER) || !this.#take('=')) return target;
    return { type: NODE.ASSIGNMENT, target, value: this.#parseExpression() };
  }

  #parseConditional(): ExpressionNode {
    const test = this.#parseBinary(0);
    if (!this.#take('?')) return test;
    const consequent = this.#parseExpression();
    this.#expect(':');
    return { type: NODE.CONDITIONAL, test, consequent, alternate: this.#parseExpression() };
  }

  /** Values joined by operators of at least a precedence. */
  #parseBinary(lowest: number): ExpressionNode {
    // The right side only takes operators that bind tighter, which groups equal ones from the
    // left. In `a - b * c - d` the first `-` (10) parses its right side from 11, gets `b * c` and
    // stops at the second `-`, giving `(a - b * c) - d`.
    let left = this.#parseUnary();
    for (;;) {
      const found = BINARY_OPERATORS.get(this.#next.source);
      if (!found || found.precedence < lowest) return left;
      const operator = this.#advance().source as LogicalNode['operator'];
      const right = this.#parseBinary(found.precedence + 1);
      left = found.operate
        ? { type: NODE.BINARY, operate: found.operate, left, right }
        : { type: NODE.LOGICAL, operator, left, right };
    }
  }

  /**
   * The operand includes its chain but no binary operator: `!a.b` negates `a.b`, and `-a + b` is
   * `(-a) + b`.
   */
  #parseUnary(): ExpressionNode {
    if (!UNARY_OPERATORS.has(this.#next.source)) return this.#parseChain(this.#parsePrimary());
    const operator = this.#advance().source as UnaryNode['operator'];
    return { type: NODE.UNARY, operator, argument: this.#parseUnary() };
  }

  /** The member accesses and calls that follow a value. After an optional one the whole rest is optional. */
  #parseChain(start: ExpressionNode): ExpressionNode {
    let node = start;
    let optional = false;
    for (;;) {
      // Taken before the access sign is consumed, so the text before the index is the object. In
      // `a.b.c` the outer member has index 3, and `getAssignmentTarget` cuts there into `a.b` and
      // `.c`.
      const place = this.#getPlace();
      // `?.` may stand before a parenthesis, a bracket or a name, so the branches below are tried
      // after it, and a name then needs no further dot.
      const isMarked = this.#take('?.');
      optional ||= isMarked;
      if (this.#take('(')) {
        node = { type: NODE.CALL, callee: node, arguments: this.#parseList(')'), optional, place };
      } else if (this.#take('[')) {
        const property = this.#parseExpression();
        this.#expect(']');
        node = { type: NODE.MEMBER, object: node, property, optional, place };
      } else if (isMarked || this.#take('.')) {
        node = { type: NODE.MEMBER, object: node, property: this.#parseMemberName(), optional, place };
      } else {
        return node;
      }
    }
  }

  /**
   * A literal gives `a.b` the same shape as `a['b']`. Words such as `new` or `true` are plain
   * names here.
   */
  #parseMemberName(): ExpressionNode {
    return { type: NODE.LITERAL, value: this.#parseName() };
  }

  #parseName(): string {
    if (this.#next.kind !== 'name') this.#refuse();
    return this.#advance().source;
  }

  #parsePrimary(): ExpressionNode {
    const { kind, source } = this.#next;
    const place = this.#getPlace();
    if (kind === 'number') return { type: NODE.LITERAL, value: Number(this.#advance().source) };
    if (kind === 'text')
      return { type: NODE.LITERAL, value: unescapeText(this.#advance().source.slice(1, -1)) };
    // The backtick stays in `#next`, because its end is where the raw text begins.
    if (source === '`') return this.#parseTemplate();
    if (this.#take('[')) return { type: NODE.ARRAY, elements: this.#parseList(']') };
    if (this.#take('{')) return this.#parseRecord();
    if (this.#take('(')) {
      const node = this.#parseExpression();
      this.#expect(')');
      return node;
    }
    if (this.#take('function')) return this.#parseFunction();
    if (this.#take('new')) return this.#parseConstruction(place);
    const name = this.#parseName();
    if (LITERALS.has(name)) return { type: NODE.LITERAL, value: LITERALS.get(name) };
    return { type: NODE.IDENTIFIER, name, place };
  }

  /** The items up to a closing sign. */
  #parseList(end: string): ExpressionNode[] {
    return this.#parseItems(end, () => this.#parseSpread() ?? this.#parseExpression());
  }

  /**
   * A comma may follow the last item, so `[1, 2,]` has two, but a gap as in `[1,,2]` is refused by
   * the item's own parser.
   */
  #parseItems<T>(end: string, parseItem: () => T): T[] {
    const items: T[] = [];
    while (!this.#take(end)) {
      items.push(parseItem());
      if (this.#next.source !== end) this.#expect(',');
    }
    return items;
  }

  #parseSpread(): ExpressionNode | undefined {
    if (!this.#take('...')) return undefined;
    return { type: NODE.UNARY, operator: '...', argument: this.#parseExpression() };
  }

  #parseRecord(): ExpressionNode {
    return { type: NODE.OBJECT, properties: this.#parseItems('}', () => this.#parseProperty()) };
  }

  /**
   * Only a name can stand without a value: `{a}` means `{a: a}`, while `{'a'}` is refused at the
   * brace.
   */
  #parseProperty(): Property {
    const spread = this.#parseSpread();
    if (spread) return { key: '', value: spread };
    if (this.#take('[')) {
      const key = this.#parseExpression();
      this.#expect(']');
      this.#expect(':');
      return { key, value: this.#parseExpression() };
    }
    const { kind, source } = this.#next;
    const place = this.#getPlace();
    if (kind === 'sign' || kind === 'end') this.#refuse();
    this.#advance();
    const key = kind === 'text' ? unescapeText(source.slice(1, -1)) : source;
    if (this.#take(':')) return { key, value: this.#parseExpression() };
    if (kind !== 'name') this.#refuse();
    return { key, value: { type: NODE.IDENTIFIER, name: key, place } };
  }

  /**
   * The first parentheses belong to the construction and may be left out. What follows them goes
   * to `#parseChain`, so `new A(1).b` reads `b` from the instance.
   */
  #parseConstruction(place: Place): CallNode {
    let callee = this.#parsePrimary();
    while (this.#take('.')) {
      callee = { type: NODE.MEMBER, object: callee, property: this.#parseMemberName(), place };
    }
    const values = this.#take('(') ? this.#parseList(')') : [];
    return { type: NODE.CALL, callee, arguments: values, construct: true, place };
  }

  /** A text between backticks. `String.raw` puts its values in as the language does. */
  #parseTemplate(): ExpressionNode {
    // There is one text more than values: `x${y}z` between backticks gives the texts `x` and `z`
    // around `y`.
    const texts: string[] = [];
    const values: ExpressionNode[] = [];
    for (;;) {
      // Raw text starts after the opening backtick, or after the `}` that closed the last value.
      TEMPLATE_PART.lastIndex = this.#next.end;
      const part = TEMPLATE_PART.exec(this.#expression);
      if (!part) this.#refuse();
      texts.push(unescapeText(part[1]));
      // The position has to be read before the value is parsed, as a template nested in it moves
      // the same `lastIndex`.
      this.#next = readToken(this.#expression, TEMPLATE_PART.lastIndex);
      if (part[2] === '`') break;
      values.push(this.#parseExpression());
      // Checked but not consumed: `#expect` would read the raw text after the brace as a token.
      if (this.#next.source !== '}') this.#refuse();
    }
    return {
      type: NODE.CALL,
      callee: { type: NODE.LITERAL, value: String.raw },
      arguments: [{ type: NODE.LITERAL, value: { raw: texts } }, ...values],
    };
  }

  #isAtArrowFunction(): boolean {
    ARROW_FUNCTION.lastIndex = this.#next.start;
    return ARROW_FUNCTION.test(this.#expression);
  }

  /**
   * A brace after the arrow opens a body, so a record as the result needs parentheses: `() => ({a:
   * 1})`.
   */
  #parseArrowFunction(): FunctionNode {
    const parameters = this.#take('(') ? this.#parseParameters() : [this.#parseName()];
    this.#expect('=>');
    if (this.#take('{')) return this.#parseBody(parameters);
    return { type: NODE.FUNCTION, parameters, statements: [], result: this.#parseExpression() };
  }

  #parseFunction(): FunctionNode {
    this.#expect('(');
    const parameters = this.#parseParameters();
    this.#expect('{');
    return this.#parseBody(parameters);
  }

  #parseParameters(): string[] {
    return this.#parseItems(')', () => this.#parseName());
  }

  /** Expressions as statements, of which the last may return its value. */
  #parseBody(parameters: string[]): FunctionNode {
    const statements: ExpressionNode[] = [];
    let result: ExpressionNode | undefined;
    while (!this.#take('}')) {
      // Nothing but the closing brace may follow a returned value.
      if (result) this.#refuse();
      if (this.#take('return')) result = this.#parseExpression();
      else statements.push(this.#parseExpression());
      // The semicolon may be missing only before the closing brace.
      if (this.#next.source !== '}') this.#expect(';');
    }
    return { type: NODE.FUNCTION, parameters, statements, result };
  }
}

/** Lives as long as the page, whose markup is where expressions come from. */
const parsed = new Map<string, ExpressionNode>();

/** The tree of an expression. An error tells the place but not the expression's text. */
export function parseExpression(expression: string): ExpressionNode {
  // Callers with the same text share one tree, so it must not be changed. A failed parse stores
  // nothing, and the same text throws again next time.
  let node = parsed.get(expression);
  if (!node) {
    node = new Parser(expression).parse();
    parsed.set(expression, node);
  }
  return node;
}
