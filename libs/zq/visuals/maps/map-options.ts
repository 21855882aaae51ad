import type { PageData } from 'zqs/zqcore-base';
import type { ItemContext, ItemRenderer } from 'zqs/zqlumo-itemcontent';
import type { ShortDesc, StyleSource, TipDataContext, TipRenderer } from 'zqs/zqlumo-toolkit';
import type { MapProvider } from './basemaps/map-provider';

/** What functions of the application are told of an area, a marker or a link. */
export interface MapItemContext {
  /** The row that the item comes from, or else the item itself. */
  data: PageData;
  id: PageData;
  itemData: PageData;
  label: string | null;
  /** The id of an area or a city. */
  location: string | null;
  /** Its name in the user's language. */
  locationName: string | null;
  x: number | null;
  y: number | null;
}

/** What makes a tip is told more. */
export interface MapTipContext extends MapItemContext, TipDataContext {
  color: string | null;
  /** What the tip would say by itself. */
  tooltip: string | null;
}

/** What the user does with an item just now. */
export interface MapItemState {
  hovered: boolean;
  selected: boolean;
  focused: boolean;
}

/** What the content of a marker is made of. */
export interface MarkerContext extends ItemContext, Omit<MapItemContext, 'locationName'> {
  color: string | null;
  state: MapItemState;
  previousState: MapItemState;
  /** Show the item as the map does where nobody says otherwise. */
  renderDefaultHover?: () => void;
  renderDefaultSelection?: () => void;
  renderDefaultFocus?: () => void;
}

export interface MapItem {
  /** By this the selection knows the item. Default: its location. */
  id?: unknown;
  /** By these the item stands out. Default: its id. */
  categories?: string[] | null;
  color?: string | null;
  label?: string | null;
  /** "off" for an item that can't be selected. */
  selectable?: 'auto' | 'off';
  shortDesc?: ShortDesc<MapItemContext>;
  svgClassName?: string | null;
  svgStyle?: object | null;
  /** The row that the item comes from. */
  _itemData?: unknown;
  /** Whether the item is the row as it is. */
  _noTemplate?: boolean;
}

/** Gives an area of the map a colour. */
export interface MapArea extends MapItem {
  /** The id of the area. */
  location?: unknown;
}

/** A place on the map. */
export interface MapMarker extends MapItem {
  /** The id of an area or a city. */
  location?: unknown;
  /** The longitude in degrees. On a map of the application's own, its coordinate. */
  x?: number | null;
  /** The latitude in degrees. On a map of the application's own, its coordinate. */
  y?: number | null;
  labelPosition?: 'center' | 'top' | 'bottom';
  /** A shape by its name, or the path of one. */
  shape?: string | null;
  /** The address of a picture in place of the shape. */
  source?: string | null;
  sourceHover?: string | null;
  sourceSelected?: string | null;
  sourceHoverSelected?: string | null;
  /** In pixels. */
  width?: number | null;
  height?: number | null;
  /** In degrees, clockwise. */
  rotation?: number | null;
  /** The marker is the larger the more it has of the sum of all values. */
  value?: number | null;
}

/** Where a link begins or ends: at a marker by its id, at an area or a city, or at a place. */
export interface LinkEnd {
  id?: unknown;
  location?: unknown;
  x?: number | null;
  y?: number | null;
}

/** Joins two places. */
export interface MapLink extends MapItem {
  start?: LinkEnd | null;
  end?: LinkEnd | null;
  /** In pixels. */
  width?: number | null;
}

export type SelectionMode = 'none' | 'single' | 'multiple';

type ContentRenderer = ItemRenderer<MarkerContext> | null;

/** Areas, markers and links that are selected together. */
export interface DataLayerOptions {
  id?: string;
  /** Lists may have empty places, for items that other data layers have. */
  areas?: readonly (MapArea | null)[] | null;
  markers?: readonly (MapMarker | null)[] | null;
  links?: readonly (MapLink | null)[] | null;
  /** What the sizes of markers show their part of. Default: the sum of the data layer's own values. */
  markerSum?: number;
  selection?: readonly unknown[] | null;
  selectionMode?: SelectionMode;
  /** Makes the content of markers. */
  renderer?: ContentRenderer;
  /** These make it anew while the keyboard or the pointer is there, or when the selection has changed. */
  focusRenderer?: ContentRenderer;
  hoverRenderer?: ContentRenderer;
  selectionRenderer?: ContentRenderer;
}

export interface AreaLayerOptions {
  /** The layer of the basemap, such as "countries". */
  layer?: string;
  areaDataLayer?: DataLayerOptions | null;
  /** Whether areas have their names on them: "auto" where there is room. */
  labelDisplay?: 'auto' | 'on' | 'off';
  /** Which of its names an area has: "auto" the long one, or the short one where there isn't room for that. */
  labelType?: 'auto' | 'short' | 'long';
}

export interface MapStyleDefaults {
  areaSvgStyle?: object | string | null;
  areaStyle?: object | string | null;
  /** That of the theme. */
  _areaStyle: object;
  labelStyle?: StyleSource;
  dropTargetStyle?: object | string | null;
  /** For the content that applications make of markers. */
  dataAreaDefaults: { hoverColor?: string; selectedInnerColor?: string; selectedOuterColor?: string };
  /** Milliseconds, or a time as styles have it. */
  hoverBehaviorDelay: number | string;
  /** Of items without a colour. */
  _dataColor: string;
  _linkColor: string;
}

/** Makes what the renderer of an item is told. */
export type ContextHandler = (
  parentElement: Element | null,
  rootElement: Element | null,
  data: MapMarker,
  itemData: unknown,
  state: MapItemState,
  previousState: MapItemState,
) => MarkerContext;

/** What the component draws. The element has all items in two data layers. */
export interface ThematicMapOptions {
  basemap?: string | null;
  mapProvider?: MapProvider | null;
  areaLayers: AreaLayerOptions[];
  pointDataLayers: DataLayerOptions[];
  /** Milliseconds, or a time as styles have it. */
  animationDuration: number | string;
  animationOnDisplay: 'auto' | 'none';
  animationOnDataChange: 'auto' | 'none';
  initialZooming: 'auto' | 'none';
  panning: 'auto' | 'none';
  zooming: 'auto' | 'none';
  hoverBehavior: 'dim' | 'none';
  highlightMatch: 'any' | 'all';
  highlightedCategories?: string[] | null;
  styleDefaults: MapStyleDefaults;
  tooltip?: { renderer?: TipRenderer<MapTipContext> | null } | null;
  tooltipDisplay: 'auto' | 'none';
  touchResponse: string;
  translations: Record<string, string>;
  dnd?: object;
  /** Makes what renderers are told. */
  _contextHandler?: ContextHandler;
  _widgetConstructor?: unknown;
}

/** By this the selection knows an item. */
export function getItemId(item: MapItem & { location?: unknown }): unknown {
  return item.id ?? item.location;
}

/** What a marker's size is to show. */
export function getMarkerValue({ value }: MapMarker): number {
  const number = Number(value ?? 0);
  return Number.isFinite(number) && number > 0 ? number : 0;
}

export function sumMarkers(markers: readonly (MapMarker | null)[]): number {
  return markers.reduce((sum, marker) => sum + (marker ? getMarkerValue(marker) : 0), 0);
}
