import type { PanZoomCanvas } from 'zqs/zqlumo-panzoomcanvas';
import { Container, CSSStyle, Matrix, Rectangle } from 'zqs/zqlumo-toolkit';
import ZqMap from 'zqs/zqmap';
import type { AreaSource } from './basemaps/area-source';
import type { LumoMapObjPeer } from './interaction/map-object';
import { LumoMapAreaLayer } from './layers/area-layer';
import type { LumoMapDataLayer } from './layers/data-layer';
import type { ThematicMapOptions } from './map-options';
import { LumoThematicMapJsonParser } from './options-parser';
import type { ThematicMap } from './thematic-map';

export interface MapContainers {
  areas: Container;
  dataAreas: Container;
  /** The names of areas, behind what stands there. */
  areaLabels: Container;
  links: Container;
  points: Container;
  labels: Container;
}

/** Tells whether areas look the same and have the same labels. */
function getLookKey({ styleDefaults, areaLayers }: ThematicMapOptions): string {
  const { areaSvgStyle, areaStyle, _areaStyle, _dataColor, labelStyle, dropTargetStyle } = styleDefaults;
  const display = areaLayers.map(({ labelDisplay, labelType }) => [labelDisplay, labelType]);
  const labels = new CSSStyle(labelStyle);
  const labelKey = [labels.hashCodeForTextMeasurement(), labels.getStyle(CSSStyle.COLOR)];
  const styles = [areaSvgStyle, areaStyle, _areaStyle, _dataColor, dropTargetStyle];
  return JSON.stringify([styles, labelKey, display]);
}

/** All that is drawn on one canvas: the areas of the map, and the data on them. */
export class MapLayers {
  readonly containers: MapContainers;
  areaLayers: LumoMapAreaLayer[] = [];
  dataLayers: LumoMapDataLayer[] = [];
  /** For which everything was placed last. There is none before the map has been fitted for the first time. */
  #matrix: Matrix | null = null;
  #lookKey = '';

  constructor(
    private readonly map: ThematicMap,
    canvas: PanZoomCanvas,
  ) {
    const add = (parent: Container) => {
      const container = new Container(map.getCtx());
      parent.addChild(container);
      return container;
    };
    const pane = canvas.getContentPane();
    // Only what is in the pane is scaled. The rest keeps its size and is moved along.
    this.containers = {
      areas: add(pane),
      dataAreas: add(pane),
      areaLabels: add(canvas),
      links: add(canvas),
      points: add(canvas),
      labels: add(canvas),
    };
  }

  getMatrix(): Matrix {
    return this.#matrix ?? new Matrix();
  }

  /** Around the areas; without any, as large as the drawing. */
  getBounds(): Rectangle {
    const bounds = this.areaLayers.reduce((all, layer) => all.getUnion(layer.getLayerDim()), new Rectangle());
    const hasArea = bounds.w > 0 && bounds.h > 0;
    return hasArea ? bounds : new Rectangle(0, 0, this.map.getWidth(), this.map.getHeight());
  }

  getNavigableAreas(): readonly LumoMapObjPeer[] {
    return this.dataLayers.flatMap((dataLayer) => dataLayer.getAreaObjs());
  }

  getNavigableMarkers(): readonly LumoMapObjPeer[] {
    return this.dataLayers.flatMap((dataLayer) => dataLayer.getMarkerObjs());
  }

  getNavigableLinks(): readonly LumoMapObjPeer[] {
    return this.dataLayers.flatMap((dataLayer) => dataLayer.getLinkObjs());
  }

  /** All items. The keyboard begins at the first. */
  getNavigables(): readonly LumoMapObjPeer[] {
    return [...this.getNavigableAreas(), ...this.getNavigableMarkers(), ...this.getNavigableLinks()];
  }

  /** @param sources one for each layer of areas */
  drawAreas(sources: readonly AreaSource[]): void {
    const options = this.map.getOptions();
    const parser = new LumoThematicMapJsonParser(this.map);
    for (const areaLayer of this.areaLayers) areaLayer.destroy();
    this.areaLayers = sources.map((source, i) => {
      const look = parser.parseAreaLook(options.styleDefaults, options.areaLayers[i] ?? {});
      const areaLayer = new LumoMapAreaLayer(this.map, this.containers, source, look);
      if (this.#matrix) areaLayer.HandleZoomEvent(this.#matrix);
      return areaLayer;
    });
    this.#lookKey = getLookKey(options);
    this.#nameRegions();
  }

  /**
   * Draws the data of the options. The areas stay unless they look otherwise now.
   * @param isAnimated whether the items so far must stay as they are, for an animation
   * @returns the data layers so far, which are still there
   */
  drawData(isAnimated = false): LumoMapDataLayer[] {
    const options = this.map.getOptions();
    const isSameLook = getLookKey(options) === this.#lookKey;
    if (!isSameLook) this.drawAreas(this.areaLayers.map(({ source }) => source));
    const previous = this.dataLayers;
    const reused = isAnimated || !isSameLook ? [] : previous;
    const parser = new LumoThematicMapJsonParser(this.map);
    parser._parseMapProperties(options);
    const areaDataLayers = options.areaLayers.map(({ areaDataLayer }) => areaDataLayer);
    this.dataLayers = [
      ...parser.ParseDataLayers(areaDataLayers, 'adl', this.areaLayers, reused),
      ...parser.ParseDataLayers(options.pointDataLayers, 'pdl', this.areaLayers.slice(0, 1), reused),
    ];
    parser.parseLinks(this.dataLayers);
    this.#leaveAreas();
    for (const dataLayer of this.dataLayers) {
      this.#drawContent(dataLayer, previous);
      if (this.#matrix) dataLayer.HandleZoomEvent(this.#matrix);
      dataLayer.select(dataLayer.getOptions().selection);
    }
    return previous;
  }

  /** Moves along what isn't scaled. */
  translate(matrix: Matrix): void {
    const { areaLabels, links, points, labels } = this.containers;
    const [x, y] = [matrix.getTx(), matrix.getTy()];
    for (const container of [areaLabels, links, points, labels]) container.setTranslate(x, y);
    this.#matrix = matrix;
  }

  /** Follows a change of the zoom. */
  place(matrix: Matrix): void {
    this.translate(matrix);
    for (const areaLayer of this.areaLayers) areaLayer.HandleZoomEvent(matrix);
    for (const dataLayer of this.dataLayers) dataLayer.HandleZoomEvent(matrix);
  }

  #nameRegions(): void {
    const { areasRegion, markersRegion, linksRegion } = this.map.getOptions().translations;
    const { dataAreas, points, links } = this.containers;
    const regions: [Container, string | undefined][] = [
      [dataAreas, areasRegion],
      [points, markersRegion],
      [links, linksRegion],
    ];
    for (const [container, name] of regions) {
      container.setAriaRole('region', true);
      container.setAriaProperty('label', name ?? null, true);
    }
  }

  /** What items draw, the map doesn't. */
  #leaveAreas(): void {
    const drawnByPage = this.dataLayers
      .filter((dataLayer) => dataLayer.getOptions().renderer)
      .flatMap((dataLayer) => dataLayer.getMarkerObjs());
    const getIds = (objects: readonly LumoMapObjPeer[]) =>
      new Set(objects.flatMap((object) => object.getLocation() ?? []));
    const unlabelled = getIds(drawnByPage);
    for (const areaLayer of this.areaLayers) {
      const covering = this.dataLayers.filter((dataLayer) => dataLayer.areaLayer === areaLayer);
      areaLayer.setCovered(getIds(covering.flatMap((dataLayer) => dataLayer.getAreaObjs())), unlabelled);
    }
  }

  /** Lets the application draw its markers. People go on with what they do in those that were there. */
  #drawContent(dataLayer: LumoMapDataLayer, previous: readonly LumoMapDataLayer[]): void {
    const { renderer } = dataLayer.getOptions();
    if (!renderer) return;
    const old = previous.find((layer) => layer.getClientId() === dataLayer.getClientId())?.getMarkerObjs();
    const oldById = new ZqMap(old?.map((marker) => [marker.getId(), marker]));
    for (const marker of dataLayer.getMarkerObjs()) {
      const before = oldById.get(marker.getId());
      if (before) marker.takeOver(before);
      marker.renderContent(renderer);
    }
  }
}
