/*
 * Checks the screen that draws a machine's sensor values over time. Some tests build its view
 * model by hand to look at it while it is loading; others reach it through the app, where
 * openSensors returns the view model bound to the page. Between them they cover live values,
 * longer periods, a server that fails or is away, and the texts of the tooltip. They share one
 * signed-in app, so a test that changes the server or the language has to put it back.
 */
import ko from 'knockout';
import { beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { Application } from '../app';
import { setLanguage } from '../language';
import type MachineSensors from '../modules/machines/machineSensors';
import {
  comeBackAfter,
  expectScreen,
  find,
  loseText,
  signIn,
  startApp,
  tellServer,
  waitFor,
  whenReady,
} from './app-page';

let App: Application;

beforeAll(async () => {
  await startApp();
  await signIn('olga');
  App = (await import('../app')).default;
  // Not every incident has to name a machine, and the list of affected objects may be empty. The
  // first one that does becomes the current object.
  const incidents = await App.getService('incidents-es').findIncidents('', 0, 300);
  const incident = incidents.find(
    ({ contextInformation }) => contextInformation.affectedObjects[0]?.machineId,
  );
  App.setCurrentObject('incident', incident ?? null);
});

it('does not say that there is nothing before it knows', async () => {
  const { default: Sensors } = await import('../modules/machines/machineSensors');
  const sensors = new Sensors();
  // Not awaited yet, so that the state during loading can be checked: no chart, but no claim that
  // there is nothing either.
  const isLoaded = sensors.handleBindingsApplied();
  expect(sensors.hidesChart()).toBe(true);
  await isLoaded;
  expect(sensors.hidesChart()).toBe(false);
  sensors.dispose();
});

it('reads nothing for somebody who has left before it knew the sensors', async () => {
  const { default: Sensors } = await import('../modules/machines/machineSensors');
  const sensors = new Sensors();
  const isLoaded = sensors.handleBindingsApplied();
  // Leaves while the sensors are still being read. An interval started after that would go on with
  // nobody left to stop it.
  sensors.dispose();
  await isLoaded;
  expect(sensors.interval).toBeNull();
});

it('can be asked for again when they are lost on the way', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const giveBack = loseText('machines/machineSensors.html');
  App.goTo('machines');
  await expectScreen('Registered');
  find('.machine-tabs #sensors a').click();
  await expectScreen('A part of the app could not be loaded.');
  // The text has to be available again before the button asks for it.
  giveBack();
  find('.notice button').click();
  await expectScreen('Filters');
  App.goBack();
  await expectScreen('Organizations');
});

async function openSensors(): Promise<MachineSensors> {
  App.goTo('machines');
  await expectScreen('Registered');
  find('.machine-tabs #sensors a').click();
  await expectScreen('Filters');
  const sensors: MachineSensors = ko.dataFor(find('.sensors'));
  // While series is still undefined the comparison fails, and waitFor tries again. So whoever gets
  // the view model finds at least one curve in it.
  await waitFor(() => expect(sensors.series()?.length).toBeGreaterThan(0));
  await whenReady();
  return sensors;
}

it('shows what the first sensor measures now, until the user leaves', async () => {
  const sensors = await openSensors();
  const [first] = sensors.series() ?? [];
  expect(first.name).toBe(sensors.attributes()[0].label);
  expect(first.items.length).toBeGreaterThan(50);
  expect(find('#sensor-chart').textContent).toContain(first.name);
  // Live values are read at an interval, which has to be gone once the screen is left.
  expect(sensors.interval).not.toBeNull();
  App.goBack();
  await expectScreen('Organizations');
  expect(sensors.interval).toBeNull();
});

it('adds what has happened to the machine, over the chosen period', async () => {
  const sensors = await openSensors();
  sensors.toggleShowFilters();
  await whenReady();
  find<HTMLElementTagNameMap['zq-combobox-one']>('#sensor-time-window')._selectItemByValue('WEEK');
  for (const box of find('#enabledCheckboxset').querySelectorAll('input')) box.click();
  // The second curve comes from one of the boxes; the others add marks to the time axis. A whole
  // week is not read live, so the interval ends.
  await waitFor(() => expect(sensors.series()).toHaveLength(2));
  expect(sensors.interval).toBeNull();
  const { referenceObjects } = sensors.xAxisData() as { referenceObjects: { id: string }[] };
  // The ids begin with their kind, as "stateChanges-1" does with "stateChanges". A set keeps the
  // order of first appearance, so the comparison also checks which kind comes first.
  const kinds = new Set(referenceObjects.map(({ id }) => id.split('-')[0]));
  expect([...kinds]).toEqual(['productsManufactured', 'stateChanges']);
});

it('draws the chart as low as a phone needs it beside the filters', async () => {
  const sensors = await openSensors();
  sensors.toggleShowFilters();
  await page.viewport(390, 600);
  // Gives the size back even when the test fails.
  onTestFinished(() => page.viewport(414, 896));
  // Safari counts what is drawn as the chart's content, which must not keep it high.
  const drawing = document.createElement('div');
  // 30rem are 480 pixels at a root size of 16. The chart has to stay at 288 all the same.
  drawing.style.height = '30rem';
  const chart = find('#sensor-chart');
  chart.append(drawing);
  expect(chart.offsetHeight).toBe(288);
});

it('shows a long time with its peaks, though the server gives only so many values at once', async () => {
  const { MachineHistory } = await import('../modules/machines/machineHistory');
  const [now, peak] = [25_000, 12_345];
  // Answers with one value per millisecond, both ends left out, and no more than the limit. From 0
  // to 25,000 there are 24,999 values, so at the default limit of 10,000 it takes at least three
  // requests to get them all.
  const service = vi
    .spyOn(App.getService('machine-es'), 'getMachineKpiHistory')
    .mockImplementation(async (_machine, id, since, until, limit = 10_000) =>
      Array.from({ length: Math.min(until - since - 1, limit) }, (_, i) => ({
        time: since + i + 1,
        // Among them is what was found in them.
        data: { [id]: { [peak]: 9, 777: true }[since + i + 1] ?? 5 },
      })),
    );
  const values = (await new MachineHistory('machine-1', now).read(['power'], now)).get('power') ?? [];
  // Thinning out must keep the single 9 among the fives, at its own time of 12,345.
  expect(values.filter(({ data }) => data.power === 9).map(({ time }) => time)).toEqual([peak]);
  // The value true at time 777 is no measurement. Had it been kept, Number would make it 1 and the
  // minimum would not be 5.
  expect(Math.min(...values.map(({ data }) => Number(data.power)))).toBe(5);
  // The end itself is left out, so the newest value is at 24,999. It has to survive, while the
  // whole shrinks to fewer than 1000.
  expect(values.at(-1)?.time).toBe(now - 1);
  expect(values.length).toBeLessThan(1000);
  service.mockRestore();
});

it('keeps the curve when the server fails, and says so', async () => {
  const sensors = await openSensors();
  // Live values would come in between.
  sensors.periodsValue('WEEK');
  await sensors.fetchMetrics();
  const before = sensors.series();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await tellServer({ failure: 500 });
  // The curve from before must still be there next to the message, not an empty chart.
  await sensors.fetchHistorical();
  expect([sensors.series(), sensors.errorMessage()]).toEqual([before, expect.stringContaining('The server')]);
  await tellServer({});
});

it('reads on for whoever comes back, and keeps what is chosen where that fails at first', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const sensors = await openSensors();
  const chosen = sensors.attributes().map(({ value }) => value);
  sensors.attrValue(chosen);
  sensors.periodsValue('DAY');
  await sensors.fetchMetrics();
  // The right end of the time axis, which tells up to when the values were read.
  const getEnd = () => (sensors.xAxisData() as { max: number }).max;
  const [before, end] = [sensors.series(), getEnd()];
  await tellServer({ away: true });
  comeBackAfter(3_600_000);
  // Tries again twice with the server still away. The curves and the choice have to outlast each
  // failure.
  for (let tries = 0; tries < 2; tries++) {
    await expectScreen("The server can't be reached.");
    expect([sensors.series(), sensors.attrValue()]).toEqual([before, chosen]);
    find('.notice button').click();
    // The message goes at the click itself, so the next wait for it sees the new failure and not
    // the old text.
    expect(sensors.errorMessage()).toBe('');
  }
  await expectScreen("The server can't be reached.");
  await tellServer({});
  comeBackAfter(3_600_000);
  // The axis must have moved on by at least the hour of absence. The curves then have the ids of
  // the chosen sensors, in the same order.
  await waitFor(() => expect(getEnd()).toBeGreaterThanOrEqual(end + 3_600_000));
  expect([sensors.series()?.map(({ id }) => id), sensors.errorMessage()]).toEqual([chosen, '']);
});

it('explains what is under the finger', async () => {
  const { explainItem } = await import('../modules/machines/sensorTooltip');
  // Months count from 0, so 2 is March. The time is local, as is the expected text, so the time
  // zone does not matter.
  const time = new Date(2026, 2, 2, 9, 5).getTime();
  const at = 'Mar 2, 2026 9:05 AM';
  // The beginning of the id decides on the wording. A sensor's id is JSON and its value is rounded
  // to two decimals, 42.125 to 42.13; an item without an id gets no text.
  const cases: [Parameters<typeof explainItem>[0], string][] = [
    [{ id: 'stateChanges-1', label: 'Down', value: time }, `Changed to down at ${at}`],
    [{ id: 'productsManufactured-1', label: 'Cover', low: time, high: time }, `Cover, from ${at} to ${at}`],
    [{ id: 'behindPlan-1', x: time, value: 12.5 }, `Behind plan\n${at}\n12.5%`],
    [{ id: '["power",1]', x: time, y: 42.125 }, `${at}\n42.13`],
    [{ x: time, y: 0 }, ''],
  ];
  for (const [context, text] of cases) expect(explainItem(context)).toBe(text);

  // In the digits of the axes, whichever the browser would take for the language.
  await setLanguage('ar-EG');
  expect(explainItem({ id: '["power",1]', x: time, y: 42.125 })).toContain('42.13');
  await setLanguage('en');
});
