import ko from 'knockout';
import {
  Control,
  CRS,
  ImageOverlay,
  type LatLngTuple,
  Map as LeafletMap,
  Marker,
  type PointTuple,
} from 'leaflet';
import App from '../../app';
import { loadWithNotice } from '../../components/notices/loadWithNotice';
import config from '../../config';
import {
  type Factory,
  type FloorLocation,
  getMachineName,
  type Incident,
  type Machine,
} from '../../services/records';
import { markerRenderer } from '../map/markerRenderer';
import { getAffectedObject, getMachine } from './currentMachine';
import { findPlace, type PlacedPlan, placeFloorPlans } from './floorPlanLayout';

const FARTHEST_ZOOM = -2;
const NEAREST_ZOOM = 5;
/** In pixels, to the sides and above a machine. */
const TITLE_ROOM: PointTuple = [100, 80];

/** Where the machine stands in its factory. */
export default class MachineFloorPlan {
  readonly App = App;
  readonly incident: Incident | null | undefined = App.getCurrentObject('incident');
  readonly machineId = getAffectedObject()?.machineId;
  readonly factoryId = getAffectedObject()?.factoryId;
  /** Stands at the machine's place in place of its name. */
  readonly machineTitle: string | null;
  machine?: Machine;
  /** The name of the floor plan on which the machine stands, and its place there. */
  readonly floorPlan = ko.observable<string>();
  readonly floorCoordinates = ko.observable<FloorLocation>();
  readonly loading = ko.observable(false);
  readonly errorMessage = ko.observable('');
  readonly emptyText = ko.pureComputed(() =>
    this.floorPlan() === undefined ? App.getTranslatedText('noFloorPlan') : '',
  );
  _imageMap: PlacedPlan[] = [];
  _map: LeafletMap | null = null;
  /** Brings the floor plans. They stay when only the machine has to be loaded again. */
  #plans?: Promise<void>;
  /** Why images of floor plans are missing, by the names of the plans. */
  readonly #lostImages = new Map<string, unknown>();

  constructor({ machineTitle = null }: { machineTitle?: string | null } = {}) {
    this.machineTitle = machineTitle;
  }

  async handleBindingsApplied(): Promise<void> {
    if (!this.factoryId) return;
    this.createMap();
    await this.load();
  }

  handleTransitionCompleted(): void {
    this._map?.invalidateSize();
  }

  dispose(): void {
    this._map?.remove();
    this._map = null;
  }

  createMap(): void {
    this._map = new LeafletMap('machine-floorplan-map', {
      crs: CRS.Simple,
      minZoom: FARTHEST_ZOOM,
      maxZoom: NEAREST_ZOOM,
      center: [0, 0],
      zoom: FARTHEST_ZOOM,
      attributionControl: false,
      zoomControl: false,
    });
    const [zoomInTitle, zoomOutTitle] = ['zoomIn', 'zoomOut'].map((key) => App.getTranslatedText(key));
    this._map.addControl(new Control.Zoom({ position: 'topright', zoomInTitle, zoomOutTitle }));
  }

  load = (): Promise<void> =>
    loadWithNotice({ loading: this.loading, failure: this.errorMessage }, async () => {
      if (this.#lostImages.size > 0) this.#plans = undefined;
      this.#plans ??= this.#loadFloorPlans();
      const [machine] = await Promise.all([getMachine(), this.#plans]);
      this.machine = machine;
      this.#showMachine();
    });

  async loadFactoryFloorPlans({ floorPlans }: Factory): Promise<void> {
    const images = await Promise.allSettled(
      floorPlans.map(({ image }) => App.images.getImage(config.IMAGES_URL + image)),
    );
    if (!this._map) return;
    this._map.eachLayer((layer) => layer.remove());
    this._imageMap = placeFloorPlans(floorPlans);
    const places = this._imageMap.map(getBounds);
    this.#lostImages.clear();
    for (const [i, image] of images.entries()) {
      if (image.status === 'fulfilled') this._map.addLayer(new ImageOverlay(image.value, places[i]));
      else this.#lostImages.set(floorPlans[i].name, image.reason);
    }
    if (places.length > 0) this._map.fitBounds(places.flat(), { animate: false });
  }

  _findFloorPlanByCoordinates(y: number, x: number): FloorLocation | null {
    return findPlace(this._imageMap, y, x);
  }

  async #loadFloorPlans(): Promise<void> {
    try {
      await this.loadFactoryFloorPlans(await App.getService('factory-rest').getFactory(this.factoryId ?? ''));
    } catch (error) {
      this.#plans = undefined;
      throw error;
    }
  }

  /** Its place is kept relative to the image, which may lie elsewhere by now. */
  #showMachine(): void {
    const { machine, _map: map } = this;
    const location = machine?.floorLocation;
    const plan = this._imageMap.find(({ name }) => name === location?.name);
    if (!map || !machine || !location || !plan) return;
    // Only this plan must have its image.
    if (this.#lostImages.has(plan.name)) throw this.#lostImages.get(plan.name);
    const [y, x] = [plan.imageY + location.lat, plan.imageX + location.lng];
    this.floorPlan(plan.name);
    this.floorCoordinates(this._findFloorPlanByCoordinates(y, x) ?? undefined);

    const [total] = App.getService('KPI').all;
    const title = this.machineTitle ?? getMachineName(machine);
    const icon = markerRenderer.createMapMarker(total, machine, title);
    map.addLayer(new Marker(toMap(y, x), { icon, interactive: false }));
    map.fitBounds(getBounds(plan), { animate: false });
    // Its title is wider than the margin of a small display.
    map.panInside(toMap(y, x), { padding: TITLE_ROOM, animate: false });
  }
}

/** The map library counts upwards, floor plans downwards. */
function toMap(y: number, x: number): LatLngTuple {
  return [-y, x];
}

function getBounds({ x1, x2, y1, y2 }: PlacedPlan): LatLngTuple[] {
  return [toMap(y1, x1), toMap(y2, x2)];
}
