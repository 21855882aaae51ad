/*
 * Checks how bookmarkable data and query values get into the text of an address and out again. The
 * cases work on literal addresses, so they need neither a router nor the page's own location.
 */
import { expect, it } from 'vitest';
import { decodeBookmarks, encodeBookmarks, readBookmarks, replaceBookmarks } from '../bookmarks';
import { readQueryParameters, writeQuery } from '../query-text';

it('reads query values whole', () => {
  const parameters = readQueryParameters(
    '/page?next=/a?b&formula=a=b%20+1&empty=&flag&=x&broken=%zz&__proto__=p#?not=this',
  );
  // Only the first "=" divides a name from its value, %20 becomes a space and "+" stays as it is:
  // "a=b%20+1" gives "a=b +1".
  expect({ ...parameters }).toMatchObject({
    next: '/a?b',
    formula: 'a=b +1',
    empty: undefined,
    flag: undefined,
    broken: '%zz',
  });
  expect(Object.getPrototypeOf(parameters)).toBeNull();
  expect(writeQuery({ name: 'a b&c' })).toBe('?name=a%20b%26c');
});

it.each([
  ['a record without repetition as it is', { a: 'Kq7zX1vB9mW3tYc5RjH8dLf2' }, '0'],
  ['a repetitive record compressed', { a: 'same text, '.repeat(40) }, '1'],
  ['signs that have a meaning in addresses', { 'a&b': '50%25 = #?/ +' }, '1'],
])('keeps %s', (_, bookmarks, form) => {
  expect(encodeBookmarks(bookmarks).charAt(0)).toBe(form);
  expect(readBookmarks(replaceBookmarks('http://host/page?x=1', bookmarks))).toEqual(bookmarks);
});

it('replaces bookmarkable data by its whole name and leaves the rest of the address alone', () => {
  // The parameter myzqState ends like the one to be replaced, so a search for a mere part of the
  // name would damage it.
  const address = 'http://host/page?zqState=0%7B%7D&myzqState=1&root=a';
  expect(replaceBookmarks(address, {})).toBe('http://host/page?myzqState=1&root=a');
  expect(replaceBookmarks('http://host/page?zqState=0%7B%7D', {})).toBe('http://host/page');
  expect(replaceBookmarks('http://host/page?root=a', { r: 1 })).toMatch(
    /^http:\/\/host\/page\?root=a&zqState=1[\w+$-]+$/,
  );
});

it('refuses data that no address can hold, and forms that it does not know', () => {
  // All 4000 characters differ, as 7919 and 9000 have no common factor, so compression finds
  // nothing repeated to shorten.
  const noise = Array.from({ length: 4000 }, (_, i) => String.fromCharCode(33 + ((i * 7919) % 9000))).join(
    '',
  );
  expect(() => encodeBookmarks({ noise })).toThrow('Size of bookmarkable data is too big.');
  expect(() => decodeBookmarks('2x')).toThrow('Error retrieving bookmarkable data. Format is invalid');
});
