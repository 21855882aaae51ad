/*
 * Turns the options of one data layer into shapes on its drawing layers and peers that answer for
 * them. Areas, markers and links go the same way: an item without a place is skipped, and the
 * others are built, numbered, put in the data layer's list and tied to the event manager. The
 * results live in the data layer; the factory itself holds only what it looks places up in and a
 * cache of label styles. Links come after the markers of all data layers, since an end may name a
 * marker by its id.
 */
import { DomUtils } from 'zqs/zqdomutils';
import {
  ColorUtils,
  type Context,
  CSSStyle,
  type ImageMarker,
  OutputText,
  type Path,
  type Point,
  SimpleMarker,
  Stroke,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import type ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import { getAreaLook, LumoMapAreaPeer } from './interaction/area-object';
import { LumoMapLinkPeer } from './interaction/link-object';
import type { LumoMapObjPeer } from './interaction/map-object';
import { LumoMapMarkerPeer } from './interaction/marker-object';
import type { LumoMapAreaLayer } from './layers/area-layer';
import { LumoCustomDataItem } from './layers/custom-data-item';
import type { LumoMapDataLayer } from './layers/data-layer';
import { LumoMapImageMarker } from './layers/image-marker';
import { LumoMapLink } from './layers/link-path';
import { LumoSelectablePath } from './layers/selectable-path';
import {
  getMarkerValue,
  type LinkEnd,
  type MapArea,
  type MapItem,
  type MapLink,
  type MapMarker,
  sumMarkers,
} from './map-options';
import { getCenter, getLocationName } from './places';
import type { ThematicMap } from './thematic-map';

/** Of markers, in pixels. */
const DEFAULT_SIZE = 14;
/**
 * Keeps a marker visible when its share of the sum is tiny or zero.
 */
const MIN_MARKER_SIZE = 6;
/** Of a marker that has all of the sum, as a part of the map's shorter side. */
const MAX_MARKER_SIZE_RATIO = 0.5;
/** In pixels, on each side of the map. */
const MAP_PADDING = 20;
const DEFAULT_LINK_WIDTH = 2;
/** Tells markers apart that lie on each other. */
const BORDER = new Stroke('#ffffff', 1, 1);

function applyStyle(shape: Path | SimpleMarker | ImageMarker, { svgStyle, svgClassName }: MapItem): void {
  if (svgStyle) shape.setStyle(svgStyle);
  if (svgClassName) shape.setClassName(svgClassName);
}

/** Draws the items of a data layer, with the objects that they stand for. */
export class MapItemFactory {
  readonly #context: Context;
  /** Where places are sought: first among the areas that the data layer colours. */
  readonly #areaLayers: readonly LumoMapAreaLayer[];
  /** Labels on data, by its colour. */
  readonly #labelStyles = new Map<string, CSSStyle>();

  constructor(
    private readonly map: ThematicMap,
    private readonly dataLayer: LumoMapDataLayer,
  ) {
    this.#context = map.getCtx();
    // A Set keeps the order of insertion, so the data layer's own area layer stays first and isn't
    // searched a second time when the map lists it too.
    this.#areaLayers = [...new Set([dataLayer.areaLayer ?? [], map.getLayers().areaLayers].flat())];
  }

  /** Areas that the map doesn't have are left out. */
  addAreas(areas: readonly (MapArea | null)[] = []): void {
    areas.forEach((data, index) => {
      const area = data && this.#makeArea(data);
      if (!area) return;
      // The place in the application's list, not among the areas made: in [a, null, b], b gets 2.
      area.index = index;
      this.dataLayer._areaObjs.push(area);
      this.#associate(area);
    });
    // Has to wait for the loop, as each new area may still claim an earlier one through
    // takeEarlierArea.
    this.dataLayer.removeEarlierAreas();
  }

  /** Markers that stand nowhere on the map are left out. */
  addMarkers(markers: readonly (MapMarker | null)[] = []): void {
    // A sum given in the options wins. Otherwise the whole list is added up, including markers
    // that are then left out for want of a place.
    const sum = this.dataLayer.getOptions().markerSum ?? sumMarkers(markers);
    markers.forEach((data, index) => {
      const center = data && getCenter(this.map.getOptions(), this.#areaLayers, data);
      if (!center) return;
      const marker = this.#makeMarker(data, center, sum);
      marker.index = index;
      this.dataLayer._markerObjs.push(marker);
      this.#associate(marker);
    });
    // Large ones would hide small ones, and any of them those that are selected.
    const selected = new ZqSet(this.dataLayer.getOptions().selection);
    // Later children are drawn on top, so the order is descending and -1 puts selected markers
    // last: sizes 40, 10 and a selected 60 are added as 40, 10, 60. Custom content counts as 0 and
    // keeps its order in the list.
    const getRank = (marker: LumoMapMarkerPeer) => (selected.has(marker.getId()) ? -1 : marker.getSize());
    const sorted = this.dataLayer._markerObjs.toSorted((marker, other) => getRank(other) - getRank(marker));
    for (const { Displayable } of sorted) this.dataLayer._dataPointLayer.addChild(Displayable);
  }

  /** @param markers of all data layers, by their ids */
  addLinks(links: readonly (MapLink | null)[] = [], markers: ZqMap<unknown, LumoMapObjPeer>): void {
    links.forEach((data, index) => {
      const [start, end] = [data?.start, data?.end].map((place) => place && this.#findEnd(place, markers));
      // One end that can't be found is enough to drop the link.
      if (!data || !start || !end) return;
      const color = data.color || this.map.getOptions().styleDefaults._linkColor;
      const path = new LumoMapLink(this.#context, color, data.width ?? DEFAULT_LINK_WIDTH);
      applyStyle(path, data);
      // Either may be null, when an end was found by its place and not by a marker's id.
      const [from, to] = [start, end].map(({ marker }) => marker);
      const link = new LumoMapLinkPeer(data, this.dataLayer, path, start.point, end.point, from, to);
      link.index = index;
      this.dataLayer._linkObjs.push(link);
      this.#associate(link);
      this.dataLayer._dataLinkLayer.addChild(path);
    });
  }

  #associate(object: LumoMapObjPeer): void {
    // Each displayable leads to the same peer, so events on a marker's label ground reach the
    // marker.
    for (const item of object.getDisplayables()) this.map.getEventManager()?.associate(item, object);
  }

  #makeArea(data: MapArea): LumoMapAreaPeer | null {
    const { areaLayer } = this.dataLayer;
    const areaId = String(data.location ?? '');
    const outline = areaLayer?.getAreaShape(areaId);
    if (!areaLayer || !outline) return null;
    const options = this.map.getOptions();
    const color = data.color || options.styleDefaults._dataColor;
    // An earlier area with the same look gives its path and label to the new peer, which saves
    // drawing them again.
    const earlier = this.dataLayer.takeEarlierArea(getAreaLook(data));
    const path = earlier?.path ?? this.#drawOutline(areaLayer, outline, color, data);
    // Only a reused path can differ here, because #drawOutline has just set this colour on a new
    // one.
    if (path.getDataColor() !== color) {
      path.setSolidFill(color);
      path.setDataColor(color);
    }
    const labelStyle = this.#getLabelStyle(color);
    const { _areaLabelLayer: labels } = this.dataLayer;
    const label = earlier ? earlier.areaLabel : areaLayer.makeLabel(labels, areaId, labelStyle, data.label);
    // The contrast colour depends on the fill, so a reused label has to follow it.
    label?.recolor(labelStyle);
    // An area without a centre of its own is still made, with the middle of the whole layer
    // instead.
    const center = getCenter(options, this.#areaLayers, data) ?? areaLayer.getLayerDim().getCenter();
    const name = getLocationName(options, this.#areaLayers, data);
    const area = new LumoMapAreaPeer(data, this.dataLayer, path, label, center, name);
    if (earlier) area.takeOver(earlier);
    return area;
  }

  #drawOutline(
    areaLayer: LumoMapAreaLayer,
    outline: string,
    color: string,
    data: MapArea,
  ): LumoSelectablePath {
    const path = new LumoSelectablePath(this.#context, outline);
    areaLayer.paint(path, color);
    path.setDataColor(color);
    applyStyle(path, data);
    this.dataLayer._dataAreaLayer.addChild(path);
    return path;
  }

  #makeMarker(data: MapMarker, center: Point, sum: number): LumoMapMarkerPeer {
    const options = this.map.getOptions();
    const { renderer } = this.dataLayer.getOptions();
    const name = getLocationName(options, this.#areaLayers, data);
    const { _dataLabelLayer: labels } = this.dataLayer;
    // With a renderer the application draws everything, so size, style and label from the data are
    // not applied here.
    if (renderer) {
      const item = new LumoCustomDataItem(this.#context, options.styleDefaults.dataAreaDefaults);
      return new LumoMapMarkerPeer(data, this.dataLayer, item, null, center, name);
    }
    const color = data.color || options.styleDefaults._dataColor;
    const shape = this.#makeShape(data, color, sum);
    applyStyle(shape, data);
    const label = data.label ? this.#makeLabel(data.label, color, shape.getWidth(), data) : null;
    labels.addChild(label);
    return new LumoMapMarkerPeer(data, this.dataLayer, shape, label, center, name);
  }

  /** Stands out from the marker if it lies on that, or else from the map. */
  #makeLabel(text: string, color: string, width: number, { labelPosition }: MapMarker): OutputText {
    const style = this.#getLabelStyle(color);
    const isBeside = labelPosition === 'top' || labelPosition === 'bottom';
    // A text of 38 pixels on a marker of 40 takes the colour that contrasts with the marker; one
    // of 45 would stick out and takes the map's label style.
    const isInside = !isBeside && TextUtils.getTextStringWidth(this.#context, text, style) <= width;
    const label = new OutputText(this.#context, text);
    label.setCSSStyle(isInside ? style : new CSSStyle(this.map.getOptions().styleDefaults.labelStyle));
    return label;
  }

  /** Around the origin, so that it can be turned. */
  #makeShape(data: MapMarker, color: string, sum: number): SimpleMarker | ImageMarker {
    const size = this.#getSize(data, sum);
    // Each side can be overridden alone: width 30 without height or value gives 30 by 14.
    const [width, height] = [data.width ?? size, data.height ?? size];
    const source = DomUtils.toMediaAddress(data.source);
    // A picture wins over the shape, and the data colour is then not painted.
    if (source) {
      const others = [data.sourceSelected, data.sourceHover, data.sourceHoverSelected].map(
        DomUtils.toMediaAddress,
      );
      return new LumoMapImageMarker(this.#context, 0, 0, width, height, null, source, ...others);
    }
    const shape = data.shape || SimpleMarker.CIRCLE;
    const marker = new SimpleMarker(this.#context, shape, 0, 0, width, height);
    marker.setSolidFill(color);
    marker.setStroke(BORDER);
    marker.setDataColor(color);
    return marker;
  }

  /** The area of a marker is what its value has of the sum. */
  #getSize(data: MapMarker, sum: number): number {
    // Only a missing value gives the default size; a value of 0 goes on and ends at the minimum.
    if (data.value == null) return DEFAULT_SIZE;
    const { w, h } = this.map.getLayers().getBounds();
    const [width, height] = [this.map.getWidth() - 2 * MAP_PADDING, this.map.getHeight() - 2 * MAP_PADDING];
    // The shorter side of the map when all of it is in view.
    const side = Math.min(w, h) * Math.min(width / w, height / h);
    // Avoids dividing by zero when no marker has a value.
    const share = sum > 0 ? getMarkerValue(data) / sum : 0;
    // The root makes the area, not the width, follow the share. A map of 840 by 640 with bounds of
    // 400 by 200 scales by min(2, 3) = 2, so side is 400; a quarter of the sum then gives 400 *
    // 0.5 * 0.5 = 100 pixels.
    return Math.max(side * MAX_MARKER_SIZE_RATIO * Math.sqrt(share), MIN_MARKER_SIZE);
  }

  /**
   * Labels on the same colour share one style object, so changing a returned style would affect
   * them all.
   */
  #getLabelStyle(color: string): CSSStyle {
    let style = this.#labelStyles.get(color);
    if (!style) {
      style = new CSSStyle(this.map.getOptions().styleDefaults.labelStyle);
      // Through others the map is seen.
      const isOpaque = ColorUtils.getAlpha(color) >= 0.5;
      if (isOpaque) style.setStyle(CSSStyle.COLOR, ColorUtils.getContrastingTextColor(color));
      this.#labelStyles.set(color, style);
    }
    return style;
  }

  #findEnd(
    place: LinkEnd,
    markers: ZqMap<unknown, LumoMapObjPeer>,
  ): { point: Point; marker: LumoMapObjPeer | null } | null {
    // An id that matches no marker falls through to the place's own location or coordinates.
    const marker = (place.id != null && markers.get(place.id)) || null;
    const point = marker?.getCenter() ?? getCenter(this.map.getOptions(), this.#areaLayers, place);
    return point && { point, marker };
  }
}
