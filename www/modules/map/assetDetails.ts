import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqlistview';
import App from '../../app';
import type { Fact } from '../../components/details/recordFacts';
import '../../components/details/recordFacts';
import '../../components/incidentRow/incidentRow';
import { loadWithNotice } from '../../components/notices/loadWithNotice';
import { formatTime } from '../../formatTime';
import { getMachineName, type Incident, type Machine } from '../../services/records';

const LATEST_CHANGE_FIRST = (a: Incident, b: Incident) => b.lastModifiedTime - a.lastModifiedTime;

/** An asset of the map, with what has happened to it. */
export default class AssetDetails {
  readonly App = App;
  readonly back = App.goBack;
  readonly asset: Machine;
  readonly name: string;
  readonly incidents = ko.observableArray<Incident>();
  /** New for each answer: there may be thousands, of which the list shows a few. */
  readonly incidentRows = ko.pureComputed(
    () => new ArrayDataProvider(this.incidents(), { keyAttributes: 'id' }),
  );
  readonly loading = ko.observable(true);
  readonly errorMessage = ko.observable('');

  constructor() {
    const asset = App.getCurrentObject('assetRO');
    if (!asset) throw new Error('The details need an asset');
    this.asset = asset;
    this.name = getMachineName(asset);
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

  handleBindingsApplied(): Promise<void> {
    return this.load();
  }

  load = (): Promise<void> =>
    loadWithNotice({ loading: this.loading, failure: this.errorMessage }, async () => {
      const incidents = await App.getService('incidents-es').getIncidentsByAsset(this.asset.id);
      this.incidents(incidents.sort(LATEST_CHANGE_FIRST));
    });

  openIncident = ({ detail }: CustomEvent<{ context: { data: Incident } }>): void => {
    App.setCurrentObject('incident', detail.context.data);
    App.goTo('incidentDetails');
  };
}
