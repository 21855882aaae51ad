/*
 * Exercises what registering a widget brings about: a jQuery plugin, a place in a class hierarchy
 * with merged options, and selectors that find its elements. The test widgets build on one
 * another, from a native class through a derived one to a plain record, so they must be registered
 * in that order. One more is registered as a base only and must get no plugin. The last tests turn
 * to the jQuery methods for adding and removing classes.
 */
import { describe, expect, it } from 'vitest';
import { __registerWidget, BaseComponent, type ComponentOptions, Components } from 'zqs/zqcomponentcore';
import $ from 'zqs/zqjquery';

type Plugins = Record<string, ((...args: unknown[]) => unknown) | undefined>;
/**
 * One name serves twice, as the plugin function and, behind "zq-", as the key of the instance in
 * the element's data.
 */
const create = (element: JQuery, name: string, options = {}) => {
  (element as unknown as Plugins)[name]!(options);
  return element.data(`zq-${name}`);
};

interface LampOptions extends ComponentOptions {
  glow: { strength: number; colour?: string };
}

class Lamp extends BaseComponent {
  static override options: Partial<LampOptions> = { glow: { strength: 1 } };
  declare options: LampOptions;

  get isBright() {
    return this.option('glow').strength > 5;
  }

  describe(place: string) {
    return `lamp in the ${place}`;
  }
}

class Lantern extends Lamp {
  static override options: Partial<LampOptions> = { glow: { strength: 1, colour: 'red' } };

  override describe(place: string) {
    return `old ${super.describe(place)}`;
  }
}
__registerWidget('zq.zqRegLamp', BaseComponent, Lamp);
__registerWidget('zq._zqRegLantern', Lamp, Lantern);
__registerWidget('zq.regTorch', Lantern, {
  options: { glow: { strength: 9 } },
  // Methods of a plain record reach the base through `_super`, which here leads to the native
  // class. For "hall" the chain gives "lamp in the hall", then "old" before it, then ", burning"
  // after it.
  describe(this: { _super(place: string): string }, place: string) {
    return `${this._super(place)}, burning`;
  },
  _setOption(name: string, value: unknown) {
    this._super(name, value);
    this.element.attr('data-set', name);
  },
});
// The last argument marks a widget that serves only as a base, for which no plugin function is
// added.
__registerWidget('zq.zqRegBase', BaseComponent, class extends BaseComponent {}, true);

describe('widget registration', () => {
  it('makes widgets of native classes and of plain records, in one hierarchy', () => {
    const torch = create($('<div>'), 'regTorch');
    expect(torch.describe('hall')).toBe('old lamp in the hall, burning');
    expect(torch.isBright).toBe(true);
    // Options merge along the hierarchy: the strength 9 comes from the record and the colour from
    // Lantern.
    expect(torch.options.glow).toEqual({ strength: 9, colour: 'red' });
    expect(torch).toBeInstanceOf(Lantern);
    expect(torch.widgetName).toBe('regTorch');
    torch.option('glow.strength', 2);
    expect(torch.isBright).toBe(false);
    // A set of "glow.strength" arrives in _setOption under the name of the top option.
    expect(torch.element.attr('data-set')).toBe('glow');

    const lantern = create($('<div>'), '_zqRegLantern');
    expect(lantern.describe('hall')).toBe('old lamp in the hall');
    expect(lantern.options.glow).toEqual({ strength: 1, colour: 'red' });
    // The merges for derived widgets must work on copies, or Lamp's own defaults would have gained
    // a colour.
    expect(new Lamp().options.glow).toEqual({ strength: 1 });
  });

  it('finds the elements of a widget by its full name and, for the toolkit, a short one', () => {
    const page = $('<div><i></i><b></b><u></u></div>');
    create(page.find('i'), 'zqRegLamp');
    create(page.find('b'), '_zqRegLantern');
    create(page.find('u'), 'regTorch');
    expect(page.find(':zq-zqreglamp').toArray()).toEqual(page.find('i').toArray());
    // The short form drops the "zq" at the start of the widget name. Neither form finds elements
    // of derived widgets, as the lantern and the torch are not matched.
    expect(page.find(':zq-reglamp').toArray()).toEqual(page.find('i').toArray());
    expect(page.find(':_zq-reglantern').toArray()).toEqual(page.find('b').toArray());
    // The name regTorch does not begin with "zq", so no shortened selector may be made from it.
    expect($.expr.pseudos).not.toHaveProperty('zq-torch');
  });

  it('offers no way to create the widgets that only serve as bases', () => {
    expect($.fn).not.toHaveProperty('baseComponent');
    expect($.fn).not.toHaveProperty('zqRegBase');
    expect(Components.__GetWidgetConstructor($('<div>')[0], 'zqRegBase')).toBeNull();
  });
});

describe('class operations', () => {
  it('touch only the classes that they name', () => {
    const element = $('<p class="own  other"></p>');
    // Repeated names and extra spaces must do no harm. Adding gives own, other, a and b, and
    // removing b and other leaves own and a.
    element.addClass(' a b a ').removeClass(['b', 'other']);
    expect([...element[0].classList]).toEqual(['own', 'a']);
    // An undefined argument removes nothing, unlike a call without arguments, which clears all
    // classes.
    element.removeClass(undefined);
    expect([...element[0].classList]).toEqual(['own', 'a']);
    expect(element.removeClass().attr('class')).toBe('');
  });

  it('ask a function for the classes of each element, and pass over text', () => {
    const nodes = $('<i class="x"></i>text<i class="y"></i>');
    // The index counts every node of the set, the text included, so the second element gets 2 and
    // not 1.
    nodes.addClass((index, classes) => `${classes}${index}`);
    expect(
      nodes
        .filter('i')
        .get()
        .map((node) => node.className),
    ).toEqual(['x x0', 'y y2']);
  });
});
