/*
 * Pins down how options are copied and laid over one another, and what the list helpers return.
 * Copies must be deep, except for objects that work only as themselves, so identity is checked
 * with toBe and content with toEqual. Merging starts from a base that must come out unchanged,
 * since the same defaults may serve many merges.
 */
import { describe, expect, it } from 'vitest';
import { KeySetImpl } from 'zqs/zqkeysetimpl';
import { ArrayUtils } from '../options/array-utils';
import { JsonUtils } from '../options/option-merge';
import { CSSStyle } from '../style/css-style';

/**
 * Its method sits on the prototype, so a copy of the own fields alone would lose it.
 */
class Converter {
  format() {
    return 'formatted';
  }
}

describe('copying options', () => {
  it('shares what would break as a copy', () => {
    const keys = new KeySetImpl([1]);
    const shared = {
      keys,
      promise: Promise.resolve(),
      converter: new Converter(),
      flagged: { _lumoNoClone: true },
    };
    // A date turns into its milliseconds, a list is copied with its records, and a page element
    // becomes null.
    const copy = JsonUtils.clone({ ...shared, date: new Date(5), list: [{ a: 1 }], element: document.body });
    for (const [name, value] of Object.entries(shared)) expect(copy[name as keyof typeof copy]).toBe(value);
    expect(copy).toMatchObject({ date: 5, list: [{ a: 1 }], element: null });
  });

  it('shares named records, and at every depth the one behind an item', () => {
    const [row, data] = [{ a: 1 }, { b: 2 }];
    const options = { data, series: [{ items: [{ _itemData: row, x: {} }] }] };
    // The third argument names the records to share, here data at the top. The one under _itemData
    // is shared without being named, while x beside it is copied.
    const copy = JsonUtils.clone(options, null, { data: true });
    expect(copy).toEqual(options);
    expect(copy.data).toBe(data);
    expect(copy.series[0].items[0]._itemData).toBe(row);
    expect(copy.series[0].items[0].x).not.toBe(options.series[0].items[0].x);
  });

  it('ends on records with links to those around them', () => {
    const tree = { children: [] as object[] };
    // The child points back to its parent, so a copier that did not remember what it had already
    // copied would never end.
    tree.children.push({ parent: tree });
    const copy = JsonUtils.clone(tree) as { children: { parent: object }[] };
    expect(copy.children[0].parent).toBe(copy);
  });

  it('keeps outside names away from what all objects share', () => {
    // JSON.parse makes "__proto__" an ordinary own key, whereas an object literal would set the
    // prototype. Copied by plain assignment, it could reach the prototype that all objects share,
    // which the last check looks at through a fresh object.
    const outside = JSON.parse(
      '{"__proto__": {"hacked": 1}, "constructor": {"prototype": {"hacked": 1}}, "a": 1}',
    );
    const merged = JsonUtils.merge(outside, { a: 0 });
    expect(merged).toEqual({ a: 1 });
    expect(({} as { hacked?: number }).hacked).toBeUndefined();
  });
});

describe('merging options', () => {
  // Each row gives the overlay, the base and the result. Lists are replaced as a whole and records
  // are merged key by key; undefined leaves the base value, but null overrides it.
  it.each([
    ['a shorter list', { a: [1] }, { a: [2, 3] }, { a: [1] }],
    ['nothing', { a: undefined }, { a: 1 }, { a: 1 }],
    ['null', { a: null }, { a: 1 }, { a: null }],
    ['a record over a number', { a: { b: 1 } }, { a: 5 }, { a: { b: 1 } }],
    ['a record over a record', { a: { b: 1 } }, { a: { b: 2, c: 3 } }, { a: { b: 1, c: 3 } }],
    ['a record over a list', { a: { b: 1 } }, { a: [1] }, { a: { b: 1 } }],
    ['a missing overlay', null, { a: 1 }, { a: 1 }],
    ['a missing base', { a: 1 }, null, { a: 1 }],
  ])('%s', (_, overlay, base, merged) => {
    const before = JSON.stringify(base);
    expect(JsonUtils.merge(overlay, base as object)).toEqual(merged);
    expect(JSON.stringify(base)).toBe(before);
  });

  it('merges styles, whatever they are written as', () => {
    const base = { label: new CSSStyle('color: red; font-size: 12px') };
    // A label may come as text, as a record or as a CSSStyle, and ends as a style in each case.
    // What the overlay leaves out, such as the font size, comes from the base, and null here keeps
    // the base style instead of clearing it.
    const merge = (label: unknown) => JsonUtils.merge<typeof base>({ label }, base).label;
    expect(merge('color: blue').getStyle('color')).toBe('blue');
    expect(merge({ color: 'blue' }).getFontSize()).toBe('12px');
    expect(merge(new CSSStyle('color: blue')).getStyle('color')).toBe('blue');
    expect(merge(null).getStyle('color')).toBe('red');
    expect(base.label.getStyle('color')).toBe('red');
  });

  it('lays nothing over what is shared', () => {
    const base = { data: { a: 1 } };
    const overlay = { data: { b: 2 } };
    const merged = JsonUtils.merge<object>(overlay, base, { data: true }) as typeof overlay;
    // A shared record is taken from the overlay whole, so the a of the base is not mixed into it.
    expect(merged.data).toBe(overlay.data);
    expect(base.data).toEqual({ a: 1 });
  });

  it('refuses to change what may not be copied', () => {
    const flagged = { _lumoNoClone: true };
    // A flagged object can not be copied: as the base it would itself be written into, and as an
    // overlay without a base it would be handed out as it is. Both end in an error.
    expect(() => JsonUtils.merge({}, flagged)).toThrow('Do not merge because content will be modified.');
    expect(() => JsonUtils.merge(flagged, null)).toThrow('Do not return an uncloned object.');
  });
});

describe('lists', () => {
  it('take in others', () => {
    const list = [1, 2, 3];
    expect(ArrayUtils.insert(list, [9], 1)).toEqual([1, 9, 2, 3]);
    expect(ArrayUtils.insert(list, [9], 0)).toEqual([9, 1, 2, 3]);
    // An index of -1 appends. The results are new lists; the one passed in keeps its three
    // entries.
    expect(ArrayUtils.insert(list, [9], -1)).toEqual([1, 2, 3, 9]);
    expect(list).toHaveLength(3);
  });

  it('know hidden categories, also one that is called like a member of every object', () => {
    const hidden = ArrayUtils.createBooleanMap(['constructor']);
    // A lookup in a plain object would find the inherited toString and take that category for
    // hidden.
    expect(ArrayUtils.hasAnyMapItem(hidden, ['toString'])).toBe(false);
    expect(ArrayUtils.hasAllMapItems(hidden, ['constructor'])).toBe(true);
    expect(ArrayUtils.equals([], null)).toBe(false);
    expect(ArrayUtils.equals(undefined, null)).toBe(true);
  });
});
