import type { PropertyChanged } from 'zqs/zqcomponentcore';
import type { DataProvider } from 'zqs/zqdataprovider';
import type { MapProvider } from '../basemaps/map-provider';
import type {
  LinkEnd,
  MapArea,
  MapItemContext,
  MapLink,
  MapMarker,
  MapTipContext,
  MarkerContext,
} from '../map-options';

type Insert = { insert?: Element | string; preventDefault?: boolean } | undefined;
type MarkerRenderer = ((context: MarkerContext) => Insert) | null;

export interface ThematicMapProps {
  /**
   * The name of a map: "world", "usa" and "australia" come with the toolkit. Pages may register others with
   * `LumoBaseMapManager`.
   */
  basemap?: string;
  /** Which areas the map has. Default: "countries", or "states" for "usa", which has "counties" too. */
  layer?: string;
  /** A map of your own as GeoJSON, in place of the basemap. Its coordinates are taken as they are. */
  mapProvider?: MapProvider;
  /** Areas with a colour of their own. */
  areas?: MapArea[] | Promise<MapArea[]>;
  /** Gives the areas, in place of `areas`. The template "areaTemplate" says what becomes of a row. */
  areaData?: DataProvider;
  markers?: MapMarker[] | Promise<MapMarker[]>;
  /** Gives the markers, in place of `markers`. The template "markerTemplate" says what becomes of a row. */
  markerData?: DataProvider;
  /** Lines between markers or other places. */
  links?: MapLink[] | Promise<MapLink[]>;
  /** Gives the links, in place of `links`. The template "linkTemplate" says what becomes of a row. */
  linkData?: DataProvider;
  /** The ids of what is selected. */
  selection?: unknown[];
  onSelectionChanged?: PropertyChanged<unknown[]>;
  /** How much can be selected. Default: "none". */
  selectionMode?: 'none' | 'single' | 'multiple';
  /** "auto" lets people move a map that is larger than the element. Default: "none". */
  panning?: 'auto' | 'none';
  /** "auto" lets people enlarge the map. Default: "none". */
  zooming?: 'auto' | 'none';
  /** "auto" shows the part of the map at first that has data. Default: "none". */
  initialZooming?: 'auto' | 'none';
  /** Whether areas have their names on them. "auto" leaves out those that there isn't room for. Default: "auto". */
  labelDisplay?: 'auto' | 'on' | 'off';
  /** Which names areas have. "auto" takes the short one where there isn't room for the long one. Default: "auto". */
  labelType?: 'auto' | 'short' | 'long';
  /**
   * Makes the content of markers as SVG, in place of their shapes. The template "markerContentTemplate" can do so too.
   */
  renderer?: MarkerRenderer;
  /** Makes it anew when the keyboard comes to the marker or leaves it. Default: a ring shows where the keyboard is. */
  focusRenderer?: MarkerRenderer;
  /** Makes it anew when the pointer comes to a marker that can be selected, or leaves it. Default: a ring around it. */
  hoverRenderer?: MarkerRenderer;
  /** Makes it anew when the marker is selected or no longer so. Default: a ring around the selected ones. */
  selectionRenderer?: MarkerRenderer;
  /** Makes the content of an item's tip. The template "tooltipTemplate" can do so too. Default: place and `shortDesc`. */
  tooltip?: { renderer?: ((context: MapTipContext) => Insert) | null };
  /** "none" for a map without tips. Default: "auto". */
  tooltipDisplay?: 'auto' | 'none';
  /** "dim" lets the items stand out that share the categories of the one under the pointer. Default: "none". */
  hoverBehavior?: 'dim' | 'none';
  /** The categories whose items stand out. */
  highlightedCategories?: string[];
  onHighlightedCategoriesChanged?: PropertyChanged<string[]>;
  /** Whether an item stands out by any of the highlighted categories, or only when it has all. Default: "all". */
  highlightMatch?: 'any' | 'all';
  /** Whether the map fades in. Default: "none". */
  animationOnDisplay?: 'auto' | 'none';
  /** Whether items come, move and go visibly when the data change. Default: "none". */
  animationOnDataChange?: 'auto' | 'none';
  /** Milliseconds. Default: what the theme says. */
  animationDuration?: number;
  /** The look of the map, by the names of style properties. */
  styleDefaults?: {
    /** Of areas without data. */
    areaSvgStyle?: object;
    /** Of the names of areas, and of labels beside markers. */
    labelStyle?: object;
    /** Of the area that something can be dropped on. */
    dropTargetStyle?: object;
    /** The rings around markers that the page draws: `hoverColor` and `selectedOuterColor`. */
    dataAreaDefaults?: object;
    /** Milliseconds for which the pointer rests before the first items stand out. Default: 200. */
    hoverBehaviorDelay?: number;
  };
  /**
   * What can be dragged from the map: "areas", "markers" or "links" of `drag`, with their `dataTypes`. The "areas" of
   * `drop` say what can be dropped on areas.
   */
  dnd?: { drag?: object; drop?: object };
  /** When a finger begins to act on items, where it can't move the map. Default: "auto". */
  touchResponse?: 'touchStart' | 'auto';
  /** "off" for a map that keeps its size when the element has another one. Default: "on". */
  trackResize?: 'on' | 'off';
}

interface MapItemProps {
  /** By these the item stands out. Default: its id. */
  categories?: string[];
  color?: string;
  /** Whether the item can be selected where there is a `selectionMode`. Default: "auto". */
  selectable?: 'auto' | 'off';
  /** What the tip and screen readers say, after the name of the place. Default: the label. */
  shortDesc?: string | ((context: MapItemContext) => string);
  /** A style class. */
  svgClassName?: string;
  /** The look, by the names of style properties. */
  svgStyle?: object;
}

export interface ThematicMapAreaProps extends MapItemProps {
  /** The id of the area, such as "DE" for a country and "CA" for a state. */
  location?: string;
  /** What stands on the area. Default: its name. */
  label?: string;
}

export interface ThematicMapMarkerProps extends MapItemProps {
  /** The id of an area, or a city by its time zone, such as "Europe/Rome". */
  location?: string;
  /** The longitude in degrees. On a map of your own, the coordinate. */
  x?: number;
  /** The latitude in degrees. On a map of your own, the coordinate. */
  y?: number;
  label?: string;
  /** Default: "center". */
  labelPosition?: 'center' | 'top' | 'bottom';
  /** A shape by its name, or the path of one. Default: "circle". */
  shape?: string;
  /** The address of a picture in place of the shape, and what it becomes in the other states. */
  source?: string;
  sourceHover?: string;
  sourceSelected?: string;
  sourceHoverSelected?: string;
  /** In pixels. Default: 14. */
  width?: number;
  height?: number;
  /** In degrees, clockwise. */
  rotation?: number;
  /** Sets the size, in place of `width` and `height`: the larger the more the marker has of the sum of all values. */
  value?: number;
}

export interface ThematicMapLinkProps extends MapItemProps {
  /** Where the link begins: the `id` of a marker, a `location`, or `x` and `y`. */
  start?: LinkEnd;
  end?: LinkEnd;
  label?: string;
  /** In pixels. Default: 2. */
  width?: number;
}
