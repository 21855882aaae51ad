import 'zqs/zqbutton';
import 'zqs/zqlistview';
import App from '../../app';
import type { Fact } from '../../components/details/recordFacts';
import '../../components/details/recordFacts';
import '../../components/incidentRow/incidentRow';
import { NewRows } from '../../components/lists/newRows';
import { formatTime } from '../../formatTime';
import { PAGE_SIZE, PagedRows } from '../../services/pagedRows';
import { getMachineName, type Incident, isOlder, type Machine } from '../../services/records';

const LATEST_CHANGE_FIRST = (a: Incident, b: Incident) => b.lastModifiedTime - a.lastModifiedTime;

/** The latest answer of the server. Whoever comes back from an incident finds it at once, also without a connection. */
let known: { asset: string; incidents: Incident[] } | undefined;

// What was changed there shows at once, too.
App.followAnswers('incident', (incident) => {
  const incidents = known?.incidents ?? [];
  const place = incidents.findIndex(({ id }) => id === incident.id);
  if (place >= 0 && !isOlder(incident, incidents[place])) incidents[place] = incident;
});

/** An asset of the map, with what has happened to it. */
export default class AssetDetails {
  readonly App = App;
  readonly back = App.goBack;
  readonly asset: Machine;
  readonly name: string;
  readonly rows = new PagedRows<Incident>((offset, size) => this.#read(offset, size));
  readonly newRows = new NewRows(this.rows);
  /** The server gives them all at once: there may be thousands, of which the list shows a few. */
  #all?: Incident[];

  constructor() {
    const asset = App.getCurrentObject('assetRO');
    if (!asset) throw new Error('The details need an asset');
    this.asset = asset;
    this.name = getMachineName(asset);
    if (known?.asset !== asset.id) return;
    this.#all = known.incidents;
    this.rows.restart(this.#all.slice(0, PAGE_SIZE));
    this.newRows.renew();
  }

  get facts(): Fact[] {
    const { type, description, factory, state, lastModifiedTime } = this.asset;
    return [
      { name: 'state', text: App.translateWord(state) },
      { name: 'type', text: App.getCurrentObject('asset-type')?.name ?? type },
      { name: 'description', text: description },
      { name: 'factory', text: factory },
      { name: 'lastModifiedTime', text: formatTime(lastModifiedTime) },
    ];
  }

  async #read(offset: number, size: number): Promise<Incident[]> {
    if (offset === 0 || !this.#all) {
      const incidents = await App.getService('incidents-es').getIncidentsByAsset(this.asset.id);
      this.#all = incidents.sort(LATEST_CHANGE_FIRST);
      known = { asset: this.asset.id, incidents };
    }
    return this.#all.slice(offset, offset + size);
  }

  showNewRows = (): void => {
    // The page scrolls, not the list, and would stay somewhere below them.
    document.getElementById('asset-details')?.scrollTo({ top: 0 });
    this.newRows.show();
  };

  openIncident = ({ detail }: CustomEvent<{ context: { data: Incident } }>): void => {
    App.setCurrentObject('incident', detail.context.data);
    App.goTo('incidentDetails');
  };
}
