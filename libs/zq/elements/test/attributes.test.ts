import { describe, expect, it } from 'vitest';
import {
  AttributeUtils,
  CustomElementUtils,
  ElementUtils,
  transformVDomValue,
} from 'zqs/zqcustomelement-utils';

describe('names', () => {
  it.each([
    ['label-hint', 'labelHint'],
    ['scroll-policy-options.fetch-size', 'scrollPolicyOptions.fetchSize'],
    ['on-value-changed', 'onValueChanged'],
  ])('of the attribute "%s" and the property "%s" convert into each other', (attribute, property) => {
    expect(AttributeUtils.attributeToPropertyName(attribute)).toBe(property);
    expect(AttributeUtils.propertyNameToAttribute(property)).toBe(attribute);
  });

  it('of listener properties are known by their form', () => {
    expect(AttributeUtils.eventTypeToEventListenerProperty('valueChanged')).toBe('onValueChanged');
    expect(AttributeUtils.eventListenerPropertyToEventType('onValueChanged')).toBe('valueChanged');
    const names = ['onValueChanged', 'online', 'on', 'value'];
    expect(names.filter(AttributeUtils.isEventListenerProperty)).toEqual(['onValueChanged']);
  });

  it('of global attributes lead to their properties', () => {
    const { getGlobalAttrForProp, getGlobalPropForAttr, getGlobalValuePropForAttr } = AttributeUtils;
    const attributes = ['tabindex', 'class', 'aria-label', 'label-hint'];
    expect(attributes.map(AttributeUtils.isGlobalOrData)).toEqual([true, true, true, false]);
    expect(attributes.map(getGlobalPropForAttr)).toEqual(['tabIndex', 'class', 'aria-label', undefined]);
    expect(attributes.map(getGlobalValuePropForAttr)).toEqual([
      'tabIndex',
      'className',
      undefined,
      undefined,
    ]);
    const properties = ['tabIndex', 'class', 'aria-label', 'labelHint'];
    expect(properties.map(getGlobalAttrForProp)).toEqual(['tabindex', 'class', 'aria-label', undefined]);
  });
});

describe('an attribute value', () => {
  it.each([
    ['[[name]]', { expr: 'name', downstreamOnly: true }],
    [' {{ items[0] }} ', { expr: 'items[0]', downstreamOnly: false }],
    ['[[name', {}],
    ['[[]]', {}],
    ['name', {}],
  ])('%j holds the expression %j', (text, info) => {
    expect(AttributeUtils.getExpressionInfo(text)).toEqual(info);
  });

  it.each([
    ['15', 'number', 15],
    [' -1.5 ', 'number', -1.5],
    ['true', 'boolean', true],
    ['', 'boolean', true],
    ['false', 'boolean', false],
    ['15', 'string', '15'],
    ['', 'string', ''],
    ['[1, "a"]', 'Array<string|number>', [1, 'a']],
    ['{"a": 1}', 'object', { a: 1 }],
    ['{"a": 1}', 'object|Promise', { a: 1 }],
    ['{"a": 1}', 'string', '{"a": 1}'],
    ['15', 'number|string', 15],
    ['auto', 'number|string', 'auto'],
    ['', 'boolean|string', ''],
    ['wide tall', 'any', 'wide tall'],
    ['["wide", "tall"]', 'any', ['wide', 'tall']],
    ['[sic', 'string|object', '[sic'],
  ])('%j is, as %s, %j', (text, type, value) => {
    expect(AttributeUtils.attributeToPropertyValue(document.body, 'setting', text, { type })).toEqual(value);
  });

  it.each([
    ['', 'number'],
    ['many', 'number'],
    ['yes', 'boolean'],
    ['{a: 1}', 'object'],
    ['{"a": 1}', 'Array<string>'],
    ['save()', 'function'],
  ])('%j cannot be converted to the type %s', (text, type) => {
    expect(() => AttributeUtils.coerceValue(document.body, 'setting', text, type)).toThrow(
      `body with id '': The value '${text}' of attribute 'setting' cannot be converted to the type '${type}'.`,
    );
  });
});

it('reads type texts', () => {
  const { getSupportedTypes } = ElementUtils;
  expect(getSupportedTypes('string|function')).toEqual({ typeCount: 2, string: true, other: true });
  expect(getSupportedTypes('Array<string|number>')).toEqual({ typeCount: 1, array: true });
  expect(getSupportedTypes('any')).toEqual({ typeCount: 1, any: true });
});

it('takes an empty text for "unset" where a property admits no free text', () => {
  const adjust = (type: string, enumValues?: string[]) => transformVDomValue(null, { type, enumValues }, '');
  expect([adjust('number'), adjust('string', ['a']), adjust('string')]).toEqual([undefined, undefined, '']);
  expect(transformVDomValue(null, { type: 'number' }, 0)).toBe(0);
});

it("lists an element's children by slot, whatever their slots are called", () => {
  const element = document.createElement('div');
  element.innerHTML = 'text <!-- note --> <i slot="end"></i><b></b><u slot="__proto__"></u>';
  const [text, , , i, b, u] = element.childNodes;
  const slots = CustomElementUtils.getSlotMap(element);
  expect(Object.keys(slots)).toEqual(['', 'end', '__proto__']);
  expect(Object.values(slots)).toEqual([[text, b], [i], [u]]);
});

it('allows slot relocation until the outermost operation has ended', () => {
  const { allowSlotRelocation, isSlotRelocationAllowed } = CustomElementUtils;
  allowSlotRelocation(true);
  allowSlotRelocation(true);
  allowSlotRelocation(false);
  expect(isSlotRelocationAllowed()).toBe(true);
  allowSlotRelocation(false);
  expect(isSlotRelocationAllowed()).toBe(false);
});
