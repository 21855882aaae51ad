import LZString from 'lz-string';
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import { replaceParameter, splitQuery } from './query-text';

/** What routers keep in the address, by their names. */
export type Bookmarks = Record<string, unknown>;

const PARAMETER = 'zqState';
/** Characters; web servers commonly refuse longer addresses. */
const LONGEST_PARAMETER = 8000;
const ENCODED = '0';
const COMPRESSED = '1';

const { compressToEncodedURIComponent, decompressFromEncodedURIComponent } = LZString;

/** Writes the record in whichever form is shorter, behind a character that names the form. */
export function encodeBookmarks(bookmarks: Bookmarks): string {
  const json = JSON.stringify(bookmarks);
  const encoded = encodeURIComponent(json);
  const compressed = compressToEncodedURIComponent(json);
  const text = compressed.length <= encoded.length ? COMPRESSED + compressed : ENCODED + encoded;
  if (PARAMETER.length + 1 + text.length > LONGEST_PARAMETER)
    throw new Error('Size of bookmarkable data is too big.');
  return text;
}

export function decodeBookmarks(text: string): Bookmarks {
  const [form, payload] = [text.charAt(0), text.slice(1)];
  if (form !== ENCODED && form !== COMPRESSED)
    throw new Error('Error retrieving bookmarkable data. Format is invalid');
  const json = form === ENCODED ? decodeURIComponent(payload) : decompressFromEncodedURIComponent(payload);
  const bookmarks: Bookmarks = JSON.parse(json);
  if (Logger.option('level') === Logger.LEVEL_INFO) {
    Logger.info('Bookmarkable data: ');
    for (const [router, value] of Object.entries(bookmarks))
      Logger.info('   { router: %s, value: %s }', router, value);
  }
  return bookmarks;
}

/** The data that the address holds. Of one that was cut off on its way here, the states still count. */
export function readBookmarks(address: string): Bookmarks {
  const text = splitQuery(address).find(([name]) => name === PARAMETER)?.[1];
  try {
    return (text && decodeBookmarks(text)) || {};
  } catch (error) {
    Logger.error('The address holds no readable data: %o', error);
    return {};
  }
}

/** The address with its bookmarkable data replaced; an empty record removes it. */
export function replaceBookmarks(address: string, bookmarks: Bookmarks): string {
  const url = new URL(address);
  const text = Object.keys(bookmarks).length > 0 ? encodeBookmarks(bookmarks) : undefined;
  url.search = replaceParameter(url.search, PARAMETER, text);
  return url.href;
}

registerLegacyNamespaceProp('LZString', { compressToEncodedURIComponent, decompressFromEncodedURIComponent });
