/*
 * Exercises how a component arrives at the value of an option from several layers: defaults for
 * all widgets, for a base and for the widget itself, computed defaults, translation bundles, and
 * what the creator or a later set supplies. The subject is a widget derived from another, so that
 * defaults of both levels take part. setDefaultOptions adds to state shared by the whole page, and
 * nothing here resets it. A new test should therefore use an option for which no other test has
 * set defaults.
 */
import { expect, it, vi } from 'vitest';
import {
  __registerWidget,
  BaseComponent,
  type ComponentOptions,
  Components,
  type DynamicPropertyContext,
} from 'zqs/zqcomponentcore';
import { Config } from 'zqs/zqconfig';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import $ from 'zqs/zqjquery';
import { registerBundle } from 'zqs/zqloader';

const { createDynamicPropertyGetter, setDefaultOptions, _ZQ_CONTAINER_ATTR } = Components;

interface DialOptions extends ComponentOptions {
  dialScale?: unknown;
  marks?: { p?: unknown; q?: number; hint?: string[] };
  needle?: unknown;
  axis?: { converter?: unknown; unit?: string };
  place?: unknown;
}

class Dial extends BaseComponent {
  static override options: Partial<DialOptions> = { dialScale: { x: 1 } };
  declare options: DialOptions;
}
class FineDial extends Dial {
  declare options: DialOptions;
}
__registerWidget('zq.zqDefaultsDial', BaseComponent, Dial);
__registerWidget('zq.zqDefaultsFineDial', Dial, FineDial);

/**
 * The options go in exactly as given, and the instance is then read from the element's data.
 * Passing an element allows a dial inside prepared markup.
 */
function createDial(options: DialOptions = {}, element = $('<div>')): FineDial {
  (element as unknown as { zqDefaultsFineDial(options: object): void }).zqDefaultsFineDial(options);
  return element.data('zq-zqDefaultsFineDial');
}

it('lays defaults over each other from the most general to what the creator gives', () => {
  setDefaultOptions({
    zqDefaultsFineDial: { dialScale: { x: 3 } },
    zqDefaultsDial: { dialScale: { x: 2, w: 2 } },
    default: { dialScale: { x: 0, y: 2 } },
  });
  // The layers apply in a fixed order, whatever their order in the record. First comes x 0 and y 2
  // from "default", then x 2 and w 2 from the base, then x 3 from the widget, and last z 4 from
  // the creator.
  expect(createDial({ dialScale: { z: 4 } }).option('dialScale')).toEqual({ x: 3, w: 2, y: 2, z: 4 });
  const list = ['own'];
  // Only plain records are merged. An array, like null, replaces the defaults whole and stays the
  // same object.
  expect(createDial({ dialScale: list }).option('dialScale')).toBe(list);
  expect(createDial({ dialScale: null }).option('dialScale')).toBeNull();
});

it('computes a default at each read until the application replaces the option', () => {
  let strength = 1;
  const getter = vi.fn(() => ({ p: strength, q: 2, hint: ['computed'] }));
  setDefaultOptions({ zqDefaultsDial: { marks: createDynamicPropertyGetter(getter) } });
  // Adds to the call before instead of replacing it. The record of the derived widget lies over
  // the computed value of its base, so `hint` becomes "none" while p and q still come from the
  // getter.
  setDefaultOptions({ zqDefaultsFineDial: { marks: { hint: ['none'] } } });
  const dial = createDial();
  // Changed after creation, so the 7 below shows that the getter runs at the read and its value
  // was not kept from creation.
  strength = 7;
  expect(dial.option('marks')).toEqual({ p: 7, q: 2, hint: ['none'] });

  dial.option('marks', { q: 5 });
  getter.mockClear();
  // After a set the option is just what was given, and the getter is not asked. _getWithDefaults
  // still lays the set value over the defaults: p 7 is computed, q 5 was set, and `hint` comes
  // from the widget's record.
  expect(dial.option('marks')).toEqual({ q: 5 });
  expect(getter).not.toHaveBeenCalled();
  expect(dial._getWithDefaults('marks')).toEqual({ p: 7, q: 5, hint: ['none'] });
});

it.each([
  ['needle.a', { p: 5 }, { a: { p: 5 }, b: 3 }],
  ['needle.a.p', 5, { a: { p: 5, q: 2 }, b: 3 }],
  ['needle', { c: 1 }, { c: 1 }],
])('keeps computed defaults beside a set of "%s"', (name, value, expected) => {
  const getNeedle = createDynamicPropertyGetter(() => ({ a: { p: 1, q: 2 }, b: 3 }));
  setDefaultOptions({ zqDefaultsFineDial: { needle: getNeedle } });
  const changes: unknown[] = [];
  const dial = createDial({
    // Even for a nested name the event carries the values of the whole option, so the previous
    // value is the full computed default.
    optionChange: (_event, { value, previousValue }) => changes.push(previousValue, value),
  });
  dial.option(name as 'needle', value);
  expect(dial.option('needle')).toEqual(expected);
  expect(changes).toEqual([{ a: { p: 1, q: 2 }, b: 3 }, expected]);
  // Undefined removes the application's value, and the computed default applies again.
  dial.option('needle', undefined);
  expect(dial.option('needle')).toEqual({ a: { p: 1, q: 2 }, b: 3 });
});

it('is itself again after the set of a sub-option failed', () => {
  const dial = createDial();
  // Makes the write fail halfway. The setter puts the nested key into its message, which shows
  // that the key was "y" during the write and has to be cleared afterwards, though the set threw.
  Object.defineProperty(dial.options, 'dialScale', {
    set() {
      throw new Error(`stuck at ${dial._settingNestedKey}`);
    },
  });
  expect(() => dial.option('dialScale.y', 1)).toThrow('stuck at y');
  expect(dial._settingNestedKey).toBeUndefined();
  expect(CustomElementUtils.isSlotRelocationAllowed()).toBe(false);
});

it('resolves getters inside registered records', () => {
  const converter = createDynamicPropertyGetter(({ isCustomElement }) => ({ isCustomElement }));
  setDefaultOptions({ zqDefaultsDial: { axis: { converter, unit: 'h' } } });
  // The getter lies one level down in a record. It is resolved there, while the creator's "min"
  // replaces only the unit beside it.
  expect(createDial({ axis: { unit: 'min' } }).option('axis')).toEqual({
    converter: { isCustomElement: false },
    unit: 'min',
  });
});

it('tells a getter in which containers the component sits, the innermost first', () => {
  const contexts: DynamicPropertyContext[] = [];
  setDefaultOptions({
    zqDefaultsDial: { place: createDynamicPropertyGetter((context) => contexts.push(context)) },
  });
  const page = $(
    `<div ${_ZQ_CONTAINER_ATTR}="zqDataGrid"><p ${_ZQ_CONTAINER_ATTR}="zqTable"><i></i></p></div>`,
  );
  const dial = createDial({}, page.find('i'));
  dial.option('place');
  dial.option('place');
  expect(contexts[0]).toEqual({
    containers: ['zqTable', 'zqDataGrid'],
    element: page.find('i')[0],
    isCustomElement: false,
  });
  // The context is made once per component and reused at later reads.
  expect(contexts[1]).toBe(contexts[0]);
});

it('merges no prototype from a record', () => {
  // JSON.parse creates "__proto__" as an ordinary own key, whereas an object literal would set the
  // prototype. The record is used both as default and as creator's option, and the same path is
  // then set by name.
  const hostile = JSON.parse('{"marks": {"__proto__": {"stolen": 1}, "q": 3}}');
  setDefaultOptions({ zqDefaultsFineDial: hostile });
  const dial = createDial(hostile);
  dial.option('marks.__proto__.stolen', 1);
  expect(dial.option('marks')).toHaveProperty('q', 3);
  // A fresh object would show the property if any of the merges had written to Object.prototype.
  expect(({} as { stolen?: number }).stolen).toBeUndefined();
  expect(dial.option('marks')).not.toHaveProperty('stolen');
});

it('reads its texts from the sections of its widget and the bases, in the current locale', async () => {
  registerBundle('zqtranslations', {
    root: {
      'zq-zqDefaultsFineDial': { title: 'Fine dial {0}{name}' },
      'zq-zqDefaultsDial': { title: 'Dial', deep: { unit: 'hours' } },
    },
    locales: { de: async () => ({ 'zq-zqDefaultsDial': { deep: { unit: 'Stunden' } } }) },
  });
  const dial = createDial({ translations: { own: 'mine' } });
  // Three sources are merged: the title of the widget's own section over that of its base, the
  // unit from the base section, and the creator's text.
  expect(dial.option('translations')).toEqual({
    title: 'Fine dial {0}{name}',
    deep: { unit: 'hours' },
    own: 'mine',
  });
  // Positional arguments fill numbered places and a record fills named ones; places without a
  // value stay as written. A missing key comes back as the text itself.
  expect(dial.getTranslatedString('title', 'A')).toBe('Fine dial A{name}');
  expect(dial.getTranslatedString('title', 'A', 'B')).toBe('Fine dial A{name}');
  expect(dial.getTranslatedString('title', { name: 'B' })).toBe('Fine dial {0}B');
  expect(dial.getTranslatedString('title')).toBe('Fine dial {0}{name}');
  expect(dial.getTranslatedString('absent')).toBe('absent');

  await new Promise<void>((resolve) => Config.setLocale('de', resolve));
  // The German bundle holds only this one text. The title goes on coming from the root bundle, as
  // the next check shows.
  expect(dial.getTranslatedString('deep.unit')).toBe('Stunden');
  dial.option('translations.deep.unit', 'Std.');
  expect(dial.option('translations')).toEqual({
    title: 'Fine dial {0}{name}',
    deep: { unit: 'Std.' },
    own: 'mine',
  });
  // Replaces the earlier set as a whole, so "Std." is gone and the unit comes from the bundle
  // again, while the new nested text is laid beside it.
  dial.option('translations', { deep: { own: 'neu' } });
  expect([dial.getTranslatedString('deep.unit'), dial.getTranslatedString('deep.own')]).toEqual([
    'Stunden',
    'neu',
  ]);
});
