/*
 * Keeps what a drawn link needs for keyboard use, redrawing and animation. The end points stay in
 * coordinates of the map; at each zoom they are scaled to pixels, and the curve is calculated anew
 * from both. The markers at the ends, where there are any, decide where arrow keys lead and which
 * links count as being around.
 */
import {
  Animator,
  AnimFadeIn,
  AnimFadeOut,
  CustomAnimation,
  type DataAnimationHandler,
  type Displayable,
  LumoKeyboardEvent,
  type Matrix,
  Point,
  Rectangle,
} from 'zqs/zqlumo-toolkit';
import type { LumoMapDataLayer } from '../layers/data-layer';
import { FocusOutline } from '../layers/focus-outline';
import type { LumoMapLink } from '../layers/link-path';
import type { MapLink } from '../map-options';
import { calcCurve } from './link-curves';
import { AnimationPhase, LumoMapObjPeer } from './map-object';

/**
 * Compares coordinates, since the points of an old and a new link may be different objects for the
 * same place.
 */
function isSamePlace(place: Point, other: Point): boolean {
  return place.x === other.x && place.y === other.y;
}

/** A line of the application between two places. */
export class LumoMapLinkPeer extends LumoMapObjPeer {
  /** @param startMarker nothing where the link begins at no marker */
  constructor(
    data: MapLink,
    dataLayer: LumoMapDataLayer,
    readonly path: LumoMapLink,
    private readonly startPoint: Point,
    private readonly endPoint: Point,
    private readonly startMarker: LumoMapObjPeer | null,
    private readonly endMarker: LumoMapObjPeer | null,
  ) {
    // The centre lies halfway on the straight line between the ends, not on the curve. Ends at
    // (10, 20) and (30, 60) give (20, 40).
    const middle = new Point((startPoint.x + endPoint.x) / 2, (startPoint.y + endPoint.y) / 2);
    super(data, dataLayer, path, middle, null);
  }

  getStartMarker(): LumoMapObjPeer | null {
    return this.startMarker;
  }

  getEndMarker(): LumoMapObjPeer | null {
    return this.endMarker;
  }

  /**
   * An empty colour counts as none and gives way to the default for links.
   */
  override getDatatipColor(): string | null {
    return this._data.color || this._view.getOptions().styleDefaults._linkColor;
  }

  override GetNavigables(): readonly LumoMapObjPeer[] {
    return this._view.getLayers().getNavigableLinks();
  }

  /** Arrow keys lead to the markers at the ends, or from link to link where there are none. */
  override findNeighbour(event: LumoKeyboardEvent): LumoMapObjPeer | null {
    const ends = [this.startMarker, this.endMarker].filter((marker) => marker !== null);
    if (ends.length === 0) return super.findNeighbour(event);
    // With a marker at one end only, both names stand for it, and every arrow key leads there.
    const [first, second = first] = ends;
    const { RIGHT_ARROW, DOWN_ARROW } = LumoKeyboardEvent;
    const isForward = event.keyCode === RIGHT_ARROW || event.keyCode === DOWN_ARROW;
    const isOrdered = first.getCenter().x <= second.getCenter().x;
    // Right and down lead to the marker with the larger x, the other keys to that with the
    // smaller. If the link starts at x 50 and ends at x 10, the order is false, so right, being
    // forward, gives the first marker, at 50.
    return isForward === isOrdered ? second : first;
  }

  /** Those that begin or end at the marker that this link does. */
  override getLinksAround(): readonly LumoMapLinkPeer[] {
    const marker = this.startMarker ?? this.endMarker;
    return marker
      ? this._dataLayer.getNavigableLinksForNodeId(marker.getId())
      : this._dataLayer.getLinkObjs();
  }

  /**
   * Prefers the start marker just as getLinksAround does, so that the origin is the marker whose
   * links are listed.
   */
  override getOrigin(): Point {
    return (this.startMarker ?? this.endMarker)?.getCenter() ?? this.startPoint;
  }

  /**
   * A point that is neither end also gives the start.
   */
  getOtherEnd(end: Point): Point {
    return isSamePlace(this.startPoint, end) ? this.endPoint : this.startPoint;
  }

  /**
   * The box is that of the straight line, widened on each side; the bulge of the curve is not
   * counted. From (10, 40) to (30, 20) with margin 5, it begins at (5, 15) and is 30 by 30.
   */
  override getMapBounds(margin: number): Rectangle {
    const { startPoint, endPoint } = this;
    const [x, y] = [Math.min(startPoint.x, endPoint.x), Math.min(startPoint.y, endPoint.y)];
    const [w, h] = [Math.abs(endPoint.x - startPoint.x), Math.abs(endPoint.y - startPoint.y)];
    return new Rectangle(x - margin, y - margin, w + 2 * margin, h + 2 * margin);
  }

  override getKeyboardBoundingBox(target?: Displayable | null): Rectangle {
    return this.path.getDimensions(target ?? this._view.getCtx().getStage());
  }

  override HandleZoomEvent(matrix: Matrix): void {
    this.__recenter(matrix.getA());
  }

  /** Draws the line anew between where its ends are now. */
  __recenter(zoom: number): void {
    const { startPoint, endPoint } = this;
    const start = new Point(startPoint.x * zoom, startPoint.y * zoom);
    const end = new Point(endPoint.x * zoom, endPoint.y * zoom);
    // Each call raises the count for this pair of places in the data layer's _linkMap, so the
    // order of drawing decides the bulge. At a length of 100 pixels the first link gets a height
    // of 15, the second 29. The counts have to begin anew before all links are redrawn, or the
    // curves grow.
    this.path.setCmds(calcCurve(this._dataLayer, startPoint, endPoint, start, end));
    // Follows the new commands, because the focus outline is made from those of the path.
    this.moveFocusEffect();
  }

  protected override makeFocusEffect(): FocusOutline {
    return new FocusOutline(this._dataLayer._dataLinkLayer, this.path.getCmds());
  }

  /** A link that leads elsewhere now fades over; one of another colour only changes that. */
  override animateUpdate(handler: DataAnimationHandler, old: LumoMapObjPeer): void {
    if (!(old instanceof LumoMapLinkPeer)) return;
    const context = this._view.getCtx();
    const isMoved =
      !isSamePlace(this.startPoint, old.startPoint) || !isSamePlace(this.endPoint, old.endPoint);
    // The old line stays visible here, as it fades out while the new one fades in.
    if (isMoved) {
      handler.add(new AnimFadeIn(context, this.path, this.getDuration()), AnimationPhase.UPDATE);
      handler.add(new AnimFadeOut(context, old.path, this.getDuration()), AnimationPhase.UPDATE);
      return;
    }
    old.hide();
    // The final stroke has to be read before the path takes on the old one, from which the
    // animation starts.
    const stroke = this.path.getStroke();
    if (old.getDatatipColor() === this.getDatatipColor() || !stroke) return;
    const change = new CustomAnimation(context, this.path, this.getDuration());
    this.path.setStroke(old.path.getStroke());
    const { path } = this;
    change.getAnimator().addProp(Animator.TYPE_STROKE, path, path.getStroke, path.setStroke, stroke);
    handler.add(change, AnimationPhase.UPDATE);
  }
}
