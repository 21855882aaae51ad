/*
 * Tests the evaluator that reads expressions without compiling text, mostly by comparing it with
 * JavaScript itself. The evaluate helper takes scopes with the innermost first, and compile gives
 * the language's own answer for the same text. Other tests fix what differs from the language or
 * adds to it: error messages with a position, names that stay out of reach, and the writers that
 * carry a value back to the place an expression names.
 */
import * as ko from 'knockout';
import { describe, expect, it } from 'vitest';
import { __ExpressionUtils, nameExpression, safeEvaluatorFactory } from 'zqs/zqexpression';

function evaluate(expression: string, ...scopes: unknown[]): unknown {
  return safeEvaluatorFactory.createEvaluator(expression).evaluate(scopes);
}

/** What the language itself makes of an expression. */
function compile(expression: string, scope: object): unknown {
  // The with statement is forbidden in modules, which are strict. A body made by new Function is
  // not strict by itself, so the scope's members can serve as plain names here.
  return new Function('scope', `with (scope) { return (${expression}); }`)(scope);
}

class Line {
  name = 'Line 1';
  speeds = [12, 7, 0];
  machine: { status: number; label?: string } | null = { status: 3 };
  stopped = null;
  größe = 4;
  /**
   * With the limit of 10, the filter over the speeds 12, 7 and 0 keeps just 12 and its length is
   * 1.
   */
  constructor(readonly limit = 10) {}
  getLabel(unit = 'm/s') {
    return `${this.name} ${this.limit} ${unit}`;
  }
}

describe('expressions', () => {
  it.each([
    'name',
    'größe + limit',
    'getLabel() + getLabel("km/h")',
    'speeds[speeds.length - 1]',
    'speeds.filter((speed) => speed > limit).length',
    'speeds.map(function(speed, index) { return speed * index }).join()',
    '1 + 2 * 3 - 8 / 4 % 3 - -1',
    '(1 + 2) * 3 + .5e1 + 0x1f',
    '10 - 4 - 3',
    '1 + 1 + "1" == 21 && 21 !== "21"',
    'limit > 5 || missing.call()',
    'stopped ?? "runs"',
    'machine.status & 1 | 4 ^ 2',
    '!stopped ? "on" : name ? "off" : 1',
    'machine?.status',
    'stopped?.reason.text.trim()',
    'machine.label?.()',
    '"status" in machine',
    '[...speeds, name].length > 3 ? 1 : 2',
    '({ a: 1, "b-c": name, 3: limit, name, ["at-" + limit]: true, ...machine, })',
    // biome-ignore lint/suspicious/noTemplateCurlyInString: the placeholders are the expression's
    '`${name}: ${speeds.map((s) => `<${s}>`).join("")} \\${$`',
    `'it\\'s \\u00e9\\n' + "\\x41"`,
    'typeof missing + typeof name + void 0',
    'new Date(2024, 0, 31).getMonth()',
    'Math.max(...speeds) + Object.keys(machine).length',
    'undefined',
  ])('means what the language means: %s', (expression) => {
    // Each side gets a fresh Line, so nothing one evaluation does can affect the other.
    expect(evaluate(expression, new Line())).toEqual(compile(expression, new Line()));
  });

  it('finds a name in the innermost scope that has it', () => {
    // A scope counts if it has the name, even with the value undefined: b stops at the third scope
    // and does not go on to 3. The null scope is passed over.
    expect(evaluate('[a, b, c]', { a: 1 }, null, { a: 2, b: undefined }, { b: 3, c: 4 })).toEqual([
      1,
      undefined,
      4,
    ]);
  });

  it('assigns to the scope or the object that holds the target', () => {
    const outer = { count: 1, rows: [{ done: false }] };
    const inner = { name: 'x' };
    // count exists only in the outer scope, so the assignment must go there and not create a count
    // in the inner one.
    const finish = evaluate('() => { count = count + 1; rows[0].done = true }', inner, outer) as () => void;
    finish();
    expect(outer).toEqual({ count: 2, rows: [{ done: true }] });
    expect(inner).toEqual({ name: 'x' });
  });

  it('evaluates the bindings that the binding library rewrites', () => {
    // Knockout turns the binding text into the source of an object with accessor functions, and
    // adds writers for parts that can be assigned. The evaluator has to cope with that generated
    // source as well.
    const text = ko.expressionRewriting.preProcessBindings('value: row.name, visible: !row.done', {
      valueAccessors: true,
    });
    const row = { name: 'Press', done: false };
    const accessors = evaluate(`{${text}}`, { row }) as Record<string, () => unknown>;
    expect([accessors.value(), accessors.visible()]).toEqual(['Press', true]);
    const writers = accessors._ko_property_writers() as { value(value: string): void };
    writers.value('Saw');
    expect(row.name).toBe('Saw');
  });

  it.each([
    ['a +', 'Unexpected end at character 4'],
    ['a b', 'Unexpected b at character 3'],
    ['', 'Unexpected end at character 1'],
    ['f(1, ]', 'Unexpected ] at character 6'],
    ['"open', 'Unexpected " at character 1'],
    ['`open ${a', 'Unexpected end at character 10'],
    ['1 = 2', 'Unexpected = at character 3'],
  ])('refuses to compile %j', (expression, message) => {
    // Positions count from one, and an unexpected end lies one behind the text: 'a +' has three
    // characters, so it fails at 4. An unclosed string is reported where it opens.
    expect(() => safeEvaluatorFactory.createEvaluator(expression)).toThrow(new SyntaxError(message));
    expect(nameExpression(new SyntaxError(message), expression).message).toBe(
      `${message} in expression "${expression}"`,
    );
  });

  it.each([
    ['1 + missing', 'missing is not defined at character 5 in expression "1 + missing"'],
    ['row.a.b', 'Can\'t access "b" of undefined at character 6 in expression "row.a.b"'],
    ['row.name()', 'Not a function at character 9 in expression "row.name()"'],
  ])('names the expression and the place when %s fails', (expression, message) => {
    // The position is that of the failing step: in row.a.b, row.a is undefined and the second dot,
    // character 6, is where reading b fails.
    expect(() => evaluate(expression, { row: { name: 'x' } })).toThrow(message);
  });

  it.each([
    'name.constructor',
    'getLabel["constr" + "uctor"]',
    '(() => 1).constructor("return 1")()',
    'getLabel.bind.constructor',
    'row[["constructor"]]',
    '((key) => { key.toString = () => "constructor"; return row[key]; })(() => 1)',
    'Object.prototype',
    'row.__proto__.polluted = 1',
    'Object.getPrototypeOf(row)',
    'Object.getOwnPropertyDescriptors(row)',
    'constructor',
    'Function("return 1")',
    'eval("1")',
    'window',
  ])('keeps the function constructor and shared prototypes out of reach: %s', (expression) => {
    const scope = { name: 'x', row: { name: 'y' }, getLabel() {} };
    // Three kinds of refusal count, since some names are unknown, some members are blocked and
    // some calls find no function.
    expect(() => evaluate(expression, scope)).toThrow(/out of reach|not defined|Not a function/);
    // An assignment through __proto__ would show up in every plain object, so an empty one is
    // enough to notice it.
    expect('polluted' in {}).toBe(false);
  });

  it('reads a key once, so it can not change behind the check', () => {
    const keys = ['name', 'constructor'];
    // The key object answers name at first and constructor the second time. Converting it once for
    // both check and access gives y; converting it twice would check one name and read another.
    expect(evaluate('row[{ toString }]', { row: { name: 'y' }, toString: () => keys.shift() })).toBe('y');
  });

  it('reads data that is stored under a guarded name', () => {
    // Here constructor is the record's own text, not the inherited function, so it may be read.
    expect(evaluate('house.constructor', { house: { constructor: 'Kestavo Works' } })).toBe('Kestavo Works');
  });
});

describe('writers', () => {
  const { getPropertyWriterExpression, getWriter } = __ExpressionUtils;

  function write(expression: string, scope: object, value: unknown) {
    // Evaluating the writer expression gives a value from which getWriter takes the function;
    // calling that does the assignment in the scope.
    const writer = getWriter(evaluate(getPropertyWriterExpression(expression) as string, scope));
    writer(value);
  }

  it.each([
    ['a', { a: 1 }, { a: 9 }],
    [' row.name ', { row: { name: 1 } }, { row: { name: 9 } }],
    ['rows[picked[0]]', { rows: [1, 2], picked: [1] }, { rows: [1, 9], picked: [1] }],
    ['rows["]"]', { rows: { ']': 1 } }, { rows: { ']': 9 } }],
    ['v.name', { v: { name: 1 } }, { v: { name: 9 } }],
    ['absent.name', { absent: undefined }, { absent: undefined }],
  ])('write back through %j', (expression, scope, expected) => {
    // In the third row picked[0] is 1, so the 9 lands in rows[1] and picked stays as it is. The
    // bracket inside quotes must not end the index early. If the object is undefined, the write
    // does nothing and does not throw.
    write(expression, scope, 9);
    expect(scope).toEqual(expected);
  });

  it.each([
    null,
    undefined,
    'true',
    ' null ',
    'undefined',
    'save()',
    'a + b',
    'a ? b : c',
    '"a.b"',
    '(a)',
    '(a.b)',
    'a?.b',
    '/a/.test(b)',
  ])('are none for %j', (expression) => {
    // Only a plain name or member path gets a writer. Literals, calls, operators, optional access
    // and even a name in parentheses give undefined, and so does a missing expression.
    expect(getPropertyWriterExpression(expression)).toBeUndefined();
  });
});
