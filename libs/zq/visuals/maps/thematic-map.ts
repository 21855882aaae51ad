import { ActionableMode } from 'zqs/zqactionablemode';
import { KeyUtils } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import { placeKeyboardFocus } from 'zqs/zqlumo-items';
import {
  type PanEvent,
  type PanZoomCanvas,
  PanZoomComponent,
  type ZoomEvent,
} from 'zqs/zqlumo-panzoomcanvas';
import {
  Agent,
  Animator,
  AnimFadeIn,
  AnimFadeOut,
  type CategoryHighlightEvent,
  CategoryRolloverHandler,
  type ComponentCallback,
  ComponentEventType,
  type Context,
  DataAnimationHandler,
  EventFactory,
  type FiredEvent,
  type LumoKeyboardEvent,
  Matrix,
  ParallelPlayable,
  Playable,
  Rectangle,
} from 'zqs/zqlumo-toolkit';
import { type AreaSource, NO_AREAS, readBasemap, readMapProvider } from './basemaps/area-source';
import { LumoBaseMapManager } from './basemaps/basemap-registry';
import { LumoMapProviderUtils } from './basemaps/map-provider';
import { LumoThematicMapAutomation } from './interaction/map-automation';
import { LumoThematicMapEventManager } from './interaction/map-events';
import { LumoThematicMapKeyboardHandler } from './interaction/map-keyboard';
import type { LumoMapObjPeer } from './interaction/map-object';
import type { LumoMapDataLayer } from './layers/data-layer';
import { LumoThematicMapDefaults } from './map-defaults';
import { MapLayers } from './map-layers';
import type { ThematicMapOptions } from './map-options';
import { DEFAULT_MAX_ZOOM_FACTOR, getDetailSize, MapView } from './map-view';

/** In seconds. */
const ZOOM_DURATION = 0.3;
/** In pixels, what is shown of the map around the items that it is zoomed to. */
const SURROUNDINGS = 20;

/** By this the component knows whether the map is still the same. */
function getMapKey({ basemap, mapProvider, areaLayers }: Partial<ThematicMapOptions>): unknown[] {
  if (LumoMapProviderUtils.containsGeoJson(mapProvider)) {
    const { geo, propertiesKeys: { id, shortLabel, longLabel } = {} } = mapProvider ?? {};
    return [geo, id, shortLabel, longLabel];
  }
  const layers = (areaLayers ?? []).map(({ layer }) => layer ?? '');
  const parts = layers.flatMap((layer) => LumoBaseMapManager.getLayerParts(basemap ?? '', layer));
  return [basemap ?? null, ...layers, ...parts];
}

/**
 * Shows data on a map: areas by their colours, places by markers, and links between them. The map stays while the data
 * change, and with it what the user looks at.
 */
export class ThematicMap extends PanZoomComponent<ThematicMapOptions> {
  declare EventManager: LumoThematicMapEventManager;
  #layers: MapLayers | null = null;
  #view: MapView | null = null;
  #mapKey: unknown[] = [];
  /** What leaves by an animation. */
  #oldCanvas: PanZoomCanvas | null = null;
  #oldDataLayers: LumoMapDataLayer[] = [];
  #isInitialZooming = false;
  /** Around the data that this map was zoomed to, in its own coordinates. */
  #dataBounds: Rectangle | null = null;
  /** Where it came to stand by that. */
  #dataMatrix: Matrix | null = null;
  /** In seconds. */
  #animationDuration = 0;
  /** The one that people have worked with last. */
  #clickedDataLayerId: string | null = null;
  #automation?: LumoThematicMapAutomation;

  constructor(context: Context, callback?: ComponentCallback | null, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    this.Defaults = new LumoThematicMapDefaults(context);
    const manager = new LumoThematicMapEventManager(context, this);
    manager.addListeners(this);
    manager.setKeyboardHandler(new LumoThematicMapKeyboardHandler(this, manager));
    const root = context.getContainer();
    const focusItem = () => root.focus({ preventScroll: true });
    manager.setActionableMode(new ActionableMode({ root, focusItem, leave() {} }));
    this.EventManager = manager;
  }

  // Drawing

  override render(options: Partial<ThematicMapOptions> | null, width: number, height: number): void {
    // What people look at is where that was leading.
    this.StopAnimation(true);
    const canvas = this.getPanZoomCanvas();
    const isResize = width !== this.Width || height !== this.Height;
    const view = this.#view?.note();
    const isAtData = canvas && this.#dataMatrix?.equals(canvas.getContentPaneMatrix());
    if (options && canvas && this.#keepsMap(options)) {
      this.PreRender();
      this.SetOptions(options);
      this.Width = width;
      this.Height = height;
      canvas.setSize(width, height);
      this.#updateData(isResize);
    } else {
      super.render(options, width, height);
    }
    if (isResize && view && canvas === this.getPanZoomCanvas()) {
      this.#view?.restore(view);
      // Where nobody has moved the map since, the data shall not be cut off.
      if (isAtData) this.#fitData(null);
    }
    this.#showFault();
    // Not after the animation: the host asks at once whether the keyboard shall stop here.
    this.UpdateAriaAttributes();
    if (!this.Animation) this.OnAnimEnd();
  }

  override Render(): void {
    const oldCanvas = this.getPanZoomCanvas();
    super.Render();
    const canvas = this.getPanZoomCanvas();
    if (!canvas) return;
    if (this.IsResize()) {
      // Some markers are as large as the map makes them.
      this.#updateData(true);
      return;
    }
    this.#oldCanvas = oldCanvas;
    this.#dataBounds = null;
    this.#dataMatrix = null;
    this.#mapKey = getMapKey(this.Options);
    const layers = new MapLayers(this, canvas);
    this.#layers = layers;
    layers.drawAreas(this.#readAreas());
    layers.drawData();
    this.#view = new MapView(canvas, layers.getBounds());
    this.#view.updateZoomLimits();
    this.#view.fitMap();
    if (this.MayAnimate() && this.Options.animationOnDisplay === 'auto') this.#fadeOver(canvas, oldCanvas);
  }

  /** Ends a render, with its animation. */
  OnAnimEnd(): void {
    const isOver = !this.AnimationStopped;
    this.Animation = null;
    this.AnimationStopped = false;
    this.#discardOld();
    this.ResumeListening();
    placeKeyboardFocus(this.EventManager, this.getLayers().getNavigables());
    if (!isOver || (this.#isInitialZooming && !this.#dataBounds && this._zoomData())) return;
    // Areas stay, and those that were faint would with them.
    this.highlight(this.Options.highlightedCategories ?? []);
    this.EventManager.resumeTip();
    this.RenderComplete();
  }

  override processEvent(event: FiredEvent, source?: unknown): void {
    if (event.type === ComponentEventType.CATEGORY_HIGHLIGHT) {
      // All may have been drawn anew since the pointer came.
      this.highlight((event as CategoryHighlightEvent).categories as string[]);
    }
    super.processEvent(event, source);
  }

  override highlight(categories: readonly string[]): void {
    this.Options.highlightedCategories = [...categories];
    const matchesAny = this.Options.highlightMatch === 'any';
    CategoryRolloverHandler.highlight(categories, this.getLayers().getNavigables(), matchesAny);
  }

  override select(selection: readonly unknown[]): void {
    for (const dataLayer of this.getLayers().dataLayers) dataLayer.select(selection);
  }

  /** @param selection the ids of each data layer, by its own */
  selectInLayers(selection: Readonly<Record<string, readonly unknown[]>>): void {
    const idsByLayer = new Map(Object.entries(selection));
    for (const dataLayer of this.getLayers().dataLayers) {
      dataLayer.select(idsByLayer.get(dataLayer.getClientId()));
    }
  }

  getAutomation(): LumoThematicMapAutomation {
    this.#automation ??= new LumoThematicMapAutomation(this);
    return this.#automation;
  }

  // What the parser sets

  setAnimDur(duration: number): void {
    this.#animationDuration = duration;
  }

  getAnimDur(): number {
    return this.#animationDuration;
  }

  setInitialZooming(isOn: boolean): void {
    this.#isInitialZooming = isOn;
  }

  // What is on the map

  /** There are none before the first render. */
  getLayers(): MapLayers {
    return this.#layers as MapLayers;
  }

  _getDataItemById(id: unknown): LumoMapObjPeer | null {
    const markers = this.getLayers().getNavigableMarkers();
    return markers.find((marker) => KeyUtils.equals(marker.getId(), id)) ?? null;
  }

  // Moving and zooming

  setClickInfo(dataLayer: LumoMapDataLayer | null): void {
    this.#clickedDataLayerId = dataLayer?.getClientId() ?? null;
  }

  /** Shows what is selected in the data layer that people have worked with last. */
  fitSelectedRegions(): void {
    const { dataLayers } = this.getLayers();
    const dataLayer = dataLayers.find((layer) => layer.getClientId() === this.#clickedDataLayerId);
    const selection = (dataLayer?._selectionHandler?.getSelection() ?? []) as LumoMapObjPeer[];
    const bounds = this.#uniteBounds(selection);
    if (!bounds) return;
    const animator = new Animator(this.context, ZOOM_DURATION);
    this.#view?.fit(bounds, animator);
    animator.play();
  }

  /** @param _event the key that has led there */
  ensureObjInViewport(_event: LumoKeyboardEvent, object: LumoMapObjPeer): void {
    this.#view?.bringIntoView(object.getKeyboardBoundingBox(this.getPanZoomCanvas()));
  }

  override HandleZoomEvent(event: ZoomEvent): void {
    const canvas = this.getPanZoomCanvas();
    const { subtype, newZoom, pos } = event;
    if (subtype === 'adjustPanConstraints') this.#constrainPanning(newZoom);
    else if (subtype === 'zooming' && newZoom != null && pos) {
      this.#follow(event, new Matrix(newZoom, 0, 0, newZoom, pos.x, pos.y));
    } else if (subtype === 'zoomAndCenter') this.fitSelectedRegions();
    else if (subtype === 'zoomToFitEnd') this.dispatchEvent(EventFactory.newThematicMapViewportChangeEvent());
    else if (subtype === 'zoomed' && newZoom != null && canvas) {
      const matrix = canvas.getContentPaneMatrix();
      this.getLayers().place(matrix);
      this.#view?.followZoom(newZoom);
      this.#tellView(matrix);
    }
  }

  override HandlePanEvent(event: PanEvent): void {
    const canvas = this.getPanZoomCanvas();
    const { subtype, newX, newY } = event;
    if (!canvas || newX == null) return;
    if (subtype === 'panning') {
      const zoom = canvas.getZoom();
      this.#follow(event, new Matrix(zoom, 0, 0, zoom, newX, newY));
    } else if (subtype === 'panned') {
      const matrix = canvas.getContentPaneMatrix();
      this.getLayers().translate(matrix);
      this.#tellView(matrix);
    }
  }

  /** Zooms to the data, and tells whether that takes a while. Without data, all of the map is in view already. */
  _zoomData(): boolean {
    this.#dataBounds = this.#uniteBounds(this.getLayers().getNavigables());
    if (!this.#dataBounds) return false;
    const isAnimated = !Agent.isEnvironmentTest() && this.MayAnimate();
    const animator = isAnimated ? new Animator(this.context, ZOOM_DURATION) : null;
    this.#fitData(animator);
    if (!animator) return false;
    Playable.appendOnEnd(animator, this.OnAnimEnd, this);
    this.PlayAnimation(animator);
    return true;
  }

  #fitData(animator: Animator | null): void {
    const pane = this.getPanZoomCanvas()?.getContentPane();
    if (!this.#dataBounds || !pane) return;
    this.#view?.fit(this.#dataBounds, animator, !this.IsZoomingEnabled());
    this.#dataMatrix = animator?.getDestVal(pane, pane.getMatrix) ?? pane.getMatrix();
  }

  #constrainPanning(zoom?: number | null): void {
    this.#view?.constrainPanning(zoom ?? 1, this.IsPanningEnabled());
  }

  #keepsMap(options: Partial<ThematicMapOptions>): boolean {
    const key = getMapKey(options);
    return key.length === this.#mapKey.length && key.every((part, i) => part === this.#mapKey[i]);
  }

  /** A map that can't be read leaves the rest of the page alone. */
  #readAreas(): AreaSource[] {
    const { basemap, mapProvider, areaLayers } = this.Options;
    if (mapProvider && LumoMapProviderUtils.containsGeoJson(mapProvider)) {
      try {
        return [readMapProvider(this.context, mapProvider)];
      } catch (error) {
        Logger.error('The map could not be read: %o', error);
        return [NO_AREAS];
      }
    }
    if (!basemap) return [];
    const { width, height } = getDetailSize(this.Width, this.Height);
    return areaLayers.map(({ layer }) =>
      layer ? readBasemap(basemap, layer, width, height, DEFAULT_MAX_ZOOM_FACTOR) : NO_AREAS,
    );
  }

  /** Says so in place of a map none of whose areas are known. */
  #showFault(): void {
    this.removeEmptyText();
    const { areaLayers } = this.getLayers();
    if (areaLayers.length === 0 || areaLayers.some(({ source }) => source.paths.size > 0)) return;
    const { labelInvalidData = '' } = this.Options.translations;
    const space = new Rectangle(0, 0, this.Width, this.Height);
    this.renderEmptyText(this, labelInvalidData, space, this.EventManager);
  }

  #updateData(isResize: boolean): void {
    this.EventManager.hideKeyboardFocusEffect();
    this.EventManager.interruptTip();
    const layers = this.getLayers();
    const isAnimated = !isResize && this.Options.animationOnDataChange === 'auto' && this.MayAnimate();
    this.#oldDataLayers = layers.drawData(isAnimated);
    // The options may allow other moves now.
    this.#constrainPanning(this.getPanZoomCanvas()?.getZoom());
    if (!isAnimated) return;
    const handler = new DataAnimationHandler(this.context, layers.containers.points);
    const old = this.#oldDataLayers.flatMap((dataLayer) => dataLayer.getAllObjs());
    handler.constructAnimation(old, this.getLayers().getNavigables());
    if (handler.getNumPlayables() === 0) return;
    for (const areaLayer of layers.areaLayers) areaLayer.PreDataLayerUpdate();
    this.#play(handler.getAnimation());
  }

  #fadeOver(canvas: PanZoomCanvas, oldCanvas: PanZoomCanvas | null): void {
    const fades = [new AnimFadeIn(this.context, canvas, this.#animationDuration)];
    const leaving = oldCanvas ? [new AnimFadeOut(this.context, oldCanvas, this.#animationDuration)] : [];
    this.#play(new ParallelPlayable(this.context, [...fades, ...leaving]));
  }

  #play(animation: Playable): void {
    animation.setOnEnd(this.OnAnimEnd, this);
    this.PlayAnimation(animation);
  }

  #discardOld(): void {
    this.#oldCanvas?.removeFromParent();
    this.#oldCanvas?.destroy();
    this.#oldCanvas = null;
    for (const dataLayer of this.#oldDataLayers) dataLayer.destroy();
    this.#oldDataLayers = [];
    for (const areaLayer of this.getLayers().areaLayers) areaLayer.PostDataLayerUpdate();
  }

  /** Lets markers, links and labels keep up with an animated change of the view. */
  #follow({ type, animator }: ZoomEvent | PanEvent, end: Matrix): void {
    const layers = this.getLayers();
    const set = type === ComponentEventType.ZOOM ? layers.place : layers.translate;
    (animator as Animator | null)?.addProp(Animator.TYPE_MATRIX, layers, layers.getMatrix, set, end);
  }

  #tellView(matrix: Matrix): void {
    const [x, y, zoom] = [matrix.getTx(), matrix.getTy(), matrix.getA()];
    this.dispatchEvent(EventFactory.newThematicMapViewportChangeEvent(x, y, zoom));
  }

  /** Around some items, in coordinates of the map; nothing without any. */
  #uniteBounds(objects: readonly LumoMapObjPeer[]): Rectangle | null {
    const zoom = this.getPanZoomCanvas()?.getMaxZoom() ?? 1;
    const boxes = objects.map((object) => object.getMapBounds(SURROUNDINGS / zoom));
    return boxes.length > 0 ? boxes.reduce((all, box) => all.getUnion(box), new Rectangle()) : null;
  }
}
