/*
 * Turns requests and responses into stored records and back, and compares what returns with what
 * went in: bytes, headers, mode and status. Form data takes two paths here, a `FormData` object
 * that `writeForm` turns into a body, and multipart text that is parsed directly. The last group
 * sends keys, values and a query through a small mapping whose two directions undo each other. The
 * tests share constants but no changing state, so their order doesn't matter.
 */
import { describe, expect, it } from 'vitest';
import { writeForm } from '../records/forms';
import { persistenceUtils } from '../records/persistence-utils';

const { requestToJSON, requestFromJSON, responseToJSON, responseFromJSON } = persistenceUtils;

const ADDRESS = 'https://plant.example/machines/5?part=1';
/**
 * 0xfc can't occur in UTF-8. A body that went through a decoded string would return with a
 * replacement character of three bytes in its place, six bytes instead of four.
 */
const LATIN = new Uint8Array([0x4d, 0xfc, 0x6c, 0x6c]);
/**
 * Reading a body with `text()` drops a leading byte order mark, so this one would return as the
 * single byte 0x61 if it were kept as text.
 */
const MARKED = new Uint8Array([0xef, 0xbb, 0xbf, 0x61]);
const getBytes = async (body: Request | Response) => new Uint8Array(await body.arrayBuffer());

it.each([
  ['a text', new TextEncoder().encode('{"name":"Öfen"}'), 'application/json'],
  ['a text with a byte order mark', MARKED, 'text/csv'],
  ['a text in another encoding', LATIN, 'text/plain;charset=iso-8859-1'],
  ['a photo', new Uint8Array([0xff, 0xd8, 0xff, 0, 1]), 'image/jpeg'],
  ['parts of several types', new TextEncoder().encode('--x\r\n\r\na\r\n--x--'), 'multipart/mixed;boundary=x'],
])('gives %s back byte by byte', async (_, bytes, type) => {
  const headers = { 'content-type': type, 'If-Match': '"1"' };
  // A request made by this constructor has the mode `cors` unless told otherwise, so `same-origin`
  // shows that the mode is really carried over.
  const request = new Request(ADDRESS, { method: 'PUT', body: bytes, headers, mode: 'same-origin' });
  // The clone throws on whatever a database couldn't take, such as a function or a `Request` left
  // in the record.
  const stored = structuredClone(await requestToJSON(request));
  const again = (await requestFromJSON(stored))!;
  expect([again.url, again.method, again.mode]).toEqual([ADDRESS, 'PUT', 'same-origin']);
  expect(again.headers.get('if-match')).toBe('"1"');
  expect(again.headers.get('content-type')).toBe(type);
  expect(await getBytes(again)).toEqual(bytes);
  // The original can still be read after its conversion, so `requestToJSON` must not use up the
  // body of the request it is given.
  expect(await getBytes(request)).toEqual(bytes);

  const response = new Response(bytes, { status: 201, statusText: 'Made', headers });
  const copy = await persistenceUtils._cloneResponse(response, { url: ADDRESS });
  expect([copy.status, copy.statusText, copy.headers.get('content-type')]).toEqual([201, 'Made', type]);
  // A constructed `Response` has an empty `url` that can't be set, so the address travels in a
  // header.
  expect(copy.headers.get('x-kestavo-stvk-response-url')).toBe(ADDRESS);
  expect(await getBytes(copy)).toEqual(bytes);
  // Unlike a converted request, the response handed to `_cloneResponse` is used up. Callers have
  // to go on with the copy.
  expect(response.bodyUsed).toBe(true);
});

it('keeps every field of a form, also files of one name', async () => {
  const form = new FormData();
  for (const name of ['front.jpg', 'back.jpg', 'side.jpg']) form.append('photo', new File([name], name));
  form.append('note', 'broken');
  const record = await requestToJSON(new Request(ADDRESS, { method: 'POST', body: writeForm(form) }));
  // The plain `formData` object has one place for each name, so the last of the three files wins
  // there. The request built from the same record still gives all three in order, so it can't rest
  // on this object alone.
  expect((record.body!.formData!.photo as File).name).toBe('side.jpg');
  const again = (await requestFromJSON(record))!;
  const fields = await again.formData();
  expect(fields.getAll('photo').map((file) => (file as File).name)).toEqual([
    'front.jpg',
    'back.jpg',
    'side.jpg',
  ]);
  expect(fields.get('note')).toBe('broken');
});

it('stores no credentials of a request, but all that the server says', async () => {
  const headers = {
    Authorization: 'Basic b2xnYQ==',
    'X-CSRF-Token': '1',
    'x-api-key': 'k',
    Accept: 'text/csv',
  };
  const record = await requestToJSON(new Request(ADDRESS, { headers }));
  // `toEqual` makes this the full list: the three headers with credentials are gone, and a `date`
  // is there that the request never had.
  expect(record.headers).toEqual({ accept: 'text/csv', date: expect.stringContaining('GMT') });
  const answer = await responseToJSON(new Response('', { headers: { 'X-CSRF-Token': '1' } }));
  // The same header name that is dropped from a request stays in a response.
  expect(answer.headers['x-csrf-token']).toBe('1');
});

it('reads back answers without a body, whatever their status', async () => {
  // The constructor of `Response` throws when a 204 comes with any body, even an empty text, so
  // reading back has to pass null for it.
  for (const response of [
    new Response(null, { status: 204 }),
    new Response(''),
    new Response(new Blob([])),
  ]) {
    const again = await responseFromJSON(await responseToJSON(response));
    expect([again.status, await again.text()]).toEqual([response.status, '']);
  }
  const record = await responseToJSON(new Response('text'), { excludeBody: true });
  // The property itself has to be missing, so that a record without its body differs from one
  // whose body is empty.
  expect(record).not.toHaveProperty('body');
});

it('gives a response another body', async () => {
  const response = new Response('old', { headers: { 'content-type': 'application/json', etag: '1' } });
  const changed = await persistenceUtils.setResponsePayload(response, { id: 5 });
  expect([await changed.text(), changed.headers.get('etag')]).toEqual(['{"id":5}', '1']);
  // A text is written as JSON too and gets quotation marks, while a blob goes in as it is. The
  // same response serves all three calls, so none may leave it unusable for the next.
  expect(await (await persistenceUtils.setResponsePayload(response, 'abc')).text()).toBe('"abc"');
  expect(await (await persistenceUtils.setResponsePayload(response, new Blob(['abc']))).text()).toBe('abc');
});

describe('form data written as text', () => {
  const lines = (...texts: string[]) => texts.join('\r\n');

  it('gives its parts, pictures as blobs', async () => {
    const body = lines(
      '--edge',
      'Content-Disposition: form-data; name="note"',
      '',
      'first',
      'second',
      '--edge',
      'Content-Disposition: form-data; name="photo"; filename="a.png"',
      'Content-Type: image/png',
      '',
      btoa('bytes'),
      '--edge',
      'Content-Disposition: form-data; name="bad"',
      'Content-Type: image/png',
      '',
      '%%',
      '--edge--',
    );
    // The quotation marks around the boundary don't belong to it: the parts are split at `--edge`.
    const [note, photo, bad] = persistenceUtils.parseMultipartFormData(
      body,
      'multipart/form-data; boundary="edge"',
    );
    // Of the two lines in this part, the first one is given back.
    expect(note).toEqual({ headers: { name: 'note' }, data: 'first' });
    expect(photo.headers).toEqual({ name: 'photo', filename: 'a.png' });
    // A part with an image type is decoded from base64 into a blob.
    expect(await (photo.data as Blob).text()).toBe('bytes');
    // `%%` isn't base64. The part stays in the list with null for its data, and the parts before
    // it are unharmed.
    expect(bad.data).toBeNull();
  });

  it('needs a boundary', () => {
    expect(() => persistenceUtils.parseMultipartFormData('', 'multipart/form-data')).toThrow(
      'not a valid multipart form data value.',
    );
  });
});

describe('a mapping of fields', () => {
  const mapping = {
    mapFields: ({ metadata, data }: { metadata: { key: unknown }; data: unknown }) => ({
      metadata: { key: `k${metadata.key}` },
      data: [data],
    }),
    // Undoes `mapFields`: the key 1 became `k1` and loses its first character again, and the value
    // is taken out of its list.
    unmapFields: ({ metadata, data }: { metadata: { key: unknown }; data: unknown }) => ({
      metadata: { key: String(metadata.key).slice(1) },
      data: (data as unknown[])[0],
    }),
    mapFilterCriterion({
      op,
      attribute,
      value,
    }: {
      op?: string;
      attribute?: string;
      value?: unknown;
    }): object {
      // The value of `$and` and `$or` is a list of further criteria, so the method calls itself
      // for them. Any other criterion names an attribute, which is put in capitals.
      const isList = op === '$and' || op === '$or';
      return isList
        ? { op, value: (value as object[]).map(mapping.mapFilterCriterion) }
        : { op, attribute: attribute?.toUpperCase(), value };
    },
  };

  it('converts keys and values, and leaves them without one', () => {
    const { _mapData, _unmapData } = persistenceUtils;
    expect(_mapData([1], ['a'], mapping)).toEqual({ keys: ['k1'], data: [['a']] });
    expect(_unmapData(['k1'], [['a']], mapping)).toEqual({ keys: ['1'], data: ['a'] });
    // Without a mapping the values stay as they are, and absent keys become an empty list.
    expect(_mapData(undefined, ['a'])).toEqual({ keys: [], data: ['a'] });
  });

  it('keeps all conditions of a query', () => {
    const selector = { 'value.dept': 10, 'value.name': { $gt: 'Ann' }, key: 5 };
    expect(persistenceUtils._mapFindQuery({ selector }, mapping, ['key'])).toEqual({
      selector: {
        $and: [{ $and: [{ 'value.DEPT': { $eq: 10 } }, { 'value.NAME': { $gt: 'Ann' } }] }, { key: 5 }],
      },
      sort: ['key'],
    });
  });
});
