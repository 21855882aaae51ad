/*
 * Runs the search and REST clients of the plant app against the test server at plantUrl, signed in
 * as olga. One launcher and the two search clients are made before the tests and shared by them;
 * the REST clients are made where a test needs them. Most tests read what the server holds, while
 * some write incidents, tasks and production plans whose changes stay on the server for the tests
 * after them. Where a test bends the server, the clock or jQuery's ajax, it sets them back before
 * it ends, since the others use the same ones.
 */
import { beforeAll, describe, expect, it, vi } from 'vitest';
import $ from 'zqs/zqjquery';
import { Launcher, LONGEST_WAIT } from '../launcher';
import type { IncidentCenter } from '../services/elasticsearch/incidentCenter';
import type { MachineES } from '../services/elasticsearch/machineES';
import { ImageCache } from '../services/imageCache';
import type { WorkOrder } from '../services/records';
import type { ProductionReport } from '../services/rest/workOrderRest';
import { plantUrl, tellServer } from './app-page';

/**
 * Milliseconds of a day: 24 * 60 * 60 * 1000. Times are compared with Date.now(), so spans such as
 * 30 * DAY have to be in milliseconds too.
 */
const DAY = 86_400_000;
let incidents: IncidentCenter;
let machines: MachineES;

let launcher: Launcher;

// The imports above bring just the types of the two search clients. Their classes are loaded here,
// once the launcher exists and preload() has finished, so keep this order when adding a client.
beforeAll(async () => {
  launcher = new Launcher(plantUrl, 'olga', 'plant');
  await launcher.preload();
  incidents = new (await import('../services/elasticsearch/incidentCenter')).IncidentCenter();
  machines = new (await import('../services/elasticsearch/machineES')).MachineES();
});

describe('incident queries', () => {
  it('hold a clause for each filter that is set', () => {
    // Without a filter the query matches everything and its filter list is empty. Once a clause is
    // set, "must" is an empty object instead, as the second check shows.
    expect(incidents.getIncidentViewQuery().query).toEqual({ bool: { must: { match_all: {} }, filter: [] } });
    incidents._priorityFilter('HIGH');
    // 'ALL' stands for no restriction, so no clause for the status turns up below.
    incidents._statusFilter('ALL');
    // One date filter gives two range clauses, one for each end, and both ends belong to the
    // range: gte 1 and lte 2.
    incidents._dateFilter({ from: 1, to: 2 });
    // Just the first text of the array gets into the query. The clauses are compared in order, so
    // they have to stand as the filters were set: priority, dates, text.
    incidents._textFilter(['press', 'unused']);
    expect(incidents.getIncidentViewQuery()).toEqual({
      size: 15,
      from: 0,
      sort: [{ incidentTime: 'desc' }],
      query: {
        bool: {
          must: {},
          filter: [
            { term: { priority: 'HIGH' } },
            { range: { incidentTime: { gte: 1 } } },
            { range: { incidentTime: { lte: 2 } } },
            { query_string: { query: 'press' } },
          ],
        },
      },
    });
  });

  it('give those first that have changed last, as the list says', async () => {
    const times = (await incidents.findIncidents('', 0, 50)).map(({ lastModifiedTime }) => lastModifiedTime);
    // toSorted() leaves its array alone. With sort() the array would be compared with itself and
    // the check could not fail.
    expect(times).toEqual(times.toSorted((a, b) => b - a));
  });

  it('find the incidents of a machine', async () => {
    const found = await incidents.getIncidentsByAsset('machine-1');
    // The loop below checks nothing when the list is empty, so an empty answer has to fail here.
    expect(found.length).toBeGreaterThan(0);
    for (const { contextInformation } of found) {
      // An incident can affect several objects; it is enough that one of them is this machine.
      expect(contextInformation.affectedObjects.map(({ machineId }) => machineId)).toContain('machine-1');
    }
  });

  it('give the summary of each rule', async () => {
    const [rule] = await incidents.getIncidentSummary();
    const days = rule.last7DaysHistogram.buckets;
    // The daily counts have to add up to the count of the week: buckets of 2, 0 and 1 need a
    // last7DaysCount of 3. The total also counts older incidents, so it can be larger but not
    // smaller.
    expect(days.reduce((sum, { doc_count }) => sum + doc_count, 0)).toBe(rule.last7DaysCount);
    expect(rule.totalCount).toBeGreaterThanOrEqual(rule.last7DaysCount);
  });
});

// Runs both tests below once for each storage. The first value of a row is for the title alone,
// the second goes to the client as its last argument.
describe.each([
  ['the newer storage', true],
  ['the older storage', false],
])('metrics in %s', (_, isOpenSearch) => {
  it('are counted and listed, oldest first', async () => {
    // Taken once, so that the list and the count below cover the same span.
    const since = Date.now() - 30 * DAY;
    const hits = await machines.getMachineAnomalyHits(undefined, undefined, since, isOpenSearch);
    const times = hits.map(({ eventTime }) => eventTime);
    expect(times).toEqual(times.toSorted((a, b) => a - b));
    // The count comes from a request of its own. A list that was cut short would differ from it
    // here.
    expect(await machines.getMachineAnomalyCount(undefined, since, isOpenSearch)).toBe(hits.length);
    const ofKind = await machines.getMachineAnomalyHits(undefined, [hits[0].id], since, isOpenSearch);
    // Several hits can have the same id, hence the sets: they compare which ids occur and not how
    // often.
    expect(new Set(ofKind.map(({ id }) => id))).toEqual(new Set([hits[0].id]));
  });

  it('give the history of one indicator of one machine', async () => {
    const [machine] = await machines.getFactoryMachines('factory-north');
    const since = Date.now() - DAY;
    // Asks for an indicator that fits the type of whichever machine comes first: 'type-oven' gives
    // 'humidity', 'type-conveyor' gives 'speed', and a type without an entry, such as
    // 'type-press', falls back to 'power'.
    const sensor = { 'type-oven': 'humidity', 'type-conveyor': 'speed' }[machine.typeId] ?? 'power';
    const values = await machines.getMachineKpiHistory(
      machine.id,
      sensor,
      since,
      Date.now(),
      5,
      true,
      isOpenSearch,
    );
    expect(values).toHaveLength(5);
    // The history runs from the newest value to the oldest, the other way round than the anomaly
    // hits above.
    expect(values[0].time).toBeGreaterThan(values[4].time);
    expect(values[0].data[sensor]).toBeTypeOf('number');
  });
});

it('gives the machines of maintenance schedules', async () => {
  const schedules = await machines.getMaintenanceSchedules('factory-north', 0, Date.now() + 90 * DAY);
  // toMatchObject lets the schedule have further fields; what counts here is that the machine's id
  // and name have been added to it.
  expect(schedules[0]).toMatchObject({
    machineId: expect.stringMatching(/^machine-/),
    machineName: expect.any(String),
  });
});

it('tells why a search failed', async () => {
  // Goes to the client below the service methods, so that the test can name a type that doesn't
  // exist.
  const search = machines._client.search({ index: 'machine-index', type: 'none', body: {} });
  const responseJSON = { status: 400, detail: 'no such index [machine-index/none]' };
  // The rejection carries the server's answer, already parsed, so that callers can read the reason
  // from responseJSON.
  await expect(search).rejects.toMatchObject({ responseJSON });
});

it('gives up on a server that is silent, but never on a write', async () => {
  const { IncidentsREST } = await import('../services/rest/incidentsRest');
  // Replaces setTimeout alone and lets the false clock run along with the real one, so that short
  // timers still fire without help.
  vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true });
  try {
    const search = machines.getFactoryMachines('factory-north');
    const write = new IncidentsREST().updateIncident('incident-1', { state: 'OPEN' });
    // No await stands between the two requests and this jump in time. So no answer can be handled
    // before the time limit of the search has passed, however quick the server is.
    vi.advanceTimersByTime(LONGEST_WAIT + 1000);
    // Status 0 with 'timeout' is what jQuery reports when its own limit ends a request. The write,
    // begun at the same moment, has to outlast the jump and bring its record.
    await expect(search).rejects.toMatchObject({ status: 0, statusText: 'timeout' });
    expect((await write).state).toBe('OPEN');
  } finally {
    // Also after a failed check, or the tests that follow would run on the false clock.
    vi.useRealTimers();
  }
});

it('reads the token anew when the server wants another one, but sends no request twice without need', async () => {
  // The server refuses this token. The read below still has to succeed, which it can do only with
  // a new one.
  launcher.csrfToken = 'that of the server before its restart';
  expect(await machines.getFactoryMachines('factory-north')).not.toHaveLength(0);
  const { WorkOrdersREST } = await import('../services/rest/workOrderRest');
  const { items } = await new WorkOrdersREST().getWorkOrders('', 0, 100);
  // Picks an order whose first task has no operators, so that the server refuses olga's comment on
  // it.
  const order = items.find(({ routingTasks }) => !routingTasks[0].operators) as WorkOrder;
  // Set after the reads above, so that their requests aren't among the calls. The spy still lets
  // requests through.
  const sent = vi.spyOn($, 'ajax');
  const comment = new WorkOrdersREST().postRoutingTaskComment(order.routingTasks[0].task, order.id, {
    text: 'Mine.',
  });
  await expect(comment).rejects.toMatchObject({ status: 403 });
  // Counts the requests that hold the comment's text, whatever else was sent meanwhile. A refusal
  // for lack of rights must not lead to a second attempt.
  expect(sent.mock.calls.filter(([settings]) => JSON.stringify(settings).includes('Mine.'))).toHaveLength(1);
  sent.mockRestore();
});

it('shows images of the server from memory, and gives nobody else the authorization', async () => {
  const cache = new ImageCache(launcher.AUTH);
  const address = `${Launcher.HOST}${Launcher.QUILLON_PREFIX}/assetTypes/type-press/image`;
  const image = await cache.getImage(address);
  // The address that the cache gives can be fetched without adding the authorization, as an img
  // element would do it.
  expect(await (await fetch(image)).text()).toMatch(/^<svg/);
  expect(await cache.getImage(address)).toBe(image);
  const others = 'https://images.example/press.png';
  // An address on another host comes back as it is, so the cache doesn't request it with the
  // user's authorization.
  expect(await cache.getImage(others)).toBe(others);
  await expect(cache.getImage(`${address}/none`)).rejects.toThrow('404');
  await cache.dispose();
  // After dispose() the addresses handed out before are dead, so it may be called only when
  // nothing shows them any more.
  await expect(fetch(image)).rejects.toThrow();
});

/** A task that the user works on. */
async function findOperatedTask() {
  const { WorkOrdersREST } = await import('../services/rest/workOrderRest');
  const { items } = await new WorkOrdersREST().getWorkOrders('', 0, 100);
  for (const order of items) {
    // Tasks without operators are passed over. The state isn't looked at, so a task that another
    // test has completed is still found.
    const routingTask = order.routingTasks.find(({ operators }) => operators?.includes('olga'));
    if (routingTask) return { order, routingTask };
  }
  // Fails with a reason here rather than with an undefined task in the test that called.
  throw new Error('There is no task for this user');
}

describe('the REST clients', () => {
  it('read a machine and the floor plans of its factory', async () => {
    const { MachineREST } = await import('../services/rest/machineRest');
    const { FactoryREST } = await import('../services/rest/factoryRest');
    const machine = await new MachineREST().getMachine('machine-1');
    const { floorPlans } = await new FactoryREST().getFactory(machine.factory);
    expect(floorPlans.map(({ name }) => name)).toContain(machine.floorLocation?.name);
  });

  it('change routing tasks and comment on them', async () => {
    const { WorkOrdersREST } = await import('../services/rest/workOrderRest');
    const client = new WorkOrdersREST();
    const { order, routingTask } = await findOperatedTask();
    const [{ id }, { task }] = [order, routingTask];
    const comment = await client.postRoutingTaskComment(task, id, { text: 'Tool changed.' });
    expect(comment).toMatchObject({ text: 'Tool changed.', createdBy: 'olga' });
    // Both calls take the task before the order's id. Both are strings, so the compiler wouldn't
    // notice if they were swapped.
    const updated = await client.updateRoutingTask(task, id, { task, state: 'COMPLETED' });
    expect(updated).toMatchObject({ task, state: 'COMPLETED' });
    // The answer to the change brings the comments too, with the one just posted in first place.
    expect(updated.comments[0]).toEqual(comment);
  });

  it('change incidents, whatever their ids hold', async () => {
    const { IncidentsREST } = await import('../services/rest/incidentsRest');
    const client = new IncidentsREST();
    expect(await client.updateIncident('incident-2', { priority: 'LOW' })).toMatchObject({ priority: 'LOW' });
    const { comments } = await client.updateIncidentComments('incident-2', { text: 'Looked at it.' });
    expect(comments[0]).toMatchObject({ text: 'Looked at it.', createdBy: 'olga' });
    // Put into the path as it is, this id would lead to the work orders. As an id it names no
    // incident, hence the 404.
    await expect(client.getIncidentCount('../workOrders?x=1')).rejects.toMatchObject({ status: 404 });
    // Encoding doesn't help here: encodeURIComponent() leaves dots alone, and browsers resolve
    // ".." in a path. So such an id has to be refused with an error.
    await expect(client.getIncidentCount('..')).rejects.toThrow('".." can\'t be part of a path');
  });

  it('send one change of a record after the other, so that the last one holds', async () => {
    const { IncidentsREST } = await import('../services/rest/incidentsRest');
    const client = new IncidentsREST();
    const sent = vi.spyOn($, 'ajax');
    // Reads the calls anew each time, so that the two checks below see different moments.
    const getMethods = () => sent.mock.calls.map(([settings]) => (settings as JQuery.AjaxSettings).method);
    const answers = [
      client.updateIncident('incident-3', { state: 'CLOSED' }),
      client.updateIncident('incident-3', { state: 'OPEN' }),
      client.updateIncidentComments('incident-3', { text: 'Not yet.' }),
    ];
    // Checked before any await: the first change and the comment have gone out at once, while the
    // second change waits for the answer to the first. Sent together, CLOSED could arrive after
    // OPEN and win.
    expect(getMethods()).toEqual(['PATCH', 'POST']);
    await Promise.all(answers);
    expect(getMethods()).toEqual(['PATCH', 'POST', 'PATCH']);
    sent.mockRestore();
    expect((await incidents.findIncident('incident-3'))?.state).toBe('OPEN');
  });

  it('take nothing but the record for a sign that it was written', async () => {
    const { IncidentsREST } = await import('../services/rest/incidentsRest');
    const { MachineREST } = await import('../services/rest/machineRest');
    const { WorkOrdersREST } = await import('../services/rest/workOrderRest');
    const [client, orders] = [new IncidentsREST(), new WorkOrdersREST()];
    await tellServer({ answer: {} });
    // The server now answers with an empty object. allSettled() waits for all six calls, where
    // all() would stop at the first rejection and let the others run on into the next test.
    const answers = await Promise.allSettled([
      client.updateIncident('incident-1', { state: 'OPEN' }),
      client.updateIncidentComments('incident-1', { text: 'Done.' }),
      orders.updateRoutingTask('task', 'order', { task: 'task', state: 'COMPLETED' }),
      orders.postRoutingTaskComment('task', 'order', { text: 'Done.' }),
      orders.updateProductionPlan('plan', {} as ProductionReport),
      new MachineREST().getMachine('machine-1'),
    ]);
    // Stands before the check, so that a failure doesn't leave the server bent for the tests after
    // it.
    await tellServer({});
    // Six times 'rejected' makes a set of one. A single call that took {} for its record would add
    // 'fulfilled'.
    expect(new Set(answers.map(({ status }) => status))).toEqual(new Set(['rejected']));
  });

  it('report production', async () => {
    const { WorkOrdersREST } = await import('../services/rest/workOrderRest');
    const client = new WorkOrdersREST();
    const { order, routingTask } = await findOperatedTask();
    const [plan] = (await client.getProductionPlan(order.id, routingTask.task, 'olga')).items;
    // A report holds what has been made since the last one, and the server adds it up: with 10 in
    // the plan, reporting 3 gives 13. The quantities that were read must therefore be replaced
    // before the plan goes back.
    const report = { ...plan, actualQuantity: 3, rejectQuantity: 0, scrapQuantity: 0 };
    const updated = await client.updateProductionPlan(plan.id, report);
    expect(updated.actualQuantity).toBe(plan.actualQuantity + 3);
  });

  it('read the sensors of a machine type', async () => {
    const { DataSetsREST } = await import('../services/rest/dataSetsRest');
    const { default: config } = await import('../config');
    const { items } = await new DataSetsREST(config.DATASETS_URL).getDataSetAttributes('type-press', '');
    expect(items.filter(({ layoutType }) => layoutType === 'SENSOR_ATTRIBUTES')).toHaveLength(3);
  });
});
