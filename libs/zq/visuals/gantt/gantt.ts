import { ActionableMode } from 'zqs/zqactionablemode';
import { clamp } from 'zqs/zqcore-base';
import { type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import { type ParsedTimeOptions, TimeComponent, type TimeWheelEvent, toTime } from 'zqs/zqlumo-timecomponent';
import { DragRecord } from 'zqs/zqlumo-timeviews';
import {
  type ComponentCallback,
  Container,
  type Context,
  EventFactory,
  type FiredEvent,
  type LogicalObject,
  Point,
  type Rectangle,
  type SelectionEvent,
  type SelectionHandler,
  type SimpleScrollbar,
  type SimpleScrollbarEvent,
} from 'zqs/zqlumo-toolkit';
import type { TimeAxis } from 'zqs/zqtimeaxis-toolkit';
import { LumoGanttAnimationManager } from './animation';
import { GanttFrame } from './frame';
import { LumoGanttAutomation } from './gantt-automation';
import { LumoGanttDefaults } from './gantt-defaults';
import type { GanttOptions, ScrollPosition } from './gantt-options';
import { LumoGanttEventManager } from './interaction/event-manager';
import { LumoGanttKeyboardHandler } from './interaction/keyboard-handler';
import { GanttLayers } from './layers';
import { type GanttViewport, LumoGanttDataLayoutManager } from './layout/data-layout';
import type { RowObj, TaskObj } from './layout/layout-records';
import { isMilestone } from './layout/row-layout';
import type { LumoGanttRowAxis } from './rows/row-axis';
import { LumoGanttRowLabelContent } from './rows/row-label';
import { GanttSelection } from './selection';
import { getStyleClass } from './style-classes';
import { LumoGanttStyleUtils } from './style-sizes';
import { placeTask, type TaskGeometry } from './tasks/task-geometry';
import { LumoGanttTaskNode } from './tasks/task-node';
import { GanttTimeAxes } from './time-axes';

const { VPC_TRANSLATE, VPC_ANIMATE, VPC_REFRESH } = LumoGanttDataLayoutManager;

/** From so many tasks in view on, places are rounded to a tenth of a pixel, and to whole pixels. */
const DENSITIES = [2000, 5000];

function isSamePosition(position: ScrollPosition, other?: ScrollPosition | null): boolean {
  return (
    position.y === other?.y && position.rowIndex === other?.rowIndex && position.offsetY === other?.offsetY
  );
}

/**
 * Shows rows of tasks along time, and how they depend on each other. It knows what is in view; the parts that it is made
 * of draw that.
 */
export class Gantt extends TimeComponent<GanttOptions> {
  readonly #manager = new LumoGanttEventManager(this);
  readonly #navigation = new LumoGanttKeyboardHandler(this.#manager, this);
  readonly #layout = new LumoGanttDataLayoutManager(this);
  readonly #animations = new LumoGanttAnimationManager(this);
  readonly #selection = new GanttSelection(this);
  readonly #axes = new GanttTimeAxes(this);
  readonly #frame = new GanttFrame(this);
  /** Cuts what moves with time to the room for it. */
  readonly #canvas = new Container(this.context);
  /** There while there are rows. */
  #layers: GanttLayers | null = null;
  /** The content length for which all was drawn. */
  #drawnLength = 0;
  /** Keeps a render from drawing what it will draw in the end. */
  #isRendering = false;
  #isInitialRender = true;
  /** Whether the user has zoomed since the options were given, which still name the scale from before that. */
  #isZoomed = false;
  #precision: number | null | undefined;
  /** Where the rows are, as the page knows it. */
  #position: ScrollPosition = { y: 0, rowIndex: 0, offsetY: 0 };
  /** What the options said of that the last time. Something else is a wish of the page. */
  #givenPosition?: ScrollPosition | null;

  constructor(context: Context, callback?: ComponentCallback | null, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    this.Defaults = new LumoGanttDefaults(context);
    this.addChild(this.#canvas);
    this.EventManager = this.#manager;
    this.#manager.setKeyboardHandler(this.#navigation);
    const root = context.getContainer();
    const focusItem = () => root.focus({ preventScroll: true });
    this.#manager.setActionableMode(new ActionableMode({ root, focusItem, leave() {} }));
    this.#manager.addListeners(this);
  }

  // Rendering

  override render(options: Partial<GanttOptions> | null, width: number, height: number): void {
    // Data that come in faster than they can be shown moving would leave people no moment to point at anything.
    const isHurried = this.Animation !== null;
    // Its end draws what was, and so belongs before the new layout.
    this.StopAnimation(true);
    this.#manager.interruptTip();
    this.getCache().clearCache();
    this.#isRendering = true;
    if (options && !this.isPinching()) this.#isZoomed = false;
    const getAnchorY = this.#findAnchor();
    super.render(options, width, height);
    this.#selection.setMode(this.Options.selectionMode);
    this.#animations.setAnimationMode(options && !isHurried && this.#isAnimated() ? 'dataChange' : 'none');
    this.#renderContent(getAnchorY);
    this.#isRendering = false;
    this.#isInitialRender = false;
    this.UpdateAriaAttributes();
    this.renderAriaLiveRegion(`${this.context.getStage().getId()}_live`);
    this.#manager.placeFocus();
    const animation = this.#animations.getAnimation();
    if (animation) {
      animation.setOnEnd(this._onAnimationEnd, this);
      this.PlayAnimation(animation);
    } else {
      this.#animations.finish();
      this.#endRender();
    }
  }

  override Parse({ start, end, scrollbars }: GanttOptions): ParsedTimeOptions {
    return {
      start: toTime(this.context, start) ?? Number.NaN,
      end: toTime(this.context, end) ?? Number.NaN,
      timeDirScrollbar: scrollbars.horizontal,
      contentDirScrollbar: scrollbars.vertical,
    };
  }

  override applyStyleValues(): void {
    this.#frame.measure();
  }

  override hasValidOptions(): boolean {
    const [start, end] = [this._start, this._end];
    const [from, to] = [this._viewStartTime, this._viewEndTime];
    return (
      this.#axes.areValid() &&
      end > start &&
      (from === null || to === null || to > from) &&
      (from === null || (from >= start && from < end)) &&
      (to === null || (to > start && to <= end))
    );
  }

  _onAnimationEnd(): void {
    const isOver = !this.AnimationStopped;
    // Something else may have come to lie under the pointer.
    this.#manager.interruptTip();
    this.#animations.finish();
    this.Animation = null;
    this.AnimationStopped = false;
    this.renderViewport(VPC_REFRESH);
    this.ResumeListening();
    if (isOver) this.#endRender();
  }

  #endRender(): void {
    this.#manager.resumeTip();
    this.RenderComplete();
  }

  /** What is under the user's hand doesn't move by itself. */
  #isAnimated(): boolean {
    const { animationOnDisplay, animationOnDataChange } = this.Options;
    const type = this.#isInitialRender ? animationOnDisplay : animationOnDataChange;
    return this.MayAnimate() && type === 'auto' && !this.#manager.isDnDDragging();
  }

  /** @param getAnchorY where the rows belong after the layout */
  #renderContent(getAnchorY: (() => number) | null): void {
    this.#axes.prepare();
    if (!this.hasValidOptions()) {
      this.#clear('labelInvalidData', 0);
      this.#axes.remove();
      return;
    }
    this.#layout.calcLayout();
    this.#frame.placeLabels();
    this.#chooseViewport();
    this.#axes.chooseScales(this.getContentLength(), this.#isZoomed);
    this.renderTimeZoomCanvas(this.#canvas);
    this.#frame.render();
    if (this.#layout.getRowObjs().length === 0) {
      this.#clear('labelNoData', this.getAxesHeight());
    } else {
      this.removeEmptyText();
      this.#placeRows(getAnchorY?.());
      this.#frame.renderControls();
      this.#selection.apply();
    }
    const isAnimated = this.#animations.getAnimationMode() !== 'none';
    this.#drawAlongTime(isAnimated ? VPC_ANIMATE : VPC_REFRESH);
    this.#selection.showDependencies();
  }

  /**
   * Neither rows that come and go further up nor higher axes move what people look at. Gives where that is after the
   * layout.
   */
  #findAnchor(): (() => number) | null {
    if (!this.#layers) return null;
    const { yMin } = this.getViewportYBounds();
    const node = yMin > 0 && this.#layout.getRowObjs()[this.getViewPort().minRowInd]?.node;
    if (!node) return () => this.getDatabodyStart() - yMin;
    const offset = yMin - node.getLayoutObject().y;
    return () => this.getDatabodyStart() - node.getLayoutObject().y - offset;
  }

  /** The rows stay where the user has scrolled them, unless the page wants to be elsewhere. */
  #placeRows(before?: number): void {
    const { scrollPosition } = this.Options;
    const isWish = scrollPosition != null && !isSamePosition(scrollPosition, this.#givenPosition);
    this.#givenPosition = scrollPosition;
    const y = isWish || before === undefined ? this.scrollPositionToTranslateY(scrollPosition) : before;
    this.#layers ??= new GanttLayers(this);
    this.setDataRegionTranslateY(this.getBoundedContentTranslateY(y));
  }

  #clear(message: string, axesHeight: number): void {
    this.#layout.clear();
    this.#layers?.destroy();
    this.#layers = null;
    this.#manager.setMarqueeSelectHandler(null);
    this.#frame.showMessage(this.Options.translations?.[message] ?? '', axesHeight);
  }

  // Time

  isZoomable(): boolean {
    return this.#axes.isZoomable();
  }

  override getMinContentLength(): number {
    return this.isZoomable() ? super.getMinContentLength() : this.getContentLength();
  }

  override getMaxContentLength(): number {
    if (!this.isZoomable()) return this.getContentLength();
    return Math.max(this.#axes.minorAxis?.getMaxContentLength() ?? 0, this._canvasLength);
  }

  /** A place in the content for a position along time, and the other way round. */
  mirror(position: number): number {
    return this.isRTL() ? this.getContentLength() - position : position;
  }

  override applyTimeZoomCanvasPosition(): void {
    super.applyTimeZoomCanvasPosition();
    if (this.#isRendering || !this.hasValidOptions()) return;
    this.timeDirScrollbar?.setViewportRange(this.getViewportStartTime(), this.getViewportEndTime());
    const length = this.getContentLength();
    // Calculated lengths are never quite the same.
    const isZoomed = Math.abs(length - this.#drawnLength) > 0.01;
    if (isZoomed) {
      this.#isZoomed = true;
      this.#axes.chooseScales(length, true);
      this.#drawAlongTime(VPC_REFRESH);
      return;
    }
    this.#axes.render(true);
    this.#layers?.drawGridlines();
    this.renderViewport(VPC_TRANSLATE);
  }

  /** Zooms over the chart if that is possible, and scrolls the rows otherwise. Sideways, it moves through time. */
  override HandleMouseWheel(event: TimeWheelEvent): void {
    const { x, y } = this.context.pageToStageCoords(event.pageX, event.pageY);
    const isInside = this.getGraphicalAreaBounds().containsPoint(x, y);
    const lineHeight = TimeComponent.SCROLL_LINE_HEIGHT;
    const [dx, dy] = [this.readSidewaysWheel(event) ?? 0, event.wheelDelta ?? 0].map(
      (lines) => -lines * lineHeight,
    );
    const isSideways = Math.abs(dx) > Math.abs(dy);
    const isZoom = !isSideways && isInside && this.isZoomable();
    // The page scrolls where the chart has nothing to do, and with Control the browser zooms.
    if (!isZoom && (event.getNativeEvent().ctrlKey || !this.takesMove(dx, dy))) return;
    const canPan = this.canPanBy(dx, dy);
    super.HandleMouseWheel(event);
    if (!isZoom && !canPan) return;
    const { zoomWheelDelta, zoomTime = 0, zoomCompLoc = 0 } = event;
    if (isSideways) {
      this.panBy(dx, 0);
      this.dispatchEvent(this.createViewportChangeEvent());
    } else if (!isZoom) this.panBy(0, dy);
    else if (zoomWheelDelta) {
      this.handleZoomWheel(this.getContentLength() * zoomWheelDelta, zoomTime, zoomCompLoc, true);
    }
  }

  override createViewportChangeEvent(): FiredEvent {
    const [start, end] = [this.getViewportStartTime(), this.getViewportEndTime()];
    const [major, minor] = [this.#axes.getScaleName('majorAxis'), this.getMinorScaleName()];
    return EventFactory.newGanttViewportChangeEvent(start, end, major as string, minor as string);
  }

  getMinorScaleName(): string | null {
    return this.#axes.getScaleName('minorAxis');
  }

  getMinorAxis(): TimeAxis | null {
    return this.#axes.minorAxis;
  }

  /** A time in words. @param converter of the application */
  formatTime(time: number, converter?: unknown): string {
    return this.#axes.formatTime(time, converter);
  }

  getAxisPosition(): 'top' | 'bottom' {
    return this.Options.axisPosition;
  }

  getAxesHeight(): number {
    return this.#axes.getHeight();
  }

  /** Shows as much as fits at the given scale, unless the page says what is to be seen. */
  #chooseViewport(): void {
    if (this._viewStartTime !== null && this._viewEndTime !== null) return;
    const length = Math.max(this.#axes.getFittingLength(), this._canvasLength);
    const duration = ((this._end - this._start) * this._canvasLength) / length;
    if (this._viewEndTime !== null) {
      this._viewStartTime = Math.max(this._viewEndTime - duration, this._start);
    } else {
      this._viewStartTime ??= this._start;
      this._viewEndTime = Math.min(this._viewStartTime + duration, this._end);
    }
  }

  /** Draws all that has a place in time. */
  #drawAlongTime(action: string): void {
    this.#drawnLength = this.getContentLength();
    this.#axes.render(false);
    this.#layers?.fit();
    this.renderViewport(action, this.#isRendering);
    if (this.#layers) this.#manager.updateMarquee();
  }

  // Rows

  /** Where the rows can be seen, from the top of the canvas. */
  getDatabodyStart(): number {
    return this.getAxisPosition() === 'top' ? this.getAxesHeight() : 0;
  }

  getDatabodyHeight(): number {
    return Math.max(this._canvasSize - this.getAxesHeight(), 0);
  }

  getContentHeight(): number {
    return this.#layout.getContentHeight();
  }

  /** The part of the rows' height that is in view. @param translateY as it would be */
  getViewportYBounds(translateY = this.#layers?.getTranslateY()): { yMin: number; yMax: number } {
    const yMin = translateY === undefined ? 0 : this.getDatabodyStart() - translateY;
    return { yMin, yMax: yMin + this.getDatabodyHeight() };
  }

  getViewPort(): GanttViewport {
    const { yMin, yMax } = this.getViewportYBounds();
    return {
      ...this.#layout.findRowIndRange(this.#layout.getRowObjs(), yMin, yMax),
      viewStartTime: this.getViewportStartTime(),
      viewEndTime: this.getViewportEndTime(),
    };
  }

  /** 0 for few tasks in view, 2 for very many. */
  getViewportDensity(): number {
    const count = this.#layout.getNumViewportTasks();
    return DENSITIES.filter((least) => count >= least).length;
  }

  /** How many digits behind the point places have; nothing for all. Short ones are drawn quicker. */
  getRenderingPrecision(): number | null {
    if (this.#precision === undefined) {
      const density = this.getViewportDensity();
      this.#precision = density === 0 ? null : 2 - density;
    }
    return this.#precision;
  }

  round(value: number, digits: number): number {
    const factor = 10 ** digits;
    return Math.round(value * factor) / factor;
  }

  /** @param hasScrolled whether the rows may have moved, of which the page hears then */
  renderViewport(action: string, hasScrolled = false): void {
    if (!this.#layers) return;
    this.#precision = undefined;
    const viewport = this.getViewPort();
    this.#layout.renderViewport(viewport, action);
    if (hasScrolled) this.#reportPosition(viewport.minRowInd);
  }

  #reportPosition(rowIndex: number): void {
    const { yMin: y } = this.getViewportYBounds();
    const offsetY = y - (this.#layout.getRowObjs()[rowIndex]?.y ?? 0);
    const position = { y, rowIndex, offsetY };
    if (isSamePosition(position, this.#position)) return;
    this.#position = position;
    this.#givenPosition = position;
    this.Options.scrollPosition = position;
    this.dispatchEvent(EventFactory.newGanttScrollPositionChangeEvent(y, rowIndex, offsetY));
  }

  /** Follows the page, which knows already where it wants to be. */
  scroll(position?: ScrollPosition | null): void {
    if (!this.#layers) return;
    this.Options.scrollPosition = position;
    this.#givenPosition = position;
    const y = this.getBoundedContentTranslateY(this.scrollPositionToTranslateY(position));
    if (y === this.#layers.getTranslateY()) return;
    this.setDataRegionTranslateY(y);
    this.renderViewport(VPC_TRANSLATE, true);
  }

  scrollPositionToTranslateY(position?: ScrollPosition | null): number {
    const rowObjs = this.#layout.getRowObjs();
    const { rowIndex, offsetY, y } = position ?? {};
    let scrollY = y ?? 0;
    if (rowIndex != null) {
      const row = rowObjs[clamp(rowIndex, 0, rowObjs.length - 1)];
      scrollY = row ? row.y + (offsetY ?? 0) : 0;
    }
    return this.getDatabodyStart() - scrollY;
  }

  setDataRegionTranslateY(y: number): void {
    this.#layers?.setTranslateY(y);
    this.#frame.rowAxis?.content.setTranslateY(y + this.getStartYOffset());
    this.#frame.getRowScrollbar()?.setViewportRange(y - this.getDatabodyHeight(), y);
  }

  /** As near to a place as the rows can be scrolled. */
  getBoundedContentTranslateY(y: number): number {
    const top = this.getDatabodyStart();
    return clamp(y, top + Math.min(0, this.getDatabodyHeight() - this.getContentHeight()), top);
  }

  override processScrollbarEvent(event: SimpleScrollbarEvent, scrollbar: SimpleScrollbar): void {
    super.processScrollbarEvent(event, scrollbar);
    if (scrollbar !== this.contentDirScrollbar) return;
    this.setDataRegionTranslateY(this.getBoundedContentTranslateY(event.newMax));
    this.renderViewport(VPC_TRANSLATE, true);
  }

  /** @param isDiagonal whether it may move both ways at once; in the Brevin theme it doesn't by itself */
  override panBy(dx: number, dy = 0, isDiagonal = this.context.getThemeBehavior?.() !== 'brevin'): void {
    const isAcross = dx !== 0 && (isDiagonal || Math.abs(dx) > Math.abs(dy));
    const isDown = dy !== 0 && (isDiagonal || Math.abs(dy) > Math.abs(dx));
    if (isDown && this.#layers) {
      const before = this.#layers.getTranslateY();
      this.setDataRegionTranslateY(this.getBoundedContentTranslateY(before - dy));
      if (this.#layers.getTranslateY() !== before) this.renderViewport(VPC_TRANSLATE, true);
    }
    if (isAcross) super.panBy(dx, 0);
  }

  protected override canScrollBy(length: number): boolean {
    const y = this.#layers?.getTranslateY();
    return y !== undefined && this.getBoundedContentTranslateY(y - length) !== y;
  }

  /** Moves the view no further than it takes to see a part of the content. @param isOnlyDown leaves the time alone */
  scrollIntoView({ x, y, w, h }: Rectangle, isOnlyDown = false): void {
    const { yMin, yMax } = this.getViewportYBounds();
    const [above, below] = [Math.min(y - yMin, 0), Math.max(0, y + h - yMax)];
    this.panBy(0, above || below, true);
    if (isOnlyDown) return;
    const start = -this.getAbsoluteStartPos();
    const end = start + this._canvasLength;
    // Of what is longer than the view, people want to see the start.
    const isLonger = w > this._canvasLength;
    const before = Math.min(x - start, 0);
    const behind = Math.max(0, x + w - end);
    if (isLonger) this.panBy(this.isRTL() ? x + w - end : x - start, 0, true);
    else this.panBy(before || behind, 0, true);
  }

  /** Keeps in mind what is in view, for a drag that may move it. */
  rememberView(): DragRecord {
    // The rows lie the higher, the further they are scrolled.
    const record = new DragRecord(this as TimeComponent, () => this.#layers?.getTranslateY() ?? 0);
    record.remember();
    return record;
  }

  /** How far a point is in the border at the edge of the rows, where the view follows what is dragged. */
  getEdgeOvershoot({ x, y }: Point): Point {
    const threshold = LumoGanttStyleUtils.getAutoPanEdgeThreshold();
    const { x: left, w } = this.getGraphicalAreaBounds();
    const top = this.getStartYOffset() + this.getDatabodyStart();
    const getOvershoot = (place: number, start: number, end: number) =>
      Math.min(place - start - threshold, 0) + Math.max(0, place - end + threshold);
    return new Point(getOvershoot(x, left, left + w), getOvershoot(y, top, top + this.getDatabodyHeight()));
  }

  /** Shows the user where a key has brought him. */
  bringIntoView(object: LogicalObject): void {
    const [start, end] = [this.getViewportStartTime(), this.getViewportEndTime()];
    if (object instanceof LumoGanttTaskNode) object.scrollIntoView();
    else if (object instanceof LumoGanttRowLabelContent) object.getRow().scrollIntoView();
    if (start === this.getViewportStartTime() && end === this.getViewportEndTime()) return;
    this.dispatchEvent(this.createViewportChangeEvent());
  }

  /** The row at a height of the stage. */
  findRowAt(stageY: number): RowObj | null {
    const { yMin } = this.getViewportYBounds();
    const offset = stageY - this.getStartYOffset() - this.getDatabodyStart();
    if (offset < 0 || offset > this.getDatabodyHeight()) return null;
    const y = yMin + offset;
    const rowObjs = this.#layout.getRowObjs();
    const row = rowObjs[this.#layout.findRowIndRange(rowObjs, y, y).minRowInd];
    return row && y < row.y + row.height ? row : null;
  }

  isRowsHierarchical(): boolean {
    const { rowData, taskData, rows } = this.Options;
    const provider = (rowData ?? taskData) as { getChildDataProvider?: unknown } | null | undefined;
    return provider ? Boolean(provider.getChildDataProvider) : (rows ?? []).some((row) => row.rows);
  }

  /** Asks the element to show or hide the rows below one. */
  toggleRow({ id, data, expanded }: RowObj): void {
    if (expanded === undefined) return;
    const key = data._expandKey ?? id;
    const before: KeySet = this.Options.expanded ?? new KeySetImpl();
    const after = expanded ? before.delete([key]) : before.add([key]);
    const { _widgetConstructor: component } = this.Options;
    const type = expanded ? 'collapse' : 'expand';
    this.dispatchEvent(EventFactory.newExpandCollapseEvent(type, key, data, component, after));
  }

  // Tasks

  /** Where a task and its parts lie, drawn or not. */
  getTaskGeometry(taskObj: TaskObj): TaskGeometry {
    const { startTime, endTime, baseline, data } = taskObj;
    const { taskDefaults } = this.Options;
    const own = startTime === null || endTime === null ? null : { start: startTime, end: endTime };
    return placeTask(taskObj, {
      getPosition: (time) => this.getDatePos(time),
      reversedLength: this.isRTL() ? this.getContentLength() : null,
      isMilestone: (part) => isMilestone(data, taskDefaults, part === 'main' ? own : baseline),
      hasAttribute: (data.attribute?.rendered ?? taskDefaults.attribute?.rendered) === 'on',
    });
  }

  isSummary({ data }: TaskObj): boolean {
    return (data.type ?? this.Options.taskDefaults.type) === 'summary';
  }

  isTaskMoveEnabled(): boolean {
    return this.Options.dnd?.move?.tasks === 'enabled';
  }

  isTaskResizeEnabled(): boolean {
    return this.Options.taskDefaults.resizable === 'enabled';
  }

  isHighLevelDnDEnabled(): boolean {
    return this.isTaskMoveEnabled() || this.isTaskResizeEnabled();
  }

  /** Those that stay drawn wherever the view goes, since the user has them in his hands. */
  getKeptTaskObjs(): readonly TaskObj[] {
    return this.#manager.getHeldTaskObjs();
  }

  /** The row whose label has the keyboard. */
  getKeptRowObj(): RowObj | null {
    return this.#manager.getFocusedRowObj();
  }

  dimDatabody(): void {
    this.#layers?.databody.addClassName(getStyleClass('dimmed'));
  }

  undimDatabody(): void {
    this.#layers?.databody.removeClassName(getStyleClass('dimmed'));
  }

  // Selecting

  isSelectionSupported(): boolean {
    return this.#selection.handler !== null;
  }

  isMarqueeSelectEnabled(): boolean {
    return this.IsMarqueeEnabled() && this.#selection.isMultiple();
  }

  getSelectionHandler(): SelectionHandler | null {
    return this.#selection.handler;
  }

  getSelectedNodes(): LumoGanttTaskNode[] {
    return this.#selection.getNodes();
  }

  override select(selection: readonly unknown[]): void {
    this.Options.selection = selection;
    this.#selection.apply();
    this.#selection.showDependencies();
  }

  /** Lets the selected tasks stand out again, as after a drag. */
  showDependencies(): void {
    this.#selection.showDependencies();
  }

  /** Remembers what the user has selected, for the next render. */
  override processEvent(event: FiredEvent, source?: unknown): void {
    if (event.type === 'selection') {
      this.Options.selection = (event as SelectionEvent).selection;
      this.#selection.showDependencies();
    }
    super.processEvent(event, source);
  }

  findTaskNodeById(id: unknown): LumoGanttTaskNode | null {
    return this.#layout.findTaskObj(id)?.node ?? null;
  }

  // What belongs together here

  getDataLayoutManager(): LumoGanttDataLayoutManager {
    return this.#layout;
  }

  getAnimationManager(): LumoGanttAnimationManager {
    return this.#animations;
  }

  getAutomation(): LumoGanttAutomation {
    return new LumoGanttAutomation(this);
  }

  override getEventManager(): LumoGanttEventManager {
    return this.#manager;
  }

  getNavigation(): LumoGanttKeyboardHandler {
    return this.#navigation;
  }

  getRowAxis(): LumoGanttRowAxis | null {
    return this.#frame.rowAxis;
  }

  /** There while there are rows. */
  getLayers(): GanttLayers {
    return this.#layers as GanttLayers;
  }

  hasRows(): boolean {
    return this.#layers !== null;
  }

  isRowAxisEnabled(): boolean {
    return this.Options.rowAxis.rendered !== 'off';
  }

  isHorizontalGridlinesVisible(): boolean {
    return this.Options.gridlines.horizontal !== 'hidden';
  }

  IsTimeCursorEnabled(): boolean {
    return this.Options.timeCursor === 'on';
  }

  GetStyleClass(key: string): string {
    return getStyleClass(key);
  }

  /** A point of the stage in the content of the rows. */
  toContent(point: Point): Point {
    return this.#layers?.databody.stageToLocal(point) ?? new Point(0, 0);
  }

  override _release(): void {
    this.#layout.clear();
    super._release();
  }
}
