import { KeyUtils } from 'zqs/zqcore-base';
import { Container, type Displayable, type Matrix, SelectionHandler } from 'zqs/zqlumo-toolkit';
import type { LumoMapAreaPeer } from '../interaction/area-object';
import type { LumoMapLinkPeer } from '../interaction/link-object';
import type { LumoMapObjPeer } from '../interaction/map-object';
import type { LumoMapMarkerPeer } from '../interaction/marker-object';
import type { DataLayerOptions } from '../map-options';
import type { ThematicMap } from '../thematic-map';
import type { LumoMapAreaLayer } from './area-layer';

/** Items of the application that are selected together: areas that take their outlines from the map, markers and links. */
export class LumoMapDataLayer {
  readonly _areaObjs: LumoMapAreaPeer[] = [];
  readonly _markerObjs: LumoMapMarkerPeer[] = [];
  readonly _linkObjs: LumoMapLinkPeer[] = [];
  readonly _dataAreaLayer: Container;
  readonly _dataPointLayer: Container;
  readonly _areaLabelLayer: Container;
  readonly _dataLabelLayer: Container;
  /** Where the labels of markers take the pointer, below all markers. */
  readonly _labelGroundLayer: Container;
  readonly _dataLinkLayer: Container;
  /** How many links each pair of places has, so that they don't lie on each other. */
  readonly _linkMap = new Map<string, number>();
  readonly _selectionHandler: SelectionHandler | null;
  /** By their looks, those of the data layer before that no item has taken. Several items may share an area. */
  readonly #earlierAreas = new Map<string, LumoMapAreaPeer[]>();
  #hasLeftAreas = false;

  /**
   * @param areaLayer of which the areas have their outlines, if the map has any
   * @param previous whose outlines it goes on with, so that thousands of areas can change their colours at once
   */
  constructor(
    private readonly _tmap: ThematicMap,
    readonly areaLayer: LumoMapAreaLayer | undefined,
    private readonly _clientId: string,
    private readonly _options: DataLayerOptions,
    previous?: LumoMapDataLayer | null,
  ) {
    const { dataAreas, areaLabels, points, labels, links } = _tmap.getLayers().containers;
    const addContainer = (parent: Container) => {
      const container = new Container(_tmap.getCtx());
      parent.addChildAt(container, 0);
      return container;
    };
    for (const area of previous?._areaObjs ?? []) {
      const areas = this.#earlierAreas.get(area.look);
      if (areas) areas.push(area);
      else this.#earlierAreas.set(area.look, [area]);
    }
    if (previous) previous.#hasLeftAreas = true;
    this._dataAreaLayer = previous?._dataAreaLayer ?? addContainer(dataAreas);
    this._dataPointLayer = addContainer(points);
    this._areaLabelLayer = previous?._areaLabelLayer ?? addContainer(areaLabels);
    this._dataLabelLayer = addContainer(labels);
    this._labelGroundLayer = addContainer(areaLabels);
    this._dataLinkLayer = addContainer(links);
    const { selectionMode: mode } = _options;
    const isSelectable = mode === SelectionHandler.TYPE_SINGLE || mode === SelectionHandler.TYPE_MULTIPLE;
    this._selectionHandler = isSelectable ? new SelectionHandler(_tmap.getCtx(), mode) : null;
  }

  getClientId(): string {
    return this._clientId;
  }

  getOptions(): DataLayerOptions {
    return this._options;
  }

  getMap(): ThematicMap {
    return this._tmap;
  }

  getAreaObjs(): readonly LumoMapAreaPeer[] {
    return this._areaObjs;
  }

  getMarkerObjs(): readonly LumoMapMarkerPeer[] {
    return this._markerObjs;
  }

  getLinkObjs(): readonly LumoMapLinkPeer[] {
    return this._linkObjs;
  }

  getAllObjs(): readonly LumoMapObjPeer[] {
    return [...this._areaObjs, ...this._markerObjs, ...this._linkObjs];
  }

  /** What was drawn of an area, for the item that is there now. */
  takeEarlierArea(look: string): LumoMapAreaPeer | undefined {
    return this.#earlierAreas.get(look)?.shift();
  }

  removeEarlierAreas(): void {
    for (const area of [...this.#earlierAreas.values()].flat()) area.remove();
    this.#earlierAreas.clear();
  }

  /** Selects by ids. Those that no item has are kept. */
  select(ids?: readonly unknown[] | null): void {
    this._options.selection = ids;
    this._selectionHandler?.processInitialSelections(ids, this.getAllObjs());
    this.raiseSelected();
  }

  /** Puts the other markers behind those that are selected. What people are working in stays where it is in the page. */
  raiseSelected(): void {
    const layer = this._dataPointLayer;
    const markers = new Map<Displayable | undefined, LumoMapMarkerPeer>();
    for (const marker of this._markerObjs) markers.set(marker.Displayable, marker);
    let firstSelected = -1;
    for (let i = 0; i < layer.getNumChildren(); i++) {
      const marker = markers.get(layer.getChildAt(i));
      if (marker?.isSelected()) {
        if (firstSelected < 0) firstSelected = i;
      } else if (marker && firstSelected >= 0 && !marker.getTargetElem().contains(document.activeElement)) {
        layer.addChildAt(marker.Displayable, firstSelected);
        firstSelected += 1;
      }
    }
  }

  HandleZoomEvent(matrix: Matrix): void {
    this._linkMap.clear();
    for (const object of this._areaObjs) object.HandleZoomEvent(matrix);
    for (const object of this._markerObjs) object.HandleZoomEvent(matrix);
    for (const object of this._linkObjs) object.HandleZoomEvent(matrix);
  }

  /** The ids of all that a drag takes along. What isn't selected is selected by it. */
  __getDragTransferable(object: LumoMapObjPeer): unknown[] | null {
    const handler = this._selectionHandler;
    if (!handler) return null;
    if (!object.isSelected()) {
      handler.processClick(object, false);
      this._tmap.getEventManager()?.fireSelectionEvent(object);
    }
    return handler.getSelectedIds();
  }

  /** The links that begin or end at a marker. */
  getNavigableLinksForNodeId(markerId: unknown): LumoMapLinkPeer[] {
    return this._linkObjs.filter((link) =>
      [link.getStartMarker(), link.getEndMarker()].some(
        (marker) => marker && KeyUtils.equals(marker.getId(), markerId),
      ),
    );
  }

  destroy(): void {
    const areas = this.#hasLeftAreas ? [] : [this._dataAreaLayer, this._areaLabelLayer];
    const others = [this._dataPointLayer, this._dataLabelLayer, this._labelGroundLayer, this._dataLinkLayer];
    for (const container of [...areas, ...others]) {
      container.removeFromParent();
      container.destroy();
    }
  }
}
