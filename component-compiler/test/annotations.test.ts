/*
 * Checks how annotation texts become values, and that the literal reader and writer agree with
 * each other. The reader is tried with accepted and refused texts, then with the writer's own
 * output.
 */
import { expect, it, vi } from 'vitest';
import { readAnnotations } from '../analysis/annotations';
import { readLiteral } from '../read-literal';
import { writeLiteral } from '../write-literal';

it.each([
  ['since 10.0.0', { since: '10.0.0' }],
  ['internal', { internal: true }],
  ['displayName "an empty one follows"', { displayName: 'an empty one follows' }],
  ['displayName ""', { displayName: '' }],
  ["help  Saved in C:\\new, in the\n   user's folder", { help: "Saved in C:\\new, in the user's folder" }],
  ['help "the "real" level\\t\\"" and more', { help: 'the "real" level\t"' }],
  ['implements ["A", "B"]', { implements: ['A', 'B'] }],
  ['implements A', { implements: 'A' }],
  ["status [{type: 'deprecated', 2: -1}]", { status: [{ type: 'deprecated', 2: -1 }] }],
  ['preferred two words', { preferred: 'two words' }],
  ['preferred alert(1)', { preferred: 'alert(1)' }],
])('reads the annotation %s', (text, expected) => {
  vi.spyOn(console, 'log').mockReturnValue();
  expect(readAnnotations([{ name: 'zqmetadata', text }], 'Tank')).toEqual(expected);
});

it.each([
  ["{ a: ['it\\'s', null], 'b-c': { d: true } } as const", { a: ["it's", null], 'b-c': { d: true } }],
  ['-1.5', -1.5],
])('reads the literal %s', (text, expected) => {
  expect(readLiteral(text)).toEqual(expected);
});

// Some of these fail late: 0x10 and /a/ parse as literals, but their raw text isn't JSON. The text
// with alert closes the reader's own parenthesis and so becomes a sum, which is refused.
it.each(['0x10', 'name', '{ a }', '{ ...a }', '[,]', '`text`', 'a => 1', '1) + alert(1', '1; 2', '/a/', ''])(
  'takes %s for no literal',
  (text) => {
    expect(() => readLiteral(text)).toThrow(SyntaxError);
  },
);

it('writes what it reads', () => {
  // Made by JSON.parse, since "__proto__" in an object literal would set the prototype instead of
  // a key.
  const value = JSON.parse('{"__proto__": {"a\\"b": ["</script>", null, 1.5]}, "none": false}');
  // The reader refuses computed keys, so the bracketed key is made a plain one first.
  expect(readLiteral(writeLiteral(value).replace('["__proto__"]', '"__proto__"'))).toEqual(value);
  expect(new Function(`return ${writeLiteral(value)}`)()).toEqual(value);
});
