/*
 * Keeps what is drawn for one dependency between two tasks: either an SVG path or content from the
 * application's renderer. Each render looks at the dependencyContent option, drops the other kind
 * and updates the one that is wanted. Both kinds take their ends from the same geometry: a path is
 * built between the two ends, while a renderer gets them as coordinates. Focus and hover are kept
 * as flags, so that a later render can show them again.
 */
import type { PlainRecord } from 'zqs/zqcore-base';
import { ItemContent } from 'zqs/zqlumo-itemcontent';
import {
  Agent,
  AriaUtils,
  Container,
  type LogicalObject,
  type LumoKeyboardEvent,
  type LumoMouseEvent,
  Path,
  type Rectangle,
  ResourceUtils,
  ToolkitUtils,
} from 'zqs/zqlumo-toolkit';
import type { Gantt } from '../gantt';
import type { DependencyType, GanttDependency, GanttDependencyContentContext } from '../gantt-options';
import type { Navigable } from '../interaction/keyboard-handler';
import type { DependencyObj, TaskObj } from '../layout/layout-records';
import { applyOwnStyle } from '../style-classes';
import type { PartBox, TaskGeometry } from '../tasks/task-geometry';
import { getRectilinearPath, getStraightPath, type LineEnd } from './dependency-path';
import { MARKER_IDS } from './markers';

/** Whether a line leaves its first task at the end, and reaches its second one there. */
const ENDS: Record<DependencyType, readonly [leavesAtEnd: boolean, reachesEnd: boolean]> = {
  startStart: [false, false],
  startFinish: [false, true],
  finishStart: [true, false],
  finishFinish: [true, true],
};

/** A line from one task to another that depends on it, or what the application shows in its place. */
export class LumoGanttDependencyNode extends Container implements LogicalObject {
  readonly nodeType = 'dependency';
  #line: Path | null = null;
  #content: ItemContent<GanttDependencyContentContext> | null = null;
  #isFocused = false;
  #isHovered = false;

  constructor(
    private readonly gantt: Gantt,
    private dependencyObj: DependencyObj,
  ) {
    super(gantt.getCtx());
    this.setAriaRole('img');
    gantt.getEventManager().associate(this, this);
  }

  getLayoutObject(): DependencyObj {
    return this.dependencyObj;
  }

  /**
   * Only swaps the record. The drawing stays as it was until render runs again.
   */
  setLayoutObject(dependencyObj: DependencyObj): void {
    this.dependencyObj = dependencyObj;
  }

  /** Never that of a task. */
  override getId(): unknown {
    // Only a null or undefined id falls back to the index, so an id of 0 gives { dependency: 0 }.
    // Each call makes a new object, so results must be compared by value, not with ===.
    const { data, index } = this.dependencyObj;
    return { dependency: data.id ?? index };
  }

  /** The ids are those of the tasks themselves, which are quicker to compare than others of the same value. */
  getValue(name: keyof GanttDependency): unknown {
    const { type, predecessorTaskObj, successorTaskObj, data } = this.dependencyObj;
    if (name === 'type') return type;
    if (name === 'predecessorTaskId') return predecessorTaskObj.id;
    return name === 'successorTaskId' ? successorTaskObj.id : data[name];
  }

  isCustomContent(): boolean {
    return this.#content !== null;
  }

  render(container: Container = this.gantt.getLayers().getDependencies()): void {
    if (!Agent.deferAriaCreation()) this.setAriaProperty('label', this.getAriaLabel());
    if (!container.contains(this)) container.addChild(this);
    if (this.gantt.getOptions().dependencyContent?.renderer) {
      // The renderer may have been set since the last render. The field has to be null again, so
      // that #renderLine makes a new path if the renderer is taken away later.
      this.#line?.removeFromParent();
      this.#line?.destroy();
      this.#line = null;
      this.#renderContent();
    } else {
      this.#content?.removeFromParent();
      this.#content?.destroy();
      this.#content = null;
      this.#renderLine();
    }
  }

  /** The path of a line, in the content. */
  static _calcDepLine(gantt: Gantt, { type, predecessorTaskObj, successorTaskObj }: DependencyObj): string {
    // An unknown type is drawn as finishStart. Start and end are meant in time here, and
    // getLineEnd turns them into left or right.
    const [leavesAtEnd, reachesEnd] = ENDS[type] ?? ENDS.finishStart;
    const start = getLineEnd(gantt, predecessorTaskObj, leavesAtEnd);
    const end = getLineEnd(gantt, successorTaskObj, reachesEnd);
    if (gantt.getOptions().dependencyLineShape === 'straight') return getStraightPath(start, end);
    // A line without room between the tasks goes back along an edge of the predecessor's row. For
    // a row with y 100 and height 40 that is 100 if the successor's end lies higher, else 140,
    // also when both are level.
    const { y, height } = predecessorTaskObj.rowObj;
    return getRectilinearPath(start, end, end.y < start.y ? y : y + height);
  }

  getRendererContext(): GanttDependencyContentContext {
    const { data, _itemData, type, predecessorTaskObj, successorTaskObj } = this.dependencyObj;
    const [leavesAtEnd, reachesEnd] = ENDS[type] ?? ENDS.finishStart;
    const start = getLineEnd(this.gantt, predecessorTaskObj, leavesAtEnd);
    const end = getLineEnd(this.gantt, successorTaskObj, reachesEnd);
    // The same ends as for a line, so that content can draw its own connection. itemData is null
    // unless the dependencyData option is set.
    const context: GanttDependencyContentContext = {
      data: data as PlainRecord,
      itemData: this.gantt.getOptions().dependencyData ? _itemData : null,
      content: { predecessorX: start.x, predecessorY: start.y, successorX: end.x, successorY: end.y },
      state: { focused: this.#isFocused, hovered: this.#isHovered },
    };
    // The hook is optional. If it is absent or returns null or undefined, the context built above
    // is used.
    return (
      (this.context.fixRendererContext?.(context) as GanttDependencyContentContext | undefined) ?? context
    );
  }

  getAriaLabel(): string {
    const { data, predecessorTaskObj, successorTaskObj } = this.dependencyObj;
    if (data.shortDesc) return AriaUtils.toSpokenText(data.shortDesc);
    const { translations = {} } = this.gantt.getOptions();
    // The predecessor comes first, as the text numbers its places. Only a missing label is
    // replaced by the id, an empty one is not.
    const names = [predecessorTaskObj, successorTaskObj].map(({ data, id }) => String(data.label ?? id));
    return ResourceUtils.format(translations.accessibleDependency ?? '{0}, {1}', names);
  }

  getTooltip(): string {
    return this.getAriaLabel();
  }

  /** A click on a line leaves the selection alone. */
  isUnrelatedToSelection(): boolean {
    return true;
  }

  setHovered(isHovered: boolean): void {
    this.#isHovered = isHovered;
    this.#showState('lineHover', isHovered);
  }

  // The keyboard

  getNextNavigable(event: LumoKeyboardEvent | LumoMouseEvent): Navigable {
    // Only a keyboard event has a keyCode. For the mouse the node itself is the one to go to.
    return 'keyCode' in event ? this.gantt.getNavigation().getNextOfDependency(this, event) : this;
  }

  getKeyboardBoundingBox(): Rectangle {
    return this.getDimensions(this.context.getStage());
  }

  getTargetElem(): Element {
    return this.getElem();
  }

  showKeyboardFocusEffect(): void {
    // The flag comes before #showState, because content is rendered anew from the flags.
    this.#isFocused = true;
    this.#showState('focus', true);
  }

  hideKeyboardFocusEffect(): void {
    // Without this check, custom content would be rendered again each time focus is hidden on a
    // node that had none.
    if (!this.#isFocused) return;
    this.#isFocused = false;
    this.#showState('focus', false);
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#isFocused;
  }

  /**
   * A line just gains or loses a class, but content learns of its state only through the
   * renderer's context and so is rendered again.
   */
  #showState(key: string, isShown: boolean): void {
    const className = this.gantt.GetStyleClass(key);
    if (this.#content) this.#renderContent();
    else if (isShown) this.#line?.addClassName(className);
    else this.#line?.removeClassName(className);
  }

  #renderLine(): void {
    const { gantt } = this;
    const { svgClassName, svgStyle } = this.dependencyObj.data;
    if (!this.#line) {
      this.#line = new Path(this.context);
      this.addChild(this.#line);
    }
    const isStraight = gantt.getOptions().dependencyLineShape === 'straight';
    // setClassName below replaces the whole list, so the classes of the present states must be in
    // it, or a render would wipe out a visible focus or hover.
    const states = [this.#isFocused && 'focus', this.#isHovered && 'lineHover'].filter(Boolean) as string[];
    const keys = [isStraight ? 'dependencyStraightLine' : 'dependencyLine', ...states];
    const names = keys.map((key) => gantt.GetStyleClass(key));
    this.#line.setClassName([...names, svgClassName].filter(Boolean).join(' '));
    applyOwnStyle(this.#line, svgStyle);
    const path = LumoGanttDependencyNode._calcDepLine(gantt, this.dependencyObj);
    // The manager decides when the path is set: at once, or at the end of a move that starts from
    // the old path. Setting it here would lose that start.
    gantt.getAnimationManager().preAnimateLine(this.#line, path);
    const markers = isStraight
      ? { start: MARKER_IDS.openCircle, end: MARKER_IDS.closedCircle }
      : { start: null, end: MARKER_IDS.angle };
    const element = this.#line.getElem();
    // The path outlives a change of the line shape, so a side without a marker must have its
    // attribute removed. Otherwise a straight line turned rectilinear would keep its open circle.
    for (const [side, id] of Object.entries(markers)) {
      if (id) element.setAttribute(`marker-${side}`, ToolkitUtils.getUrlById(id));
      else element.removeAttribute(`marker-${side}`);
    }
  }

  #renderContent(): void {
    const renderer = this.gantt.getOptions().dependencyContent?.renderer;
    if (!renderer) return;
    if (!this.#content) {
      this.#content = new ItemContent(this.context);
      this.#content.setClassName(this.gantt.GetStyleClass('dependencyLineCustom'));
      this.addChild(this.#content);
    }
    this.#content.show(renderer, this.getRendererContext());
  }
}

/** The part that lines lead to. */
function getMainPart({ main, baseline }: TaskGeometry): PartBox {
  // A task without a main bar is met at its baseline. With neither, lines lead to the origin of
  // the task's geometry.
  return main ?? baseline ?? { x: 0, y: 0, w: 0, h: 0 };
}

/** The vertical middle of a task's bar. */
export function _getTaskMiddle(gantt: Gantt, taskObj: TaskObj): number {
  const geometry = gantt.getTaskGeometry(taskObj);
  const { y, h } = getMainPart(geometry);
  const isBrevinSummary = gantt.isSummary(taskObj) && gantt.getCtx().getThemeBehavior?.() === 'brevin';
  // With a geometry at y 40 and a part at y 5 that is 21 high, the middle is 40 + 5 + 11 = 56. The
  // summary case takes the task's full height in place of the part's.
  return geometry.y + y + Math.round((isBrevinSummary ? taskObj.height : h) / 2);
}

/** Where a line meets a task or the label beside it. The task need not be drawn. */
function getLineEnd(gantt: Gantt, taskObj: TaskObj, isAtEnd: boolean): LineEnd {
  const geometry = gantt.getTaskGeometry(taskObj);
  const { x, w, h } = getMainPart(geometry);
  const direction = gantt.isRTL() ? -1 : 1;
  // A part without width is taken to reach half its height to either side of its point, so that a
  // line stops at its edge and not in its middle.
  const overhang = w === 0 ? h / 2 : 0;
  // A task that isn't drawn has no node, so its label counts as 0 wide.
  const label = taskObj.node?.getTaskLabel().getWidthAt(isAtEnd ? 'end' : 'start') ?? 0;
  const side = isAtEnd ? direction : -direction;
  // A bar at x 100 that is 50 wide with a label of 30 at its end is left at 180. From right to
  // left the bar extends to 50 and the line starts at 20, with side -1.
  return {
    x: geometry.x + x + (isAtEnd ? w * direction : 0) + (overhang + label) * side,
    y: _getTaskMiddle(gantt, taskObj),
    side,
  };
}
