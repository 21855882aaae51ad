/** A field with very many choices, beside one with few. */
import ko from 'knockout';
import { expect, it } from 'vitest';
import 'zqs/theme/brevin.css';
import 'zqs/zqbindings';
import 'zqs/zqselectcombobox';
import { whenReady } from '../test/page';
import { measureGrowth } from './measure';

async function show(count: number) {
  const options = Array.from({ length: count }, (_, value) => ({ value, label: `Press ${value}` }));
  const main = document.createElement('main');
  main.innerHTML = '<zq-combobox-one options="[[options]]"></zq-combobox-one>';
  document.body.append(main);
  // Bindings are applied to this element alone, since several fields stand in the document at once
  // and Knockout refuses to bind an element twice. The input can be looked up only when the field
  // is ready.
  ko.applyBindings({ options }, main);
  await whenReady();
  const input = main.querySelector('input')!;
  const press = (key: string) => input.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  input.focus();
  return { input, press };
}

it('opens and chooses as fast among many as among few', async () => {
  // Both fields are made before the measuring starts, so that the cost of creating 10,000 choices
  // doesn't count as opening.
  const fields = new Map([
    [100, await show(100)],
    [10_000, await show(10_000)],
  ]);
  const growth = await measureGrowth('Opening and choosing', [100, 10_000], (size) => () => {
    const { press } = fields.get(size)!;
    for (const key of ['ArrowDown', 'ArrowDown', 'Enter']) press(key);
  });
  // With 100 times the choices, a growth of 1 would be 100 times the time, and 0.1 is ten times.
  expect(growth).toBeLessThan(0.1);
});

it('finds what is typed as fast among many as among few', async () => {
  const fields = new Map([
    [100, await show(100)],
    [10_000, await show(10_000)],
  ]);
  let place = 0;
  const growth = await measureGrowth('Finding a text', [100, 10_000], (size) => () => {
    const { input, press } = fields.get(size)!;
    // The text differs from run to run, from 0 to 99, and each of these numbers is in a label of
    // both fields. Setting the value fires no event, so one is dispatched by hand.
    input.value = String(place++ % 100);
    input.dispatchEvent(new InputEvent('input'));
    // The arrow doesn't wait for the end of typing.
    for (const key of ['ArrowDown', 'Escape']) press(key);
  });
  expect(growth).toBeLessThan(0.1);
});
