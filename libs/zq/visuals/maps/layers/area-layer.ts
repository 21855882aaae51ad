import { Container, type CSSStyle, type Matrix, type Path, type Rectangle, Stroke } from 'zqs/zqlumo-toolkit';
import type { AreaSource } from '../basemaps/area-source';
import type { AreaLabel } from '../basemaps/basemap-registry';
import type { MapContainers } from '../map-layers';
import type { AreaLayerOptions } from '../map-options';
import type { ThematicMap } from '../thematic-map';
import { LumoMapArea } from './map-area';
import { LabelPlace } from './map-label';

/** How areas look and what they are called. */
export interface AreaLook extends Pick<AreaLayerOptions, 'labelDisplay' | 'labelType'> {
  /** The colours of border and ground, and the style of labels. */
  style: CSSStyle;
  /** All else that the application says of areas without data. */
  shapeStyle: object;
  dropSiteStyle: CSSStyle;
}

/** What can show that something may be dropped there. */
export interface DropSite {
  getDropSiteFeedback?(): Path | null;
}

const TRANSPARENT = 'transparent';
/** Small areas would be hidden by the borders between them. */
const MANY_AREAS = 500;
const THIN_BORDER = 0.4;

/** What may stand on an area, the best first. */
function getNames([short, long]: AreaLabel, labelType: AreaLook['labelType']): string[] {
  const only = short || long;
  if (!short || !long) return only ? [only] : [];
  // "Mohave, AZ" says more than "Mohave" only where nobody sees the map around it.
  if (labelType === 'short' || (labelType === 'auto' && long.startsWith(`${short},`))) return [short];
  return labelType === 'long' ? [long] : [long, short];
}

/** Draws the areas of a map that no item covers, and their names. */
export class LumoMapAreaLayer {
  readonly Areas = new Map<string, LumoMapArea>();
  readonly AreaContainer: Container;
  readonly LabelContainer: Container;
  readonly #labels = new Map<string, LabelPlace>();
  /** Drawn by data layers. */
  #covered: ReadonlySet<string> = new Set();
  /** The areas whose markers have labels of their own. */
  #unlabelled: ReadonlySet<string> = new Set();
  #dropSiteFeedback: Path | null = null;
  #matrix: Matrix | null = null;

  constructor(
    private readonly map: ThematicMap,
    private readonly containers: MapContainers,
    readonly source: AreaSource,
    private readonly look: AreaLook,
  ) {
    this.AreaContainer = new Container(map.getCtx());
    this.LabelContainer = new Container(map.getCtx());
    containers.areas.addChildAt(this.AreaContainer, 0);
    containers.areaLabels.addChildAt(this.LabelContainer, 0);
  }

  /** The outline of an area as path data. Items of the application have the same. */
  getAreaShape(areaId: string): string | undefined {
    return this.source.paths.get(areaId);
  }

  getLongAreaName(areaId: string): string | null {
    return this.source.getLabel(areaId)?.[1] ?? null;
  }

  /** Makes the label of an area, if it is to have one. @param text in place of the area's names */
  makeLabel(container: Container, areaId: string, style: CSSStyle, text?: string | null): LabelPlace | null {
    const { labelDisplay = 'auto', labelType = 'auto' } = this.look;
    const boxes = this.source.getLabelBoxes(areaId);
    if (labelDisplay === 'off' || boxes.length === 0) return null;
    const texts = text ? [text] : getNames(this.source.getLabel(areaId) ?? [], labelType);
    const styles = { inside: style, outside: this.look.style };
    const isAlwaysShown = labelDisplay === 'on';
    return texts.length > 0 ? new LabelPlace(container, texts, styles, boxes, isAlwaysShown) : null;
  }

  /** Around all areas, in coordinates of the map. */
  getLayerDim(): Rectangle {
    return this.source.bounds;
  }

  /**
   * Leaves areas to data layers, and takes back what they don't draw any more.
   * @param unlabelled the areas that are drawn here, but have their labels from a data layer
   */
  setCovered(covered: ReadonlySet<string>, unlabelled: ReadonlySet<string>): void {
    this.#covered = covered;
    this.#unlabelled = unlabelled;
    for (const [areaId, area] of this.Areas) if (covered.has(areaId)) this.#removeArea(areaId, area);
    for (const areaId of this.source.paths.keys()) {
      if (!covered.has(areaId)) this.#addArea(areaId);
      this.#updateLabel(areaId);
    }
  }

  /** Draws all areas, so that items can come and go over them. */
  PreDataLayerUpdate(): void {
    for (const areaId of this.source.paths.keys()) this.#addArea(areaId);
  }

  PostDataLayerUpdate(): void {
    this.setCovered(this.#covered, this.#unlabelled);
  }

  /** Borders keep their width by themselves; labels come and go with the room for them. */
  HandleZoomEvent(matrix: Matrix): void {
    this.#matrix = matrix;
    for (const label of this.#labels.values()) label.update(matrix);
  }

  /** @param object what something is dragged over; nothing when it has left */
  __showDropSiteFeedback(object?: DropSite | null): Path | null {
    this.#dropSiteFeedback?.removeFromParent();
    this.#dropSiteFeedback?.destroy();
    const feedback = object?.getDropSiteFeedback?.() ?? null;
    this.#dropSiteFeedback = feedback;
    if (!feedback) return null;
    const { dropSiteStyle: style } = this.look;
    feedback.setSolidFill(style.getStyle('background-color') ?? TRANSPARENT);
    const width = Number.parseFloat(style.getStyle('border-width') ?? '') || 1;
    feedback.setStroke(new Stroke(style.getStyle('border-color') ?? TRANSPARENT, 1, width, true));
    feedback.setMouseEnabled(false);
    // Data may lie over the area.
    this.containers.dataAreas.addChild(feedback);
    return feedback;
  }

  destroy(): void {
    for (const container of [this.AreaContainer, this.LabelContainer]) {
      container.removeFromParent();
      container.destroy();
    }
  }

  #addArea(areaId: string): void {
    const outline = this.source.paths.get(areaId);
    if (!outline || this.Areas.has(areaId)) return;
    const area = new LumoMapArea(this.map.getCtx(), outline, areaId);
    this.paint(area);
    this.Areas.set(areaId, area);
    this.map.getEventManager()?.associate(area, area);
    this.AreaContainer.addChild(area);
  }

  /** Gives an outline the look of the map's areas. @param color of the data there, beside which only borders stay */
  paint(area: Path, color?: string): void {
    const { style, shapeStyle } = this.look;
    const [border, ground] = [style.getStyle('border-color'), style.getStyle('background-color')];
    const fill = color ?? (ground === TRANSPARENT ? null : ground);
    const width = this.source.paths.size > MANY_AREAS ? THIN_BORDER : 1;
    if (border && border !== TRANSPARENT) area.setStroke(new Stroke(border, 1, width, true));
    if (fill) area.setSolidFill(fill);
    if (!color && Object.keys(shapeStyle).length > 0) area.setStyle(shapeStyle);
  }

  #removeArea(areaId: string, area: LumoMapArea): void {
    this.Areas.delete(areaId);
    area.removeFromParent();
    area.destroy();
  }

  #updateLabel(areaId: string): void {
    const isShown = !this.#covered.has(areaId) && !this.#unlabelled.has(areaId);
    const label = this.#labels.get(areaId);
    if (!isShown) {
      label?.reset();
      this.#labels.delete(areaId);
    } else if (!label) {
      const added = this.makeLabel(this.LabelContainer, areaId, this.look.style);
      if (!added) return;
      this.#labels.set(areaId, added);
      if (this.#matrix) added.update(this.#matrix);
    }
  }
}
