/*
 * Drives a component base class through one small sample widget, created on real elements in the
 * page. The hooks it overrides call the base first and then push a word into one shared list, so
 * the list shows the order in which they finished. A helper creates a panel, empties that list
 * unless the test listens for creation, and returns the instance found in the element's data. The
 * tests then act on that instance and compare the list, the element's attributes, or the events
 * that mocks received.
 */
import { describe, expect, it, vi } from 'vitest';
import { GlobalChangeQueue } from 'zqs/zqbindingprovider';
import {
  __registerWidget,
  BaseComponent,
  type ComponentOptions,
  type OptionFlags,
} from 'zqs/zqcomponentcore';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';

interface PanelOptions extends ComponentOptions {
  title?: string;
  size?: { width?: number; height?: number };
  beforeOpen?: (event: JQuery.Event, ...data: unknown[]) => unknown;
}

/**
 * Shared by all panels and emptied in place, because the hooks hold on to this one array.
 */
const steps: string[] = [];

class Panel extends BaseComponent {
  /**
   * A panel created without a title starts as "untitled". The option tests count on it: setting
   * "untitled" again is then no change.
   */
  static override options: Partial<PanelOptions> = { title: 'untitled' };
  /**
   * Only a type. A real field could give each instance an `options` of its own that hides the
   * merged defaults, which registration puts on the prototype.
   */
  declare options: PanelOptions;

  override _SaveAttributes(element: JQuery<HTMLElement>) {
    super._SaveAttributes(element);
    steps.push('save');
  }

  override _InitOptions(defaults: PanelOptions, given: PanelOptions) {
    // The base gets shallow copies, so what it adds or replaces at the top level doesn't show in
    // the records that the next line logs.
    super._InitOptions({ ...defaults }, { ...given });
    steps.push(`options ${defaults.title} ${given.title}`);
  }

  override _ComponentCreate() {
    super._ComponentCreate();
    // Adds one attribute, changes one and removes one, so that the test of destruction meets each
    // kind of difference that restoring has to undo.
    this.element.addClass('zq-panel').attr({ role: 'group', title: 'changed' }).removeAttr('lang');
    steps.push('create');
  }

  override _AfterCreate() {
    super._AfterCreate();
    // The id tells whether the root attributes are already on the element: "#p1" in the first
    // test.
    steps.push(`after create #${this.element[0].id}`);
  }

  override _SetupResources() {
    super._SetupResources();
    steps.push('set up');
  }

  override _AfterCreateEvent() {
    super._AfterCreateEvent();
    // Logs whether the marker class is on the element by now. It has to be gone again once the
    // component has ended.
    steps.push(`after event ${this.element.hasClass('zq-component-initnode')}`);
  }

  override _ReleaseResources() {
    super._ReleaseResources();
    steps.push('release');
  }

  override _destroy() {
    super._destroy();
    steps.push('destroy');
  }
}
// Must run before any panel is created. The name yields both the plug-in method `zqTestPanel` and
// the data key "zq-zqTestPanel" that the helper below uses.
__registerWidget('zq.zqTestPanel', BaseComponent, Panel);

/**
 * Markup makes a new element, while a selector such as "#a" picks one that is in the page already
 * and moves it to the end of the body.
 */
function createPanel(options: PanelOptions = {}, markup = '<div>'): Panel {
  const element = $(markup).appendTo(document.body) as JQuery & { zqTestPanel(options: object): void };
  element.zqTestPanel(options);
  // With a `create` callback this removes 0 entries, so the steps of creation stay readable.
  // Otherwise all go, and the test sees only what happens later.
  steps.splice(0, options.create ? 0 : steps.length);
  return element.data('zq-zqTestPanel');
}

describe('the life of a component', () => {
  it('is created in a fixed order of hooks', () => {
    // The helper leaves the list alone here, as a `create` callback is given, so remains of other
    // tests have to go first.
    steps.length = 0;
    createPanel({ title: 'Ovens', rootAttributes: { id: 'p1' }, create: () => steps.push('create event') });
    expect(steps).toEqual([
      'save',
      'options untitled Ovens',
      'create',
      'after create #p1',
      'set up',
      'create event',
      'after event true',
    ]);
  });

  it('ends with the element as it was before, ready for a new component', () => {
    // Creation changes `title` and removes `lang`, and the test itself alters `style` and
    // `contextmenu`. The empty `style` is a case of its own: it must come back as an empty
    // attribute, not vanish.
    const markup = '<div id="a" class="own" title="first" lang="de" style="" contextmenu="m"></div>';
    const destroyed = vi.fn();
    const panel = createPanel({ destroy: destroyed }, markup);
    const [element] = panel.element;
    // A native listener, logged ahead of "release": the event has to fire while the component
    // still holds its resources.
    element.addEventListener('_zqDestroy', () => steps.push('_zqDestroy'));
    element.style.color = 'red';
    element.setAttribute('contextmenu', 'other');
    panel._AddHoverable(panel.element);
    panel.destroy();
    expect(steps).toEqual(['_zqDestroy', 'release', 'destroy']);
    expect(destroyed).toHaveBeenCalledOnce();
    // Compares names and values of attributes, whatever their order. The added `role` would make
    // the nodes differ, as would a missing `lang`.
    expect(element.isEqualNode($(markup)[0])).toBe(true);

    // The library derives mouseenter from mouseover. Had the hover listener outlived the
    // component, the class would now read "own zq-hover".
    element.dispatchEvent(new MouseEvent('mouseover', { bubbles: true }));
    expect(element.className).toBe('own');
    expect($(element).data()).toEqual({});
    // Finds the same element by its id. A leftover instance in its data would stand in the way of
    // a new one.
    expect(createPanel({}, '#a').element[0]).toBe(element);
  });

  it('ends when the library takes the element out of the page', () => {
    const panel = createPanel();
    // Nobody calls `destroy` here. The library cleans the data of the elements it removes, and
    // that has to end the component too.
    $(document.body).empty();
    expect(steps).toEqual(['release', 'destroy']);
    expect(panel.element.hasClass('zq-component-initnode')).toBe(false);
  });
});

describe('root attributes', () => {
  it('are classes and an id', () => {
    const { element } = createPanel({ rootAttributes: { class: 'a b', id: 'r1' } });
    expect(element[0].id).toBe('r1');
    expect(element.is('.a.b.zq-panel')).toBe(true);
  });

  it('refuse styles with a logged error', () => {
    const error = vi.fn();
    Logger.option('writer', { error });
    const { element } = createPanel({ rootAttributes: { style: 'color: red' } as object });
    expect(element.attr('style')).toBeUndefined();
    // The text is compared exactly, including its line breaks and the ten spaces after each.
    expect(error).toHaveBeenCalledExactlyOnceWith(
      'The rootAttributes.style option violates the recommended\n          Content Security Policy which ' +
        'disallows inline styles and is therefore ignored.\n          Use the rootAttributes.class option instead.',
    );
  });

  it('fail for anything else, and never become event handlers', () => {
    const rootAttributes = { title: 'T', lang: 'fr', onclick: 'alert(1)' } as object;
    expect(() => createPanel({ rootAttributes }, '<div id="bad">')).toThrow(
      'Unsupported values passed to rootAttributes option: title,lang,onclick',
    );
    // Looked up by id, since the failed creation returned no panel. The create hook had set the
    // title to "changed" and removed `lang`, so "T" and "fr" show that root attributes are applied
    // after it, even those that the error then lists.
    const element = document.getElementById('bad')!;
    expect([element.title, element.lang, element.onclick]).toEqual(['T', 'fr', null]);
    expect(element.className).toBe('zq-panel');
  });
});

describe('saved attributes', () => {
  it('are known for the elements that were saved', () => {
    const panel = createPanel({}, '<div title="first">');
    // The value from before creation, although the element's title reads "changed" by now. An
    // element that was not saved gives an empty record, and a component without any saved record
    // gives null.
    expect(panel._GetSavedAttributes(panel.element)).toEqual({ title: { attr: 'first' } });
    expect(panel._GetSavedAttributes($('<p id="x">'))).toEqual({});
    panel._savedAttributes = undefined;
    expect(panel._GetSavedAttributes(panel.element)).toBeNull();
  });
});

describe('component events', () => {
  it('let the application refuse an action, by listener or by callback', () => {
    const callback = vi.fn<(event: JQuery.Event, ...data: unknown[]) => unknown>();
    const panel = createPanel({ beforeOpen: callback });
    const heard = vi.fn();
    $(document.body).on('zqbeforeopen.test', heard);
    // The cause was already prevented before the component's event fires. That must not count as a
    // refusal, so `_trigger` still answers true.
    const cause = new MouseEvent('click', { cancelable: true });
    cause.preventDefault();

    // A record with a `length` looks like an array, yet it has to arrive as one argument.
    // `_trigger2` below takes a real array and spreads it into "a" and "b".
    expect(panel._trigger('beforeOpen', cause, { length: 2 })).toBe(true);
    expect(heard).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ target: panel.element[0] }), {
      length: 2,
    });
    expect(callback.mock.lastCall).toEqual([heard.mock.lastCall![0], { length: 2 }]);

    callback.mockReturnValue(false);
    expect(panel._trigger2('beforeOpen', null, ['a', 'b']).proceed).toBe(false);
    expect(callback.mock.lastCall!.slice(1)).toEqual(['a', 'b']);

    callback.mockReset();
    // Now a listener refuses instead of the callback. The callback is still called, and the
    // refusal doesn't pass on to the key event that caused it.
    panel.element.on('zqbeforeopen', (event) => event.preventDefault());
    const key = new KeyboardEvent('keydown', { cancelable: true });
    expect(panel._trigger('beforeOpen', key)).toBe(false);
    expect(callback).toHaveBeenCalledOnce();
    expect(key.defaultPrevented).toBe(false);
    $(document.body).off('.test');
  });

  it('turn collections into plain elements where the DOM utility library is not known', () => {
    // The size of the collection decides: 0 elements give null, 1 gives the element itself, 2 give
    // an array. Other values pass unchanged.
    const [one, two] = $('<i></i><b></b>').get();
    const data = { none: $(), one: $(one), two: $([one, two]), other: 5 };
    expect(createPanel()._resolveWrappedNodes(data)).toEqual({ none: null, one, two: [one, two], other: 5 });
  });
});

describe('options', () => {
  const watch = (options: PanelOptions = {}) => {
    const optionChange = vi.fn();
    const panel = createPanel({ ...options, optionChange });
    // A function, so that each call reads the changes announced up to then. The callback's first
    // argument, the event, is dropped.
    return { panel, changes: () => optionChange.mock.calls.map(([, change]) => change) };
  };

  it('announce a change, and who caused it', () => {
    const { panel, changes } = watch();
    // Equal to the default, so nothing is announced and the first entry below is "Ovens". The
    // third write has an original event in its context, which turns `writeback` to "shouldWrite",
    // and its extra data lands beside the other fields.
    panel.option('title', 'untitled');
    panel.option({ title: 'Ovens' });
    const context = { originalEvent: new Event('click'), extraData: { items: [] } };
    panel.option('title', 'Belts', { _context: context });
    const notWritten = { writeback: 'shouldNotWrite' };
    expect(changes()).toEqual([
      { option: 'title', previousValue: 'untitled', value: 'Ovens', optionMetadata: notWritten },
      {
        option: 'title',
        previousValue: 'Ovens',
        value: 'Belts',
        optionMetadata: { writeback: 'shouldWrite' },
        items: [],
      },
    ]);
  });

  // Each row gives the flags, the title to set and the number of announcements. The value is
  // stored in every case, even where none follows.
  it.each<[string, OptionFlags, string, number]>([
    ['the caller says that it changed', { changed: true }, 'untitled', 1],
    ['the caller says that it did not', { changed: false }, 'other', 0],
    ['the caller announces it itself', { _context: { skipEvent: true } }, 'other', 0],
  ])('leave the comparison when %s', (_case, flags, title, count) => {
    const { panel, changes } = watch();
    panel.option('title', title, flags);
    expect(panel.option('title')).toBe(title);
    expect(changes()).toHaveLength(count);
  });

  it('are set to nothing when the value is absent', () => {
    const { panel } = watch({ title: 'Ovens' });
    // Stored as null rather than undefined. For `disabled`, an absent value means not disabled.
    panel.option('title', undefined);
    panel.option('disabled', undefined);
    expect(panel.option('title')).toBeNull();
    expect(panel.element.hasClass('zq-disabled')).toBe(false);
  });

  it('have sub-options, which change without touching the record they were given in', () => {
    const size = { width: 1, height: 2 };
    const { panel, changes } = watch();
    panel.option('size', size);
    panel.option('size.width', 3);
    // The same width again, so it adds no announcement. Dropping the first entry, which set the
    // whole record, leaves exactly one.
    panel.option('size.width', 3);
    expect(size.width).toBe(1);
    expect(panel.option('size')).toEqual({ width: 3, height: 2 });
    // `previousValue` equals the record as given, width 1, because the change to 3 was made in a
    // copy.
    expect(changes().slice(1)).toEqual([
      expect.objectContaining({ subproperty: { path: 'size.width', value: 3 }, previousValue: size }),
    ]);
  });

  it('tell when the changes that wait in their bindings have been applied', async () => {
    const applyChanges = vi.fn();
    GlobalChangeQueue.registerComponentChanges({ flushChanges: () => ({}), applyChanges });
    await createPanel()._GetThrottlePromise();
    expect(applyChanges).toHaveBeenCalledOnce();
  });

  it('are stored and announced without the component reacting', () => {
    const { panel, changes } = watch();
    const setOption = vi.spyOn(panel, '_setOption');
    // The title is "untitled" already, yet one change is announced: this path skips the comparison
    // as well as `_setOption`.
    panel._internalSetOptions({ title: 'untitled' });
    expect(setOption).not.toHaveBeenCalled();
    expect(changes()).toHaveLength(1);
  });
});
