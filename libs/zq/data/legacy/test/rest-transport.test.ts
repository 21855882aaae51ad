import { describe, expect, it, vi } from 'vitest';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import {
  Collection,
  type CustomURL,
  Model,
  OAuth,
  type OAuthAttributes,
  RestImpl,
  type SyncOptions,
} from 'zqs/zqmodel';
import { makeRows } from '../../test/contract';
import { RECORDS_URL, RecordServer } from './record-server';

/** Sends a request, and gives what the server got. */
async function send(request: (model: Model) => unknown, settings: object = {}) {
  // The server has to be there before the request, because its constructor replaces the function
  // that makes the request objects of the HTTP helper.
  const server = new RecordServer(makeRows(2));
  const model = new Model({ id: 1, name: 'a' }, { urlRoot: RECORDS_URL, ...settings });
  request(model);
  // A call is recorded as soon as it is sent, so this does not wait for the answer. Callbacks of
  // the request may still be to come when send returns.
  await vi.waitUntil(() => server.calls.length > 0);
  const { method, url, headers, body } = server.calls[0];
  return { method, path: url.replace(RECORDS_URL, ''), headers, body };
}

describe('a request', () => {
  it('carries its method in a header where only POST gets through', async () => {
    const beforeSend = vi.fn();
    const emulated = await send((model) =>
      model.save({ name: 'b' }, { patch: true, emulateHTTP: true, beforeSend }),
    );
    // Only the attribute given to save is in the body, as a patch demands, although the request
    // now travels as POST. The header names the real method, and the caller's own beforeSend runs
    // as well.
    expect(emulated).toMatchObject({ method: 'POST', path: '/1', body: '{"name":"b"}' });
    expect(emulated.headers['X-HTTP-Method-Override']).toBe('PATCH');
    expect(beforeSend).toHaveBeenCalledOnce();
    // GET gets through anyway and stays as it is. A type that the caller gives also wins over the
    // method that destroy would use.
    expect(await send((model) => model.fetch({ emulateHTTP: true }))).toMatchObject({ method: 'GET' });
    expect(await send((model) => model.destroy({ emulateHTTP: true, type: 'GET' }))).toMatchObject({
      method: 'GET',
    });
  });

  // A text replaces the whole address. A record changes only the settings it names, so the address
  // still ends with the id. Null leaves both as they were.
  it.each<[string, CustomURL, object]>([
    ['a text', () => `${RECORDS_URL}/own`, { method: 'PUT', path: '/own' }],
    ['a record', () => ({ type: 'POST' }), { method: 'POST', path: '/1' }],
    ['nothing', () => null, { method: 'PUT', path: '/1' }],
  ])('goes to the address that an application gives as %s', async (_, customURL, expected) => {
    expect(await send((model) => model.save(), { customURL })).toMatchObject(expected);
  });

  it('tells an application that gives the address what it is for', async () => {
    const customURL = vi.fn();
    const context = {};
    // This has to be a function with its own this, because it returns the context it was called
    // with; an arrow function would not see it.
    const success = vi.fn(function (this: unknown) {
      return this;
    });
    await send((model) => model.fetch({ context, success }), { customURL });
    expect(customURL).toHaveBeenCalledWith('read', expect.any(Model), expect.objectContaining({ id: 1 }));
    // The request was only recorded so far. The context can be checked once the answer has
    // arrived.
    await vi.waitUntil(() => success.mock.calls.length > 0);
    expect(success).toHaveReturnedWith(context);
  });

  it('has the headers of the caller, before all others', async () => {
    const oauth = new OAuth({ access_token: 'token' });
    const first = await send((model) => model.fetch({ headers: { 'Accept-Language': 'x' } }), { oauth });
    expect(first.headers).toMatchObject({ Authorization: 'Bearer token', 'Accept-Language': 'x' });
    // Names of headers are the same in any case. The caller's lower-case name therefore displaces
    // the one of the authorization, and only one of the two may go out.
    const own = await send((model) => model.fetch({ headers: { authorization: 'own' } }), { oauth });
    expect([own.headers.authorization, own.headers.Authorization]).toEqual(['own', undefined]);
  });

  it('can be made with the same options again, and shows nobody its secrets', async () => {
    const server = new RecordServer(makeRows(2));
    const collection = new Collection(null, {
      url: RECORDS_URL,
      oauth: new OAuth({ access_token: 'token' }),
    });
    const shown = vi.fn();
    // The header is turned into text at the moment of the event, so that later changes to the
    // options cannot alter the finding. For undefined, JSON.stringify gives undefined.
    collection.on('sync', (_collection: unknown, _response: unknown, options: SyncOptions) =>
      shown(JSON.stringify(options.oauthHeader)),
    );
    const options = {};
    // Both rounds use the same options object, one after the other. The second request must still
    // carry the token, although the listener saw no header in the options.
    for (const count of [1, 2]) {
      collection.fetch(options);
      await vi.waitUntil(() => shown.mock.calls.length === count);
    }
    expect([shown.mock.calls, server.calls[1].headers.Authorization]).toEqual([
      [[undefined], [undefined]],
      'Bearer token',
    ]);
  });

  it('marks only what is no script as one for another server', () => {
    // Nothing is sent: the spy returns an empty object, and only the settings passed to it count.
    const ajax = vi.spyOn($, 'ajax').mockReturnValue({} as JQuery.jqXHR);
    const transport = new RestImpl('items');
    transport.getRecords(undefined, undefined, {});
    transport.getRecords(undefined, undefined, { dataType: 'jsonp' });
    transport.addRecord({}, undefined, { contentType: 'text/json' });
    const settings = ajax.mock.calls.map(([options]) => options as unknown as JQuery.AjaxSettings);
    // JSONP loads a script, so crossDomain stays unset there. The other two requests have it set
    // to true.
    expect(settings.map(({ crossDomain }) => crossDomain)).toEqual([true, undefined, true]);
    expect(settings[2].contentType).toBe('text/json');
    ajax.mockRestore();
  });
});

describe('an authorization', () => {
  const credentials = { client_id: 'id', client_secret: 'secret', bearer_url: 'https://plant.test/token' };

  /** Answers requests for tokens at once. */
  function answerTokens(answer: OAuthAttributes | null) {
    // Numbers the tokens, so that a test can tell a kept token from a new one.
    let count = 0;
    // The success function runs before the call returns, as with a synchronous request; getHeader
    // relies on that, since it returns the token directly. Without an answer the state is
    // 'rejected', and the response text tells why.
    const spy = vi.spyOn($, 'ajax').mockImplementation((settings) => {
      const { success } = settings as unknown as { success(record: OAuthAttributes): void };
      if (answer) success({ ...answer, access_token: `token ${++count}` });
      return {
        state: () => (answer ? 'resolved' : 'rejected'),
        responseText: 'no such client',
      } as JQuery.jqXHR;
    });
    return spy;
  }

  it('gets a token when it needs one, and another one when that no longer holds', () => {
    const request = answerTokens({ expires_in: 3600 });
    const oauth = new OAuth(credentials, 'X-Auth');
    // Two calls, but one request: the second call gets the token that is already there.
    expect([oauth.getHeader(), oauth.getHeader()]).toEqual(Array(2).fill({ 'X-Auth': 'Bearer token 1' }));
    // The request for a token uses the same header name as the later ones, but with the id and the
    // secret, joined by a colon and encoded as Base64.
    expect(request.mock.calls[0][0]).toMatchObject({
      async: false,
      headers: { 'X-Auth': `Basic ${btoa('id:secret')}` },
    });
    // This is 3590 seconds later, ten seconds before the token's 3600 are over. A new one is
    // fetched already, so a token is replaced a little before its end.
    vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 3_590_000);
    expect(oauth.getHeader()).toEqual({ 'X-Auth': 'Bearer token 2' });
    vi.mocked(Date.now).mockRestore();
    // The second token has not run out, since the clock is back at the real time. It is given up
    // only because it was refused.
    oauth.refuse();
    expect(oauth.getHeader()).toEqual({ 'X-Auth': 'Bearer token 3' });
    request.mockRestore();
  });

  it('prefers a token that it was given, and tells why it got none', () => {
    // Requests for tokens fail here, so the first header can only come from the given token. The
    // second authorization has none and throws with the text of the answer.
    const request = answerTokens(null);
    expect(new OAuth({ ...credentials, access_token: 'own' }).getHeader()).toEqual({
      Authorization: 'Bearer own',
    });
    expect(() => new OAuth(credentials).getHeader()).toThrow('no such client');
    request.mockRestore();
  });

  it('may be of the page, and tells of a refused token all the same', async () => {
    const server = new RecordServer(makeRows(2));
    server.status = 401;
    // An authorization made by the page may have getHeader and nothing else. There is no refuse to
    // call after the 401, and the caller must still get the error of the request instead of one
    // about a missing method.
    const oauth = { getHeader: () => ({ Authorization: 'Bearer old' }) };
    const reading = new Collection(null, { url: RECORDS_URL, oauth }).setRangeLocal(0, 1);
    await expect(reading).rejects.toThrow('Refused');
  });

  it('warns when a secret would go out in the clear', () => {
    const warn = vi.spyOn(Logger, 'warn').mockImplementation(() => {});
    new OAuth({ ...credentials, bearer_url: 'http://plant.test/token' });
    // The usual credentials have an https address and add no warning, so the one call counted
    // below belongs to the http address.
    new OAuth(credentials);
    expect(warn).toHaveBeenCalledOnce();
    warn.mockRestore();
  });
});
