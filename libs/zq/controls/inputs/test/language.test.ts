/*
 * Binds one input control per row, switches the page to "de" and checks that a name the control
 * renders itself turns from English to German, once its refresh has been called.
 */
import { expect, it } from 'vitest';
import 'zqs/zqbindings';
import 'zqs/zqcolorspectrum';
import 'zqs/zqinputnumber';
import 'zqs/zqinputtext';
import 'zqs/zqslider';
import { bind, switchLocale } from '../../../test/page';

it.each([
  ['zq-input-text', 'clear-icon="always"', 'Clear', 'Leeren'],
  ['zq-input-password', '', 'Show password', 'Passwort anzeigen'],
  ['zq-input-number', '', 'More', 'Mehr'],
  ['zq-range-slider', 'aria-label="Speed"', 'Speed from', 'Speed von'],
  ['zq-color-spectrum', '', 'Hue', 'Farbton'],
] as const)('%s speaks another language once it is refreshed', async (name, attributes, before, after) => {
  const main = await bind(`<${name} ${attributes}></${name}>`);
  // Queries the page anew at each call, so parts replaced by a refresh are found too; a button
  // without an aria-label counts by its text.
  const getNames = () =>
    [...main.querySelectorAll('[aria-label], button')].map(
      (part) => part.getAttribute('aria-label') ?? part.textContent,
    );
  expect(getNames()).toContain(before);
  await switchLocale('de');
  main.querySelector(name)!.refresh();
  expect(getNames()).toContain(after);
});
