import {
  Animator,
  ClipPath,
  ComponentEventType,
  type Context,
  type Displayable,
  EventFactory,
  type FiredEvent,
  type LumoMouseEvent,
  Matrix,
  Playable,
  Point,
  Rectangle,
} from 'zqs/zqlumo-toolkit';
import { PanZoomCanvasEventManager } from './canvas-events';
import { CanvasSettings } from './canvas-settings';

export type ZoomEvent = ReturnType<typeof EventFactory.newZoomEvent>;
export type PanEvent = ReturnType<typeof EventFactory.newPanEvent>;

/** The component that a canvas belongs to. */
export interface CanvasOwner {
  dispatchEvent(event: FiredEvent): void;
}

type Animated = Animator | null | undefined;

/**
 * Shows a part of some content, which people move, enlarge and make smaller. Whoever wants to know of that listens on
 * the canvas to events of the types "zoom" and "pan".
 *
 * An animated change begins when its caller plays the animator. Until then others can add to it.
 */
export class PanZoomCanvas extends CanvasSettings {
  #eventManager: PanZoomCanvasEventManager | null;
  #springBack: Animator | null = null;
  #touchTargets: (Displayable | null)[] = [];

  constructor(
    context: Context,
    width: number,
    height: number,
    private readonly view: CanvasOwner,
  ) {
    super(context, width, height);
    this.#clip();
    this.#eventManager = new PanZoomCanvasEventManager(this, context, this.#tell, this);
    this.#eventManager.addListeners(this);
  }

  /** @param isSizeOnly for what is calculated from the size, such as a fit beside something. The canvas stays. */
  setSize(width: number, height: number, isSizeOnly = false): void {
    this.width = width;
    this.height = height;
    if (isSizeOnly) return;
    this.backgroundPane.setWidth(width).setHeight(height);
    this.#clip();
  }

  /** The part of the content that can be seen, in its own coordinates. */
  getViewport(): Rectangle {
    const toContent = this.getContentPaneMatrix().invert();
    const start = toContent.transformPoint(new Point(0, 0));
    const end = toContent.transformPoint(new Point(this.width, this.height));
    return new Rectangle(start.x, start.y, end.x - start.x, end.y - start.y);
  }

  /** The zoom at which all of some bounds can be seen. Default: the bounds of the content. */
  calcZoomToFitScale(bounds?: Rectangle | null): number {
    const { w, h } = bounds ?? this.contentPane.getDimensions();
    const padding = 2 * this.getZoomToFitPadding();
    const scale = Math.min((this.width - padding) / w, (this.height - padding) / h);
    // What has no extent fits at any zoom.
    return this.ConstrainZoom(Number.isFinite(scale) ? scale : 1);
  }

  /**
   * @param dx pixels, as `dy`
   * @param onEnd called when the content has come to stand
   * @param isOngoing whether the user is still moving it. `writebackPan` tells of the end then.
   */
  panBy(dx: number, dy: number, animator?: Animated, onEnd?: (() => void) | null, isOngoing = false): void {
    const { x, y } = this.#getPan(animator);
    this.panTo(x + dx, y + dy, animator, onEnd, isOngoing);
  }

  /** Moves the content's origin to a place on the canvas, as far as the limits go. */
  panTo(x: number, y: number, animator?: Animated, onEnd?: (() => void) | null, isOngoing = false): void {
    if (!this.isPanningEnabled()) return;
    const old = this.#getPan(animator);
    const direction = this.getPanDir();
    const newX = direction === 'y' ? old.x : this.ConstrainPanX(x);
    const newY = direction === 'x' ? old.y : this.ConstrainPanY(y);
    if (animator) this.#tell(EventFactory.newPanEvent('panning', newX, newY, old.x, old.y, animator));
    this.#moveContent(this.#getZoom(animator), newX, newY, animator, () => {
      this.#tellPanned(old, !isOngoing);
      onEnd?.();
    });
  }

  /** Whether the content can follow a move, as `panBy` takes it. The longer direction counts. */
  canPanBy(dx: number, dy: number): boolean {
    const isSideways = Math.abs(dx) > Math.abs(dy);
    if (!this.isPanningEnabled() || this.getPanDir() === (isSideways ? 'y' : 'x')) return false;
    const { x, y } = this.#getPan();
    return isSideways ? this.ConstrainPanX(x + dx) !== x : this.ConstrainPanY(y + dy) !== y;
  }

  /** Whether a move is for the view: sideways also at an end of that, where browsers would leave the page. */
  takesMove(dx: number, dy: number): boolean {
    return this.canPanBy(dx, dy) || (Math.abs(dx) > Math.abs(dy) && this.canPanBy(-dx, 0));
  }

  /**
   * Enlarges the content or makes it smaller.
   * @param centerX the place on the canvas at which the content stays. Default: the middle.
   * @param isJoint whether a move belongs to it that the caller makes, so that this isn't the end
   */
  zoomTo(
    zoom: number,
    centerX?: number | null,
    centerY?: number | null,
    animator?: Animated,
    isJoint = false,
  ): void {
    if (!this.isZoomingEnabled()) return;
    const center = new Point(centerX ?? this.width / 2, centerY ?? this.height / 2);
    const [oldZoom, pan] = [this.#getZoom(animator), this.#getPan(animator)];
    const newZoom = this.ConstrainZoom(zoom);
    const ratio = oldZoom === 0 ? 1 : newZoom / oldZoom;
    const [x, y] = [center.x - (center.x - pan.x) * ratio, center.y - (center.y - pan.y) * ratio];
    this.#zoomAndPan(newZoom, x, y, center, animator, isJoint);
  }

  /** Zooms and moves the content so that all of some bounds can be seen. Default: the bounds of the content. */
  zoomToFit(animator?: Animated, bounds?: Rectangle | null): void {
    if (!this.isZoomToFitEnabled()) return;
    const box = bounds ?? this.contentPane.getDimensions();
    const [zoom, oldZoom] = [this.calcZoomToFitScale(box), this.#getZoom(animator)];
    const { x, y } = this.#getCenteredPan(box, zoom);
    const middle = new Point(this.width / 2, this.height / 2);
    this.#zoomAndPan(zoom, x, y, middle, animator, false, () => {
      this.#tell(EventFactory.newZoomEvent('zoomToFitEnd', zoom, oldZoom, null, middle, this.#getPan()));
    });
  }

  /** Brings the middle of some bounds to the middle of the canvas. Default: the bounds of the content. */
  center(animator?: Animated, bounds?: Rectangle | null): void {
    const [isEnabled, direction] = [this.isPanningEnabled(), this.getPanDir()];
    this.setPanningEnabled(true);
    this.setPanDir('auto');
    const box = bounds ?? this.contentPane.getDimensions();
    const { x, y } = this.#getCenteredPan(box, this.#getZoom(animator));
    this.panTo(x, y, animator);
    this.setPanningEnabled(isEnabled);
    this.setPanDir(direction);
  }

  /** Tells where the content has come to stand after the user has moved it. */
  writebackPan(): void {
    this.#tellPanned(this.#getPan(), true);
  }

  /** Ends what the user is doing to the content, for owners that let something be dragged themselves. */
  panZoomEnd(): void {
    this.#eventManager?.PanZoomEnd();
  }

  /** @param panX only with both pans the event tells of them */
  FireZoomEvent(
    subtype: string,
    newZoom?: number | null,
    oldZoom?: number | null,
    animator?: object | null,
    centerX?: number | null,
    centerY?: number | null,
    panX?: number | null,
    panY?: number | null,
    panAndZoom?: boolean,
  ): ZoomEvent {
    const center = centerX != null && centerY != null ? new Point(centerX, centerY) : null;
    const pos = panX != null && panY != null ? new Point(panX, panY) : null;
    const event = EventFactory.newZoomEvent(subtype, newZoom, oldZoom, animator, center, pos, panAndZoom);
    this.#tell(event);
    return event;
  }

  /** The place on the canvas of an event. */
  GetRelativeMousePosition({ pageX, pageY }: Pick<LumoMouseEvent, 'pageX' | 'pageY'>): Point {
    return this.stageToLocal(this.context.pageToStageCoords(pageX, pageY));
  }

  /** What the fingers on the canvas came down on. */
  getCurrentTouchTargets(): readonly (Displayable | null)[] {
    return this.#touchTargets;
  }

  setCurrentTouchTargets(targets: (Displayable | null)[]): void {
    this.#touchTargets = targets;
  }

  /** Lets the host know that nothing moves any more. */
  _tellReady(): void {
    this.view.dispatchEvent(EventFactory.newEvent(ComponentEventType.READY));
  }

  /** Zooms and moves at once, as two fingers do. */
  _zoomAndPanTo(zoom: number, x: number, y: number, center: Point): void {
    if (zoom === this.getZoom() && x === this.getPanX() && y === this.getPanY()) return;
    this.#zoomAndPan(zoom, x, y, center, null, true);
  }

  /**
   * Brings content that was pulled beyond its limits back to them, and then tells where it stands.
   * @param oldZoom before the user began to zoom, if he has done so
   */
  _settle(oldZoom?: number): void {
    const [zoom, pan] = [this.getZoom(), this.#getPan()];
    const isElastic = this._bElasticConstraints;
    this._bElasticConstraints = false;
    const newZoom = this.ConstrainZoom(zoom);
    const [x, y] = [this.ConstrainPanX(pan.x), this.ConstrainPanY(pan.y)];
    this._bElasticConstraints = isElastic;
    const isInside = newZoom === zoom && x === pan.x && y === pan.y;
    const isZooming = oldZoom !== undefined;
    const finish = () => (isZooming ? this.#tellZoomed(oldZoom, null, false) : this.writebackPan());
    if (isInside) finish();
    else this.#springTo(newZoom, x, y, isZooming, finish);
  }

  override _release(): void {
    // It may still use the event manager.
    this.#springBack?.stop(true);
    this.#eventManager?.removeListeners(this);
    this.#eventManager?.destroy();
    this.#eventManager = null;
    super._release();
  }

  /** Stops what the content does by itself. */
  _stopSpring(): void {
    this.#springBack?.stop(true);
  }

  #springTo(zoom: number, x: number, y: number, isZooming: boolean, onEnd: () => void): void {
    const [oldZoom, old] = [this.getZoom(), this.#getPan()];
    const animator = new Animator(this.context, this.getAnimDur());
    this.#springBack = animator;
    if (isZooming) this.FireZoomEvent('elasticAnimBegin', zoom, oldZoom, animator);
    else this.#tell(EventFactory.newPanEvent('elasticAnimBegin', x, y, old.x, old.y, animator));
    this.#moveContent(zoom, x, y, animator, () => {
      this.#springBack = null;
      onEnd();
    });
    animator.play(true);
  }

  /** The owner sets the limits of the content for the new zoom before they count. */
  #zoomAndPan(
    zoom: number,
    x: number,
    y: number,
    center: Point,
    animator: Animated,
    isJoint: boolean,
    onEnd?: () => void,
  ): void {
    const oldZoom = this.#getZoom(animator);
    this.FireZoomEvent('adjustPanConstraints', zoom, oldZoom, animator, center.x, center.y);
    const [newX, newY] = [this.ConstrainPanX(x), this.ConstrainPanY(y)];
    if (animator) {
      this.FireZoomEvent('zooming', zoom, oldZoom, animator, center.x, center.y, newX, newY, isJoint);
    }
    this.#moveContent(zoom, newX, newY, animator, () => {
      this.#tellZoomed(oldZoom, center, isJoint);
      onEnd?.();
    });
  }

  #moveContent(zoom: number, x: number, y: number, animator: Animated, onEnd: () => void): void {
    const matrix = new Matrix(zoom, 0, 0, zoom, x, y);
    const pane = this.contentPane;
    if (animator) {
      animator.addProp(Animator.TYPE_MATRIX, pane, pane.getMatrix, pane.setMatrix, matrix);
      Playable.appendOnEnd(animator, onEnd);
    } else {
      pane.setMatrix(matrix);
      onEnd();
    }
  }

  #tellPanned(old: Point, isComplete: boolean): void {
    const { x, y } = this.#getPan();
    this.#tell(EventFactory.newPanEvent('panned', x, y, old.x, old.y, null, isComplete));
  }

  #tellZoomed(oldZoom: number, center: Point | null, isJoint: boolean): void {
    const { x, y } = this.#getPan();
    this.FireZoomEvent('zoomed', this.getZoom(), oldZoom, null, center?.x, center?.y, x, y, isJoint);
  }

  #tell(event: FiredEvent): void {
    this.FireListener(event, false);
  }

  #getCenteredPan({ x, y, w, h }: Rectangle, zoom: number): Point {
    return new Point(this.width / 2 - (x + w / 2) * zoom, this.height / 2 - (y + h / 2) * zoom);
  }

  /** Where the content is, or where it will be when the animator has ended. */
  #getMatrix(animator?: Animated): Matrix {
    const pane = this.contentPane;
    return animator?.getDestVal(pane, pane.getMatrix) ?? pane.getMatrix();
  }

  #getZoom(animator?: Animated): number {
    return this.#getMatrix(animator).getA();
  }

  #getPan(animator?: Animated): Point {
    const matrix = this.#getMatrix(animator);
    return new Point(matrix.getTx(), matrix.getTy());
  }

  #clip(): void {
    const clip = new ClipPath();
    clip.addRect(0, 0, this.width, this.height);
    this.setClipPath(clip);
  }
}
