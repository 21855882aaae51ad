/** A small visualization, built as the real ones are: the place to see how the parts of the toolkit work together. */
import {
  BaseComponent,
  BaseComponentDefaults,
  CategoryRolloverHandler,
  type ComponentCallback,
  Container,
  type Context,
  Displayable,
  EventFactory,
  EventManager,
  type FiredEvent,
  HtmlTooltipManager,
  IconButton,
  type InputEvent,
  type KeyboardEvent,
  KeyboardFocusEffect,
  KeyboardHandler,
  type LogicalObject,
  type LumoKeyboardNavigable,
  type MouseEvent,
  OutputText,
  type PanZoomEvent,
  PanZoomHandler,
  Rect,
  Rectangle,
  SelectionHandler,
  SimpleMarker,
  SimpleScrollbar,
  type SimpleScrollbarEvent,
  ToolkitUtils,
  type TouchEvent,
} from 'zqs/zqlumo-toolkit';

export interface Machine {
  id: string;
  hall: string;
  /** Parts of the map's width and height. */
  x: number;
  y: number;
  load: number;
}

export interface MachineMapOptions {
  machines: Machine[];
  selection: unknown[];
  noData: string;
  dnd: object;
  translations: Record<string, string>;
}

const COLORS = new Map([
  ['Press', '#0a6aa1'],
  ['Paint', '#c8590f'],
  ['Assembly', '#00745a'],
]);
const SCROLLBAR_SIZE = 10;

class MachineMapDefaults extends BaseComponentDefaults<MachineMapOptions> {
  constructor(context: Context) {
    super({ brevin: { machines: [], selection: [], noData: 'There are no machines' } }, context);
  }
}

/** A machine on the map, as the user sees and reaches it. */
class MachineMarker extends SimpleMarker implements LumoKeyboardNavigable {
  #ring: KeyboardFocusEffect | null = null;

  constructor(
    private readonly map: MachineMap,
    private readonly machine: Machine,
  ) {
    super(map.getCtx(), SimpleMarker.CIRCLE, 0, 0, 20, 20, null, true, true, machine.id);
    const color = COLORS.get(machine.hall) ?? '#4d5a64';
    this.setDataColor(color);
    this.setSolidFill(color);
    this.setSelectable(true);
    this.setAriaRole('img');
  }

  getCategories(): string[] {
    return [this.machine.hall];
  }

  getDisplayables(): Displayable[] {
    return [this];
  }

  getAriaLabel(): string {
    const states = this.isSelected() ? ['selected'] : [];
    return Displayable.generateAriaLabel(`${this.machine.id}, ${this.machine.load} %`, states);
  }

  getDatatip(): Node {
    const { createElement } = HtmlTooltipManager;
    const { id, hall, load } = this.machine;
    const rows = Object.entries({ Machine: id, Hall: hall, Load: `${load} %` }).map(([label, value]) =>
      createElement('tr', null, [
        createElement('td', null, label, ['zq-lumo-datatip-label']),
        createElement('td', null, value, ['zq-lumo-datatip-value']),
      ]),
    );
    return createElement('table', null, rows, ['zq-lumo-datatip-table']);
  }

  getDatatipColor(): string {
    return this.getDataColor();
  }

  getDragTransferable(): unknown {
    return this.machine.id;
  }

  getDragFeedback(): Displayable {
    return this;
  }

  getNextNavigable(event: KeyboardEvent | MouseEvent): LumoKeyboardNavigable | null {
    if (!('keyCode' in event)) return this;
    return KeyboardHandler.getNextNavigable<LumoKeyboardNavigable>(this, event, this.map.markers) ?? this;
  }

  getKeyboardBoundingBox(): Rectangle {
    return this.getDimensions(this.getCtx().getStage());
  }

  getTargetElem(): Element {
    return this.getElem();
  }

  showKeyboardFocusEffect(): void {
    const { x, y, w, h } = this.getDimensions(this.map);
    this.#ring ??= new KeyboardFocusEffect(
      this.getCtx(),
      this.map,
      new Rectangle(x - 6, y - 6, w + 12, h + 12),
    );
    this.#ring.show();
  }

  hideKeyboardFocusEffect(): void {
    this.#ring?.hide();
    this.#ring = null;
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#ring !== null;
  }
}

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

  override GetDragDataContexts(): unknown {
    return this.getSelectionHandler()?.getSelectedIds();
  }

  /** Two fingers zoom. */
  override HandleImmediateTouchMoveInternal(event: TouchEvent): void {
    if (event.touches.length !== 2) return;
    event.preventDefault();
    this.map.pinch(event.touches.map(({ pageX, pageY }) => this.getCtx().pageToStageCoords(pageX, pageY)));
  }

  override HandleImmediateTouchEndInternal(): void {
    this.map.endPinch();
  }
}

export class MachineMap extends BaseComponent<MachineMapOptions> {
  markers: MachineMarker[] = [];
  #selection: SelectionHandler | null = null;
  #panZoom: PanZoomHandler | null = null;
  #scrollbar: SimpleScrollbar | null = null;
  /** The part of the map's width that is in view. */
  #view = { min: 0, max: 1 };

  constructor(context: Context, callback: ComponentCallback, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    this.Defaults = new MachineMapDefaults(context);
    this.EventManager = new MachineMapEventManager(this);
    this.EventManager.addListeners(this);
    this.EventManager.setKeyboardHandler(new KeyboardHandler(this.EventManager));
    this.addEvtListener('wheel', this.#zoomByWheel, { passive: false }, this);
  }

  override SetOptions(options?: Partial<MachineMapOptions> | null): void {
    super.SetOptions(options);
    if (options || !this.Options) this.Options = this.Defaults.calcOptions(options);
  }

  override render(options: Partial<MachineMapOptions> | null, width: number, height: number): void {
    this.SetOptions(options);
    this.Width = width;
    this.Height = height;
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
    const { EventManager: manager, Width: width, context } = this;
    const height = this.Height - SCROLLBAR_SIZE;
    this.markers = this.Options.machines.map((machine) => {
      const item = new Container(context);
      const marker = new MachineMarker(this, machine);
      const name = new OutputText(context, machine.id, 0, 16);
      name.alignCenter();
      name.setMouseEnabled(false);
      item.addChild(marker);
      item.addChild(name);
      this.addChild(item);
      manager?.associate(marker, marker);
      return marker;
    });
    this.#placeMarkers();
    this.#selection = new SelectionHandler(context, SelectionHandler.TYPE_MULTIPLE);
    this.#selection.processInitialSelections(selection, this.markers);
    manager?.setSelectionHandler(this.#selection);
    manager?.setFocus(manager.getKeyboardHandler() && this.markers[0]);
    const bounds = new Rectangle(0, 0, width, height);
    this.#panZoom = new PanZoomHandler(this, bounds, bounds, 0.05);
    this.#drawControls(width, height);
  }

  #drawControls(width: number, height: number): void {
    const { context } = this;
    const icon = { style: ToolkitUtils.getIconStyle(context, 'gallery-add'), size: 24 };
    const zoomIn = new IconButton(context, 'outlined', icon, null, 'zoom', () => this.#zoomBy(1.5), this);
    zoomIn.setTooltip('Zoom in');
    zoomIn.setTranslate(width - 36, 12);
    this.addChild(zoomIn);
    this.#scrollbar = new SimpleScrollbar(context, this.processEvent, this);
    this.#scrollbar.setTranslateY(height);
    const { min: viewportMin, max: viewportMax } = this.#view;
    this.#scrollbar.render({ min: 0, max: 1, viewportMin, viewportMax }, width, SCROLLBAR_SIZE);
    this.addChild(this.#scrollbar);
  }

  #zoomByWheel(event: MouseEvent): void {
    const position = this.context.pageToStageCoords(event.pageX, event.pageY);
    const zoom = this.#panZoom?.processMouseWheel(position, event.wheelDelta ?? 0);
    if (!zoom) return;
    event.preventDefault();
    this.#zoom(zoom);
  }

  #zoomBy(factor: number): void {
    if (this.#panZoom) this.#zoom(this.#panZoom.zoomBy(factor));
  }

  #zoom({ dxMin, dxMax }: PanZoomEvent): void {
    const { min, max } = this.#view;
    const scale = (max - min) / this.Width;
    const [newMin, newMax] = [Math.max(min + dxMin * scale, 0), Math.min(max + dxMax * scale, 1)];
    if (newMax - newMin > 0.05) this.#show({ newMin, newMax });
  }

  #show({ newMin, newMax }: Pick<SimpleScrollbarEvent, 'newMin' | 'newMax'>): void {
    this.#view = { min: newMin, max: newMax };
    this.#placeMarkers();
    this.#scrollbar?.setViewportRange(newMin, newMax);
  }

  #placeMarkers(): void {
    const { min, max } = this.#view;
    const height = this.Height - SCROLLBAR_SIZE;
    this.markers.forEach((marker, i) => {
      const { x, y } = this.Options.machines[i];
      marker.getParent()?.setTranslate(((x - min) / (max - min)) * this.Width, y * height);
    });
  }
}
