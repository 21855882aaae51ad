/** A small visualization, built as the real ones are: the place to see how the parts of the toolkit work together. */
import { clamp } from 'zqs/zqcore-base';
import {
  Agent,
  BaseComponent,
  BaseComponentDefaults,
  CategoryRolloverHandler,
  ClipPath,
  type ComponentCallback,
  Container,
  type Context,
  EventFactory,
  EventManager,
  type FiredEvent,
  IconButton,
  type InputEvent,
  KeyboardHandler,
  type LogicalObject,
  LumoKeyboardEvent,
  type LumoMouseEvent,
  type LumoTouchEvent,
  OutputText,
  type PanZoomEvent,
  PanZoomHandler,
  Rect,
  Rectangle,
  SelectionHandler,
  SimpleScrollbar,
  type SimpleScrollbarEvent,
  ToolkitUtils,
} from 'zqs/zqlumo-toolkit';
import { type Machine, MachineMarker } from './machine-marker';

export interface MachineMapOptions {
  machines: Machine[];
  selection: unknown[];
  noData: string;
  dnd: object;
  translations: Record<string, string>;
}

const SCROLLBAR_SIZE = 10;
/** Beside the map, where its buttons hide no machine. */
const CONTROLS_WIDTH = 48;
const ZOOM_STEP = 1.5;
/** The smallest part of the map's width that can fill the view. */
const SMALLEST_VIEW = 0.05;

class MachineMapDefaults extends BaseComponentDefaults<MachineMapOptions> {
  constructor(context: Context) {
    super({ brevin: { machines: [], selection: [], noData: 'There are no machines' } }, context);
  }
}

/**
 * Turns keys and touches into calls of the map's zoom methods, and tells hovering and dragging in
 * terms of halls and machine ids.
 */
class MachineMapEventManager extends EventManager {
  constructor(private readonly map: MachineMap) {
    super(map.getCtx(), map.processEvent, map, map);
  }

  override ProcessRolloverEvent(_event: InputEvent | null, object: LogicalObject, isOver: boolean): void {
    const categories = isOver ? object.getCategories?.() : [];
    const event = EventFactory.newCategoryHighlightEvent(categories, isOver);
    this.RolloverHandler.processEvent(event, this.map.markers, 300, true);
  }

  override GetDragSourceType(): string {
    return 'machines';
  }

  /**
   * With three machines selected, dragging one of them gives three ids; dragging one that isn't
   * selected gives just its own.
   */
  override GetDragDataContexts(): unknown {
    const dragged = this.DragSource?.getDragObject();
    return dragged instanceof MachineMarker
      ? this.map.getDragged(dragged).map((marker) => marker.getId())
      : [];
  }

  /** Plus and minus zoom. */
  override ProcessKeyboardEvent(event: LumoKeyboardEvent): boolean {
    // On many keyboards plus shares its key with the equals sign, so that counts too and no Shift
    // is needed.
    const isIn = LumoKeyboardEvent.isPlus(event) || LumoKeyboardEvent.isEquals(event);
    if (!isIn && !LumoKeyboardEvent.isMinus(event)) return super.ProcessKeyboardEvent(event);
    EventManager.consumeEvent(event);
    this.map.zoomBy(isIn ? ZOOM_STEP : 1 / ZOOM_STEP);
    const focus = this.getFocus();
    // Zooming can push the focused machine out of view, so the map follows it.
    if (focus instanceof MachineMarker) this.map.bringIntoView(focus.machine);
    return true;
  }

  /** Two fingers zoom. */
  override HandleImmediateTouchMoveInternal(event: LumoTouchEvent): void {
    if (event.touches.length !== 2) return;
    event.preventDefault();
    this.map.pinch(event.touches.map(({ pageX, pageY }) => this.getCtx().pageToStageCoords(pageX, pageY)));
  }

  override HandleImmediateTouchEndInternal(): void {
    this.map.endPinch();
  }
}

/**
 * A call of render draws everything anew, while zooming and scrolling only change #view through
 * #show, which moves the existing markers. Keys, buttons, wheel and pinch get an event from
 * #panZoom and hand it to #zoom; the scrollbar and bringIntoView set a range directly. #view
 * outlives a redraw, so a resized map keeps its zoom.
 */
export class MachineMap extends BaseComponent<MachineMapOptions> {
  markers: MachineMarker[] = [];
  #selection: SelectionHandler | null = null;
  #panZoom: PanZoomHandler | null = null;
  #scrollbar: SimpleScrollbar | null = null;
  /** The part of the map's width that is in view. */
  #view = { min: 0, max: 1 };
  /** Holds the machines and is cut at its edges. */
  #plane = new Container(this.context);

  constructor(context: Context, callback: ComponentCallback, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    this.Defaults = new MachineMapDefaults(context);
    this.EventManager = new MachineMapEventManager(this);
    this.EventManager.addListeners(this);
    this.EventManager.setKeyboardHandler(new KeyboardHandler(this.EventManager));
    // The listener must not be passive, because #zoomByWheel calls preventDefault, which browsers
    // ignore in passive listeners.
    this.addEvtListener('wheel', this.#zoomByWheel, { passive: false }, this);
  }

  override SetOptions(options?: Partial<MachineMapOptions> | null): void {
    super.SetOptions(options);
    // Null keeps the options of the last call, so the map can be redrawn at another size without
    // passing them again.
    if (options || !this.Options) this.Options = this.Defaults.calcOptions(options);
  }

  override render(options: Partial<MachineMapOptions> | null, width: number, height: number): void {
    this.SetOptions(options);
    this.Width = width;
    this.Height = height;
    // Read before #drawMachines replaces the handler, so what the user selected survives a redraw.
    // Options.selection counts only as long as there is no handler.
    const selection = this.#selection?.getSelectedIds() ?? this.Options.selection;
    this.#clear();
    const ground = new Rect(this.context, 0, 0, width, height);
    ground.setInvisibleFill();
    this.addChild(ground);
    if (this.Options.machines.length === 0) this.#drawNoData();
    else this.#drawMachines(selection);
    this.UpdateAriaAttributes();
    this.RenderComplete();
  }

  override processEvent(event: FiredEvent, source?: unknown): void {
    if (source === this.#scrollbar) this.#show(event as SimpleScrollbarEvent);
    else super.processEvent(event, source);
  }

  override highlight(categories: readonly string[]): void {
    CategoryRolloverHandler.highlight(categories, this.markers, true);
  }

  /** A selected machine is dragged with all others that are. */
  getDragged(marker: MachineMarker): MachineMarker[] {
    return marker.isSelected() ? this.markers.filter((other) => other.isSelected()) : [marker];
  }

  /** Moves the map as little as is needed to show a machine, with some room beside it. */
  bringIntoView({ x }: Machine): void {
    const { min, max } = this.#view;
    const room = (max - min) / 10;
    // At most one of the two terms differs from 0. With a view from 0.2 to 0.6 the room is 0.04,
    // so a machine at 0.7 gives a step of 0.14 and a view from 0.34 to 0.74.
    const step = Math.min(x - room - min, 0) + Math.max(x + room - max, 0);
    // The clamp keeps the width of the view at the map's ends, where a machine gets less room
    // beside it.
    const newMin = clamp(min + step, 0, 1 - (max - min));
    if (step !== 0) this.#show({ newMin, newMax: newMin + max - min });
  }

  zoomBy(factor: number): void {
    if (this.#panZoom) this.#zoom(this.#panZoom.zoomBy(factor));
  }

  /**
   * Each move of two fingers tries processPinchStart first, and asks processPinchMove only when
   * that returns null or undefined.
   */
  pinch([first, second]: { x: number; y: number }[]): void {
    const event =
      this.#panZoom?.processPinchStart(first, second) ?? this.#panZoom?.processPinchMove(first, second);
    if (event) this.#zoom(event);
  }

  endPinch(): void {
    this.#panZoom?.processPinchEnd();
  }

  #clear(): void {
    this.EventManager?.hideTooltip();
    while (this.getNumChildren() > 0) {
      const child = this.getChildAt(0);
      child?.removeFromParent();
      child?.destroy();
    }
  }

  #drawNoData(): void {
    const space = new Rectangle(0, 0, this.Width, this.Height);
    if (this.EventManager) this.renderEmptyText(this, this.Options.noData, space, this.EventManager);
  }

  #drawMachines(selection: unknown[]): void {
    const { EventManager: manager, context } = this;
    // Leaves out the buttons and the scrollbar: a component of 648 by 410 pixels has a map of 600
    // by 400.
    const bounds = new Rectangle(0, 0, this.#getMapWidth(), this.Height - SCROLLBAR_SIZE);
    this.#plane = new Container(context);
    this.#plane.setTranslateX(Agent.isRightToLeft(context) ? CONTROLS_WIDTH : 0);
    const edges = new ClipPath();
    edges.addRect(this.#plane.getTranslateX(), 0, bounds.w, bounds.h);
    this.#plane.setClipPath(edges);
    this.addChild(this.#plane);
    this.markers = this.Options.machines.map((machine) => {
      // Marker and name share a container, so #placeMarkers moves both at once.
      const item = new Container(context);
      const marker = new MachineMarker(this, machine);
      const name = new OutputText(context, machine.id, 0, 16);
      name.alignCenter();
      name.setMouseEnabled(false);
      item.addChild(marker);
      item.addChild(name);
      this.#plane.addChild(item);
      manager?.associate(marker, marker);
      return marker;
    });
    this.#placeMarkers();
    this.#selection = new SelectionHandler(context, SelectionHandler.TYPE_MULTIPLE);
    this.#selection.processInitialSelections(selection, this.markers);
    manager?.setSelectionHandler(this.#selection);
    // A redraw makes new markers, so the focus starts again at the first machine.
    manager?.setFocus(manager.getKeyboardHandler() && this.markers[0]);
    this.#panZoom = new PanZoomHandler(this.#plane, bounds, bounds, 0.05);
    this.#drawScrollbar(bounds);
    this.#drawButton('gallery-add', 'Zoom in', 12, ZOOM_STEP);
    this.#drawButton('gallery-remove', 'Zoom out', 52, 1 / ZOOM_STEP);
  }

  #getMapWidth(): number {
    return this.Width - CONTROLS_WIDTH;
  }

  #drawButton(iconName: string, tooltip: string, y: number, zoom: number): void {
    const { context } = this;
    const icon = { style: ToolkitUtils.getIconStyle(context, iconName), size: 24 };
    const button = new IconButton(context, 'outlined', icon, null, null, () => this.zoomBy(zoom), this);
    button.setTooltip(tooltip);
    // 36 is the icon's 24 pixels and a margin of 12, which centres the icon in the 48 pixels of
    // CONTROLS_WIDTH.
    button.setTranslate(Agent.isRightToLeft(context) ? 12 : this.Width - 36, y);
    this.addChild(button);
  }

  #drawScrollbar({ w, h }: Rectangle): void {
    this.#scrollbar = new SimpleScrollbar(this.context, this.processEvent, this);
    this.#scrollbar.setTranslate(this.#plane.getTranslateX(), h);
    // The scrollbar counts from 0 to 1 as #view does, so the range in its events goes into #show
    // unchanged.
    const { min: viewportMin, max: viewportMax } = this.#view;
    this.#scrollbar.render({ min: 0, max: 1, viewportMin, viewportMax }, w, SCROLLBAR_SIZE);
    this.addChild(this.#scrollbar);
  }

  #zoomByWheel(event: LumoMouseEvent): void {
    const position = this.context.pageToStageCoords(event.pageX, event.pageY);
    const zoom = this.#panZoom?.processMouseWheel(position, event.wheelDelta ?? 0);
    // Without a zoom the event keeps its default action, so the page can still scroll.
    if (!zoom) return;
    event.preventDefault();
    this.#zoom(zoom);
  }

  /**
   * Turns pixels into parts of the map. With 600 pixels showing 0.2 to 0.8, a pixel is 0.001, so
   * dxMin 100 and dxMax -100 give a view from 0.3 to 0.7. Both ends stay within 0 and 1.
   */
  #zoom({ dxMin, dxMax }: PanZoomEvent): void {
    const { min, max } = this.#view;
    const scale = (max - min) / this.#getMapWidth();
    const [newMin, newMax] = [Math.max(min + dxMin * scale, 0), Math.min(max + dxMax * scale, 1)];
    // A zoom that goes too far is dropped whole, not cut to the limit, and the view stays as it
    // was.
    if (newMax - newMin > SMALLEST_VIEW) this.#show({ newMin, newMax });
  }

  #show({ newMin, newMax }: Pick<SimpleScrollbarEvent, 'newMin' | 'newMax'>): void {
    this.#view = { min: newMin, max: newMax };
    this.#placeMarkers();
    this.#scrollbar?.setViewportRange(newMin, newMax);
  }

  /**
   * Zooming stretches the map in x only; y always spans the full height. With a view from 0.25 to
   * 0.75 on 600 pixels, x 0.5 lands at 300 and x 0.1 at -180, where the clip path hides it.
   * Markers and Options.machines are paired by index, so both must keep the same order.
   */
  #placeMarkers(): void {
    const { min, max } = this.#view;
    const height = this.Height - SCROLLBAR_SIZE;
    this.markers.forEach((marker, i) => {
      const { x, y } = this.Options.machines[i];
      marker.getParent()?.setTranslate(((x - min) / (max - min)) * this.#getMapWidth(), y * height);
    });
  }
}
