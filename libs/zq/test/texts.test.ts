/*
 * Holds the text bundles of all locales against the locales that have data, and against the keys
 * and value places of the root texts.
 */
import { expect, test } from 'vitest';
import { locales as localesWithData } from 'zqs/locale-elements';
import rootTexts, { locales } from 'zqs/texts';
import type { Bundle } from 'zqs/zqloader';
import { findPlaces } from './text-places';

test('texts are there for every locale that has data', () => {
  // The order counts, too.
  expect(Object.keys(locales)).toEqual(Object.keys(localesWithData));
});

test.each(Object.entries(locales))(
  '%s has all texts, with the places of the English ones',
  async (_, load) => {
    expect(findPlaces((await load()) as Bundle)).toEqual(findPlaces(rootTexts));
  },
);
