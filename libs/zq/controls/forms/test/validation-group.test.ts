/*
 * Checks how a group sums up its fields in one state and where it sends the focus. The table tries
 * the rule for combining states by itself; the other tests bind real groups and read valid after
 * fields have been added, entered, hidden, removed or moved. Bindings take effect later, so
 * whenReady has to be awaited after an observable has changed and before the group is read.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import 'zqs/zqbindings';
import 'zqs/zqvalidationgroup';
import { bind, whenReady } from '../../../test/page';
import { combineValidStates } from '../value/valid-state';
import { getField } from './plain-field';

// The worst state wins wherever it stands in the list: invalidShown, then invalidHidden, then
// pending, then valid. An empty list is valid.
it.each([
  [[], 'valid'],
  [['valid', 'pending'], 'pending'],
  [['pending', 'invalidHidden', 'valid'], 'invalidHidden'],
  [['invalidHidden', 'invalidShown'], 'invalidShown'],
] as const)('takes %j together as %s', (states, state) => {
  expect(combineValidStates(states)).toBe(state);
});

it('speaks for fields that come, go and change, and for groups inside', async () => {
  const hasMore = ko.observable(false);
  const valid = ko.observable();
  const main = await bind(
    `<zq-validation-group id="outer" valid="{{valid}}">
       <div><zq-plain-field id="a" value="1" required></zq-plain-field></div>
       <zq-bind-if test="[[hasMore]]">
         <zq-validation-group><div><zq-plain-field id="c" required></zq-plain-field></div></zq-validation-group>
       </zq-bind-if>
       <zq-plain-field id="off" value="1" disabled required></zq-plain-field>
       <zq-plain-field id="b" value="1"></zq-plain-field>
     </zq-validation-group>`,
    { hasMore, valid },
  );
  const group = main.querySelector('zq-validation-group')!;
  const getFocused = () => document.activeElement?.closest('zq-plain-field')?.id;
  expect(valid()).toBe('valid');
  hasMore(true);
  await whenReady();
  // c is required and empty, but nobody has entered anything there, so its message is still
  // hidden. The outer group learns this through the inner one.
  expect(valid()).toBe('invalidHidden');
  group.showMessages();
  expect(valid()).toBe('invalidShown');
  group.focusOn('@firstInvalidShown');
  expect(getFocused()).toBe('c');
  // An empty entry shows its message at once. As a stands before c in the page, it is now the
  // first that is invalid.
  getField(main.querySelector('#a')!)._SetValue('', new Event('change'));
  group.focusOn('@firstInvalidShown');
  expect(getFocused()).toBe('a');
  group.focusOn();
  expect(getFocused()).toBe('c');
  // A key that fits no field moves nothing.
  group.focusOn('elsewhere');
  expect(getFocused()).toBe('c');
  main.querySelector('input')!.focus();
  // a is still invalid, but a hidden field can't take the focus, so the search goes on to c.
  main.querySelector<HTMLElement>('#a')!.hidden = true;
  group.focusOn('@firstInvalidShown');
  expect(getFocused()).toBe('c');
  main.querySelector<HTMLElement>('#a')!.hidden = false;

  hasMore(false);
  await whenReady();
  getField(main.querySelector('#a')!)._SetValue('2', new Event('change'));
  expect(valid()).toBe('valid');
  // c had the focus and went away with its group. With nothing invalid left, focusOn moves the
  // focus nowhere.
  group.focusOn('@firstInvalidShown');
  expect(getFocused()).toBeUndefined();

  // Taking the group out and putting it back must not cut it off from its fields: what b reports
  // afterwards still has to count.
  group.remove();
  main.append(group);
  getField(group.querySelector('#b')!).option('required', true);
  getField(group.querySelector('#b')!).option('value', null);
  await whenReady();
  expect(group.valid).toBe('invalidHidden');
});

it('is not held up by what is missing where nobody can enter it', async () => {
  const isReadOnly = ko.observable(true);
  const main = await bind(
    `<zq-validation-group><zq-plain-field required readonly="[[isReadOnly]]"></zq-plain-field></zq-validation-group>`,
    { isReadOnly },
  );
  // The field is required and empty from the start, yet counts as valid while it is read-only. It
  // turns invalid as soon as it can be edited.
  const group = main.querySelector('zq-validation-group')!;
  expect(group.valid).toBe('valid');
  isReadOnly(false);
  await whenReady();
  expect(group.valid).toBe('invalidHidden');
});
