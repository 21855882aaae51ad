import { expect, it, test } from 'vitest';
import { ColorAttributeGroupHandler, ShapeAttributeGroupHandler } from 'zqs/zqattributegrouphandler';
import LumoAttributeUtils, { LumoJsonPath } from 'zqs/zqlumo-base';
import { setPreference } from '../../../test/page';

it('gives categories their values in the order in which they are asked for', () => {
  const shapes = new ShapeAttributeGroupHandler({ b: 'star', c: '' });
  const ask = (text: string) => [...text].map((category) => shapes.getValue(category));
  expect(ask('abac')).toEqual(['square', 'star', 'square', 'circle']);
  expect(ask('defghi').at(-1)).toBe('square');
  expect(shapes.getValue('constructor')).toBe('circle');
  shapes.addMatchRule('a', 'human');
  expect(shapes.getValue('a')).toBe('human');
});

it('takes the colours from the theme', () => {
  const colors = new ColorAttributeGroupHandler();
  expect([colors.getValue('a'), colors.getValue(2)]).toEqual(['rgb(10, 106, 161)', 'rgb(184, 79, 11)']);
  expect(document.getElementById('attrGps')).toBeNull();
});

it('keeps categories apart where the platform chooses the colours', async () => {
  await setPreference('forced-colors', 'active');
  const colors = new ColorAttributeGroupHandler().getValueRamp();
  expect(new Set(colors).size).toBe(12);
});

test.each([
  ['marker-shape', 'star', 'star'],
  ['marker-shape', 'M0,0L10,10Z', 'M0,0L10,10Z'],
  ['color', 'red', 'parsed'],
])('reads %s="%s"', (name, value, result) => {
  const parse = LumoAttributeUtils.shapeParseFunction({ 'marker-shape': true });
  expect(parse(value, name, {} as never, () => 'parsed')).toBe(result);
});

it('refuses what is no shape', () => {
  const parse = LumoAttributeUtils.shapeParseFunction({ type: true }, { star: true, dot: true });
  expect(() => parse('constructor', 'type', {} as never, () => '')).toThrow(
    "Found: 'constructor'. Expected one of the following: star,dot",
  );
});

it('reads and writes places in nested options', () => {
  const options: Record<string, unknown> = { a: {}, n: null };
  expect(new LumoJsonPath(options, 'a/b/c').getValue()).toBeUndefined();
  new LumoJsonPath(options, 'a/b/c').setValue(5);
  new LumoJsonPath(options, 'a/b').setValue({});
  new LumoJsonPath(options, 'n/x').setValue(1, true);
  new LumoJsonPath(options, '__proto__/polluted').setValue(true, true);
  new LumoJsonPath(options, 'd').setValue('top');
  expect(options).toEqual({ a: { b: { c: 5 } }, n: null, d: 'top' });
  expect(({} as { polluted?: boolean }).polluted).toBeUndefined();
});
