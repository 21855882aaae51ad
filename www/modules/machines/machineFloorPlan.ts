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
import config from '../../config';
import { explainFailure, type Failure } from '../../failures';
import type { Factory, FloorLocation, FloorPlan, Incident, Machine } from '../../services/records';
import { markerRenderer } from '../map/markerRenderer';
import { getAffectedObject, getMachine, getMachineName } from './currentMachine';
import { findPlace, type PlacedPlan, placeFloorPlans } from './floorPlanLayout';

const FARTHEST_ZOOM = -2;
const NEAREST_ZOOM = 5;
/** In pixels, to the sides and above a machine. */
const TITLE_ROOM: PointTuple = [100, 80];

/** Where the machine stands in its factory. */
export default class MachineFloorPlan {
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

  load = async (): Promise<void> => {
    this.errorMessage('');
    this.loading(true);
    try {
      const [machine, factory] = await Promise.all([
        getMachine(),
        App.getService('factory-rest').getFactory(this.factoryId ?? ''),
      ]);
      this.machine = machine;
      await this.loadFactoryFloorPlans(factory);
    } catch (error) {
      console.error(error);
      this.errorMessage(App.getTranslatedText(explainFailure(error as Failure)));
    } finally {
      this.loading(false);
    }
  };

  async loadFactoryFloorPlans({ floorPlans }: Factory): Promise<void> {
    const images = await Promise.all(floorPlans.map(loadImage));
    if (!this._map) return;
    this._imageMap = placeFloorPlans(floorPlans);
    for (const [i, { x1, x2, y1, y2 }] of this._imageMap.entries()) {
      this._map.addLayer(new ImageOverlay(images[i], [toMap(y1, x1), toMap(y2, x2)]));
    }
    this.#showMachine(this._map);
  }

  _findFloorPlanByCoordinates(y: number, x: number): FloorLocation | null {
    return findPlace(this._imageMap, y, x);
  }

  /** Its place is kept relative to the image, which may lie elsewhere by now. */
  #showMachine(map: LeafletMap): void {
    const { machine } = this;
    const location = machine?.floorLocation;
    const plan = this._imageMap.find(({ name }) => name === location?.name);
    if (!machine || !location || !plan) return;
    const [y, x] = [plan.imageY + location.lat, plan.imageX + location.lng];
    this.floorPlan(plan.name);
    this.floorCoordinates(this._findFloorPlanByCoordinates(y, x) ?? undefined);

    const [total] = App.getService('KPI').all;
    const title = this.machineTitle ?? getMachineName(machine);
    const icon = markerRenderer.createMapMarker(total, machine, title);
    map.addLayer(new Marker(toMap(y, x), { icon, interactive: false }));
    map.fitBounds([toMap(plan.y1, plan.x1), toMap(plan.y2, plan.x2)], { animate: false });
    // Its title is wider than the margin of a small display.
    map.panInside(toMap(y, x), { padding: TITLE_ROOM, animate: false });
  }
}

/** The map library counts upwards, floor plans downwards. */
function toMap(y: number, x: number): LatLngTuple {
  return [-y, x];
}

function loadImage({ image }: FloorPlan): Promise<string> {
  return App.images.getImage(config.IMAGES_URL + image);
}
