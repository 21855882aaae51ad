/*
 * Stands for one task in the chart's scene and ties its data, drawing, label and interaction
 * together. A layout record comes in, getValue merges its data with the chart's defaults, and
 * render derives the geometry that the bar, the label and the animation work from. The flags for
 * selection, hover and focus live here: changing one repaints the rings at once if the node has a
 * parent, and otherwise waits for the next render. The node can outlive its record, so after
 * setLayoutObject a render has to follow before geometry and drawing match the new one.
 */
import type { PlainRecord } from 'zqs/zqcore-base';
import { TimeComponent } from 'zqs/zqlumo-timecomponent';
import {
  Agent,
  AriaUtils,
  Container,
  Displayable,
  type LogicalObject,
  type LumoKeyboardEvent,
  type LumoMouseEvent,
  Rectangle,
  ResourceUtils,
  SelectionEffectUtils,
  type TipContent,
} from 'zqs/zqlumo-toolkit';
import type { Gantt } from '../gantt';
import type { GanttTask, GanttTaskDataContext } from '../gantt-options';
import type { Navigable } from '../interaction/keyboard-handler';
import type { TaskObj } from '../layout/layout-records';
import { LumoGanttTask } from './task';
import type { TaskGeometry } from './task-geometry';
import { LumoGanttTaskLabel } from './task-label';
import type { TaskShapeType } from './task-shape';
import { LumoGanttTooltipUtils } from './task-tips';

const HOUR = 3_600_000;
/**
 * Minor scales on which durations are told in hours; on the others they are told in days.
 */
const HOURLY_SCALES = ['hours', 'minutes', 'seconds'];

/**
 * Keeps two decimals, so 1.3333 becomes 1.33.
 */
const round = (value: number) => Math.round(value * 100) / 100;

/** "migrate" for a task that has come from another row. */
export type RenderState = 'add' | 'exist' | 'migrate';

/** A task as people know it: they select it, go to it by keys, move it and read what there is to say of it. */
export class LumoGanttTaskNode extends Container implements LogicalObject {
  readonly nodeType = 'task';
  readonly #task: LumoGanttTask;
  readonly #label: LumoGanttTaskLabel;
  /**
   * Filled on first demand and replaced by each render. A new layout object doesn't clear it, so
   * until the next render the getters go on giving the former place.
   */
  #geometry: TaskGeometry | null = null;
  #isSelected = false;
  #isHovered = false;
  #isFocused = false;
  #isHighlighted = false;
  #renderState: RenderState = 'add';

  constructor(
    private readonly gantt: Gantt,
    private taskObj: TaskObj,
  ) {
    super(gantt.getCtx(), 'g');
    this.#task = new LumoGanttTask(gantt, this);
    this.#label = new LumoGanttTaskLabel(gantt, this);
    gantt.getEventManager().associate(this, this);
  }

  getGantt(): Gantt {
    return this.gantt;
  }

  getTask(): LumoGanttTask {
    return this.#task;
  }

  getTaskLabel(): LumoGanttTaskLabel {
    return this.#label;
  }

  getLayoutObject(): TaskObj {
    return this.taskObj;
  }

  /** Lets the node stand for the same task in new data. */
  setLayoutObject(taskObj: TaskObj, hasMoved = false): void {
    this.taskObj = taskObj;
    // Holds until the next render ends. Without a move the state stays as it was, so a node that
    // was never rendered still counts as added.
    if (hasMoved) this.#renderState = 'migrate';
  }

  getRenderState(): RenderState {
    return this.#renderState;
  }

  override getId(): unknown {
    return this.taskObj.id;
  }

  /** What the task says of itself, or else what holds for all. Records are put together of both. */
  getValue<K extends keyof GanttTask>(name: K): GanttTask[K] {
    // Null counts as not given and falls back to the default, while false, 0 and an empty string
    // hold.
    const own = this.taskObj.data[name];
    const usual = (this.gantt.getOptions().taskDefaults as GanttTask)[name];
    const areRecords = typeof own === 'object' && typeof usual === 'object' && own && usual;
    // The merge is one level deep and the task's own keys win: defaults of { color, fontSize } and
    // an own { color } give the own colour with the default size. An own array, such as a list of
    // label positions, replaces the default as a whole. Each merge makes a new object, so results
    // can't be compared by identity.
    if (areRecords && !Array.isArray(own)) return { ...usual, ...own };
    return own ?? usual;
  }

  /** The application's style class for the bar. */
  getOwnClassName(): string | null | undefined {
    // An empty svgClassName still counts as given; null or undefined lead on to className.
    return this.getValue('svgClassName') ?? this.getValue('className');
  }

  // Drawing

  /** Where the task belongs, in the content. */
  getGeometry(): TaskGeometry {
    this.#geometry ??= this.gantt.getTaskGeometry(this.taskObj);
    return this.#geometry;
  }

  getFinalX(): number {
    return this.getGeometry().x;
  }

  getFinalY(): number {
    return this.getGeometry().y;
  }

  render(container: Container): void {
    this.#geometry = this.gantt.getTaskGeometry(this.taskObj);
    const geometry = this.#geometry;
    const isSelectable = this.isSelectable();
    const cursor = isSelectable ? SelectionEffectUtils.getSelectingCursor() : null;
    if (this.getCursor() !== cursor) this.setCursor(cursor);
    // This comes before the drawing, because a shape can read its fill from the page only while it
    // is connected, and the label in a bar with its own style takes its contrasting colour from
    // that fill.
    if (!container.contains(this)) container.addChild(this);
    // The bar goes before the label, which asks the main shape for its overhang to find its room
    // and its place.
    this.#task.render(geometry);
    this.renderLabel();
    this.#showRings();
    this.highlight(this.gantt.getDataLayoutManager().isHighlighted(this.taskObj));
    this.refreshAriaLabel();
    this.gantt.getAnimationManager().preAnimateTaskNode(this, geometry);
    // Changed last, so that getRenderState still tells a new or migrated task from an old one
    // while the animation manager is handed the node.
    this.#renderState = 'exist';
  }

  renderLabel(): void {
    // Without a main part the label is removed. A label at the start gives way to the one at the
    // end of the previous task, which counts only if it has been rendered by then.
    this.#label.render(this.getGeometry().main);
    this.gantt.getDataLayoutManager().noteLabelled(this.taskObj);
  }

  override setTranslate(x: number, y: number): void {
    const precision = this.gantt.getRenderingPrecision();
    // Uses the same precision as the outlines of the shapes, so that place and form are rounded
    // alike; null leaves the numbers as they are.
    if (precision === null) super.setTranslate(x, y);
    else super.setTranslate(this.gantt.round(x, precision), this.gantt.round(y, precision));
  }

  /** Where a part begins and ends in the content. From right to left, the start has the larger place. */
  getTaskShapePhysicalBounds(
    type: TaskShapeType,
    includeLabel = false,
  ): { startPos: number; endPos: number } | null {
    const shape = this.#task.getShape(type);
    if (!shape) return null;
    const direction = this.gantt.isRTL() ? -1 : 1;
    const { x, w } = shape.getBox();
    const overhang = shape.getOverhang();
    const start = this.getFinalX() + x;
    const label = (side: 'start' | 'end') => (includeLabel ? this.#label.getWidthAt(side) : 0);
    // A bar at 100 with a width of 50 goes from 100 to 150, or from 100 to 50 when read from right
    // to left. A diamond at 100 with a height of 20 has no width but an overhang of 10, so it goes
    // from 90 to 110.
    return {
      startPos: start - direction * (overhang + label('start')),
      endPos: start + direction * (w + overhang + label('end')),
    };
  }

  highlight(isHighlighted: boolean): void {
    // Every render calls this, so the class is touched only when the state really changes.
    if (isHighlighted === this.#isHighlighted) return;
    this.#isHighlighted = isHighlighted;
    const className = this.gantt.GetStyleClass('taskHighlight');
    if (isHighlighted) this.addClassName(className);
    else this.removeClassName(className);
  }

  scrollIntoView(): void {
    // A task without a bar is found by its baseline, and one without either by a rectangle of no
    // width at its place.
    const bounds = this.getTaskShapePhysicalBounds('main') ?? this.getTaskShapePhysicalBounds('baseline');
    const { y } = this.getGeometry();
    const { startPos, endPos } = bounds ?? { startPos: this.getFinalX(), endPos: this.getFinalX() };
    // From right to left endPos is the smaller one, and the rectangle needs its left edge.
    const x = Math.min(startPos, endPos);
    const { height } = this.taskObj;
    this.gantt.scrollIntoView(new Rectangle(x, y, Math.abs(endPos - startPos), height));
  }

  // What applications are told

  /** @param data other times, for a task that is being dragged */
  getDataContext(data: GanttTask = this.taskObj.data, rowObj = this.taskObj.rowObj): GanttTaskDataContext {
    return {
      data: TimeComponent.sanitizeData(data as PlainRecord, 'task'),
      rowData: TimeComponent.sanitizeData(rowObj.data as PlainRecord, 'row'),
      itemData: this.taskObj.data._itemData ?? null,
      color: this.#task.getFillColor()?.fill ?? null,
      component: this.gantt.getOptions()._widgetConstructor,
    };
  }

  getDatatip(): TipContent | true | null | undefined {
    return LumoGanttTooltipUtils.getTip(this);
  }

  getDatatipColor(): string | null {
    return this.#task.getFillColor()?.fill ?? null;
  }

  getAriaLabel(): string {
    const { translations = {} } = this.gantt.getOptions();
    const states = this.isSelectable()
      ? [translations[this.#isSelected ? 'stateSelected' : 'stateUnselected']]
      : [];
    const { shortDesc } = this.taskObj.data;
    const own = Displayable.resolveShortDesc(shortDesc, () => this.getDataContext());
    // The fallback is the chart's own tip as plain text, not as a table.
    const description = own ?? LumoGanttTooltipUtils.getDatatip(this, false);
    const { startTime, endTime } = this.taskObj;
    // A moment, or a task that lacks one of its times, gets no duration.
    const hasDuration = startTime !== null && endTime !== null && endTime > startTime;
    const duration = hasDuration ? this.getDuration(startTime, endTime) : null;
    // Empty parts drop out together with their separator: "Design" and "2 days" give "Design; 2
    // days", and "Design" alone stays as it is.
    const parts = [description, duration].filter(Boolean).join('; ');
    return AriaUtils.toSpokenText(Displayable.generateAriaLabel(parts, states));
  }

  /** Fingers find all labels in the page. Others are written when the keyboard comes to the task. */
  refreshAriaLabel(): void {
    const target = this._getAriaTarget();
    target.setAriaRole('img');
    if (!Agent.deferAriaCreation()) target.setAriaProperty('label', this.getAriaLabel());
  }

  /** An image hides what is in it, so that fingers wouldn't find the ends of a task that can be taken. */
  _getAriaTarget(): Displayable {
    const hasHandles = Agent.isTouchDevice() && this.gantt.isTaskResizeEnabled();
    return (hasHandles && this.#task.getShape('main')) || this;
  }

  /** How long something lasts, in words. Times are milliseconds. */
  getDuration(start: number, end: number): string {
    const { translations = {} } = this.gantt.getOptions();
    const isShort = HOURLY_SCALES.includes(this.gantt.getMinorScaleName() ?? '');
    // On an hourly scale 5,400,000 ms give 1.5 and ten minutes give 0.17; on any other scale 36
    // hours give 1.5 days.
    const amount = round((end - start) / (isShort ? HOUR : 24 * HOUR));
    const pattern = translations[isShort ? 'accessibleDurationHours' : 'accessibleDurationDays'];
    return ResourceUtils.format(pattern ?? '{0}', [amount]);
  }

  // Selecting

  isSelectable(): boolean {
    return this.gantt.isSelectionSupported();
  }

  isSelected(): boolean {
    return this.#isSelected;
  }

  setSelected(isSelected: boolean): void {
    if (isSelected === this.#isSelected) return;
    this.#isSelected = isSelected;
    this.showState();
    // The spoken label names the selection state, so it has to be written anew. A node without a
    // parent gets it with its next render, but the layout manager below is told in either case.
    if (this.getParent()) this.refreshAriaLabel();
    this.gantt.getDataLayoutManager().noteSelected(this.taskObj, isSelected);
  }

  isHovered(): boolean {
    return this.#isHovered;
  }

  showHoverEffect(): void {
    this.#isHovered = true;
    this.showState();
  }

  hideHoverEffect(): void {
    this.#isHovered = false;
    this.showState();
  }

  /** Lets the task look as what the user does with it. */
  showState(): void {
    // The flags are kept meanwhile, and render shows the rings from them.
    if (!this.getParent()) return;
    this.#showRings();
    this.#task.renderContent();
  }

  #showRings(): void {
    const effects = { selected: this.#isSelected, hover: this.#isHovered, focus: this.#isFocused } as const;
    // The three states don't exclude each other, so a selected task can show its hover and focus
    // rings as well.
    for (const effect of ['selected', 'hover', 'focus'] as const) {
      if (effects[effect]) this.#task.showEffect(effect);
      else this.#task.removeEffect(effect);
    }
  }

  // The keyboard

  getNextNavigable(event: LumoKeyboardEvent | LumoMouseEvent): Navigable {
    // A key leads on to a neighbour, whereas a mouse event means the very task it hit.
    return 'keyCode' in event ? this.gantt.getNavigation().getNextOfTask(this, event) : this;
  }

  getKeyboardBoundingBox(): Rectangle {
    const shape = this.#task.getShape('main') ?? this.#task.getShape('baseline');
    return (shape ?? this).getDimensions(this.context.getStage());
  }

  getTargetElem(): Element {
    return this.getElem();
  }

  showKeyboardFocusEffect(): void {
    this.#isFocused = true;
    this.showState();
  }

  hideKeyboardFocusEffect(): void {
    this.#isFocused = false;
    this.showState();
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#isFocused;
  }

  // Dragging

  getDragTransferable(): unknown {
    return [this.getId()];
  }

  /** Tasks that people move show themselves where they would be. */
  getDragFeedback(): readonly Displayable[] | null {
    if (this.gantt.isTaskMoveEnabled()) return null;
    // Dragging a selected task takes the whole selection along; an unselected one goes alone.
    // Nodes without a parent have nothing to show and are left out.
    const dragged = this.#isSelected ? this.gantt.getSelectedNodes() : [this];
    return dragged.filter((node) => node.getParent());
  }

  afterDragOverFeedback(): void {}
}
