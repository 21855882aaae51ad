/*
 * Starts the app once, signs in, and drives its map with clicks, map moves and faked service
 * answers, comparing the page with the view model behind it. The first tests and the last one call
 * helpers for locations, cluster figures, text widths and floor plans directly. Those in between
 * share the variable screen, which holds the view model bound to the map element. They depend on
 * their order: some go on with the map that an earlier test left open, while others open it
 * themselves after it was left. The app, its services and localStorage last for the whole run, so
 * what a test leaves in them can reach the next.
 */
import { beforeAll, describe, expect, it, vi } from 'vitest';
import type AssetMapClass from '../modules/map/map';
import type { Viewport } from '../services/assetsService';
import type { Incident, Machine } from '../services/records';
import {
  choose,
  comeBackAfter,
  expectScreen,
  find,
  seen,
  signIn,
  startApp,
  tellServer,
  waitFor,
  whenReady,
} from './app-page';

/**
 * The import gives the constructor, so InstanceType is needed to name what it builds. A type-only
 * import is enough, as nothing here calls that constructor.
 */
type AssetMap = InstanceType<typeof AssetMapClass>;

/**
 * Imports on call, not at the top, so that asking for these modules does not evaluate them before
 * the app has started and somebody is signed in. A module that the app has loaded already comes
 * back as the same instance, which is why a spy on a service here also acts on what the app calls.
 */
const load = async () => ({
  App: (await import('../app')).default,
  ko: (await import('knockout')).default,
  geo: await import('../modules/map/geoLocation'),
  figures: await import('../services/KPIs/baseKPI'),
  renderer: (await import('../modules/map/markerRenderer')).markerRenderer,
  assets: (await import('../services/assetsService')).assetsService,
});
/**
 * Filled in beforeAll, so it is still undefined while the tests are being collected. The tables of
 * it.each must not read it; test bodies may.
 */
let modules: Awaited<ReturnType<typeof load>>;

beforeAll(async () => {
  await startApp();
  await signIn('ada');
  modules = await load();
});

/**
 * Throws for an unknown id, so that a misspelt one fails with its name and not later with a
 * property of undefined.
 */
function getKPI(id: string) {
  const kpi = modules.App.getService('KPI').all.find((candidate) => candidate.id === id);
  if (!kpi) throw new Error(`There is no KPI "${id}"`);
  return kpi;
}

/** Machines of which the first ones run. */
function makeMachines(count: number, running: number): Machine[] {
  // Index i runs while it is below running: for 10 and 3, the machines 0 to 2 are RUNNING and 3 to
  // 9 are DOWN. The cast hides that state is the sole property, so this suits code that reads
  // nothing else of a machine.
  return Array.from({ length: count }, (_, i) => ({ state: i < running ? 'RUNNING' : 'DOWN' }) as Machine);
}

// Text and objects are both accepted. Numbers out of range are pulled to the nearest limit, 91 to
// 85 and -200 to -180, while a third part, words or a missing location give undefined and no
// exception.
it.each([
  ['48.1,11.5', { lat: 48.1, lon: 11.5 }],
  [
    { lat: 48.1, lon: 11.5 },
    { lat: 48.1, lon: 11.5 },
  ],
  [
    { lat: 91, lon: -200 },
    { lat: 85, lon: -180 },
  ],
  ['48.1,11.5,3', undefined],
  ['here,there', undefined],
  [undefined, undefined],
])('reads the location %j', (location, expected) => {
  expect(modules.geo.normalizeGeoLocation(location)).toEqual(expected);
});

it('tells viewports apart by more than how computers count', () => {
  // Just the upper latitude varies, so a difference that is found can come from nothing else.
  const at = (lat: number): Viewport => ({
    top_left: { lat, lon: 1 },
    bottom_right: { lat: 0, lon: 2 },
  });
  const { isViewportDifferent } = modules.geo;
  // A strict comparison would tell 0 from 1e-15. Here that still counts as equal and 2e-15 does
  // not, so the tolerance lies between the two.
  expect([isViewportDifferent(at(0), at(1e-15)), isViewportDifferent(at(0), at(2e-15))]).toEqual([
    false,
    true,
  ]);
  // A viewport differs from none at all, but null and undefined both mean none and count as equal.
  expect([isViewportDifferent(at(0), null), isViewportDifferent(null, undefined)]).toEqual([true, false]);
});

describe('a cluster', () => {
  it('shows the share of its machines that run', () => {
    // 3 of 10 machines run, which gives 30 %. The data hold the two parts themselves, 3 and the
    // remaining 7, and not the percentage.
    const figures = modules.figures.describeCluster(getKPI('running'), makeMachines(10, 3));
    expect(figures).toMatchObject({ label: '30', unit: '%', text: null, data: [3, 7] });
  });

  it('shows how many count, and of how many', () => {
    // All 2000 machines are down and all of them count. Both numbers are shortened from 2000 to 2
    // with the unit K, while the data keep the full 2000 and a rest of 0.
    const figures = modules.figures.describeCluster(getKPI('quantity'), makeMachines(2000, 0));
    expect(figures).toMatchObject({
      label: '2',
      unit: 'K',
      text: 'of ',
      label2: '2',
      unit2: 'K',
      data: [2000, 0],
    });
  });

  it('shows the number of its machines where nothing else is asked for', () => {
    // Without a KPI the cluster has to look as it does with the total. The data are 1 and 0, not
    // 12 and 0: there is one undivided part, however many machines there are.
    for (const kpi of [null, getKPI('total')]) {
      const figures = modules.figures.describeCluster(kpi, makeMachines(12, 0));
      expect(figures).toMatchObject({ label: '12', text: null, data: [1, 0] });
    }
  });
});

it('cuts texts to the width that they may take', () => {
  // Taken off its object and called bare, so it must not rely on this.
  const { getTruncatedText } = modules.renderer;
  const whole = getTruncatedText('Assembly robot 31', 1000, 'map-title');
  expect(whole.text).toBe('Assembly robot 31');
  // One less than the measured width is the smallest shortage that forces a cut. Measuring first
  // keeps the test independent of the font; for the same reason the pattern leaves open how many
  // letters after "rob" remain.
  const cut = getTruncatedText('Assembly robot 31', whole.width - 1, 'map-title');
  expect(cut.text).toMatch(/^Assembly rob.*…$/);
  expect(cut.width).toBeLessThan(whole.width);
  // Where not even one letter fits, the ellipsis stays, so the result is not empty.
  expect(getTruncatedText('ab', 1, 'map-title').text).toBe('…');
  // No measured text may stay behind in this element of the page.
  expect(find('#dummyText').textContent).toBe('');
});

describe('the map', () => {
  // Set anew whenever the map is opened, because the view model of an earlier visit may have been
  // disposed of.
  let screen: AssetMap;

  // The order matters: the element must be on the page before Knockout can tell which view model
  // is bound to it, and the markers come later still, with the answer of a search. It fails where
  // no marker appears, so tests that expect none at first choose the map themselves.
  async function openMap(): Promise<void> {
    await choose('map');
    await expectScreen('Asset map');
    screen = modules.ko.dataFor(find('#asset-map'));
    await waitFor(() => expect(screen._markersArray.length).toBeGreaterThan(0));
    await whenReady();
  }

  async function leave(): Promise<void> {
    await choose('about');
    await expectScreen('Signed in as');
  }

  /** Details have no menu. */
  async function leaveDetails(): Promise<void> {
    modules.App.goTo('about');
    await expectScreen('Signed in as');
  }

  it('shows the machines, also when some have no place on it', async () => {
    // Valid JSON without a usable position. It has to be stored before the map opens, and the map
    // must still come up with machines on it.
    localStorage.setItem('cachedMap', '{"lat":null,"lng":"x"}');
    await openMap();
    const all = await modules.App.getService('machine-es').findMachines([]);
    // Fewer than the service knows in all, since machines without a place are left out. The total
    // on the page has to match the markers, not the full list.
    expect(screen.assets().length).toBeLessThan(all.length);
    expect(find('#kpi-total').textContent).toContain(`${screen._markersArray.length}`);
    expect(document.querySelectorAll('.leaflet-marker-icon').length).toBeGreaterThan(0);
    expect(find('#asset-map')).toMatchObject({ role: 'region', ariaLabel: 'Asset map' });
    expect(find('.map-page .notice').checkVisibility()).toBe(false);
  });

  it('colours its markers by the chosen KPI', async () => {
    find('#kpi-running').click();
    await waitFor(() => expect(screen._ringColor).toBe('#00745a'));
    // Builds an icon for a machine without putting it on the map, and counts its circles. The
    // running machine gets two and the one that is down gets one, hence 2 and 1 for the pair.
    const countRings = (asset: Machine) =>
      screen.createDefaultAssetIcon(getKPI('running'), asset).createIcon().querySelectorAll('circle').length;
    // The one in the KPI's colour lies over the black one.
    expect(makeMachines(2, 1).map(countRings)).toEqual([2, 1]);
    // Goes back to the total, so that the tests after this one do not start with another KPI.
    find('#kpi-total').click();
  });

  it('cuts off no marker of a cluster that opens on a phone on its side', async () => {
    const map = find('#asset-map');
    // Neither growing nor shrinking, the map becomes exactly 240 pixels high. Leaflet remembers
    // its size, so the next step waits until it has noticed the change; fitting the machines
    // earlier would reckon with the old height.
    map.style.flex = '0 0 240px';
    await waitFor(() => expect(screen._map?.getSize().y).toBe(240));
    await screen.showAllAssets();
    const cluster = find('.leaflet-marker-icon');
    // Listens before the click, since a moveend that fires before anybody listens would be missed
    // and the test would wait in vain.
    const hasMoved = new Promise((resolve) => screen._map?.once('moveend', resolve));
    cluster.click();
    await hasMoved;
    // The cluster's label ends with the name of its factory, which picks out the markers that were
    // in it. Their places are turned into pixels from the upper edge of the map. If there were no
    // map, the 0 would fail the check for the margin below.
    const heights = screen._markersArray
      .filter(({ asset }) => cluster.ariaLabel?.endsWith(asset.factory))
      .map((marker) => screen._map?.latLngToContainerPoint(marker.getLatLng()).y ?? 0);
    // Without this, an empty list would pass the next check. That one wants 40 pixels free at both
    // edges: from 40 to 200 of the 240.
    expect(heights.length).toBeGreaterThan(1);
    expect(heights.filter((y) => y < 40 || y > 200)).toEqual([]);
    map.style.flex = '';
  });

  it('shows the machines when a key figure fails, and says which', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    // Hides the outer load within this test. It is the loading of one KPI that is held back and
    // then fails, while the others load as usual.
    const load = vi.spyOn(getKPI('behindPlan'), 'load');
    let answer = () => {};
    // The first call gets a promise that stays open until answer is called. The executor runs at
    // once, so answer is already the real resolve function when the search begins.
    load.mockReturnValueOnce(
      new Promise((resolve) => {
        answer = resolve;
      }),
    );
    // Started before the failure is set up, so that it takes the promise held back above. The
    // loads after it are rejected with status 500.
    const earlier = modules.assets.findAssets();
    load.mockRejectedValue({ status: 500 });
    await screen.updateAssets();
    await expectScreen('Not loaded: Behind plan');
    // An earlier search, which had all figures, is answered only now.
    answer();
    await earlier;
    expect(screen._markersArray.length).toBeGreaterThan(0);
    // The late answer of the earlier search must not bring the failed figure back: it stays a
    // dash, while a figure that did load still shows its percentage.
    expect(['behindPlan', 'running'].map((id) => screen.summarize(getKPI(id)))).toEqual([
      '–',
      expect.stringMatching(/^\d+%$/),
    ]);
    // The real load has to be back before the button asks again, or the second try would fail too.
    load.mockRestore();
    find('.kpi-missing button').click();
    await waitFor(() => expect(document.querySelector('.kpi-missing')).toBeNull());
  });

  it('shows what has changed when it is chosen again, and stays as it is when that fails', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    // The map searches by itself, too, once it has taken up the room of what stood above it. Then nothing is read again.
    await waitFor(() => expect(screen._map?.getSize().y).toBe(screen._map?.getContainer().clientHeight));
    const rows = screen.assets();
    // Hides the imported find for the rest of this test. The real rows were taken just before, so
    // the faked service answers with machines that the map can place.
    const find = vi.spyOn(modules.assets, 'findAssets').mockResolvedValue(rows);
    screen.updateAssetsServiceViewport();
    await screen.updateAssets();
    // One machine that is down is the whole answer now. A quantity of 1 on the map therefore
    // proves that choosing it again has read and drawn anew.
    find.mockResolvedValue([{ ...rows[0], state: 'DOWN' }]);
    const center = screen._map?.getCenter();
    await choose('map');
    await waitFor(() => expect(screen.summarize(getKPI('quantity'))).toBe('1'));
    // The reset also drops the calls counted so far, so the wait below ends with the call made by
    // this second choice, not with an older one.
    find.mockReset().mockRejectedValue({ status: 0 });
    await choose('map');
    await waitFor(() => expect(find).toHaveBeenCalled());
    // Once the failed search is over, the checks can tell that nothing has changed. Made earlier,
    // they would pass before anything had happened.
    await whenReady();
    expect([screen.summarize(getKPI('quantity')), screen.errorMessage()]).toEqual(['1', '']);
    expect(screen._map?.getCenter()).toEqual(center);
    // The real search comes back first and fills the map again, because the next test starts from
    // what is shown now.
    find.mockRestore();
    await screen.updateAssets();
  });

  it('shows what has changed to whoever comes back after a while, also where the first try fails', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const [rows, markers] = [screen.assets(), screen._markersArray];
    const find = vi.spyOn(modules.assets, 'findAssets').mockRejectedValueOnce({ status: 0 });
    // Being away for 50 seconds is too short to search again; an hour is long enough.
    comeBackAfter(50_000);
    expect(find).not.toHaveBeenCalled();
    comeBackAfter(3_600_000);
    // The recorded result is the promise that the service returned. Waiting for its rejection
    // makes sure that the failure has reached the map before its markers are compared.
    await expect(find.mock.results[0].value).rejects.toEqual({ status: 0 });
    await whenReady();
    expect([screen._markersArray, screen.errorMessage()]).toEqual([markers, '']);
    find.mockResolvedValue([{ ...rows[0], state: 'DOWN' }]);
    // After a failed try, one second away is enough for another. After the successful one it is
    // not, so the count stays at two: the failure and the success.
    comeBackAfter(1000);
    await waitFor(() => expect(screen.summarize(getKPI('quantity'))).toBe('1'));
    comeBackAfter(1000);
    expect(find).toHaveBeenCalledTimes(2);
    find.mockRestore();
    await screen.updateAssets();
  });

  it('stays as it is for whoever has only lost the connection, since an opened group would close', () => {
    const find = vi.spyOn(modules.assets, 'findAssets');
    const [line, clock] = [vi.spyOn(navigator, 'onLine', 'get'), vi.spyOn(Date, 'now')];
    line.mockReturnValue(false);
    dispatchEvent(new Event('offline'));
    line.mockReturnValue(true);
    // The argument is worked out before the fake takes effect, so it is the present time plus one
    // hour. That is as long as the absence which did lead to a search in the test before; here
    // just the connection was gone.
    clock.mockReturnValue(Date.now() + 3_600_000);
    dispatchEvent(new Event('online'));
    expect(find).not.toHaveBeenCalled();
    for (const spy of [find, line, clock]) spy.mockRestore();
  });

  it('opens a machine with what has happened to it, which is there also for whoever comes back without a line', async () => {
    const [marker] = screen._markersArray;
    // Fires Leaflet's own event, which also reaches a marker that is hidden in a cluster and has
    // no element to click.
    marker.fire('click');
    await expectScreen(marker.asset.description);
    expect(modules.App.getCurrentObject('asset-type')?.name).toBe(marker.asset.type);
    // The click stands inside waitFor, as it throws and is tried again until the list has a row.
    await waitFor(() => find('#asset-details .list-row').click());
    await expectScreen('Occurrences');
    const incident = modules.App.getCurrentObject('incident') as Incident;
    // Hands the app a changed incident as if the server had sent it. With the server away
    // afterwards, the new summary in the list can come from nowhere else but the app.
    modules.App.takeAnswer('incident', { ...incident, summary: 'Changed there' });
    await tellServer({ away: true });
    history.back();
    await expectScreen("The server can't be reached.");
    const row = find('#asset-details .list-row');
    expect(row.checkVisibility()).toBe(true);
    expect(row.textContent).toContain('Changed there');

    // Nor do the incidents move under the finger of who scrolls down to them. Those above them are offered.
    await tellServer({});
    const service = modules.App.getService('incidents-es');
    const incidents = await service.getIncidentsByAsset(marker.asset.id);
    const latest = { ...incidents[0], id: 'latest', summary: 'Come meanwhile', lastModifiedTime: Date.now() };
    // Just the next read gets the additional incident at the top; later ones go to the real
    // service again.
    const read = vi.spyOn(service, 'getIncidentsByAsset').mockResolvedValueOnce([latest, ...incidents]);
    find('.notice button').click();
    // The wheel tells the page that somebody is scrolling, so the rows have to stay where they are
    // when the answer comes.
    find('#asset-details .facts').dispatchEvent(new WheelEvent('wheel', { bubbles: true }));
    // The text set by hand disappears once the server's own summary is back, which shows that the
    // answer has been taken in. The first row must still be the same element, with the newcomer
    // offered by a button and not put above it.
    await waitFor(() => expect(seen()).not.toContain('Changed there'));
    expect(find('#asset-details .list-row')).toBe(row);
    await waitFor(() => find('#asset-details .new-rows button'));
    // As on a phone on its side.
    const details = find('#asset-details');
    details.style.flex = '0 0 240px';
    // Starts at the lower end, so that a scroll position of 0 afterwards shows that the button led
    // up to the new row.
    details.scrollTop = details.scrollHeight;
    find('#asset-details .new-rows button').click();
    await waitFor(() => expect(find('#asset-details .list-row').textContent).toContain('Come meanwhile'));
    await whenReady();
    expect(details.scrollTop).toBe(0);
    read.mockRestore();
    await leaveDetails();
  });

  it('opens a machine by key', async () => {
    await openMap();
    const [marker] = screen._markersArray;
    // Leaflet wraps the browser's event, so the key is handed over inside originalEvent.
    marker.fire('keypress', { originalEvent: { key: 'Enter' } });
    await expectScreen(marker.asset.description);
    await leaveDetails();
  });

  it('remembers its view, and listens to nothing after it has gone', async () => {
    await openMap();
    // Without animation the view is in place at once, so leaving right afterwards stores the final
    // zoom and not one on the way.
    screen._map?.setView([50, 10], 7, { animate: false });
    await leave();
    expect(JSON.parse(localStorage.getItem('cachedMap') ?? '')).toMatchObject({ zoom: 7 });
    const search = vi.spyOn(modules.assets, 'findAssets');
    // Both values belong to the service and outlive the screen. A subscription that was still
    // alive would search again as soon as they change.
    modules.assets.viewport(null);
    modules.assets.queryFilter({ match_all: {} });
    expect(search).not.toHaveBeenCalled();
    // Disposing of it once more after the screen has gone must not throw.
    expect(() => screen.dispose()).not.toThrow();
    await openMap();
    expect(screen._map?.getZoom()).toBe(7);
    await leave();
  });

  it('remembers its view when the page is left, and is still there when the browser has kept that', async () => {
    await openMap();
    // Zoom 6 differs from the 7 stored by the test before, so an old entry cannot pass for a new
    // one.
    screen._map?.setView([50, 10], 6, { animate: false });
    for (const type of ['beforeunload', 'pagehide']) dispatchEvent(new Event(type));
    expect(JSON.parse(localStorage.getItem('cachedMap') ?? '')).toMatchObject({ zoom: 6 });
    // A browser can keep a page that is left and show it again without loading it, so storing the
    // view must not take the map apart.
    expect(find('#asset-map .leaflet-control-zoom').checkVisibility()).toBe(true);
    await leave();
  });

  it('shows the machines of where it is moved to while those of the last visit’s place are being read', async () => {
    localStorage.setItem('cachedMap', '{"lat":50,"lng":10,"zoom":6}');
    let answer = (_assets: Machine[]) => {};
    const first = new Promise<Machine[]>((resolve) => {
      answer = resolve;
    });
    // Where an earlier spy on this method is still in place, spyOn returns it with its calls.
    // Clearing them makes the wait below stand for the first search of this visit, which then
    // hangs until answer is called.
    const search = vi.spyOn(modules.assets, 'findAssets').mockClear().mockReturnValueOnce(first);
    await choose('map');
    await waitFor(() => expect(search).toHaveBeenCalled());
    screen = modules.ko.dataFor(find('#asset-map'));
    // Moving the map starts a second search, which gets a real answer because the held promise was
    // good for one call. Its markers have to appear while the first is still open.
    screen._map?.setView([50, 10], 4, { animate: false });
    await waitFor(() => expect(screen._markersArray.length).toBeGreaterThan(0));
    answer([]);
    await leave();
  });

  it('leads back to the machines from where there are none', async () => {
    await openMap();
    // A place without machines, close enough that none comes into view at the edges.
    screen._map?.setView([-40, -120], 12, { animate: false });
    await expectScreen('There are no machines in this part of the map.');
    find('.map-page .notice button').click();
    await waitFor(() => expect(document.querySelector('.leaflet-marker-icon')).not.toBeNull());
    await leave();
  });

  it('finds the machines when the world is smaller than the display', async () => {
    await openMap();
    const search = vi.spyOn(modules.assets, 'findAssets');
    // At zoom 0 Leaflet draws the world 256 pixels wide, so on a larger display the edges lie
    // beyond the last degree of longitude. The search must still get an answer, without an error
    // message.
    screen._map?.setView([0, 0], 0, { animate: false });
    await waitFor(() => expect(search).toHaveResolved());
    expect(screen.errorMessage()).toBe('');
    await leave();
  });

  it('says when the phone can not be found', async () => {
    await openMap();
    const alert = vi.fn();
    // Stands in for the bridge of the phone app, so the message can be read from the spy. It is
    // deleted at the end, as window outlives the test.
    window.phoneBridge = { alert };
    // Calls the failure callback at once. Code 1 means that the permission was denied.
    vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation((_, fail) =>
      fail?.({ code: 1 } as GeolocationPositionError),
    );
    find('.center-location-control').click();
    await waitFor(() => expect(alert).toHaveBeenCalled());
    expect(alert.mock.calls[0][0]).toContain('Your position could not be found.');
    delete window.phoneBridge;
    await leave();
  });
});

it('finds the place on a floor plan', async () => {
  const { findPlace, placeFloorPlans } = await import('../modules/machines/floorPlanLayout');
  const size = { width: 100, height: 50, image: '' };
  const plans = placeFloorPlans([
    { name: 'A', row: 0, col: 0, ...size },
    { name: 'B', row: 1, col: 1, ...size },
  ]);
  // The corners are taken from the layout and not worked out here. A point 5 to the right of and 7
  // above the lower corner of B comes back as lng 5 and lat 7, counted within B.
  const { x1, x2, y1, y2 } = plans[1];
  expect(findPlace(plans, y1 + 7, x1 + 5)).toEqual({ name: 'B', lat: 7, lng: 5, row: 1, col: 1 });
  // The lower edges belong to a plan and the upper ones do not, so a point on a line between two
  // plans would not count for both.
  expect(findPlace(plans, y1, x1)?.name).toBe('B');
  expect([findPlace(plans, y2, x1), findPlace(plans, y1, x2)]).toEqual([null, null]);
});
