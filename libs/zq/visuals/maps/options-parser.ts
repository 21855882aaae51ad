import { CSSStyle } from 'zqs/zqlumo-toolkit';
import ZqMap from 'zqs/zqmap';
import type { LumoMapObjPeer } from './interaction/map-object';
import { MapItemFactory } from './item-factory';
import type { AreaLook, LumoMapAreaLayer } from './layers/area-layer';
import { LumoMapDataLayer } from './layers/data-layer';
import type { AreaLayerOptions, DataLayerOptions, MapStyleDefaults, ThematicMapOptions } from './map-options';
import type { ThematicMap } from './thematic-map';

function toRecord(style?: object | string | null): object | null {
  return typeof style === 'string' ? CSSStyle.cssStringToObject(style) : (style ?? null);
}

/** Turns the options of a map into its settings, layers and items. */
export class LumoThematicMapJsonParser {
  constructor(private readonly _tmap: ThematicMap) {}

  /** How the areas of the map look. */
  parseAreaLook(styles: MapStyleDefaults, { labelDisplay, labelType }: AreaLayerOptions): AreaLook {
    const own = { ...styles._areaStyle };
    const given = { ...toRecord(styles.areaSvgStyle || styles.areaStyle) };
    // Either may have its names in another form.
    const style = LumoThematicMapJsonParser._getAreaCSSStyle(own);
    style.merge(LumoThematicMapJsonParser._getAreaCSSStyle(given));
    style.merge(new CSSStyle(styles.labelStyle));
    return {
      style,
      shapeStyle: { ...own, ...given },
      dropSiteStyle: new CSSStyle(styles.dropTargetStyle),
      labelDisplay,
      labelType,
    };
  }

  /** Takes the colours of border and ground out of a style. */
  static _getAreaCSSStyle(styleRecord: object): CSSStyle {
    const style = new CSSStyle();
    const names = ['border-color', 'borderColor', 'background-color', 'backgroundColor'];
    const record = styleRecord as Record<string, unknown>;
    for (const name of names) {
      if (record[name] != null) style.parseInlineStyle({ [name]: record[name] });
      delete record[name];
    }
    // Borders of areas have one width.
    for (const name of ['border-width', 'borderWidth']) delete record[name];
    return style;
  }

  _parseMapProperties({ animationDuration, panning, zooming, initialZooming }: ThematicMapOptions): void {
    this._tmap.setAnimDur(CSSStyle.getTimeMilliseconds(animationDuration) / 1000);
    this._tmap.SetPanningEnabled(panning === 'auto');
    this._tmap.SetZoomingEnabled(zooming === 'auto');
    this._tmap.setInitialZooming(initialZooming === 'auto');
  }

  /**
   * Draws the areas and markers of data layers. Links come when all markers are there.
   * @param areaLayers of the map, of which each data layer has the one at its place, or else the first
   * @param previous whose outlines of areas can be used again
   */
  ParseDataLayers(
    dataLayers: readonly (DataLayerOptions | null | undefined)[],
    prefix: string,
    areaLayers: readonly LumoMapAreaLayer[],
    previous: readonly LumoMapDataLayer[],
  ): LumoMapDataLayer[] {
    return dataLayers.flatMap((options, i) => {
      if (!options) return [];
      const id = options.id ?? `${prefix}${i + 1}`;
      const before = previous.find((dataLayer) => dataLayer.getClientId() === id);
      const dataLayer = new LumoMapDataLayer(this._tmap, areaLayers[i] ?? areaLayers[0], id, options, before);
      const factory = new MapItemFactory(this._tmap, dataLayer);
      factory.addAreas(options.areas ?? []);
      factory.addMarkers(options.markers ?? []);
      return [dataLayer];
    });
  }

  parseLinks(dataLayers: readonly LumoMapDataLayer[]): void {
    const linking = dataLayers.filter((dataLayer) => dataLayer.getOptions().links?.length);
    if (linking.length === 0) return;
    const objects = dataLayers.flatMap((dataLayer) => dataLayer.getMarkerObjs());
    const markers = new ZqMap<unknown, LumoMapObjPeer>(objects.map((marker) => [marker.getId(), marker]));
    for (const dataLayer of linking) {
      new MapItemFactory(this._tmap, dataLayer).addLinks(dataLayer.getOptions().links ?? [], markers);
    }
  }
}
