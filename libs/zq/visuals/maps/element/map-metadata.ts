/*
 * Describes at run time, as plain data, what the element and its area, marker and link items
 * accept, since the interfaces these tables are typed by are gone once compiled. A few shared
 * descriptors are put together into one table for the map and three for its items, which start
 * from a common base. No entry holds a default value. A new prop needs its place both in its
 * interface and in the table here.
 */
import type { MetadataOf } from 'zqs/zqcomponentcore';
import type {
  ThematicMapAreaProps,
  ThematicMapLinkProps,
  ThematicMapMarkerProps,
  ThematicMapProps,
} from './map-props';

type Properties<P> = MetadataOf<P>['properties'];

/**
 * Keeps the words as literal types: `oneOf('on', 'off')` has `enumValues` of type `('on' |
 * 'off')[]`, not `string[]`.
 */
function oneOf<const T extends string>(...enumValues: T[]) {
  return { type: 'string' as const, enumValues };
}

/**
 * One object stands under several keys, here and in the constants below, so changing it in place
 * would change each property that uses it.
 */
const AUTO_NONE = oneOf('auto', 'none');
const RENDERER = { type: 'function' } as const;
const RECORD = { type: 'object' } as const;
const TEXT = { type: 'string' } as const;
const NUMBER = { type: 'number' } as const;

/**
 * The two entries with `writeback` are those whose props have a change callback,
 * `onSelectionChanged` and `onHighlightedCategoriesChanged`. Where an entry is a bare `RECORD`,
 * the table tells nothing of its fields.
 */
export const MAP_PROPERTIES: Properties<ThematicMapProps> = {
  basemap: TEXT,
  layer: TEXT,
  mapProvider: {
    type: 'object',
    properties: {
      geo: RECORD,
      propertiesKeys: { type: 'object', properties: { id: TEXT, shortLabel: TEXT, longLabel: TEXT } },
    },
  },
  areas: { type: 'Array<object>|Promise' },
  areaData: RECORD,
  markers: { type: 'Array<object>|Promise' },
  markerData: RECORD,
  links: { type: 'Array<object>|Promise' },
  linkData: RECORD,
  selection: { type: 'Array<any>', writeback: true },
  selectionMode: oneOf('none', 'single', 'multiple'),
  panning: AUTO_NONE,
  zooming: AUTO_NONE,
  initialZooming: AUTO_NONE,
  labelDisplay: oneOf('auto', 'on', 'off'),
  labelType: oneOf('auto', 'short', 'long'),
  renderer: RENDERER,
  focusRenderer: RENDERER,
  hoverRenderer: RENDERER,
  selectionRenderer: RENDERER,
  tooltip: { type: 'object', properties: { renderer: RENDERER } },
  tooltipDisplay: AUTO_NONE,
  hoverBehavior: oneOf('dim', 'none'),
  highlightedCategories: { type: 'Array<string>', writeback: true },
  highlightMatch: oneOf('any', 'all'),
  animationOnDisplay: AUTO_NONE,
  animationOnDataChange: AUTO_NONE,
  animationDuration: NUMBER,
  styleDefaults: {
    type: 'object',
    properties: {
      areaSvgStyle: RECORD,
      labelStyle: RECORD,
      dropTargetStyle: RECORD,
      dataAreaDefaults: RECORD,
      hoverBehaviorDelay: NUMBER,
    },
  },
  dnd: { type: 'object', properties: { drag: RECORD, drop: RECORD } },
  touchResponse: oneOf('touchStart', 'auto'),
  trackResize: oneOf('on', 'off'),
};

/**
 * `label` is here although `MapItemProps` lacks it, because each of the three item interfaces
 * declares it itself.
 */
const ITEM_PROPERTIES = {
  categories: { type: 'Array<string>' } as const,
  color: TEXT,
  label: TEXT,
  selectable: oneOf('auto', 'off'),
  shortDesc: { type: 'string|function' } as const,
  svgClassName: TEXT,
  svgStyle: RECORD,
};

export const AREA_PROPERTIES: Properties<ThematicMapAreaProps> = { ...ITEM_PROPERTIES, location: TEXT };

/**
 * The common entries are spread first, so an entry of the same name below would replace the common
 * one.
 */
export const MARKER_PROPERTIES: Properties<ThematicMapMarkerProps> = {
  ...ITEM_PROPERTIES,
  location: TEXT,
  x: NUMBER,
  y: NUMBER,
  labelPosition: oneOf('center', 'top', 'bottom'),
  shape: TEXT,
  source: TEXT,
  sourceHover: TEXT,
  sourceSelected: TEXT,
  sourceHoverSelected: TEXT,
  width: NUMBER,
  height: NUMBER,
  rotation: NUMBER,
  value: NUMBER,
};

/**
 * `start` and `end` are told only as objects; the forms that a `LinkEnd` can take aren't listed.
 */
export const LINK_PROPERTIES: Properties<ThematicMapLinkProps> = {
  ...ITEM_PROPERTIES,
  start: RECORD,
  end: RECORD,
  width: NUMBER,
};
