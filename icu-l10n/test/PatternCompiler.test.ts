/*
 * Compiles message patterns and runs the code that results, comparing the text for given
 * parameters with what the locale should write. The compiler returns a JavaScript expression as a
 * string, so `write` wraps it in a function before calling it. Other tests look at the parameter
 * types that the compiler reports, and at the errors for patterns that it refuses.
 */
import { describe, expect, it } from 'vitest';
import { PatternCompiler } from '../PatternCompiler';

function write(locale: string, pattern: string, parameters: Record<string, unknown>): string {
  const { formatter } = new PatternCompiler(locale).compile(pattern);
  // The expression reads the parameters from a variable `p`, so the function's parameter must have
  // this name.
  return new Function('p', `return ${formatter}`)(parameters);
}

/**
 * Months count from zero, so this is 5 March 2026, 16:07:09 in local time.
 */
const AT = new Date(2026, 2, 5, 16, 7, 9);
/**
 * For 0 the exact `=0` must win over `other`, the English category of 0.
 */
const THINGS = '{n, plural, =0 {none} one {# item} other {# items}}';
/**
 * `=1` is compared with `n` itself, but the categories and `#` use `n` less the offset: 2 gives 1,
 * so "you and 1 other", and 3 gives "you and 2 others".
 */
const COMPANY = '{n, plural, offset:1 =1 {only you} one {you and # other} other {you and # others}}';
/**
 * `quiet` has an empty text, which must not be taken for a missing option. The value
 * `constructor`, a name that plain objects inherit, must lead to `other`.
 */
const PRONOUN = '{who, select, female {she} male {he} quiet {} other {they}}';
const RUSSIAN = '{n, plural, one {# вещь} few {# вещи} many {# вещей} other {# вещи}}';

describe('a compiled pattern', () => {
  // Many rows settle when an apostrophe is text and when it quotes: `d'ici` keeps it, `''` writes
  // one, and `'{name}'` writes the braces literally. In `{hours}{minutes}` two numbers meet with
  // no text between them, and must be joined to "1230" rather than added to 42.
  it.each([
    ['en-US', 'Hello <b>{name}</b>, "{0}"', { name: 'Ada', 0: 'x' }, 'Hello <b>Ada</b>, "x"'],
    ['fr', "l''{name} d'ici : '{name}'", { name: 'Ada' }, "l'Ada d'ici : {name}"],
    ['fr', "l'<b>{name}</b> d'<i>''{0}''</i>", { name: 'Ada', 0: 'x' }, "l'<b>Ada</b> d'<i>'x'</i>"],
    ['fr', "<b>l'</b>{name}, l''<b>{name}</b>", { name: 'Ada' }, "<b>l'</b>Ada, l'<b>Ada</b>"],
    ['en', "'<b>{name}</b>', '{a'<b>{name}</b>", { name: 'Ada' }, '<b>{name}</b>, {a<b>Ada</b>'],
    ['en', "'<b>'Name'</b>: '{name}", { name: 'Ada' }, '<b>Name</b>: Ada'],
    ['fr', "'<b>'Nom'</b> de l''usine : '{name}", { name: 'Ada' }, "<b>Nom</b> de l'usine : Ada"],
    ['fr', "'<b>'Nom'</b> 'd''usine, <b>l'</b>eau d'ici", {}, "<b>Nom</b> d'usine, <b>l'</b>eau d'ici"],
    ['fr', "Nom'<br>'''{name}''", { name: 'Ada' }, "Nom<br>'Ada'"],
    ['zh', "用'<b>'或'<{name}>'表示{name}", { name: 'Ada' }, '用<b>或<{name}>表示Ada'],
    ['en', "{n, plural, other {'#abc'<b>#</b>}}", { n: 2 }, '#abc<b>2</b>'],
    ['en-US', '{hours}{minutes}', { hours: 12, minutes: 30 }, '1230'],
    ['en-US', '', {}, ''],
    ['en-US', `There: ${THINGS}.`, { n: 0 }, 'There: none.'],
    ['en-US', THINGS, { n: 1 }, '1 item'],
    ['en-US', THINGS, { n: 1000 }, '1,000 items'],
    ['en-US', '{n} item{n, plural, one {} other {s}}', { n: 1 }, '1 item'],
    ['en-US', COMPANY, { n: 1 }, 'only you'],
    ['en-US', COMPANY, { n: 2 }, 'you and 1 other'],
    ['en-US', COMPANY, { n: 3 }, 'you and 2 others'],
    ['ru', RUSSIAN, { n: 21 }, '21 вещь'],
    ['ru', RUSSIAN, { n: 2 }, '2 вещи'],
    ['ru', RUSSIAN, { n: 5 }, '5 вещей'],
    ['ar', '{n, plural, zero {0} one {1} two {2} few {few} many {many} other {other}}', { n: 2 }, '2'],
    ['en', '{n, selectordinal, one {#st} two {#nd} few {#rd} other {#th}}', { n: 22 }, '22nd'],
    ['en', PRONOUN, { who: 'female' }, 'she'],
    ['en', PRONOUN, { who: 'constructor' }, 'they'],
    ['en', PRONOUN, { who: 'quiet' }, ''],
    [
      'en',
      '{n, plural, one {one of {who, select, us {us} other {them}}} other {#}}',
      { n: 1 },
      'one of them',
    ],
    ['en-US', '{at, date, short}', { at: AT }, '3/5/26'],
    ['de', '{at, date}', { at: AT }, '5.3.2026'],
    ['en-GB', '{at, time, short}', { at: AT }, '16:07'],
    ['en-GB', '{at, time}', { at: AT }, '16:07:09'],
    ['de', '{at, time, ::jmm}', { at: AT }, '16:07'],
    ['en', '{part, number, percent}', { part: 0.25 }, '25%'],
    ['en-US', '{price, number, ::currency/GBP sign-always .}', { price: 99 }, '+£99'],
    ['en', '{n, number, ::scale/100}', { n: 0.5 }, '50'],
  ])('in %s writes %s with %o', (locale, pattern, parameters, text) => {
    expect(write(locale, pattern, parameters)).toBe(text);
  });

  it('tells the type in which a parameter is used last', () => {
    // `x` is a number first and plain afterwards, `y` the other way round, so the two results
    // differ by order alone.
    const { paramTypes } = new PatternCompiler('en').compile('{x, number} {x} {y} {y, number} {z, time}');
    expect(paramTypes).toEqual({ x: 'string', y: 'number', z: 'Date' });
  });

  it('uses the plurals of the language that it is written in', () => {
    // The text is English though the locale is Russian; with Russian plurals 21 would be "one" and
    // give "21 item".
    const { formatter } = new PatternCompiler('ru', { textLocale: 'en' }).compile(THINGS);
    expect(new Function('p', `return ${formatter}`)({ n: 21 })).toBe('21 items');
  });

  it.each([
    ['Hello {name', 'a "}" is missing, at the mark: Hello ⟨?⟩{name'],
    ["Nom de l'{name}", "must be written twice, at the mark: Nom de l⟨?⟩'{name}"],
    ['{n, plural, one {x}}', 'the option "other" is missing'],
    ['{n, plural, 1 {x} other {y}}', 'no language has the plural "1"'],
    ['{price, number, currency}', 'currency'],
  ])('is refused for %s', (pattern, message) => {
    // A string given to `toThrow` need only be part of the message, so the rows hold just the
    // telling piece. Where there is a ⟨?⟩, it pins the place of the mistake too.
    expect(() => new PatternCompiler('en').compile(pattern)).toThrow(message);
  });
});
