/*
 * Draws the map as a component and brings two forms of options, the element's flat lists and the
 * older data layers, to the same layered form. In a pass, the preparation defers on basemap layers
 * that still have to load; rendering then builds the layers, puts the selection into them and
 * hands them on with the context handler. The selection per data layer is shared state: passes,
 * option changes and selection events replace it, and for the element it is joined to one list
 * again before the option is written. Ids for tests rely on the layer lists of the last pass.
 */
import { Components, type SubIdLocator } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import {
  type DataProviderConfigs,
  LumoBaseComponent,
  type Renderer,
  type RendererContext,
  type VisualEvent,
} from 'zqs/zqlumo-base';
import type { ComponentCallback, Context, NoCloneMap } from 'zqs/zqlumo-toolkit';
import { isLayerMissing, loadLayer } from '../basemaps/basemap-modules';
import { LumoBaseMapManager } from '../basemaps/basemap-registry';
import { LumoMapProviderUtils, type MapProvider } from '../basemaps/map-provider';
import type {
  AreaLayerOptions,
  ContextHandler,
  DataLayerOptions,
  MarkerContext,
  SelectionMode,
  ThematicMapOptions,
} from '../map-options';
import { ThematicMap } from '../zqthematicmap-toolkit';
import {
  AREA_DATA_LAYER,
  type FlatOptions,
  fileSelection,
  joinSelection,
  POINT_DATA_LAYER,
  toLayers,
} from './layered-options';
import { type ItemKind, isTooltip, type MapLocator, toLocator, toSubId } from './map-locators';

const CONTENT_SLOT = 'markerContentTemplate';
/**
 * Serves twice: its keys name the lists whose data is deferred, and the object itself marks the
 * same lists in the map of paths that are not cloned.
 */
const ITEMS = { areas: true, markers: true, links: true } as const;

/** The renderers of states, with what a template says that shows them as the map does, and more. */
const DEFAULT_EFFECTS = new Map([
  ['focusRenderer', { flag: 'zq-default-focus', effect: 'renderDefaultFocus' }],
  ['hoverRenderer', { flag: 'zq-default-hover', effect: 'renderDefaultHover' }],
  ['selectionRenderer', { flag: 'zq-default-selection', effect: 'renderDefaultSelection' }],
] as const);

type LayeredMapOptions = Partial<Pick<ThematicMapOptions, 'areaLayers' | 'pointDataLayers'>>;

/** The options of a pass, in either form. */
type PassOptions = FlatOptions &
  LayeredMapOptions &
  Pick<AreaLayerOptions, 'labelDisplay' | 'labelType'> &
  Partial<DataLayerOptions> & {
    basemap?: string | null;
    mapProvider?: MapProvider | null;
    areaData?: unknown;
    markerData?: unknown;
    linkData?: unknown;
  };

/**
 * An empty layer name counts as none. Without a name, 'usa' gives 'states', and another basemap,
 * or none, gives 'countries'.
 */
function getLayerName({ basemap, layer }: PassOptions): string {
  return layer || (basemap === 'usa' ? 'states' : 'countries');
}

/**
 * The widget of the map. The older form of it has its data in layers already, whose selections are told apart; the
 * element has one list of each kind, and one selection.
 */
export class ZqThematicMap extends LumoBaseComponent {
  static override options: object = {};
  declare options: LumoBaseComponent['options'] & LayeredMapOptions & { selectionMode?: SelectionMode };
  declare _component: ThematicMap | null;
  /** What is selected in each data layer. */
  declare _selectionDataLayerMap: Record<string, readonly unknown[]>;
  /** The data layers as they were drawn last. */
  declare _drawnAreaDataLayer?: DataLayerOptions | null;
  /** By the places in the element's lists, the data layers of markers and links. */
  declare _markerToDataLayerMap: readonly string[];
  declare _linkToDataLayerMap: readonly string[];

  /**
   * The fields are only declared, so they get their first values here, before the inherited
   * creation runs. Both ids have a list from the start because a selection event reads the length
   * of the other layer's list.
   */
  override _ComponentCreate(): void {
    this._selectionDataLayerMap = { [AREA_DATA_LAYER]: [], [POINT_DATA_LAYER]: [] };
    this._markerToDataLayerMap = [];
    this._linkToDataLayerMap = [];
    super._ComponentCreate();
  }

  override _CreateLumoComponent(
    context: Context,
    callback: ComponentCallback,
    callbackObj: unknown,
  ): ThematicMap {
    return new ThematicMap(context, callback, callbackObj);
  }

  override _GetComponentStyleClasses(): string[] {
    return [...super._GetComponentStyleClasses(), 'zq-thematicmap'];
  }

  override _GetChildStyleClasses() {
    return {
      ...super._GetChildStyleClasses(),
      'zq-lumobase zq-thematicmap': { path: 'animationDuration', property: 'ANIM_DUR' },
      'zq-thematicmap-area': { path: 'styleDefaults/_areaStyle', property: 'BACKGROUND' },
      'zq-thematicmap-arealabel': { path: 'styleDefaults/labelStyle', property: 'TEXT' },
      'zq-thematicmap-marker': { path: 'styleDefaults/_dataColor', property: 'background-color' },
      'zq-thematicmap-link': { path: 'styleDefaults/_linkColor', property: 'background-color' },
    };
  }

  // Data and templates

  override _GetSimpleDataProviderConfigs(): DataProviderConfigs {
    // For 'area' this gives 'areaTemplate', 'zq-thematic-map-area' and 'areas'. The last has to
    // match a key of ITEMS, under which the finished list is read.
    const configure = (kind: string) => ({
      templateName: `${kind}Template`,
      templateElementName: `zq-thematic-map-${kind}`,
      resultPath: `${kind}s`,
    });
    return { areaData: configure('area'), linkData: configure('link'), markerData: configure('marker') };
  }

  override _GetComponentRendererOptions() {
    return [
      { path: 'tooltip/renderer', slot: 'tooltipTemplate' },
      { path: 'renderer', slot: CONTENT_SLOT },
      ...[...DEFAULT_EFFECTS.keys()].map((path) => ({ path, slot: CONTENT_SLOT })),
    ];
  }

  /**
   * The element has its three lists at the root. In the older form the lists of an area layer lie
   * one level deeper, as in 'areaDataLayer/markers', while point data layers hold markers and
   * links directly and no areas.
   */
  override _GetComponentDeferredDataPaths() {
    if (this._IsCustomElement()) return { root: Object.keys(ITEMS) };
    const areaPaths = Object.keys(ITEMS).map((name) => `areaDataLayer/${name}`);
    return { root: [], areaLayers: areaPaths, pointDataLayers: ['markers', 'links'] };
  }

  /**
   * Built at the first call and kept, so nothing in it may depend on options that change later.
   */
  override _GetComponentNoClonePaths(): NoCloneMap {
    this._noClonePaths ??= {
      ...super._GetComponentNoClonePaths(),
      mapProvider: true,
      areaLayers: { areaDataLayer: ITEMS },
      pointDataLayers: ITEMS,
    };
    return this._noClonePaths;
  }

  /** What functions are told that fetch the data of a layer. */
  override _GetDataContext(options: PlainRecord): PlainRecord {
    if (this._IsCustomElement()) return super._GetDataContext(options);
    // The argument describes a single data layer, so the basemap has to come from the options of
    // the widget.
    const { basemap } = this.options as PassOptions;
    // A data layer that names no layer is told the ids of the cities.
    const layer = String(options.layer ?? 'cities');
    return { basemap, layer, ids: LumoBaseMapManager.getLayerIds(basemap ?? '', layer) };
  }

  override _NeedsTrackableProperties(): boolean {
    return true;
  }

  /** Each marker ends its content itself. */
  override _CleanOldContent(): void {}

  override _WrapInlineTemplateRenderer(
    renderer: Renderer,
    templateName: string,
    optionPath: string,
  ): Renderer {
    // The cast is for the type checker only. Other paths, such as that of the tooltip, find no
    // entry here, and their renderer is returned as it is.
    const state = DEFAULT_EFFECTS.get(optionPath as 'focusRenderer');
    if (!state || !this._TemplateHandler.getDataSetBoolean(templateName, state.flag)) return renderer;
    // The default effect comes first, then the template's own content. The call is optional
    // because the context handler adds these effects for the element only.
    return (context: RendererContext) => {
      (context[state.effect] as (() => void) | undefined)?.();
      return renderer(context);
    };
  }

  // Drawing

  override _KeepsOptionsOnResize(): boolean {
    return true;
  }

  override _PrepareOptions(options: PlainRecord): void {
    super._PrepareOptions(options);
    this._loadBasemap(options);
  }

  /** Has the pass wait for those layers that aren't there yet. */
  _loadBasemap(options: PlainRecord & PassOptions): void {
    const { basemap, mapProvider, areaLayers, pointDataLayers } = options;
    // Without a basemap there is nothing to load, and a provider with GeoJSON brings its own
    // shapes.
    if (!basemap || LumoMapProviderUtils.containsGeoJson(mapProvider)) return;
    const isElement = this._IsCustomElement();
    // The element has one area layer, whose name is always filled in. In the older form, area
    // layers without a name add nothing: 'states' and an unnamed one give just 'states'.
    const layers = isElement
      ? [getLayerName(options)]
      : (areaLayers ?? []).flatMap(({ layer = [] }) => layer);
    const { markers, markerData, links, linkData } = options;
    // For the element, a list or a data provider is enough, and even an empty list counts as
    // points. In the older form an empty list of point data layers does not.
    const hasPoints = isElement ? markers || markerData || links || linkData : pointDataLayers?.length;
    if (hasPoints) layers.push('cities');
    for (const layer of layers) {
      if (!isLayerMissing(basemap, layer)) continue;
      // Only the end of loading matters to the pass, so what the module yields is replaced by
      // null. A failure is still passed on.
      const isLoaded = loadLayer(basemap, layer).then(() => null);
      this._DeferValues(options, isLoaded);
    }
  }

  override _RenderComponent(options: PlainRecord, isResize?: boolean): void {
    // Both ways return only the layer lists, which then take the place of those in the options.
    const layered = this._IsCustomElement()
      ? this._mapCustomElementOptions(options)
      : this._mapTemplateRenderers(options);
    const passed = { ...options, ...layered };
    // Has to follow the mapping, since it writes the selection into the very data layers that are
    // drawn next.
    this._updateDataLayerSelection(passed);
    const _widgetConstructor = Components.__GetWidgetConstructor(this.element[0]);
    const _contextHandler = this._getContextHandler();
    super._RenderComponent({ ...passed, _widgetConstructor, _contextHandler }, isResize);
  }

  _mapCustomElementOptions(options: PassOptions): LayeredMapOptions {
    const { basemap, mapProvider, selectionMode, labelDisplay, labelType } = options;
    const { renderer, focusRenderer, hoverRenderer, selectionRenderer } = options;
    const layer = getLayerName(options);
    const hasGeoJson = LumoMapProviderUtils.containsGeoJson(mapProvider);
    // The two lists of layer ids are kept back from what is drawn. The rest goes on as options of
    // the pass.
    const { markerLayers, linkLayers, ...layered } = toLayers(
      { ...options, layer },
      { selectionMode, renderer, focusRenderer, hoverRenderer, selectionRenderer },
      { labelDisplay, labelType },
      // Maps of the application's own have no cities.
      (areaId) => hasGeoJson || LumoBaseMapManager.hasArea(basemap ?? '', layer, areaId),
    );
    // Replaced in each pass, so that an index in the element's list leads to the data layer in
    // which that item was drawn last.
    this._markerToDataLayerMap = markerLayers;
    this._linkToDataLayerMap = linkLayers;
    return layered;
  }

  /** Older pages name templates in their data layers. */
  _mapTemplateRenderers({ areaLayers = [], pointDataLayers = [] }: PassOptions): LayeredMapOptions {
    // A data layer without a template function is passed on as the same object. Otherwise a copy
    // gets the renderer, and the application's own record stays unchanged.
    const map = (layer: DataLayerOptions & { _templateRenderer?: unknown }): DataLayerOptions => {
      const { _templateRenderer: template, id = '' } = layer;
      if (typeof template !== 'function') return layer;
      type Template = Parameters<ZqThematicMap['_GetTemplateDataRenderer']>[0];
      const renderer = this._GetTemplateDataRenderer(template as Template, id);
      return { ...layer, renderer: renderer as unknown as DataLayerOptions['renderer'] };
    };
    return {
      areaLayers: areaLayers.map((layer) => ({
        ...layer,
        areaDataLayer: layer.areaDataLayer && map(layer.areaDataLayer),
      })),
      pointDataLayers: pointDataLayers.map(map),
    };
  }

  /** What renderers are told. */
  _getContextHandler(): ContextHandler {
    return (parentElement, rootElement, data, itemData, state, previousState) => {
      const { id, label, color, location, x, y } = data;
      // Looked up when an effect is asked for, not when the context is made. Items without an id
      // are sought by their location, and if none is found the effect does nothing.
      const find = () => this._component?._getDataItemById(id ?? location);
      const context = {
        component: Components.__GetWidgetConstructor(this.element[0]),
        parentElement,
        rootElement,
        data: data._noTemplate ? itemData : data,
        itemData,
        state,
        previousState,
        ...{ id, label, color, location, x, y },
        ...(this._IsCustomElement() && {
          renderDefaultHover: () => find()?.processDefaultHoverEffect(state.hovered),
          renderDefaultSelection: () => find()?.processDefaultSelectionEffect(state.selected),
          renderDefaultFocus: () => find()?.processDefaultFocusEffect(state.focused),
        }),
      };
      return this._FixRendererContext(context) as unknown as MarkerContext;
    };
  }

  // The selection

  /** Gives each data layer what is selected there. */
  _updateDataLayerSelection({ areaLayers, pointDataLayers }: LayeredMapOptions): void {
    const areaDataLayers = (areaLayers ?? []).map(({ areaDataLayer }) => areaDataLayer);
    // Has to be set before the selection is filed, because for the element the filing reads these
    // areas.
    [this._drawnAreaDataLayer] = areaDataLayers;
    this._selectionDataLayerMap = this._fileSelection(this.options.selection);
    for (const dataLayer of [...areaDataLayers, ...(pointDataLayers ?? [])]) {
      const id = dataLayer?.id;
      if (!dataLayer || !id) continue;
      // A data layer that the selection does not mention keeps the selection it came with. An
      // empty list is a mention and clears it.
      const isGiven = Object.hasOwn(this._selectionDataLayerMap, id);
      if (isGiven) dataLayer.selection = this._selectionDataLayerMap[id];
    }
  }

  /**
   * In the older form the selection is already a record by data layer id, which is copied; null
   * becomes an empty record. The element's single list is divided with the help of the area data
   * layer drawn last.
   */
  _fileSelection(selection: unknown): Record<string, readonly unknown[]> {
    if (!this._IsCustomElement()) return { ...(selection as Record<string, unknown[]> | null) };
    return fileSelection((selection ?? []) as unknown[], this._drawnAreaDataLayer);
  }

  override _UpdateNoRenderOptions(options: PlainRecord): void {
    // The selection is held back from the inherited update, because it has to be filed by data
    // layer before the drawn map can take it.
    const { selection, ...others } = options;
    super._UpdateNoRenderOptions(others);
    // Asks for the key, not the value, so that a selection set to null is filed as an empty one
    // instead of being passed over.
    if (!('selection' in options)) return;
    this._selectionDataLayerMap = this._fileSelection(selection);
    this._component?.selectInLayers(this._selectionDataLayerMap);
  }

  override _HandleEvent(event: VisualEvent): void {
    if (event.type !== 'selection') {
      super._HandleEvent(event);
      return;
    }
    const clientId = String(event.clientId);
    const selection = event.selection as unknown[];
    if (!this._IsCustomElement()) {
      const current = this.options.selection as unknown as Record<string, unknown[]> | undefined;
      // Only the entry of the layer concerned is replaced. With a: [1] and b: [2], an event of b
      // with [3] leaves a: [1] and b: [3].
      this._UserOptionChange('selection', { ...current, [clientId]: selection });
      return;
    }
    const previous = this._selectionDataLayerMap;
    // A new record, so that the list emptied below does not change the previous one, which is
    // still read.
    this._selectionDataLayerMap = { ...previous, [clientId]: selection };
    // An event with nothing selected is no new choice, so it leaves the other layer alone.
    const isSingle = this.options.selectionMode === 'single' && selection.length > 0;
    const otherId = clientId === AREA_DATA_LAYER ? POINT_DATA_LAYER : AREA_DATA_LAYER;
    // Each data layer has a selection handler of its own, so a single choice across both has to be
    // kept here. With area 'A' selected, choosing marker 'm' empties the area list, updates the
    // drawn map and reports the joined rest.
    if (isSingle && previous[otherId].length > 0) {
      this._selectionDataLayerMap[otherId] = [];
      this._component?.selectInLayers(this._selectionDataLayerMap);
    }
    this._UserOptionChange('selection', joinSelection(this._selectionDataLayerMap));
  }

  // For tests

  override _ConvertLocatorToSubId(locator: MapLocator): string {
    // The element's locators name no data layer, so it is found by kind and index. Older locators
    // bring it along, and a missing one becomes an empty string.
    return toSubId(locator, (kind, index) =>
      this._IsCustomElement() ? this._getDataLayerId(kind, index) : (locator.dataLayer ?? ''),
    );
  }

  /**
   * The reverse way. For the element the data layer is dropped, as its pages know only the lists.
   */
  override _ConvertSubIdToLocator(subId: string): Partial<SubIdLocator> {
    const { dataLayer, ...locator } = toLocator(subId);
    return this._IsCustomElement() || dataLayer === undefined ? locator : { ...locator, dataLayer };
  }

  /**
   * All areas of the element share one data layer, so their index does not matter. An index
   * outside the last drawn lists gives an empty string.
   */
  _getDataLayerId(kind: ItemKind, index: number): string {
    if (kind === 'area') return AREA_DATA_LAYER;
    return (kind === 'marker' ? this._markerToDataLayerMap : this._linkToDataLayerMap)[index] ?? '';
  }

  /** The part that a node belongs to, for menus and drops. */
  getContextByNode(node: Node): SubIdLocator | null {
    const locator = this.getSubIdByNode(node);
    return locator && !isTooltip(locator) ? locator : null;
  }
}
