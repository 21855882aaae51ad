/*
 * Compares the texts of each language folder, and the places within them, with those of the
 * English root file, one test per file.
 */
import { expect, test } from 'vitest';
import type { Bundle } from 'zqs/zqloader';
import { findPlaces } from '../../libs/zq/test/text-places';
import rootMessages from '../resources/nls/root/messages.json';

/**
 * Eager loading has the contents ready when the table of tests is built.
 */
const files = import.meta.glob<Bundle>('../resources/nls/*/messages.json', {
  eager: true,
  import: 'default',
});

test.each(Object.entries(files))('%s has all texts, with the places of the English ones', (_, messages) => {
  expect(findPlaces(messages)).toEqual(findPlaces(rootMessages));
});
