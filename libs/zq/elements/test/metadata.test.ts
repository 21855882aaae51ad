/*
 * Checks the helpers that read component metadata: default values, freezing, lookup by path,
 * enumerated values and attribute names. They take plain objects, so hardly any page is needed.
 * Default values come in two forms, a fresh copy that the caller may change and a frozen one that
 * callers share.
 */
import { h } from 'preact';
import { describe, expect, it } from 'vitest';
import { MetadataUtils, type PropertyMetadata } from 'zqs/zqmetadatautils';

describe('a default value', () => {
  it('is copied at every depth, so that no element changes the default of others', () => {
    const metadata: PropertyMetadata = { value: [{ size: 1, tags: ['a'] }] };
    const [first] = MetadataUtils.getDefaultValue(metadata) as { size: number; tags: string[] }[];
    first.size = 2;
    first.tags.push('b');
    expect(MetadataUtils.getDefaultValue(metadata)).toEqual([{ size: 1, tags: ['a'] }]);
  });

  it('is made of those of the sub-properties where the property has none', () => {
    // "y" has neither a default nor sub-properties and is left out, while the null of "deep"
    // counts as a default. The metadata is frozen when it is read, so the call must work without
    // writing to it.
    const properties = { x: { value: 1 }, y: {}, z: { properties: { deep: { value: null } } } };
    const metadata: PropertyMetadata = { properties };
    expect(MetadataUtils.getDefaultValue(Object.freeze(metadata))).toEqual({ x: 1, z: { deep: null } });
    // A null of its own wins over the defaults of the sub-properties. Where no sub-property has a
    // default, the result is undefined and not an empty object.
    expect(MetadataUtils.getDefaultValue({ value: null, properties })).toBeNull();
    expect(MetadataUtils.getDefaultValue({ properties: { y: {} } })).toBeUndefined();
  });

  it('is shared and cannot be changed when it is asked for frozen', () => {
    const metadata = { properties: { sizes: { value: { list: [{ size: 1 }] } } } };
    const frozen = MetadataUtils.getDefaultValue(metadata, true) as { sizes: { list: object[] } };
    // Identity matters here: the second call must give the same object, not an equal one.
    expect(MetadataUtils.getDefaultValue(metadata, true)).toBe(frozen);
    expect([frozen, frozen.sizes, frozen.sizes.list, frozen.sizes.list[0]].every(Object.isFrozen)).toBe(true);
  });

  it('is absent from the defaults of all properties when there is none', () => {
    // Zero is a default like any other. Without a single default the result is null, not an empty
    // object.
    expect(MetadataUtils.getDefaultValues({ a: { value: 0 }, b: {} })).toEqual({ a: 0 });
    expect(MetadataUtils.getDefaultValues({ b: {} })).toBeNull();
  });
});

it('freezes neither lists it is given, nor instances, nor virtual nodes', () => {
  const list = [1];
  // A list is frozen as a copy, so the caller's own one stays writable.
  expect(MetadataUtils.deepFreeze(list)).not.toBe(list);
  expect([list, new Date(), h('p', null)].map((value) => Object.isFrozen(value))).toEqual([
    false,
    false,
    false,
  ]);
  // Preact writes to its virtual nodes while it renders, so they must stay unfrozen. An object
  // without a prototype still counts as plain and is frozen.
  expect(Object.isFrozen(MetadataUtils.deepFreeze(h('p', null)))).toBe(false);
  expect(Object.isFrozen(MetadataUtils.deepFreeze(Object.create(null)))).toBe(true);
});

it('finds the metadata of dotted paths', () => {
  const b = { type: 'string' };
  const a = { properties: { b } };
  const plain = { type: 'object' };
  // "prop" belongs to the first part of the path and "subProp" to the whole of it. An object that
  // describes no sub-properties answers for them itself, as with "plain.x", whereas "a.x" gives
  // undefined. Names inherited from Object.prototype, such as "constructor", must not be found.
  const find = (path: string) => MetadataUtils.getComplexPropertyMetadata(path, { a, plain });
  expect(find('a')).toEqual({ prop: a, subProp: a });
  expect(find('a.b')).toEqual({ prop: a, subProp: b });
  expect(find('a.x')).toEqual({ prop: a, subProp: undefined });
  expect(find('plain.x')).toEqual({ prop: plain, subProp: plain });
  expect(find('constructor')).toEqual({ prop: undefined, subProp: undefined });
  expect(MetadataUtils.getPropertyMetadata('a.b', { a })).toBe(b);
  // For the same path this lookup gives undefined and doesn't fall back to the parent.
  expect(MetadataUtils.getPropertyMetadata('plain.x', { plain })).toBeUndefined();
});

it('refuses only texts outside the enumerated values', () => {
  const check = (value: unknown) =>
    MetadataUtils.checkEnumValues(document.body, 'mode', value, { enumValues: ['a', 'b'] });
  expect(() => check('c')).toThrow(
    "Invalid value 'c' found for property 'mode'.Expected one of the following 'a,b'.",
  );
  // Values that aren't texts pass, even though the list doesn't contain them.
  for (const value of ['a', 3, null, undefined]) expect(() => check(value)).not.toThrow();
});

it('lists attribute names with each property before its sub-properties', () => {
  // Capitals turn into a dash and a small letter, and a dot joins the levels: "bC" under "a"
  // becomes "a.b-c".
  const properties = { a: { properties: { bC: {} } }, dE: {} };
  expect(MetadataUtils.getFlattenedAttributes(properties)).toEqual(['a', 'a.b-c', 'd-e']);
});
