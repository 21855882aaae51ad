import { KeyUtils } from 'zqs/zqcore-base';
import {
  AnimMoveTo,
  type DataAnimationHandler,
  type Displayable,
  type ImageMarker,
  KeyboardFocusEffect,
  Matrix,
  type OutputText,
  Point,
  Rect,
  Rectangle,
  SelectionEffectUtils,
  SimpleMarker,
} from 'zqs/zqlumo-toolkit';
import { LumoCustomDataItem } from '../layers/custom-data-item';
import type { LumoMapDataLayer } from '../layers/data-layer';
import type {
  ContextHandler,
  DataLayerOptions,
  MapItemState,
  MapMarker,
  MarkerContext,
} from '../map-options';
import { AnimationPhase, type FocusEffect, LumoMapObjPeer, type StateRenderer } from './map-object';

/** In pixels, between a marker and its label above. */
const LABEL_GAP = 4;
/** In pixels, between a marker and the ring of the keyboard. */
const RING_GAP = 4;

/** What renderers are told where no element says more. */
const getPlainContext: ContextHandler = (_parent, _root, data, itemData, state, previousState) =>
  ({ ...data, data, itemData, state, previousState }) as unknown as MarkerContext;

/** A place on the map, which keeps its size whatever the zoom: a shape, a picture or content of the application. */
export class LumoMapMarkerPeer extends LumoMapObjPeer {
  /** The scale of the map. */
  #zoom = 1;
  /** Takes the pointer in place of the label, which may lie on other markers. */
  readonly #labelGround: Rect | null = null;

  constructor(
    data: MapMarker,
    dataLayer: LumoMapDataLayer,
    readonly marker: SimpleMarker | ImageMarker | LumoCustomDataItem,
    private readonly label: OutputText | null,
    center: Point,
    locationName: string | null,
  ) {
    super(data, dataLayer, marker, center, locationName);
    label?.setMouseEnabled(false);
    // Under the names of other markers, people reach the areas.
    if (!label || !this.isSelectable()) return;
    this.#alignLabel(label);
    const { x, y, w, h } = label.getDimensions();
    this.#labelGround = new Rect(this._view.getCtx(), x, y, w, h);
    this.#labelGround.setInvisibleFill();
    this.#labelGround.setCursor(SelectionEffectUtils.getSelectingCursor());
    dataLayer._labelGroundLayer.addChild(this.#labelGround);
  }

  override getDisplayables(): readonly Displayable[] {
    return [this.marker, this.label, this.#labelGround].filter((item) => item !== null);
  }

  override GetNavigables(): readonly LumoMapObjPeer[] {
    return this._view.getLayers().getNavigableMarkers();
  }

  /** In pixels. Content of the application has none before it is drawn. */
  getSize(): number {
    return this.marker instanceof LumoCustomDataItem ? 0 : this.marker.getWidth();
  }

  /** Has the application draw the marker as it is now. */
  renderContent(render: DataLayerOptions['renderer'], previousState = this.state): void {
    const { marker, _data: data } = this;
    if (!render || !(marker instanceof LumoCustomDataItem)) return;
    const element = marker.getElem();
    const { _contextHandler: makeContext = getPlainContext } = this._view.getOptions();
    marker.show(render, makeContext(element, element, data, data._itemData, this.state, previousState));
  }

  protected override renderState(renderer: StateRenderer, previousState: MapItemState): boolean {
    const render = this._dataLayer.getOptions()[renderer];
    if (!render || !(this.marker instanceof LumoCustomDataItem)) return false;
    this.renderContent(render, previousState);
    return true;
  }

  protected override makeFocusEffect(): FocusEffect {
    const { x, y, w, h } = this.#getDrawnBox();
    const ring = new Rectangle(x - RING_GAP, y - RING_GAP, w + 2 * RING_GAP, h + 2 * RING_GAP);
    const container = this._dataLayer._dataPointLayer;
    return new KeyboardFocusEffect(this._view.getCtx(), container, ring, this.marker.getMatrix());
  }

  override getKeyboardBoundingBox(target?: Displayable | null): Rectangle {
    return this.marker.ConvertCoordSpaceRect(this.#getDrawnBox(), target ?? this._view.getCtx().getStage());
  }

  override getMapBounds(margin: number): Rectangle {
    const { x, y } = this._center;
    return new Rectangle(x - margin, y - margin, 2 * margin, 2 * margin);
  }

  override HandleZoomEvent(matrix: Matrix): void {
    this.#zoom = matrix.getA();
    this.__recenter();
  }

  /** Puts the marker where its place is now. */
  __recenter(): void {
    const { marker } = this;
    const { x, y } = this.#getPlace();
    const middle = marker instanceof LumoCustomDataItem ? this.#getDrawnBox().getCenter() : new Point(0, 0);
    const angle = ((this._data.rotation ?? 0) * Math.PI) / 180;
    marker.setMatrix(new Matrix().translate(-middle.x, -middle.y).rotate(angle).translate(x, y));
    this.positionLabel();
    this.moveFocusEffect();
  }

  positionLabel(): void {
    const { label } = this;
    if (!label) return;
    const { x, y } = this.#getPlace();
    this.#alignLabel(label);
    for (const item of [label, this.#labelGround]) item?.setTranslate(x, y + this.#getLabelShift());
  }

  override takeOver(previous: LumoMapMarkerPeer): void {
    const [marker, previousMarker] = [this.marker, previous.marker];
    if (marker instanceof LumoCustomDataItem && previousMarker instanceof LumoCustomDataItem) {
      marker.takeOver(previousMarker, KeyUtils.equals(this._data, previous._data));
    }
  }

  /** Moves from where the marker was. */
  override animateUpdate(handler: DataAnimationHandler, old: LumoMapObjPeer): void {
    old.hide();
    const moved = [...this.getDisplayables()];
    const ends = moved.map((item) => new Point(item.getTranslateX(), item.getTranslateY()));
    const { x, y } = old.getCenter();
    const [dx, dy] = [(x - this._center.x) * this.#zoom, (y - this._center.y) * this.#zoom];
    if (dx === 0 && dy === 0) return;
    moved.forEach((item, i) => {
      item.setTranslate(ends[i].x + dx, ends[i].y + dy);
    });
    handler.add(new AnimMoveTo(this._view.getCtx(), moved, ends, this.getDuration()), AnimationPhase.UPDATE);
  }

  /** In pixels from the corner of the map. */
  #getPlace(): Point {
    return new Point(this._center.x * this.#zoom, this._center.y * this.#zoom);
  }

  /** Around what is drawn, in its own coordinates. */
  #getDrawnBox(): Rectangle {
    const { marker } = this;
    if (marker instanceof LumoCustomDataItem) return marker.getContentBounds() ?? new Rectangle();
    return marker.getDimensions();
  }

  #alignLabel(label: OutputText): void {
    const { labelPosition } = this._data;
    label.alignCenter();
    if (labelPosition === 'top') label.alignBottom();
    else if (labelPosition === 'bottom') label.alignTop();
    else label.alignMiddle();
  }

  #getLabelShift(): number {
    const { h } = this.#getDrawnBox();
    const { labelPosition } = this._data;
    if (labelPosition === 'top') return -h / 2 - LABEL_GAP;
    if (labelPosition === 'bottom') return h / 2;
    // To where most of a triangle is.
    const shape = this.marker instanceof SimpleMarker ? this.marker.getType() : null;
    if (shape === SimpleMarker.TRIANGLE_UP) return h / 6;
    return shape === SimpleMarker.TRIANGLE_DOWN ? -h / 6 : 0;
  }
}
