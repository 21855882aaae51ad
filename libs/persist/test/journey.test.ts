/*
 * Takes pending writes through a page's whole life, once per kind of store: a first page logs them
 * offline and closes, then a second page on the same plant replays them. Nothing is handed from
 * page to page in the test, so what the second one reads or sends has to come from the store. The
 * tests steer the server through `plant.state` or `plant.answer` and compare what reaches it with
 * what was logged.
 */
import { describe, expect, it } from 'vitest';
import { openFirstPage, openPage, Plant } from './plant';

const KINDS = ['local storage', 'document database', 'device files'] as const;

describe.each(KINDS)('with stores in the %s', (kind) => {
  it('a write made offline reaches the server once it accepts it, and not before', async () => {
    const plant = new Plant(['Press', 'Lathe']);
    const first = await openFirstPage(plant, kind);
    expect(await first.read('/machines')).toEqual([
      { id: 1, name: 'Press' },
      { id: 2, name: 'Lathe' },
    ]);
    plant.state = 'absent';
    const answer = await first.send('PUT', '/machines/2', { id: 2, name: 'Lathe, oiled' });
    expect([answer.status, await answer.json()]).toEqual([200, { id: 2, name: 'Lathe, oiled' }]);
    await first.send('PUT', '/machines/2', { id: 2, name: 'Lathe, sold' });
    first.close();

    const second = await openPage(plant, kind);
    second.lookAfter();
    expect(await second.read('/machines')).toEqual([
      { id: 1, name: 'Press' },
      { id: 2, name: 'Lathe, sold' },
    ]);
    const waiting = await second.readLog();
    expect(waiting).toEqual([
      'PUT /machines/2 {"id":2,"name":"Lathe, oiled"}',
      'PUT /machines/2 {"id":2,"name":"Lathe, sold"}',
    ]);

    // A replay that the server answers with 503 rejects and has to leave both entries in the log,
    // in their order.
    plant.state = 'failing';
    await expect(second.sync.sync()).rejects.toMatchObject({ response: { status: 503 } });
    expect(await second.readLog()).toEqual(waiting);

    plant.state = 'up';
    // Two overlapping calls must still send each entry once: two entries wait, so `plant.writes`
    // may hold two, not four.
    await Promise.all([second.sync.sync(), second.sync.sync()]);
    expect(await second.readLog()).toEqual([]);
    expect(plant.writes).toEqual(waiting);
    expect(plant.machines.get('2')!.name).toBe('Lathe, sold');
  });

  it('photos and forms arrive as they were, also after a new start', async () => {
    const plant = new Plant();
    const first = await openFirstPage(plant, kind);
    // Without a `handlePost` override, a POST made offline is answered with 503 and not logged, so
    // no form would be left to replay.
    first.lookAfter({
      requestHandlerOverride: { handlePost: async () => new first.view.Response('{"id":1}') },
    });
    first.persistenceManager.forceOffline(true);
    // The bytes 0xff and 0xd8 are not valid UTF-8 here, so a store that passed the body through
    // text would change them.
    const photo = new Uint8Array([0xff, 0xd8, 0, 1]);
    await first.send('PUT', '/photos/1', undefined, {
      body: photo,
      headers: { 'Content-Type': 'image/jpeg' },
    });
    const form = new first.view.FormData();
    for (const name of ['front.jpg', 'back.jpg']) form.append('photo', new first.view.File([photo], name));
    await first.send('POST', '/machines', undefined, { body: form });
    first.close();

    const second = await openPage(plant, kind);
    const arrived: Request[] = [];
    plant.answer = async (request) => {
      arrived.push(request);
      return new Response();
    };
    await second.sync.sync();
    expect(arrived.map(({ method }) => method)).toEqual(['PUT', 'POST']);
    expect(arrived[0].headers.get('content-type')).toBe('image/jpeg');
    expect(new Uint8Array(await arrived[0].arrayBuffer())).toEqual(photo);
    const files = (await arrived[1].formData()).getAll('photo') as File[];
    expect(files.map(({ name, size }) => [name, size])).toEqual([
      ['front.jpg', 4],
      ['back.jpg', 4],
    ]);
  });
});
