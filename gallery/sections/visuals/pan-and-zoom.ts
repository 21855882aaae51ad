/*
 * Shows a hall with 48 machines that can be panned and zoomed, with a small overview in its lower
 * right corner. Both stay in step through events: panning or zooming the canvas sets the window of
 * the overview, and moving that window pans the canvas. Ranges pass between them in units of the
 * hall, so only the pan offset has to be multiplied by the zoom. The two drawings differ just in
 * whether the plan gives way elastically at its edges.
 */
import { Overview, type OverviewEvent } from 'zqs/zqlumo-overview';
import { PanZoomCanvasKeyboardHandler, PanZoomComponent, type ZoomEvent } from 'zqs/zqlumo-panzoomcanvas';
import {
  BaseComponentDefaults,
  ClipPath,
  type ComponentCallback,
  type Context,
  EventManager,
  type FiredEvent,
  OutputText,
  Rect,
  Rectangle,
} from 'zqs/zqlumo-toolkit';
import '../../drawing';
import type { Draw } from '../../drawing';

const HALL = new Rectangle(0, 0, 1600, 1000);
const COLORS = ['#0a6aa1', '#c8590f', '#00745a'];
/**
 * Eight columns and six rows. The shift of 0, 12 or 24 leaves at least 16 units between
 * neighbours, and the last machines end at 1544 by 940, inside the hall.
 */
const MACHINES = Array.from({ length: 48 }, (_, i) => ({
  name: `M${i + 1}`,
  x: 40 + (i % 8) * 190 + (i % 3) * 12,
  y: 40 + Math.floor(i / 8) * 160,
  color: COLORS[i % 3],
}));
/**
 * Has the 1.6 to 1 proportions of the hall, so the one scale of 0.08 taken from the width also
 * suits the height. Change both sides together.
 */
const SMALL = { width: 128, height: 80 };

interface PlanOptions {
  /** Whether the plan can be pulled beyond its edges. */
  isElastic: boolean;
}

/** A small copy of the plan, on which a window follows the part in view. */
class PlanOverview extends Overview {
  override renderData(width: number): void {
    const scale = width / HALL.w;
    for (const { x, y, color } of MACHINES) {
      const machine = new Rect(this.context, x * scale, y * scale, 150 * scale, 100 * scale);
      machine.setSolidFill(color);
      machine.setMouseEnabled(false);
      this.addChild(machine);
    }
  }
}

class HallPlan extends PanZoomComponent<PlanOptions> {
  #overview: Overview | null = null;

  constructor(context: Context, callback?: ComponentCallback | null, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    this.Defaults = new BaseComponentDefaults<PlanOptions>({ brevin: { isElastic: false } }, context);
    // `processEvent` receives the events of this manager and those of the overview; it tells them
    // apart by their source.
    this.EventManager = new EventManager(context, this.processEvent, this, this);
    this.EventManager.addListeners(this);
    this.EventManager.setKeyboardHandler(new PanZoomCanvasKeyboardHandler(this, this.EventManager));
  }

  /**
   * The zoom limits are set and the overview is created before the plan is fitted, so that a zoom
   * event raised by the fitting finds both in place.
   */
  override Render(): void {
    super.Render();
    const canvas = this.getPanZoomCanvas();
    if (!canvas) return;
    canvas._bElasticConstraints = this.Options.isElastic;
    // Leaves 20 pixels free on each side. At 840 by 540 both quotients are 0.5, which becomes the
    // least zoom, with steps of 0.25.
    const fit = Math.min((this.Width - 40) / HALL.w, (this.Height - 40) / HALL.h);
    canvas.setMinZoom(fit);
    canvas.setMaxZoom(2);
    canvas.setZoomIncr(fit / 2);
    this.#drawHall();
    this.#drawOverview();
    canvas.zoomToFit(null, HALL);
    this.RenderComplete();
  }

  override HandleZoomEvent(event: ZoomEvent): void {
    const { x, y, w, h } = HALL;
    // The limits of panning depend on the zoom about to apply, so they are set from `newZoom`, or
    // for a zoom of 1 when the event has none. Other zoom events merely move the window.
    if (event.subtype === 'adjustPanConstraints') this.ConstrainPanning(x, y, w, h, event.newZoom ?? 1);
    else this.#followView();
  }

  override HandlePanEvent(): void {
    this.#followView();
  }

  /** The user has moved the window of the overview. */
  override processEvent(event: FiredEvent, source?: unknown): void {
    if (source !== this.#overview) {
      super.processEvent(event, source);
      return;
    }
    const { newX1, newY1 } = event as OverviewEvent;
    const canvas = this.getPanZoomCanvas();
    if (newX1 == null || newY1 == null || !canvas) return;
    // The window's corner is in hall units, while the pan offset is in pixels and runs the other
    // way: corner 400 at zoom 0.5 pans to −200. The upper left corner is enough, because the
    // overview has zooming switched off and its window keeps its size.
    canvas.panTo(-newX1 * canvas.getZoom(), -newY1 * canvas.getZoom());
  }

  #drawHall(): void {
    const pane = this.getPanZoomCanvas()?.getContentPane();
    const floor = new Rect(this.context, HALL.x, HALL.y, HALL.w, HALL.h);
    floor.setSolidFill('#e8ecf0');
    pane?.addChild(floor);
    for (const { name, x, y, color } of MACHINES) {
      const machine = new Rect(this.context, x, y, 150, 100);
      machine.setSolidFill(color);
      machine.setCornerRadius(8);
      const label = new OutputText(this.context, name, x + 75, y + 50);
      label.alignCenter();
      label.alignMiddle();
      label.setSolidFill('#ffffff');
      label.setMouseEnabled(false);
      pane?.addChild(machine);
      pane?.addChild(label);
    }
  }

  #drawOverview(): void {
    const overview = new PlanOverview(this.context, this.processEvent, this);
    // Stored before rendering, so that `processEvent` already recognises the overview as a source.
    this.#overview = overview;
    this.addChild(overview);
    const [left, top] = [this.Width - SMALL.width - 12, this.Height - SMALL.height - 12];
    overview.setTranslate(left, top);
    // The plan can be moved by half its size beyond either edge.
    const [xMax, yMax] = [SMALL.width * 1.5, SMALL.height * 1.5];
    overview._viewportConstraints = { xMin: -SMALL.width / 2, xMax, yMin: -SMALL.height / 2, yMax };
    // The window may lie partly outside the small plan, and without this clipping it would be
    // drawn over the large one. The rectangle uses the coordinates of the parent, hence `left` and
    // `top`.
    const edges = new ClipPath();
    edges.addRect(left, top, SMALL.width, SMALL.height);
    overview.setClipPath(edges);
    const range = { xMin: 0, xMax: HALL.w, yMin: 0, yMax: HALL.h };
    const options = { ...range, featuresOff: 'zoom', animationOnClick: 'off' };
    overview.render(options, SMALL.width, SMALL.height);
    // Added after the overview so that the frame lies on top; it ignores the mouse so that drags
    // still reach the window below.
    const boundary = new Rect(this.context, left, top, SMALL.width, SMALL.height);
    boundary.setSolidStroke('#5c6872');
    boundary.setMouseEnabled(false);
    this.addChild(boundary);
  }

  #followView(): void {
    // Turns position and size into the two edges on each axis that the overview expects. Without a
    // viewport the window spans the whole hall.
    const { x, y, w, h } = this.getPanZoomCanvas()?.getViewport() ?? HALL;
    this.#overview?.setViewportRange(x, x + w, y, y + h);
  }
}

export const view = `
<div class="gallery-drawings">
  <figure>
    <figcaption>Drag or throw the plan, zoom by wheel or two fingers; Page keys, +, − and 0 do the same</figcaption>
    <div class="gallery-drawing" tabindex="0" role="application" data-bind="drawing: drawPlan"></div>
  </figure>
  <figure>
    <figcaption>Springs back from beyond its edges</figcaption>
    <div class="gallery-drawing" tabindex="0" role="application" data-bind="drawing: drawElastic"></div>
  </figure>
</div>`;

function drawPlan(context: Context, width: number, height: number, isElastic: boolean): void {
  const plan = new HallPlan(context);
  context.getStage().addChild(plan);
  plan.render({ isElastic }, width, height);
}

export default class PanAndZoomSection {
  readonly drawPlan: Draw = (context, width, height) => drawPlan(context, width, height, false);
  readonly drawElastic: Draw = (context, width, height) => drawPlan(context, width, height, true);
}
