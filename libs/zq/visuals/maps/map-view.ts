import type { PanZoomCanvas } from 'zqs/zqlumo-panzoomcanvas';
import { type Animator, Point, Rectangle } from 'zqs/zqlumo-toolkit';

/** How much larger a map can get than it is when all of it is in view. */
export const DEFAULT_MAX_ZOOM_FACTOR = 6;
/** In pixels. On smaller screens people can see as much detail as on one of this size. */
const REFERENCE_SIZE = { width: 1400, height: 900 };
/** What a key adds to the zoom, for its size. */
const ZOOM_STEP = 0.25;
/** For sizes that are equal but for rounding. */
const TOLERANCE = 1e-6;

/** What is in view, to be brought back in another size. */
interface ViewNote {
  /** In coordinates of the map. */
  center: Point;
  zoom: number;
  isWhole: boolean;
}

/** The size for which outlines must be exact, if the map is as large as it can get. */
export function getDetailSize(width: number, height: number): { width: number; height: number } {
  return {
    width: Math.max(width, REFERENCE_SIZE.width),
    height: Math.max(height, REFERENCE_SIZE.height),
  };
}

/** Says how far the map on a canvas can be moved and zoomed. */
export class MapView {
  constructor(
    private readonly canvas: PanZoomCanvas,
    /** Around the map. */
    private readonly bounds: Rectangle,
  ) {}

  /** All of the map fits at the lowest zoom. */
  updateZoomLimits(): void {
    const { width, height } = this.canvas.getSize();
    const detail = getDetailSize(width, height);
    this.canvas.setMinZoom(this.#getFit(width, height));
    this.canvas.setMaxZoom(this.#getFit(detail.width, detail.height) * DEFAULT_MAX_ZOOM_FACTOR);
  }

  /** Each key press changes the size by the same part. */
  followZoom(zoom: number): void {
    this.canvas.setZoomIncr(zoom * ZOOM_STEP);
  }

  /**
   * A map that is larger than the canvas covers it, and any other is in its middle. Over that, a finger scrolls the page.
   * @param isPannable whether people may move the map where they can
   */
  constrainPanning(zoom: number, isPannable: boolean): void {
    const { width, height } = this.canvas.getSize();
    const { x, y, w, h } = this.bounds;
    const [minX, maxX] = this.#getLimits(x * zoom, w * zoom, width);
    const [minY, maxY] = this.#getLimits(y * zoom, h * zoom, height);
    this.canvas.setMinPanX(minX);
    this.canvas.setMaxPanX(maxX);
    this.canvas.setMinPanY(minY);
    this.canvas.setMaxPanY(maxY);
    this.canvas.setPanningEnabled(isPannable && (minX < maxX || minY < maxY));
  }

  fitMap(): void {
    this.canvas.zoomToFit(null, this.bounds);
  }

  /** Shows a part of the map. @param isFree whether it may be as large as it takes */
  fit(bounds: Rectangle, animator: Animator | null, isFree = false): void {
    const maxZoom = this.canvas.getMaxZoom();
    if (isFree) this.canvas.setMaxZoom(maxZoom * DEFAULT_MAX_ZOOM_FACTOR);
    this.canvas.zoomToFit(animator, bounds);
    this.canvas.setMaxZoom(maxZoom);
  }

  note(): ViewNote {
    const { x, y, w, h } = this.canvas.getViewport();
    const zoom = this.canvas.getZoom();
    const isWhole = zoom <= this.canvas.getMinZoom() * (1 + TOLERANCE);
    return { center: new Point(x + w / 2, y + h / 2), zoom, isWhole };
  }

  /** Leaves in the middle what was there. */
  restore({ center, zoom, isWhole }: ViewNote): void {
    this.updateZoomLimits();
    if (isWhole) {
      this.fitMap();
      return;
    }
    const { width, height } = this.canvas.getSize();
    const padding = 2 * this.canvas.getZoomToFitPadding();
    const [w, h] = [(width - padding) / zoom, (height - padding) / zoom];
    this.fit(new Rectangle(center.x - w / 2, center.y - h / 2, w, h), null, true);
  }

  /** Moves the map as little as it takes to show a box. @param box on the canvas */
  bringIntoView({ x, y, w, h }: Rectangle): void {
    const { width, height } = this.canvas.getSize();
    const padding = this.canvas.getZoomToFitPadding();
    const getStep = (start: number, length: number, room: number) => {
      if (length > room - 2 * padding) return room / 2 - (start + length / 2);
      return Math.max(padding - start, 0) + Math.min(room - padding - (start + length), 0);
    };
    const isHidden = x < 0 || y < 0 || x + w > width || y + h > height;
    if (!isHidden) return;
    const isPanningEnabled = this.canvas.isPanningEnabled();
    this.canvas.setPanningEnabled(true);
    this.canvas.panBy(getStep(x, w, width), getStep(y, h, height));
    this.canvas.setPanningEnabled(isPanningEnabled);
  }

  #getFit(width: number, height: number): number {
    const padding = 2 * this.canvas.getZoomToFitPadding();
    const room = { width: Math.max(width - padding, 1), height: Math.max(height - padding, 1) };
    return Math.min(room.width / this.bounds.w, room.height / this.bounds.h);
  }

  #getLimits(start: number, length: number, size: number): [min: number, max: number] {
    const padding = this.canvas.getZoomToFitPadding();
    const room = size - 2 * padding;
    if (length > room * (1 + TOLERANCE)) return [padding + room - (start + length), padding - start];
    const middle = size / 2 - (start + length / 2);
    return [middle, middle];
  }
}
