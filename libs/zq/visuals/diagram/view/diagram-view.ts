import type { PanEvent, PanZoomCanvas, ZoomEvent } from 'zqs/zqlumo-panzoomcanvas';
import { EventFactory, Rectangle } from 'zqs/zqlumo-toolkit';
import type { Diagram } from '../diagram';
import type { DiagramOptions, PanZoomState } from '../diagram-options';
import { getPanLimits } from './pan-limits';

/** How much a press of a key changes the zoom, as a part of the smallest one. */
const ZOOM_STEP = 0.25;

/** Pixels that stay free around what the keyboard is at. */
const MARGIN = 12;

function isSame(state?: PanZoomState | null, other?: PanZoomState | null): boolean {
  if (!state || !other) return !state && !other;
  return state.zoom === other.zoom && state.centerX === other.centerX && state.centerY === other.centerY;
}

function isSound({ zoom, centerX, centerY }: PanZoomState): boolean {
  return [zoom, centerX ?? 0, centerY ?? 0].every(Number.isFinite);
}

/**
 * Knows which part of the diagram people look at. What they or the page have chosen stays through all layouts. Without a
 * choice, everything is made to fit.
 */
export class DiagramView {
  /** Of all nodes and links, in the space of the layout. */
  bounds = new Rectangle();
  /** What was chosen last. Nothing while all is to fit. */
  #chosen: PanZoomState | null = null;
  /** What the option said last, be it from the page or written back. */
  #known: PanZoomState | null = null;
  #source: unknown;
  /** Whether the diagram itself moves the canvas now, which is nobody's choice. */
  #isMoving = false;

  constructor(private readonly diagram: Diagram) {}

  /** Follows what the page says. Data in place of others, without a view of their own, are seen from their own place. */
  takeOptions({ panZoomState = null, nodeData, data }: DiagramOptions): void {
    const source = nodeData ?? data;
    const isNew = !isSame(panZoomState, this.#known);
    if (isNew) this.#choose(panZoomState);
    else if (source !== this.#source && !this.#isEmpty()) this.#chosen = null;
    this.#known = panZoomState;
    this.#source = source;
  }

  /** Shows the view that the page asks for. */
  panZoom(state?: PanZoomState | null): void {
    this.#choose(state ?? null);
    this.#known = state ?? null;
    this.show();
  }

  /** Brings what is to be seen into the view, after a layout or a change of the size. */
  show(bounds = this.bounds): void {
    this.bounds = bounds;
    const canvas = this.#getCanvas();
    if (!canvas || this.#isEmpty()) return;
    this.#adjustZoomLimits(canvas);
    const { zoom = 0, centerX, centerY } = this.#chosen ?? {};
    const { x, y } = bounds.getCenter();
    this.#move(canvas, zoom || this.CalculateMinimumScale(), centerX ?? x, centerY ?? y);
    if (!this.#chosen) this.#writeBack();
  }

  /** Lets people see everything, as they have asked for. */
  zoomToFit(): void {
    this.#chosen = null;
    this.show();
  }

  /** Moves the diagram as little as is needed to show what the keyboard has come to. */
  bringIntoView({ x, y, w, h }: Rectangle): void {
    const canvas = this.#getCanvas();
    if (!canvas) return;
    const { width, height } = canvas.getSize();
    const step = (start: number, size: number, room: number) =>
      Math.max(MARGIN - start, 0) || Math.min(room - MARGIN - start - size, 0);
    const [dx, dy] = [step(x, w, width), step(y, h, height)];
    if (dx !== 0 || dy !== 0) canvas.panBy(dx, dy);
  }

  /** The largest zoom at which everything can be seen. */
  CalculateMinimumScale(): number {
    const canvas = this.#getCanvas();
    if (!canvas) return 1;
    const { width, height } = canvas.getSize();
    const padding = 2 * canvas.getZoomToFitPadding();
    // In a narrow place, such as a drawer that opens, there is no room for the padding.
    const [roomX, roomY] = [
      Math.max(width - padding, width / 2, 1),
      Math.max(height - padding, height / 2, 1),
    ];
    const scale = Math.min(roomX / this.bounds.w, roomY / this.bounds.h);
    const largest = canvas.getMaxZoom() || Number.POSITIVE_INFINITY;
    return Number.isFinite(scale) ? Math.min(scale, largest) : Math.min(1, largest);
  }

  isAllInView(): boolean {
    const view = this.#getCanvas()?.getViewport() ?? new Rectangle();
    const { x, y, w, h } = this.bounds;
    return view.containsPoint(x, y) && view.containsPoint(x + w, y + h);
  }

  /** What people see now. */
  getState(): PanZoomState | null {
    const canvas = this.#getCanvas();
    if (!canvas) return null;
    const { width, height } = canvas.getSize();
    const zoom = canvas.getZoom();
    return {
      zoom,
      centerX: (width / 2 - canvas.getPanX()) / zoom,
      centerY: (height / 2 - canvas.getPanY()) / zoom,
    };
  }

  followZoom({ subtype, newZoom, oldZoom, panAndZoom }: ZoomEvent): void {
    if (subtype === 'adjustPanConstraints') this.#limitPanning(newZoom ?? 1);
    else if (subtype === 'zoomed') {
      if (newZoom !== oldZoom) this.diagram.rerenderOnZoom();
      this.#followUser(!panAndZoom);
    }
  }

  followPan({ subtype, complete }: PanEvent): void {
    if (subtype === 'panned') this.#followUser(complete);
  }

  /** Whether there has been nothing to see yet, or there no longer is. */
  #isEmpty(): boolean {
    return this.bounds.w + this.bounds.h === 0;
  }

  #choose(state: PanZoomState | null): void {
    const isFit = !state || (state.zoom === 0 && state.centerX == null && state.centerY == null);
    this.#chosen = isFit || !isSound(state) ? null : state;
  }

  /** @param isComplete whether the user has let go, so that the page shall know */
  #followUser(isComplete: boolean): void {
    if (this.#isMoving || this.#isEmpty()) return;
    const state = this.getState();
    if (!state || !isSound(state)) return;
    this.#chosen = state;
    if (isComplete) this.#writeBack();
  }

  #writeBack(): void {
    const state = this.getState();
    if (!state || !isSound(state) || isSame(state, this.#known)) return;
    this.#known = state;
    this.diagram.getOptions().panZoomState = state;
    this.diagram.dispatchEvent(EventFactory.newOptionChangeEvent('panZoomState', state));
  }

  #adjustZoomLimits(canvas: PanZoomCanvas): void {
    const { minZoom, maxZoom } = this.diagram.getOptions();
    canvas.setMaxZoom(maxZoom);
    // What was chosen stays, also when there is less to see now.
    const chosen = this.#chosen?.zoom || Number.POSITIVE_INFINITY;
    canvas.setMinZoom(minZoom || Math.min(this.CalculateMinimumScale(), chosen));
    canvas.setZoomIncr(Math.max(canvas.getMinZoom() * ZOOM_STEP, canvas.DEFAULT_ZOOM_INCREMENT));
  }

  #limitPanning(zoom: number): void {
    const canvas = this.#getCanvas();
    if (!canvas) return;
    const { minX, maxX, minY, maxY } = getPanLimits(
      this.diagram.getOptions().panning,
      canvas,
      this.bounds,
      zoom,
    );
    canvas.setMinPanX(minX);
    canvas.setMaxPanX(maxX);
    canvas.setMinPanY(minY);
    canvas.setMaxPanY(maxY);
  }

  /** Also where people can't move or zoom by themselves. */
  #move(canvas: PanZoomCanvas, zoom: number, centerX: number, centerY: number): void {
    const [isPanning, isZooming] = [canvas.isPanningEnabled(), canvas.isZoomingEnabled()];
    const { width, height } = canvas.getSize();
    this.#isMoving = true;
    canvas.setPanningEnabled(true);
    canvas.setZoomingEnabled(true);
    try {
      canvas.zoomTo(zoom, 0, 0, null, true);
      const newZoom = canvas.getZoom();
      canvas.panTo(width / 2 - centerX * newZoom, height / 2 - centerY * newZoom);
    } finally {
      canvas.setPanningEnabled(isPanning);
      canvas.setZoomingEnabled(isZooming);
      this.#isMoving = false;
    }
  }

  #getCanvas(): PanZoomCanvas | null {
    return this.diagram.getPanZoomCanvas();
  }
}
