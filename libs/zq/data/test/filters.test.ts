/*
 * Checks what filters accept and refuse, with one sample row that has a missing value, a nested
 * record and a list. Filters come either from definitions by way of FilterFactory, or from
 * conditions keyed by field that FilterUtils.satisfy tests directly.
 */
import { describe, expect, it } from 'vitest';
import { type FilterDefinition, FilterFactory, FilterUtils } from 'zqs/zqdataprovider';

/**
 * The null note, the number as id and the signs in the price are each needed by some case below,
 * so changing a field can empty a case of its meaning.
 */
const row = {
  id: 5,
  name: 'Abc',
  note: null,
  price: '5.0 (net)',
  place: { city: 'Graz' },
  parts: [{ id: 1 }, { id: 2 }],
};

describe('a filter', () => {
  it.each<[string, FilterDefinition, boolean]>([
    ['the start of a text', { op: '$sw', attribute: 'name', value: 'Ab' }, true],
    ['the start, where the text ends so', { op: '$sw', attribute: 'name', value: 'bc' }, false],
    ['the end of a text', { op: '$ew', attribute: 'name', value: 'bc' }, true],
    ['signs that patterns use', { op: '$co', attribute: 'price', value: '.0 (' }, true],
    ['signs that patterns use, as they are', { op: '$co', attribute: 'name', value: '.' }, false],
    ['a pattern', { op: '$regex', attribute: 'name', value: '^A.c$' }, true],
    [
      'texts as a collation compares them',
      { op: '$eq', attribute: 'name', value: 'ábc', collationOptions: { sensitivity: 'base' } },
      true,
    ],
    [
      'parts of texts in any case, where the collation ignores it',
      { op: '$co', attribute: 'name', value: 'aB', collationOptions: { sensitivity: 'accent' } },
      true,
    ],
    ['no text of records', { text: 'object' }, false],
    ['the empty text for a missing value', { op: '$eq', attribute: 'note', value: '' }, true],
    ['a field below a missing one', { op: '$eq', attribute: 'gone.deep', value: null }, true],
    ['each field of a record', { op: '$eq', value: { id: 5, place: { city: 'Graz' } } }, true],
    ['the start of each field of a record', { op: '$sw', value: { id: 5, name: 'Ab' } }, true],
    ['one wrong field of a record', { op: '$eq', value: { id: 5, place: { city: 'Linz' } } }, false],
    [
      'joined conditions',
      {
        op: '$and',
        criteria: [
          { op: '$gt', attribute: 'id', value: 4 },
          { op: '$or', criteria: [{ text: 'abc' }] },
        ],
      },
      true,
    ],
    [
      'a record in a list',
      { op: '$exists', attribute: 'parts', criterion: { op: '$eq', attribute: 'id', value: 2 } },
      true,
    ],
  ])('tests %s', (_, filterDef, passes) => {
    // Hands over the filter function without its object, so it must work without "this" and ignore
    // the index and array that Array.filter passes. One row is kept for true and none for false.
    expect([row].filter(FilterFactory.getFilter({ filterDef }).filter)).toHaveLength(Number(passes));
  });

  // Plain lower case would miss the first three: "İ" becomes an i with a separate dot before the
  // "st", "I" becomes a dotted i, and "ß" stays one letter.
  it.each([
    ['ist', 'İstanbul'],
    ['ısp', 'Isparta'],
    ['strasse', 'Hauptstraße'],
    ['5 Ω', '5 \u2126'],
  ])('finds “%s” in “%s”', (text, name) => {
    expect(FilterFactory.getFilter({ filterDef: { text } }).filter({ name })).toBe(true);
  });

  it('searches a text where the provider says', () => {
    // The name does contain "abc", but only the note is searched, and that is null.
    const filterOptions = { textFilterAttributes: ['note'] };
    expect(FilterFactory.getFilter({ filterDef: { text: 'abc' }, filterOptions }).filter(row)).toBe(false);
  });

  it('takes a plain value for the one that a field must have, and lists of those that it must not', () => {
    expect(FilterUtils.satisfy({ id: row.id }, row)).toBe(true);
    // Values are compared without conversion: the text "5" is not the number 5.
    expect(FilterUtils.satisfy({ id: String(row.id) }, row)).toBe(false);
    expect(FilterUtils.satisfy({ id: { $nin: [row.id] } }, row)).toBe(false);
    // An empty list excludes nothing, so the row passes.
    expect(FilterUtils.satisfy({ id: { $nin: [] } }, row)).toBe(true);
  });

  it('refuses conditions that it does not know', () => {
    // No condition at all lets every row pass.
    expect(FilterUtils.satisfy(null, row)).toBe(true);
    // One field takes a single operator here. Two in one object are refused with the condition in
    // the message, instead of one being dropped silently.
    expect(() => FilterUtils.satisfy({ id: { $gt: 1, $lt: 9 } }, row)).toThrow(
      'parsing error {"$gt":1,"$lt":9}',
    );
    expect(() => FilterUtils.satisfy({ id: { $near: 1 } }, row)).toThrow('parsing error');
  });
});
