/*
 * Tests which children of a `zq-switcher` are visible for a given value, with views that are
 * static, made by bindings or not yet bound. Visibility is read with `checkVisibility`, before and
 * after the value or the content changes.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import 'zqs/zqswitcher';
import { bind, whenReady } from '../../../test/page';

it('shows what stands in the slot of its value, also when more comes', async () => {
  const notes = ko.observableArray(['Oil']);
  const main = await bind(
    `<zq-switcher value="state"><p slot="state">Running</p>
       <zq-bind-for-each data="[[notes]]"><template data-zq-as="note">
         <p slot="notes"><zq-bind-text value="[[note.data]]"></zq-bind-text></p>
       </template></zq-bind-for-each>
       <zq-bind-if slot="notes" test="[[notes().length > 1]]"><b>Many</b></zq-bind-if>
       <zq-button slot="notes" label="Add"></zq-button>
     </zq-switcher>`,
    { notes },
  );
  // Hidden parts yield an empty array, which `flatMap` drops, so the texts of visible children
  // remain in document order.
  const getShown = () =>
    [...main.querySelectorAll('zq-switcher > *')].flatMap((part) =>
      part.checkVisibility() ? part.textContent : [],
    );
  expect(getShown()).toEqual(['Running']);
  // The second note also makes the test `notes().length > 1` true, so "Many" arrives in the hidden
  // slot as well.
  notes.push('Belt');
  await vi.waitFor(() => expect(getShown()).toEqual(['Running']));
  main.querySelector('zq-switcher')!.value = 'notes';
  expect(getShown()).toEqual(['Oil', 'Belt', 'Many', 'Add']);
});

it('shows views that come together each at its own value', async () => {
  // One binding brings both views at once. The one without a slot belongs to the switcher without
  // a value.
  const views = '<zq-bind-if test="[[true]]"><p slot="edit">Form</p><p>Text</p></zq-bind-if>';
  const switcher = (await bind(`<zq-switcher>${views}</zq-switcher>`)).querySelector('zq-switcher')!;
  const getShown = () => [...switcher.children].map((view) => view.checkVisibility());
  expect(getShown()).toEqual([false, true]);
  switcher.value = 'edit';
  expect(getShown()).toEqual([true, false]);
});

it('shows no view before the page binds it, and lets the page go to a field there right after', async () => {
  document.body.innerHTML = `<main><zq-switcher value="edit">
    <p slot="read">Text</p><input slot="edit"></zq-switcher></main>`;
  const main = document.querySelector('main')!;
  const getShown = () => [...main.querySelectorAll('p, input')].map((view) => view.checkVisibility());
  expect(getShown()).toEqual([false, false]);
  ko.applyBindings({}, main);
  const field = main.querySelector('input')!;
  // Nothing is awaited between binding and this call. An element that isn't rendered can't take
  // the focus, so the field must already be displayable by now.
  field.focus();
  expect(document.activeElement).toBe(field);
  await whenReady();
  expect(getShown()).toEqual([false, true]);
});
