import { __registerWidget, CustomElementBridge } from 'zqs/zqcomponentcore';
import LumoAttributeUtils, {
  LumoBaseComponent,
  type RowContext,
  VISUAL_METHODS,
  type VisualMethods,
} from 'zqs/zqlumo-base';
import { AREA_PROPERTIES, LINK_PROPERTIES, MAP_PROPERTIES, MARKER_PROPERTIES } from './element/map-metadata';
import type {
  ThematicMapAreaProps,
  ThematicMapLinkProps,
  ThematicMapMarkerProps,
  ThematicMapProps,
} from './element/map-props';
import { ZqThematicMap } from './element/map-widget';
import type { MapTipContext, MarkerContext } from './map-options';

export type { ThematicMapProps } from './element/map-props';

__registerWidget('zq.zqThematicMap', LumoBaseComponent, ZqThematicMap);

declare global {
  interface TorvikComponents {
    /** Data on a map of the world, of a country or of your own: areas in colours, markers and links between them. */
    'zq-thematic-map': {
      props: ThematicMapProps;
      methods: VisualMethods & Pick<ZqThematicMap, 'getContextByNode'>;
    };
    /** An area, in the template "areaTemplate" for each row. */
    'zq-thematic-map-area': { props: ThematicMapAreaProps };
    /** A marker, in the template "markerTemplate" for each row. */
    'zq-thematic-map-marker': { props: ThematicMapMarkerProps };
    /** A line between two places, in the template "linkTemplate" for each row. */
    'zq-thematic-map-link': { props: ThematicMapLinkProps };
  }
}

CustomElementBridge.register('zq-thematic-map', {
  metadata: {
    properties: MAP_PROPERTIES,
    methods: { ...VISUAL_METHODS, getContextByNode: {} },
    slots: {
      /** Makes an area of each row of `areaData`: it holds a `zq-thematic-map-area`. */
      areaTemplate: { data: {} as RowContext },

      /** Makes a marker of each row of `markerData`: it holds a `zq-thematic-map-marker`. */
      markerTemplate: { data: {} as RowContext },

      /** Makes a line of each row of `linkData`: it holds a `zq-thematic-map-link`. */
      linkTemplate: { data: {} as RowContext },

      /** Draws markers in place of their shapes. */
      markerContentTemplate: { data: {} as MarkerContext },

      /** Makes what tips show. */
      tooltipTemplate: { data: {} as MapTipContext },
      contextMenu: {},
    },
    extension: { _WIDGET_NAME: 'zqThematicMap' },
  },
});

const OnlyProperties = class {};

CustomElementBridge.register('zq-thematic-map-area', {
  metadata: { properties: AREA_PROPERTIES, extension: { _CONSTRUCTOR: OnlyProperties } },
});

CustomElementBridge.register('zq-thematic-map-marker', {
  metadata: { properties: MARKER_PROPERTIES, extension: { _CONSTRUCTOR: OnlyProperties } },
  parseFunction: LumoAttributeUtils.shapeParseFunction({ shape: true }),
});

CustomElementBridge.register('zq-thematic-map-link', {
  metadata: { properties: LINK_PROPERTIES, extension: { _CONSTRUCTOR: OnlyProperties } },
});
