/*
 * Checks how a tracker, bound to components with `invalidComponentTracker`, reports their error
 * messages and moves the focus to them. A small component is registered with the functions of
 * `ValueBinding` as its attribute handlers, so bindings on plain inputs drive it. The tests share
 * the `tracker` and `disabled` observables and a spy on the first; these are reset before a test,
 * `show` then builds and binds a form, `field` calls the component, and `flags` reads the outcome.
 */
import ko from 'knockout';
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { ComponentBinding } from 'zqs/zqbindings';
import { type InvalidComponentTracker, ValueBinding } from 'zqs/zqbindings-validation';
import { __registerWidget, BaseComponent, type ComponentOptions } from 'zqs/zqcomponentcore';
import $ from 'zqs/zqjquery';
import { Message } from 'zqs/zqmessaging';
import { whenReady } from '../../test/page';

interface FieldOptions extends ComponentOptions {
  readOnly: boolean;
  messagesShown: Message[];
  messagesHidden: Message[];
}

const WRONG = new Message('Wrong', '', 'error');

/** A value-editing component as far as the tracker knows it. */
class TestField extends BaseComponent {
  static override options: Partial<FieldOptions> = { messagesShown: [], messagesHidden: [] };
  declare options: FieldOptions;

  /**
   * Hidden messages replace the shown ones. They must be read before the second line empties them,
   * or nothing would be left to show.
   */
  showMessages() {
    this.option('messagesShown', this.options.messagesHidden);
    this.option('messagesHidden', []);
  }
}

// Has to run before a page is bound, as the bindings in `show` name the component and rely on
// these handlers.
beforeAll(() => {
  __registerWidget('zq.zqTestField', BaseComponent, TestField);
  ComponentBinding.getDefaultInstance().setupManagedAttributes({
    attributes: ['invalidComponentTracker', 'disabled', 'readOnly'],
    init: ValueBinding._update,
    update: ValueBinding._update,
    afterCreate: ValueBinding._afterCreate,
    beforeDestroy: ValueBinding._beforeDestroy,
    for: 'zqTestField',
  });
});

const tracker = ko.observable<InvalidComponentTracker | undefined>();
const disabled = ko.observable(false);
const changes = vi.fn();
tracker.subscribe(changes);

// The spy is cleared last, because writing to the tracker can call it.
beforeEach(() => {
  tracker(undefined);
  disabled(false);
  changes.mockClear();
});

/** Shows one bound field for each record of further options. Their ids are "field0", "field1" and so on. */
async function show(...fields: string[]) {
  const inputs = fields.map((options, index) => {
    // Empty further options leave a trailing comma, which an object literal allows. The text uses
    // double quotes, as the attribute around it has single ones.
    const binding = `component: "zqTestField", invalidComponentTracker: tracker, disabled: disabled, ${options}`;
    return `<input id="field${index}" data-bind='zqComponent: {${binding}}'>`;
  });
  document.body.innerHTML = `<form>${inputs.join('')}</form>`;
  ko.applyBindings({ tracker, disabled, wrong: [WRONG] }, document.forms[0]);
  await whenReady();
  // Binding itself writes to the tracker, and those calls must not count in the tests.
  changes.mockClear();
}

function field(index: number, ...call: unknown[]) {
  return ($(`#field${index}`) as unknown as { zqTestField(...call: unknown[]): unknown }).zqTestField(
    ...call,
  );
}

function flags() {
  return [tracker()?.invalidShown, tracker()?.invalidHidden];
}

describe('a bound tracker', () => {
  it('tells its observable when a component turns invalid or valid, and only then', async () => {
    await show('');
    field(0, 'option', 'messagesHidden', [WRONG]);
    expect(flags()).toEqual([false, true]);
    // Reaches the field's own `showMessages`, which turns [false, true] into [true, false].
    tracker()?.showMessages();
    expect(flags()).toEqual([true, false]);
    changes.mockClear();
    // Two errors instead of one leave the field as invalid as before, so observers hear nothing.
    field(0, 'option', 'messagesShown', [WRONG, WRONG]);
    expect(changes).not.toHaveBeenCalled();
    // A warning does not make a component invalid, so replacing the errors with it counts as
    // turning valid.
    field(0, 'option', 'messagesShown', [new Message('Low', '', 'warning')]);
    expect(changes).toHaveBeenCalledOnce();
    expect(flags()).toEqual([false, false]);
  });

  it('does not count a component while the user cannot edit it', async () => {
    await show('');
    field(0, 'option', 'messagesShown', [WRONG]);
    // The message stays on the field meanwhile, which is why enabling it again brings the flag
    // back without a new message.
    disabled(true);
    await whenReady();
    expect(field(0, 'option', 'disabled')).toBe(true);
    expect(flags()).toEqual([false, false]);
    disabled(false);
    await whenReady();
    expect(flags()).toEqual([true, false]);
  });

  it('forgets a component that is destroyed, and says so once', async () => {
    await show('');
    field(0, 'option', 'messagesShown', [WRONG]);
    changes.mockClear();
    // Knockout disposes of the bindings of a node that it removes, and with them goes the field's
    // entry in the tracker.
    ko.removeNode(document.getElementById('field0') as Node);
    expect(flags()).toEqual([false, false]);
    expect(changes).toHaveBeenCalledOnce();
    expect(tracker()?._remove(() => undefined)).toBe(false);
  });

  it('knows what a component found wrong while it was created', async () => {
    // The error comes with the options at creation and the test sets none afterwards, so the
    // tracker has to learn of it without a later change.
    await show('messagesHidden: wrong');
    expect(flags()).toEqual([false, true]);
  });
});

describe('the focus', () => {
  it('goes to the invalid component that stands first in the page', async () => {
    await show('', '');
    for (const index of [1, 0]) field(index, 'option', 'messagesShown', [WRONG]);
    // The fields were created as 0, 1 and now stand as 1, 0, so going by creation would focus the
    // wrong one.
    document.forms[0].prepend(document.getElementById('field1') as Node);
    expect(tracker()?.focusOnFirstInvalid()).toBe(true);
    await whenReady();
    expect(document.activeElement?.id).toBe('field1');
  });

  it('also finds a component that turns invalid just after the call, which then answered false', async () => {
    await show('');
    expect(tracker()?.focusOnFirstInvalid()).toBe(false);
    // No second call follows: the earlier request still holds when this field turns invalid in the
    // same turn.
    field(0, 'option', 'messagesShown', [WRONG]);
    await whenReady();
    expect(document.activeElement?.id).toBe('field0');
  });
});
