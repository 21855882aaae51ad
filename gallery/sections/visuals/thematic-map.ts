/*
 * Supplies the markup and the view model for thematic maps of plants, counties, states and a hall
 * of its own. A step counter drives the moving data: each renewal raises it and computes plants,
 * rooms, machines and, once loaded, county colours from it. The constructor renews once, starts
 * loading the counties and sets up an interval that renews further while the checkbox is on. The
 * maps follow because their data are observables or providers built on one.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { loadModule } from 'zqs/zqloader';
import 'zqs/zqthematicmap';
import '../../drawing.css';
import { getRampColor, HALL, makePlants, type Plant, ROOMS } from '../../map-data';

const LIVE = ['Press shop', 'Assembly', 'Paint shop'];
/** Where the first machine of each room stands, in metres. */
const MACHINE_CORNERS = [
  [10, 8],
  [72, 8],
  [10, 47],
  [146, 8],
];

export const view = `
<p>
  <label><input type="checkbox" data-bind="checked: isLive" /> New data ten times a second</label>
</p>
<div class="gallery-drawings">
  <figure style="grid-column: 1 / -1">
    <figcaption>Plants in the world: move and zoom, select with Control, [ and ] between markers and links, Shift+0 shows what is selected</figcaption>
    <zq-thematic-map basemap="world" marker-data="[[plants]]" links="[[ways]]" panning="auto" zooming="auto"
      selection-mode="multiple" selection="{{selected}}" hover-behavior="dim" highlight-match="any" style="height: 32rem">
      <template slot="markerTemplate" data-zq-as="plant">
        <zq-thematic-map-marker location="[[plant.data.location]]" x="[[plant.data.x]]" y="[[plant.data.y]]"
          value="[[plant.data.load]]" short-desc="[[plant.data.load + ' % load']]"
          categories="[[[plant.data.load > 70 ? 'busy' : 'idle']]]"
          color="[[plant.data.load > 70 ? '#b84f0b' : '#0a6aa1']]">
        </zq-thematic-map-marker>
      </template>
    </zq-thematic-map>
    <p>Selected: <zq-bind-text value="[[selected().join(', ')]]"></zq-bind-text></p>
  </figure>
  <figure style="grid-column: 1 / -1">
    <figcaption>3,000 counties by value</figcaption>
    <zq-thematic-map basemap="usa" layer="counties" areas="[[counties]]" panning="auto" zooming="auto"
      selection-mode="single" style="height: 32rem"></zq-thematic-map>
  </figure>
  <figure>
    <figcaption>A hall as its own map, with machines</figcaption>
    <zq-thematic-map map-provider="[[hall]]" areas="[[rooms]]" markers="[[machines]]" panning="auto" zooming="auto"
      selection-mode="multiple" animation-on-data-change="auto"></zq-thematic-map>
  </figure>
  <figure>
    <figcaption>Markers of the page's own, where there is data</figcaption>
    <zq-thematic-map basemap="world" marker-data="[[european]]" initial-zooming="auto" panning="auto" zooming="auto"
      selection-mode="single">
      <template slot="markerTemplate" data-zq-as="plant">
        <zq-thematic-map-marker location="[[plant.data.location]]"></zq-thematic-map-marker>
      </template>
      <template slot="markerContentTemplate" data-zq-as="marker" data-zq-default-focus="true"
        data-zq-default-hover="true">
        <svg width="44" height="24">
          <rect width="44" height="24" rx="12" :fill="[[marker.state.selected ? '#b84f0b' : '#0a506b']]"></rect>
          <text x="22" y="16" text-anchor="middle" fill="#fff" font-size="12" data-bind="text: marker.itemData.load">
          </text>
        </svg>
      </template>
    </zq-thematic-map>
  </figure>
  <figure>
    <figcaption>States with their names</figcaption>
    <zq-thematic-map basemap="usa" areas="[[states]]" selection-mode="single"></zq-thematic-map>
  </figure>
  <figure>
    <figcaption>Australia and New Zealand</figcaption>
    <zq-thematic-map basemap="australia" markers="[[southern]]"></zq-thematic-map>
  </figure>
  <figure>
    <figcaption>No data</figcaption>
    <zq-thematic-map basemap="world"></zq-thematic-map>
  </figure>
  <figure>
    <figcaption>No map</figcaption>
    <zq-thematic-map basemap="atlantis" markers="[[southern]]" style="height: 6rem"></zq-thematic-map>
  </figure>
</div>`;

export default class ThematicMapSection {
  readonly isLive = ko.observable(false);
  readonly selected = ko.observable<unknown[]>(['P3']);
  readonly hall = HALL;
  /**
   * Shared by the functions below, so that one renewal gives the plants, rooms and counties the
   * same moment.
   */
  #step = 0;
  /**
   * Has to be declared before the two providers, which take it while the fields are being
   * initialised.
   */
  readonly #rows = ko.observable<Plant[]>(makePlants());

  /**
   * The provider is given the observable itself, not its content, and so follows later changes.
   */
  readonly plants = new ArrayDataProvider(this.#rows, { keyAttributes: 'id' });
  readonly european = new ArrayDataProvider(
    ko.pureComputed(() => this.#rows().filter(({ location }) => location?.startsWith('Europe'))),
    { keyAttributes: 'id' },
  );

  /**
   * The ends refer to ids of plants; the last way ends at coordinates instead, where no plant is
   * needed.
   */
  readonly ways = [
    { id: 'W1', start: { id: 'P1' }, end: { id: 'P37' }, shortDesc: 'Castings, weekly' },
    { id: 'W2', start: { id: 'P1' }, end: { id: 'P44' }, shortDesc: 'Finished goods, daily' },
    { id: 'W3', start: { id: 'P44' }, end: { id: 'P1' }, shortDesc: 'Spare parts, monthly' },
    { id: 'W4', start: { id: 'P1' }, end: { x: 18, y: -34 }, shortDesc: 'To the Cape' },
  ];

  readonly counties = ko.observable<object[]>([]);
  readonly rooms = ko.observable<object[]>([]);
  readonly machines = ko.observable<object[]>([]);
  readonly states = ['CA', 'TX', 'NY', 'FL', 'CO', 'AK', 'HI'].map((location, i) => ({
    location,
    color: getRampColor((i + 1) / 7),
  }));

  readonly southern = [
    { location: 'Australia/Sydney', label: 'Sydney', labelPosition: 'top' as const },
    { location: 'Pacific/Auckland', label: 'Auckland', labelPosition: 'bottom' as const },
    { location: 'AU', shape: 'star', width: 24, height: 24, color: '#b84f0b' },
  ];

  /**
   * The first renewal fills the maps even if the checkbox is never used. The interval keeps
   * ticking while it is off and merely skips the work, so switching it on takes effect within a
   * tenth of a second.
   */
  constructor() {
    this.#renew();
    this.#loadCounties();
    setInterval(() => {
      if (this.isLive()) this.#renew();
    }, 100);
  }

  #renew(): void {
    this.#step += 1;
    const step = this.#step;
    // Starts from `makePlants(1)` rather than from the rows on show, since the step already holds
    // the whole advance. Loads grow by 1, 2 or 3 a step and wrap at 100: at step 5 the third plant
    // goes from 90 to 5.
    this.#rows(
      makePlants(1).map((plant, i) => ({ ...plant, load: (plant.load + step * ((i % 3) + 1)) % 100 })),
    );
    // The colours repeat after 40 steps, about four seconds, with each room 7 steps ahead of the
    // one before. At step 1 the rooms are at 0.025, 0.2 and 0.375.
    this.rooms(LIVE.map((location, i) => ({ location, color: getRampColor(((step + 7 * i) % 40) / 40) })));
    // Three machines to a room, 14 metres apart, move up and down by one metre with odd and even
    // steps. Their ids stay the same, so the map can treat them as moved, not as new.
    this.machines(
      ROOMS.flatMap((room, i) =>
        [0, 1, 2].map((j) => ({
          id: `${room} ${j + 1}`,
          x: MACHINE_CORNERS[i][0] + 14 * j,
          y: MACHINE_CORNERS[i][1] + (step % 2),
          shortDesc: 'Runs',
          shape: 'square',
        })),
      ),
    );
    // An empty list means that the counties have not arrived yet; they are coloured when they do.
    if (this.counties().length > 0) this.#colorCounties(this.#countyIds);
  }

  #countyIds: string[] = [];

  async #loadCounties(): Promise<void> {
    type Module = { default: { paths: Record<string, string> } };
    const { default: counties } = await loadModule<Module>('zqthematicmap-usa-counties');
    this.#countyIds = Object.keys(counties.paths);
    // Uses the step reached in the meantime, so the counties join in at the current state.
    this.#colorCounties(this.#countyIds);
  }

  #colorCounties(ids: readonly string[]): void {
    const step = this.#step;
    this.counties(
      ids.map((location, i) => {
        // Shifts the sine from −1 to 1 into 0 to 1. Colours run in waves of about 251 counties in
        // the order of the ids, and come round after some 63 steps. At step 1 the first county
        // shows 55 %.
        const value = (Math.sin(i / 40 + step / 10) + 1) / 2;
        return { location, color: getRampColor(value), shortDesc: `${Math.round(value * 100)} %` };
      }),
    );
  }
}
