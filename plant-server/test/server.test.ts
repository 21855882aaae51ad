/*
 * Checks the plant server from outside: one server runs for the whole run of tests, and nearly all
 * of them reach it over HTTP through `request` or `search`. Before each test its behaviour is
 * reset and olga signs in, which yields the token that later requests carry. What a test writes
 * stays in the shared plant, so tests that follow see it. Some tests also read `server.plant`
 * directly, in the same process, to compare answers with the records behind them. The last test
 * needs no server and moves a plant of its own through time.
 */
import { once } from 'node:events';
import { get } from 'node:http';
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import type { Incident, Machine, ProductionPlan } from '../../www/services/records';
import { Plant } from '../plant';
import { type PlantServer, startPlantServer } from '../server';
import { HOUR } from '../time';

/**
 * The server takes two prefixes. Signing in below uses the other one, and its token holds here
 * too, because tokens are kept by user and not by path.
 */
const REST = '/velderon/privateclientapi';
let server: PlantServer;
/**
 * Still unset when the first sign-in is sent, which does no harm: the server doesn't compare
 * tokens on GET requests.
 */
let token: string;

interface RequestOptions {
  method?: string;
  body?: unknown;
  headers?: Record<string, string>;
  /**
   * Name and password with a colon between, as Basic authentication encodes them.
   */
  user?: string;
}

/**
 * Headers given by a test are spread last, so an empty string there replaces a header that would
 * otherwise be right. Without a body nothing is sent, which the server reads as `{}`.
 */
function request(path: string, { method = 'GET', body, headers, user = 'olga:plant' }: RequestOptions = {}) {
  return fetch(server.url + path, {
    method,
    body: body === undefined ? undefined : JSON.stringify(body),
    headers: {
      Authorization: `Basic ${btoa(user)}`,
      'X-CSRF-TOKEN': token,
      'X-Kestavo-Application-Context': 'QV',
      ...headers,
    },
  });
}

/**
 * `type` fills two parts of the path, as in `incident-index/incident`. The status isn't checked,
 * so a refused query shows up as an answer without `hits`.
 */
async function search(type: string, body: unknown) {
  const response = await request(`${REST}/search/${type}/_search`, { method: 'POST', body });
  return response.json();
}

beforeAll(async () => {
  server = await startPlantServer();
});
// Closing also ends connections that are still open, so those that `fetch` keeps alive can't hold
// up the end of the run.
afterAll(() => server.close());
beforeEach(async () => {
  // This must come before signing in, which would itself fail if the test before left the server
  // failing or away.
  server.behave({});
  const signIn = await request('/quillon/privateclientapi/users/current');
  token = signIn.headers.get('X-CSRF-TOKEN') as string;
});

describe('access', () => {
  // Each refused case spoils one thing and leaves the rest right, so the status tells which check
  // refused it. The token case has to be a PATCH, as a GET passes without a token, and the context
  // case needs a path with `/incidents/` in it.
  it.each([
    ['a wrong password', `${REST}/workOrders`, { user: 'olga:wrong' }, 401],
    [
      'no CSRF token',
      `${REST}/incidents/incident-1`,
      { method: 'PATCH', headers: { 'X-CSRF-TOKEN': '' } },
      403,
    ],
    [
      'no application context',
      `${REST}/incidents/incident-1/count`,
      { headers: { 'X-Kestavo-Application-Context': '' } },
      400,
    ],
    ['an unknown path', `${REST}/nothing`, {}, 404],
    ['all that it needs', `${REST}/incidents/incident-1/count`, {}, 200],
  ])('answers a request with %s', async (_, path, options, status) => {
    expect((await request(path, options)).status).toBe(status);
  });

  // A sandboxed page, whose origin is "null", may read answers but not change the behaviour. The
  // accepted case sends `{}`, so the server goes on as normal.
  it.each([
    ['https://elsewhere.example', 403],
    ['null', 403],
    ['http://localhost:5173', 204],
  ])('lets a page of %s say how it behaves: %i', async (Origin, status) => {
    const options = { method: 'PUT', body: {}, headers: { Origin } };
    expect((await request('/behaviour', options)).status).toBe(status);
  });

  // These requests carry no password, so 401 means that the host was accepted and only signing in
  // failed. Any IP address passes, also with a port or in brackets: `[::1]:8080` is cut to `::1`
  // before it is checked.
  it.each([
    ['plant.example:8080', 403],
    ['localhost', 401],
    ['10.0.2.2:8080', 401],
    ['[::1]:8080', 401],
  ])('answers what is sent to %s: %i', async (Host, status) => {
    const question = get(`${server.url}${REST}/workOrders`, { headers: { Host } });
    const [response] = await once(question, 'response');
    // Node keeps a connection busy until its answer is read, so the body is thrown away.
    response.resume();
    expect(response.statusCode).toBe(status);
  });

  it('can be made to fail or to be away', async () => {
    server.behave({ failure: 503 });
    const response = await request(`${REST}/workOrders`);
    expect([response.status, (await response.json()).status]).toEqual([503, 503]);
    // Replaces the whole behaviour, so the failure set above is gone. The connection now ends
    // without a status, which makes `fetch` reject.
    server.behave({ away: true });
    await expect(request(`${REST}/workOrders`)).rejects.toThrow();
  });
});

/** The tasks that olga works on. */
function findTasks() {
  // Tasks that nobody works on have no `operators` at all, hence the `?.`.
  return server.plant.workOrders.flatMap(({ id, routingTasks }) =>
    routingTasks.filter(({ operators }) => operators?.includes('olga')).map(({ task }) => ({ id, task })),
  );
}

describe('writes', () => {
  it('change the incident that later reads give', async () => {
    await request(`${REST}/incidents/incident-1`, {
      method: 'PATCH',
      body: { state: 'CLOSED', id: 'other' },
    });
    // The answer to a new comment is the whole incident, so it also shows that the state written
    // before was kept and that the `id` in that body was ignored. New comments come first.
    const answer = await request(`${REST}/incidents/incident-1/comments`, {
      method: 'POST',
      body: { text: 'Done.' },
    });
    const incident: Incident = await answer.json();
    expect(incident).toMatchObject({ id: 'incident-1', state: 'CLOSED', lastModifiedBy: 'olga' });
    expect(incident.comments[0]).toMatchObject({ text: 'Done.', createdBy: 'olga' });
  });

  it('refuse who does not work on a task', async () => {
    const [{ id, task }] = findTasks();
    const [plan] = server.plant.productionPlans;
    const writes: [string, string, object][] = [
      ['PATCH', `workOrders/${id}/routingTasks/${task}`, { task, state: 'COMPLETED' }],
      ['POST', `workOrders/${id}/routingTasks/${task}/comments`, { text: 'Done.' }],
      ['POST', `productionPlans/${plan.id}/quantities`, { actualQuantity: 5 }],
    ];
    for (const [method, path, body] of writes) {
      expect((await request(`${REST}/${path}`, { method, body, user: 'vera:plant' })).status).toBe(403);
    }
  });

  // Olga works on the task, so it is the values that are refused. States are matched by case, and
  // `CLOSED` is a state of incidents but not of tasks.
  it('refuse states that there are not', async () => {
    const [{ id, task }] = findTasks();
    const writes: [string, object][] = [
      ['incidents/incident-1', { state: 'closed' }],
      ['incidents/incident-1', { priority: 5 }],
      [`workOrders/${id}/routingTasks/${task}`, { task, state: 'CLOSED' }],
    ];
    for (const [path, body] of writes) {
      expect((await request(`${REST}/${path}`, { method: 'PATCH', body })).status).toBe(400);
    }
  });

  it('add reported quantities to the plan', async () => {
    const list = await (await request(`${REST}/productionPlans?operator=olga`)).json();
    const plan: ProductionPlan = list.items[0];
    const path = `${REST}/productionPlans/${plan.id}/quantities`;
    const updated = await (await request(path, { method: 'POST', body: { actualQuantity: 5 } })).json();
    // Reported amounts are added, and fields that the report leaves out stay as they were.
    expect(updated).toEqual({ ...plan, actualQuantity: plan.actualQuantity + 5 });
    const wrong = { actualQuantity: 5, scrapQuantity: 'many' };
    expect((await request(path, { method: 'POST', body: wrong })).status).toBe(400);
    // Checked after the refused report, to show that its valid part wasn't added either: a plan
    // that went from 120 to 125 must not be at 130.
    expect(server.plant.productionPlans).toContainEqual(updated);
  });
});

describe('search', () => {
  it('finds, sorts and pages incidents', async () => {
    const { hits } = await search('incident-index/incident', {
      query: { bool: { must: { match_all: {} }, filter: [{ term: { priority: 'HIGH' } }] } },
      sort: [{ incidentTime: 'desc' }],
      size: 15,
    });
    const times = hits.hits.map((hit: { _source: Incident }) => hit._source.incidentTime);
    // `sort` works in place, so without the copy the list would be compared with itself and always
    // pass.
    expect(times).toEqual([...times].sort((a, b) => b - a));
    expect(times).toHaveLength(15);
    // The total counts all matches, not just the 15 on this page.
    expect(hits.total.value).toBe(
      server.plant.incidents.filter(({ priority }) => priority === 'HIGH').length,
    );
  });

  it('matches nested records and the start of phrases', async () => {
    const [{ machineId }] = server.plant.incidents[0].contextInformation.affectedObjects;
    const path = 'contextInformation.affectedObjects';
    const nested = {
      nested: { path, query: { bool: { filter: { term: { [`${path}.machineId`]: machineId } } } } },
    };
    expect((await search('incident-index/incident', { query: nested })).hits.total.value).toBeGreaterThan(0);
    // Only the last word may be unfinished: `pl` stands for the start of `plan`.
    const phrase = { match_phrase_prefix: { summary: { query: 'is behind its pl', max_expansions: 10 } } };
    const found = await search('incident-index/incident', {
      query: { bool: { should: [], filter: [phrase] } },
    });
    expect(found.hits.hits[0]._source.summary).toMatch(/is behind its plan$/);
  });

  it('finds the words of a text wherever they stand, names of machines included', async () => {
    const find = async (text: string) => {
      const { hits } = await search('machine-index/machine', {
        query: { query_string: { query: text } },
        size: 50,
      });
      return hits.hits.map((hit: { _source: Machine }) => hit._source.id);
    };
    const [{ id, name }] = server.plant.machines;
    expect(await find(name)).toEqual([id]);
    // The start of a name in lower case must find it too, and the lone hyphen must not spoil the
    // query.
    expect(await find(`${name.slice(0, 3).toLowerCase()}* -`)).toContain(id);
  });

  it('counts by rule and by day', async () => {
    const { aggregations } = await search('incident-index/incident', {
      size: 0,
      aggs: {
        perRule: {
          terms: { field: 'rule' },
          aggs: {
            last7Days: {
              filter: { range: { incidentTime: { gte: 'now-7d/d' } } },
              aggs: { days: { date_histogram: { field: 'incidentTime', interval: 'day', format: 'E' } } },
            },
          },
        },
      },
    });
    const [largest] = aggregations.perRule.buckets;
    const days = largest.last7Days.days.buckets;
    // Every incident that passes the filter falls on exactly one day, so the days must add up to
    // the filter's own count.
    expect(days.reduce((sum: number, day: { doc_count: number }) => sum + day.doc_count, 0)).toBe(
      largest.last7Days.doc_count,
    );
    expect(days[0].key_as_string).toMatch(/^(Mon|Tue|Wed|Thu|Fri|Sat|Sun)$/);
  });

  it('gives the machine of a maintenance schedule', async () => {
    const query = { term: { factory: 'factory-north' } };
    const { hits } = await search('machine-index/maintenanceSchedule', {
      query: {
        has_parent: { parent_type: 'machine', query, inner_hits: { name: 'machine', _source: ['id'] } },
      },
    });
    // The hits are schedules. The machine each belongs to comes inside it, under the name that
    // `inner_hits` gives.
    expect(hits.hits[0].inner_hits.machine.hits.hits[0]._source.factory).toBe('factory-north');
  });

  it('finds machines in a part of the map, whatever form their locations have', async () => {
    const north = { top_left: { lat: 53.6, lon: 9.8 }, bottom_right: { lat: 53.5, lon: 10 } };
    const { hits } = await search('machine-index/machine', {
      query: { bool: { filter: [{ geo_bounding_box: { geoLocation: north } }] } },
      size: 50,
    });
    const found: Machine[] = hits.hits.map((hit: { _source: Machine }) => hit._source);
    // Comparing sets also fails when nothing is found. The next check needs both forms of location
    // among the machines found, text and object.
    expect(new Set(found.map(({ factory }) => factory))).toEqual(new Set(['factory-north']));
    expect(new Set(found.map(({ geoLocation }) => typeof geoLocation))).toEqual(
      new Set(['string', 'object']),
    );
  });

  it('refuses queries that it does not know', async () => {
    const response = await request(`${REST}/search/incident-index/incident/_search`, {
      method: 'POST',
      body: { query: { script: {} } },
    });
    expect([response.status, (await response.json()).detail]).toEqual([400, 'unknown query [script]']);
  });
});

it('draws the plant and its surroundings', async () => {
  // Zoom, column and row. At zoom 14 the world has 16384 columns, so column 8644 begins near
  // longitude 9.93.
  const tile = await request(`${REST}/tiles/14/8644/5281`);
  expect(tile.headers.get('Content-Type')).toBe('image/svg+xml');
  expect(await tile.text()).toContain('Northquay Works');
});

it('lives on: machines fail and recover, incidents appear, sensors measure', () => {
  const start = Date.now();
  const plant = new Plant(2, start);
  const count = plant.incidents.length;
  // Eight hours pass in one call, without waiting.
  plant.live(start + 8 * HOUR);

  const events = plant.metrics.filter(({ eventTime }) => eventTime > start);
  expect(new Set(events.map(({ type }) => type))).toEqual(new Set(['SENSOR', 'KPI', 'STATE', 'PRODUCT']));
  const stops = events.filter(({ textValue }) => textValue === 'DOWN');
  // Relies on new incidents being added at the end of the list.
  const newIncidents = plant.incidents.slice(count);
  const reports = newIncidents.filter(({ rule }) => rule === 'Machine down');
  expect(reports.length).toBeGreaterThanOrEqual(stops.length);
  expect(reports.map(({ state }) => state)).toContain('RESOLVED');
  expect(newIncidents.length).toBeGreaterThan(reports.length);

  // Readings of the last minutes are close, older ones thinned out.
  const [{ id, entityId }] = events;
  const times = events.filter((event) => event.id === id && event.entityId === entityId);
  // The last 0.1 of 8 hours, which is 6 minutes. More than 30 readings there lie under 12 seconds
  // apart on average; at that pace the whole span would have over 2400, so fewer than 1000 means
  // that older ones were dropped.
  const near = times.filter(({ eventTime }) => eventTime > start + 7.9 * HOUR);
  expect(near.length).toBeGreaterThan(30);
  expect(times.length).toBeLessThan(1000);
});
