/*
 * Runs the base helpers on small objects built for the purpose and checks what comes out: class
 * set-up and naming, deep equality, merging and copying of records, assertions, bounds, text
 * hashes, agent strings and event sources. Much of it is a table of inputs and expected results,
 * with rows chosen at the edges of a rule. Two things outlive the objects of a case, the debug
 * switch of Assert and the options of Logger, so cases that touch them affect code that runs later
 * in the same module instance.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import {
  AgentUtils,
  Assert,
  CollectionUtils,
  clamp,
  EventSource,
  KeyUtils,
  RecordCopier,
  StringUtils,
  ZqObject,
} from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';

describe('class system', () => {
  // Set-up is driven by creating instances: the first C brings in A and then B, the second C adds
  // nothing, and D adds only itself because its bases are done.
  it('initialises each class once, bases first', () => {
    const initialised: string[] = [];
    class A extends ZqObject {
      static InitClass() {
        initialised.push('A');
      }
    }
    class B extends A {
      static override InitClass() {
        initialised.push('B');
        // An instance made while its own class is still being set up must not start the set-up
        // again, or 'B' would be listed twice or the calls would never end.
        new B();
      }
    }
    // C inherits the static InitClass of B. Calling it on behalf of C would list 'B' a second
    // time, so only a method of the class's own may count.
    class C extends B {}
    class D extends B {
      static override InitClass() {
        initialised.push('D');
      }
    }
    ZqObject.createSubclass(A);
    ZqObject.createSubclass(B, A);
    new C();
    new C();
    new D();
    expect(initialised).toEqual(['A', 'B', 'D']);
  });

  it('names a class by its type name, its own name, or "anonymous"', () => {
    class Named extends ZqObject {}
    class Plain extends ZqObject {}
    ZqObject.createSubclass(Named, ZqObject, 'zq.Named');
    // With null as the base and an empty type name, the base stays ZqObject and the name falls
    // back to that of the class.
    ZqObject.createSubclass(Plain, null, '');
    expect(new Named().getTypeName()).toBe('zq.Named');
    expect(ZqObject.getTypeName(Plain)).toBe('Plain');
    // A class expression returned straight from a function gets no name from the language, which
    // leaves only the last fallback.
    expect(ZqObject.getTypeName((() => class extends ZqObject {})())).toBe('anonymous');
    expect(Plain.superclass).toBe(ZqObject);
    expect(() => ZqObject.createSubclass(Plain, Plain)).toThrow(
      "Assertion failed: Class can't extend itself",
    );
  });
});

describe('value equality', () => {
  class Point {
    constructor(readonly x: number) {}
  }
  // A private field can't be listed from outside, so two of these look alike whatever they hold.
  // Equality must then answer false rather than claim a match it can't see.
  class Sealed {
    readonly #x: number;
    constructor(x: number) {
      this.#x = x;
    }
    getX() {
      return this.#x;
    }
  }
  // One object standing in several places is no cycle, and the check for cycles must not mistake
  // it for one.
  const shared = { a: 1 };

  it.each([
    ['lists in order', [1, { a: [2] }], [1, { a: [2] }], true],
    ['lists out of order', [1, 2], [2, 1], false],
    ['a number and its text', 1, '1', false],
    ['null and an empty record', null, {}, false],
    ['null and an absent member', { a: null }, { a: undefined }, false],
    ['the same instant', new Date(5), new Date(5), true],
    ['different instants', new Date(5), new Date(6), false],
    ['empty records', {}, {}, true],
    ['records of different classes', new Point(1), { x: 1 }, false],
    [
      'event targets that show the same of themselves',
      Object.assign(new EventTarget(), { a: 1 }),
      Object.assign(new EventTarget(), { a: 1 }),
      false,
    ],
    ['records that hide their content', new Sealed(1), new Sealed(2), false],
    [
      'a record that stands in another one twice',
      { a: shared, b: shared, c: [shared] },
      { a: { a: 1 }, b: { a: 1 }, c: [{ a: 1 }] },
      true,
    ],
    ['equal sets of records', new Set([{ a: 1 }, { a: 2 }]), new Set([{ a: 2 }, { a: 1 }]), true],
    ['different sets', new Set([1]), new Set([2]), false],
    ['equal maps', new Map([[{ k: 1 }, [1]]]), new Map([[{ k: 1 }, [1]]]), true],
    ['maps with other values', new Map([['k', 1]]), new Map([['k', 2]]), false],
  ])('%s', (_, value1, value2, equal) => {
    expect(KeyUtils.equals(value1, value2)).toBe(equal);
    // The swapped call catches checks that look only at the members or the type of the first
    // value.
    expect(KeyUtils.equals(value2, value1)).toBe(equal);
  });

  it('ends on trees with links to parents', () => {
    const warn = vi.fn();
    Logger.option('writer', { warn });
    Logger.option('level', Logger.LEVEL_WARN);
    // Each call builds a new tree in which the child points back to its root, so identity can't
    // cut the comparison short and following the links would never end.
    const makeTree = () => {
      const root = { children: [] as object[] };
      root.children.push({ parent: root, children: [] });
      return root;
    };
    // Trees of the same shape still count as different once a cycle is met, and the warning comes
    // once, not per level.
    expect(KeyUtils.equals(makeTree(), makeTree())).toBe(false);
    expect(warn).toHaveBeenCalledExactlyOnceWith(
      'cyclic dependency detected',
      expect.anything(),
      expect.anything(),
    );
  });

  it('compares locators by id and index', () => {
    // Equal ids are enough: an index on one side only makes no difference. Equal indexes without
    // ids, as in the next check, are not enough.
    expect(ZqObject._compareIdIndexObject({ id: 'a', index: 3 }, { id: 'a' })).toBe(true);
    expect(ZqObject._compareIdIndexObject({ index: 0 }, { index: 0 })).toBe(false);
    expect(ZqObject._compareIdIndexObject(null, {})).toBe(false);
    expect(ZqObject._compareArrayIdIndexObject(null, [])).toBe(true);
    // This is true although 'b' has no counterpart in the first list, so a true result doesn't
    // prove that both lists hold the same ids.
    expect(ZqObject._compareArrayIdIndexObject([{ id: 'a' }, { id: 'a' }], [{ id: 'a' }, { id: 'b' }])).toBe(
      true,
    );
  });
});

describe('records', () => {
  it('merges nested records and replaces all else', () => {
    expect(CollectionUtils.mergeDeep({ a: { x: 1 } }, { a: { y: 2 } }, { a: { x: 3 } })).toEqual({
      a: { x: 3, y: 2 },
    });
    // A record doesn't displace the number 5 that is already there, whereas a list does displace a
    // record.
    expect(CollectionUtils.mergeDeep({ a: 5, b: { c: 1 } }, { a: { b: 1 }, b: [1] })).toEqual({
      a: 5,
      b: [1],
    });
  });

  it('merges members whose names all objects know', () => {
    // An empty object already answers to both names through its prototype, with functions. A merge
    // that looked at inherited members would find those instead of a free place.
    const settings = { constructor: { name: 'Press' }, valueOf: { unit: 'bar' } };
    expect(CollectionUtils.mergeDeep({}, settings)).toEqual(settings);
  });

  it('copies to the depth asked for and converts names', () => {
    const source = { a: { b: { c: 1 } } };
    // With a depth of 1, the record under a is new, but b inside it is still the source's own
    // object.
    const copy = CollectionUtils.copyInto({} as typeof source, source, null, true, 1);
    expect(copy.a).not.toBe(source.a);
    expect(copy.a.b).toBe(source.a.b);
    expect(CollectionUtils.copyInto({}, source, (name) => name.toUpperCase(), true)).toEqual({
      A: { B: { C: 1 } },
    });
  });

  it('merges copies, in which only what is no plain data or is named is shared', () => {
    // The three stand for what stays shared: a Map and a function because they are no plain data,
    // and the rows because the merge is told their name.
    const [converter, rows, format] = [new Map(), [{ id: 1 }], () => ''];
    const defaults = { axis: { min: 0, max: 9 }, colors: ['red', 'blue'] };
    const options = {
      axis: { max: 5, min: undefined, converter },
      colors: ['green'],
      format,
      items: [{ rows }],
    };
    const sources = [defaults, null, options];
    // The second argument follows the nesting of the records but skips list positions: rows is
    // named under items, though it sits in an element of that list. The null among the sources is
    // passed over.
    const merged = new RecordCopier().merge(sources, { items: { rows: true } }) as typeof options;
    // An undefined min leaves the default 0 in place, max goes from 9 to 5, and the list of colors
    // is replaced, not joined.
    expect(merged).toEqual({ ...options, axis: { min: 0, max: 5, converter } });
    expect(merged.axis.converter).toBe(converter);
    expect(merged.items[0].rows).toBe(rows);
    merged.axis.max = 1;
    merged.colors.push('white');
    merged.items.pop();
    expect([defaults.axis.max, options.axis.max, options.colors, options.items.length]).toEqual([
      9,
      5,
      ['green'],
      1,
    ]);
  });

  it('never reaches the prototype of other objects', () => {
    // JSON.parse makes "__proto__" an ordinary own member, which an object literal would not. A
    // copy that descends into it by name would write to the prototype that all plain objects
    // share.
    const hostile = JSON.parse('{"__proto__": {"polluted": true}, "a": {"__proto__": {"polluted": true}}}');
    CollectionUtils.mergeDeep({}, hostile);
    CollectionUtils.copyInto({}, hostile, null, true);
    new RecordCopier().merge([hostile]);
    expect(({} as Record<string, unknown>).polluted).toBeUndefined();
  });
});

describe('assertions', () => {
  // The switch is global, so a case that turns it off would silence the assertions of the next
  // one.
  afterEach(() => Assert.setDebug(true));

  it('words its failures', () => {
    expect(() => Assert.assert(false, 'too many', 1, 2)).toThrow('Assertion failed: too many(12)');
    expect(() => Assert.assertType(5, 'string', 'name: ')).toThrow('name: 5 is not of type string');
    expect(() => Assert.assertPrototype({}, Map, 'why')).toThrow('Assertion (why) failed: object');
    expect(() => Assert.assertArrayOrNull({})).toThrow('[object Object] is not an array');
  });

  it('checks sets also outside debug mode', () => {
    Assert.setDebug(false);
    Assert.assert(false);
    // Since c is listed but undefined, the value counts and not the mere presence of the key; the
    // message lists the key all the same.
    expect(() => Assert.assertInSet('c', { a: 1, b: 2, c: undefined })).toThrow('c is not in set: {a,b,c,}');
  });
});

// In the last row the upper bound -1 lies below the lower bound 0, and the lower one wins.
it.each([
  [-1, 0, 5, 0],
  [3, 0, 5, 3],
  [6, 0, 5, 5],
  [3, 0, -1, 0],
])('keeps %d from %d to %d as %d, also where the bounds cross', (value, min, max, kept) => {
  expect(clamp(value, min, max)).toBe(kept);
});

it('hashes texts to signed 32-bit numbers', () => {
  // Each step multiplies by 31 and adds the character code: 97, then 97 * 31 + 98 = 3105, then
  // 3105 * 31 + 99 = 96354.
  expect(StringUtils.hashCode('abc')).toBe(96354);
  // The expected value is worked out separately, with an explicit cut to 32 bits after each
  // character, so that overflow is checked too.
  expect(StringUtils.hashCode('a long text that wraps around')).toBe(
    [...'a long text that wraps around'].reduce(
      (hash, c) => Number(BigInt.asIntN(32, BigInt(hash) * 31n + BigInt(c.charCodeAt(0)))),
      0,
    ),
  );
});

// Agent strings name several browsers at once: Edge also says Chrome and Safari, and Chrome says
// Safari, so the more specific name must win. A Macintosh with touch points counts as iOS, and a
// missing version gives 0.
it.each([
  [
    'Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X) AppleWebKit/605.1.15 Safari/604.1',
    5,
    'SAFARI',
    'IOS',
    0,
  ],
  [
    'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 Version/17.4 Safari/605.1.15',
    5,
    'SAFARI',
    'IOS',
    17,
  ],
  [
    'Mozilla/5.0 (Linux; Android 14; wv) AppleWebKit/537.36 Version/4.0 Chrome/120.0 Mobile Safari/537.36',
    5,
    'CHROME',
    'ANDROID',
    120,
  ],
  [
    'Mozilla/5.0 (Windows NT 10.0) AppleWebKit/537.36 Chrome/120.0 Safari/537.36 Edg/121.0',
    0,
    'EDGE_CHROMIUM',
    'WINDOWS',
    121,
  ],
  ['Mozilla/5.0 (Windows NT 10.0; rv:109.0) Gecko/20100101 Firefox/115.0', 0, 'FIREFOX', 'WINDOWS', 115],
] as const)('tells the platform of %s', (agent, touchPoints, browser, os, browserVersion) => {
  expect(AgentUtils.parseAgent(agent, touchPoints)).toEqual({
    browser: AgentUtils.BROWSER[browser],
    os: AgentUtils.OS[os],
    browserVersion,
  });
});

it('stops an event at the first handler that returns false', () => {
  const source = new EventSource();
  const calls: string[] = [];
  // push returns the new length, so this handler returns a number. Only false itself stops the
  // event.
  const first = () => calls.push('first');
  source.on('change', first);
  // Adding the same handler again has no effect: 'first' appears once per event, and a single off
  // removes it.
  source.on('change', first);
  source.on('change', () => {
    calls.push('second');
    return false;
  });
  source.on('change', () => calls.push('third'));
  expect(source.handleEvent('change')).toBe(false);
  expect(calls).toEqual(['first', 'second']);
  source.off('change', first);
  source.handleEvent('change');
  expect(calls).toEqual(['first', 'second', 'second']);
});

it('lets go of all handlers of a type at once', () => {
  const source = new EventSource();
  for (const type of ['add', 'change']) source.on(type, () => false);
  source.on('change', () => false, 'list');
  // Without a handler, off also removes those bound to another receiver, here 'list'. An event
  // nobody hears then gives true.
  source.off('change');
  expect([source.handleEvent('change'), source.handleEvent('add')]).toEqual([true, false]);
});

it('calls a handler on the object that listens', () => {
  const source = new EventSource();
  const receivers: unknown[] = [];
  function handle(this: unknown) {
    receivers.push(this);
  }
  source.on('change', handle);
  source.on('change', handle, 'grid');
  // The same function with another receiver is a registration of its own, so off must name the
  // receiver to remove just this one.
  source.on('change', handle, 'list');
  source.off('change', handle, 'list');
  source.handleEvent('change');
  expect(receivers).toEqual([source, 'grid']);
});

it('lets handlers come and go while an event is on its way', () => {
  const source = new EventSource();
  const calls: string[] = [];
  const removed = () => calls.push('removed');
  // The event skips a handler removed on its way and leaves an added one for the next event. The
  // second event therefore calls the first 'late' but not the one added during it.
  source.on('change', () => {
    calls.push('first');
    source.off('change', removed);
    source.on('change', () => calls.push('late'));
  });
  source.on('change', removed);
  source.handleEvent('change');
  expect(calls).toEqual(['first']);
  source.handleEvent('change');
  expect(calls).toEqual(['first', 'first', 'late']);
});
