import ko from 'knockout';
import { LatLngBounds, type Map as LeafletMap, Marker } from 'leaflet';
import type { MarkerCluster } from 'leaflet.markercluster';
import 'zqs/zqbutton';
import App from '../../app';
import { explainFailure, type Failure } from '../../failures';
import { joinFacts } from '../../joinFacts';
import { getPhoneBridge, getPosition } from '../../phone';
import { cameBack } from '../../presence';
import { assetsService } from '../../services/assetsService';
import { type BaseKPI, describeCluster, rate } from '../../services/KPIs/baseKPI';
import { type AssetType, getMachineName, type Machine } from '../../services/records';
import { createClusters } from './assetClusters';
import { AssetMarker } from './assetMarker';
import { loadAssetTypes } from './assetTypes';
import { cacheView, readCachedView } from './cachedView';
import { createMap, MARKER_ROOM } from './createMap';
import type { ElementIcon } from './elementIcon';
import { isViewportDifferent, makeViewport, normalizeGeoLocation } from './geoLocation';
import { markerRenderer } from './markerRenderer';
import { ServerTileLayer } from './tileLayer';

/** Milliseconds in which the bar of KPIs takes on the style of a choice. */
const STYLE_DELAY = 100;
/** How far beyond the edges assets are searched for, so that they are there when the map is moved. */
const MARGIN = 0.2;
/** Milliseconds. After a shorter absence all stays: markers would come anew, and an opened group close. */
const LONG_ABSENCE = 60_000;

/** The assets of the plant on a map, rated by a key performance indicator. */
export default class AssetMap {
  readonly App = App;
  readonly showNav = App.showNavigation;
  readonly primaryKPI = assetsService.primaryKPI;
  readonly kpis = App.getService('KPI').all;
  readonly missingKPIs = App.getService('KPI').missing;
  /** Those that have a place on the map. */
  readonly assets = ko.observableArray<Machine>();
  readonly showLoading = ko.observable(true);
  readonly errorMessage = ko.observable('');
  /** Absent until they are loaded. */
  assetTypes?: AssetType[];

  _map: LeafletMap | null = null;
  _markersArray: AssetMarker[] = [];
  _ringColor = '#000000';
  /** What is on the map besides the assets: where the phone was found. */
  _savedGeoLayers: Marker[] = [];
  _primaryKPIsubscribe?: ko.Subscription;
  _queryFilterSubscribe?: ko.Subscription;
  _locationFilterSubscribe?: ko.Subscription;
  _viewportSubscribe?: ko.Subscription;
  readonly #missingSubscription = this.missingKPIs.subscribe(() =>
    this.primaryKPIChanged(this.primaryKPI.peek()),
  );

  /** For the next visit. The map itself stays, since browsers may keep the page and show it again. */
  readonly #keepView = (): void => {
    if (this._map) cacheView(this._map);
  };

  readonly #ground = new ServerTileLayer();
  readonly #clusters = createClusters({
    showCoverageOnHover: false,
    iconCreateFunction: (cluster) => this.#createClusterIcon(cluster),
    clusterLabel: (cluster) => this.#nameCluster(cluster),
  });
  /** Without a view from the last visit, the assets decide where the map goes. */
  readonly #cachedView = readCachedView();
  /** Whether it is known by now where the map is to be. */
  #isPlaced = this.#cachedView !== undefined;
  /** The number of the newest search. Older ones change nothing any more. */
  #search = 0;
  /** Whether that one is still on its way. */
  #isSearching = false;
  readonly #choiceSubscription = App.chosenAgain.subscribe((state) => {
    if (state === 'map') this.#readAgain();
  });
  /** Whether the assets are those of before a long absence. */
  #isOutdated = false;
  readonly #returnSubscription = cameBack.subscribe((absence) => {
    this.#isOutdated ||= absence > LONG_ABSENCE;
    if (this.#isOutdated) this.#readAgain();
  });

  constructor() {
    addEventListener('pagehide', this.#keepView);
  }

  handleBindingsApplied(): Promise<void> {
    const element = document.getElementById('asset-map') as HTMLElement;
    this._map = createMap(element, this.#cachedView, () => this.#locate());
    this._map.addLayer(this.#ground).addLayer(this.#clusters);
    this._map.on('moveend', () => this.updateAssetsServiceViewport());
    this._primaryKPIsubscribe = this.primaryKPI.subscribe((kpi) => this.primaryKPIChanged(kpi));
    this.primaryKPIChanged(this.primaryKPI.peek());
    return this.start();
  }

  /** Loads the types and their images, and only then assets: their markers need both. */
  start = async (): Promise<void> => {
    this.errorMessage('');
    this.showLoading(true);
    try {
      this.assetTypes = await loadAssetTypes();
    } catch (error) {
      this.#fail(error as Failure);
      return;
    }
    if (!this._map) return;
    if (this.#isPlaced) {
      this.updateAssetsServiceViewport();
      // People may move the map before its assets are there.
      this.#followFilters();
    } else assetsService.viewport(null);
    await this.updateAssets(!this.#isPlaced);
    this.#followFilters();
  };

  /** @param fail tells that they could not be read */
  async updateAssets(center = false, fail = (error: Failure) => this.#fail(error)): Promise<void> {
    const search = ++this.#search;
    this.#isSearching = true;
    this.errorMessage('');
    try {
      const assets = await assetsService.findAssets();
      if (search !== this.#search || !this._map) return;
      this.#showAssets(assets);
      this.#ground.fillGaps();
      if (center) this.#centerOnAssets();
      this.#isPlaced = true;
      this.#isOutdated = false;
      this.showLoading(false);
    } catch (error) {
      if (search === this.#search) fail(error as Failure);
    } finally {
      if (search === this.#search) this.#isSearching = false;
    }
  }

  /** Shows what has changed meanwhile. Where that can't be read, all stays as it was. */
  async #readAgain(): Promise<void> {
    if (this.errorMessage.peek()) await this.start();
    else if (!this.showLoading.peek() && !this.#isSearching) await this.updateAssets(false, console.error);
  }

  /** Names the indicators whose figures have not come. */
  describeMissing(): string {
    const names = this.missingKPIs().map(({ tooltip }) => App.getTranslatedText(tooltip));
    return App.getTranslatedText('notLoaded', { names: names.join(', ') });
  }

  loadMissing = (): Promise<void> => this.updateAssets();

  updateAssetsAndCenter(): Promise<void> {
    return this.updateAssets(true);
  }

  /** Leads back from where there are none. */
  showAllAssets = (): Promise<void> => {
    assetsService.viewport(null);
    return this.updateAssetsAndCenter();
  };

  /** Lets assets be searched for where the map is now. */
  updateAssetsServiceViewport(): void {
    if (!this._map || !this.assetTypes) return;
    const bounds = this._map.getBounds().pad(MARGIN);
    const viewport = makeViewport({
      north: bounds.getNorth(),
      west: bounds.getWest(),
      south: bounds.getSouth(),
      east: bounds.getEast(),
    });
    if (isViewportDifferent(assetsService.viewport.peek(), viewport)) assetsService.viewport(viewport);
  }

  /** What the markers show for a choice: the total where its figures are missing. */
  #findShown(kpi: BaseKPI | null): BaseKPI | null {
    return kpi && this.missingKPIs.peek().includes(kpi) ? this.kpis[0] : kpi;
  }

  get #shownKPI(): BaseKPI | null {
    return this.#findShown(this.primaryKPI.peek());
  }

  primaryKPIChanged(kpi: BaseKPI | null): void {
    setTimeout(() => {
      if (!this._map) return;
      const entry = document.getElementById(`kpi-${this.#findShown(kpi)?.id}`);
      if (entry) this._ringColor = getComputedStyle(entry).getPropertyValue('--kpi-color');
      this.#clusters.refreshClusters();
      for (const marker of this._markersArray) {
        marker.setIcon(this.createDefaultAssetIcon(this.#shownKPI, marker.asset));
      }
    }, STYLE_DELAY);
  }

  createDefaultAssetIcon(kpi: BaseKPI | null, asset: Machine): ElementIcon {
    return markerRenderer.createAssetMarker(
      rate(kpi, asset),
      this._ringColor,
      this.#findType(asset),
      this.#nameAsset(kpi, asset),
    );
  }

  /** Nothing for an asset whose location can't be shown. */
  createDefaultAssetMarker(kpi: BaseKPI | null, asset: Machine): AssetMarker | undefined {
    const location = normalizeGeoLocation(asset.geoLocation);
    if (!location) return undefined;
    const marker = new AssetMarker(location, asset, this.createDefaultAssetIcon(kpi, asset));
    // The map library lets keys reach a marker, but not choose it.
    marker.on('keypress', ({ originalEvent: { key } }) => key === 'Enter' && this.#openAsset(asset));
    return marker.on('click', () => this.#openAsset(asset));
  }

  /** What is not known yet is not 0. */
  summarize(kpi: BaseKPI): string {
    if (this.showLoading() || this.errorMessage() || this.missingKPIs().includes(kpi)) return '–';
    const { number, unit } = kpi.summarize(this.assets());
    return number + unit;
  }

  dispose(): void {
    this.#keepView();
    this._map?.remove();
    this._map = null;
    this._primaryKPIsubscribe?.dispose();
    this._queryFilterSubscribe?.dispose();
    this._locationFilterSubscribe?.dispose();
    this._viewportSubscribe?.dispose();
    this.#missingSubscription.dispose();
    this.#choiceSubscription.dispose();
    this.#returnSubscription.dispose();
    removeEventListener('pagehide', this.#keepView);
  }

  #followFilters(): void {
    if (!this._map || this._viewportSubscribe) return;
    const center = () => this.updateAssetsAndCenter();
    this._queryFilterSubscribe = assetsService.queryFilter.subscribe(center);
    this._locationFilterSubscribe = assetsService.locationFilter.subscribe(center);
    this._viewportSubscribe = assetsService.viewport.subscribe(() => this.updateAssets());
  }

  #showAssets(assets: Machine[]): void {
    const kpi = this.#shownKPI;
    const markers = assets.map((asset) => this.createDefaultAssetMarker(kpi, asset));
    this._markersArray = markers.filter((marker) => marker !== undefined);
    this.#clusters.clearLayers().addLayers(this._markersArray);
    this.assets(this._markersArray.map(({ asset }) => asset));
  }

  #centerOnAssets(): void {
    const places = this._markersArray.map((marker) => marker.getLatLng());
    if (places.length > 0)
      this._map?.fitBounds(new LatLngBounds(places), { padding: MARKER_ROOM, animate: false });
  }

  #createClusterIcon(cluster: MarkerCluster<AssetMarker>): ElementIcon {
    const { label, unit, text, label2, unit2, data } = describeCluster(this.#shownKPI, getAssets(cluster));
    return markerRenderer.createClusterMarker(label, unit, text, label2, unit2, data, this._ringColor);
  }

  #nameCluster(cluster: MarkerCluster<AssetMarker>): string {
    const kpi = this.#shownKPI ?? this.kpis[0];
    const assets = getAssets(cluster);
    const { number, unit } = kpi.summarize(assets);
    const places = new Set(assets.map(({ factory }) => factory));
    return joinFacts(`${App.getTranslatedText(kpi.tooltip)}: ${number}${unit}`, [...places].join(', '));
  }

  /** Says of a marker what its ring shows. */
  #nameAsset(kpi: BaseKPI | null, asset: Machine): string {
    const isNamed = kpi && kpi !== this.kpis[0] && kpi.predicate(asset);
    const facts = [App.translateWord(asset.state), isNamed ? App.getTranslatedText(kpi.tooltip) : ''];
    return joinFacts(getMachineName(asset), ...new Set(facts));
  }

  #findType(asset: Machine): AssetType | null {
    return this.assetTypes?.find(({ name }) => name === asset.type) ?? null;
  }

  #openAsset(asset: Machine): void {
    if (!this.assetTypes) return;
    App.setCurrentObject('assetRO', asset);
    App.setCurrentObject('asset-type', this.#findType(asset));
    App.setCurrentObject('return-page', 'map');
    App.goTo('assetDetails');
  }

  async #locate(): Promise<void> {
    try {
      const { latitude, longitude } = (await getPosition()).coords;
      if (!this._map) return;
      this._map.setView([latitude, longitude], this._map.getZoom());
      this.#markPosition([latitude, longitude]);
      this.updateAssetsServiceViewport();
    } catch {
      const message = App.getTranslatedText('locationServicesError');
      const bridge = getPhoneBridge();
      if (bridge) bridge.alert(message, null, App.getTranslatedText('warning'));
      else alert(message);
    }
  }

  #markPosition(place: [number, number]): void {
    for (const layer of this._savedGeoLayers) layer.remove();
    const icon = markerRenderer.createSimpleMarker('position', { title: App.getTranslatedText('locate') });
    this._savedGeoLayers = [new Marker(place, { icon, interactive: false })];
    for (const layer of this._savedGeoLayers) if (this._map) layer.addTo(this._map);
  }

  #fail(error: Failure): void {
    this.errorMessage(explainFailure(error));
    this.showLoading(false);
    console.error(error);
  }
}

function getAssets(cluster: MarkerCluster<AssetMarker>): Machine[] {
  return cluster.getAllChildMarkers().map(({ asset }) => asset);
}
