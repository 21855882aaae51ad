import { Path, SelectionEffectUtils } from 'zqs/zqlumo-toolkit';
import type { PartLook } from '../gantt-options';
import { applyOwnStyle, getStyleClass } from '../style-classes';
import { LumoGanttStyleUtils } from '../style-sizes';
import { getDiamondPath, getRectPath, getSummaryPath } from './shape-paths';
import type { LumoGanttTask } from './task';
import type { PartBox } from './task-geometry';

export type TaskShapeType =
  | 'main'
  | 'mainSelection'
  | 'mainHover'
  | 'mainFocus'
  | 'mainDragFeedback'
  | 'mainResizeHandleStart'
  | 'mainResizeHandleEnd'
  | 'progress'
  | 'baseline'
  | 'overtime'
  | 'downtime'
  | 'attribute';

/** How a bar looks: as the page shows it, and as its style sheet says. */
export interface TaskFill {
  fill: string;
  filter: string;
}

const EMPTY: PartBox = { x: 0, y: 0, w: 0, h: 0 };

/** The theme's classes for those parts that never change their form. */
const CLASS_KEYS: Partial<Record<TaskShapeType, string>> = {
  mainSelection: 'taskSelection',
  mainHover: 'taskHover',
  mainFocus: 'taskFocus',
  mainDragFeedback: 'taskDragFeedback',
  mainResizeHandleStart: 'taskResizeHandle',
  mainResizeHandleEnd: 'taskResizeHandle',
  progress: 'taskProgress',
  overtime: 'taskOvertime',
  downtime: 'taskDowntime',
  attribute: 'taskAttribute',
};

/** One part of a task: a bar, a diamond or the outline of one. */
export class LumoGanttTaskShape extends Path {
  /** What traces the outline of the bar. */
  static readonly MAIN_TYPES: readonly TaskShapeType[] = [
    'main',
    'mainSelection',
    'mainHover',
    'mainFocus',
    'mainDragFeedback',
  ];
  static readonly BASELINE_TYPES: readonly TaskShapeType[] = ['baseline'];
  /** Rings, which lie around the bar. */
  static readonly MAIN_EFFECT_TYPES: readonly TaskShapeType[] = ['mainSelection', 'mainHover', 'mainFocus'];

  #box = EMPTY;
  #radius = '0';
  #classNames = '';
  #fill: TaskFill | null = null;

  constructor(
    private readonly task: LumoGanttTask,
    private readonly type: TaskShapeType,
  ) {
    super(task.getGantt().getCtx());
    if (LumoGanttTaskShape.MAIN_EFFECT_TYPES.includes(type)) this.setMouseEnabled(false);
  }

  getType(): TaskShapeType {
    return this.type;
  }

  getTask(): LumoGanttTask {
    return this.task;
  }

  getBox(): PartBox {
    return this.#box;
  }

  getBorderRadius(): string {
    return this.#radius;
  }

  setDimensions(box: PartBox, radius = '0'): void {
    const wasDiamond = this.#isDiamond();
    this.#box = box;
    this.#radius = radius;
    this.setCmds(this.generateCmd(box, radius));
    if (wasDiamond !== this.#isDiamond()) this.applyStyleClasses();
  }

  /** The outline for a place and a size, which it doesn't take. */
  generateCmd(box: PartBox, radius: string): string {
    const gantt = this.task.getGantt();
    const precision = gantt.getRenderingPrecision();
    if (precision === null) return this.#generate(box, radius);
    const round = (value: number) => gantt.round(value, precision);
    return this.#generate({ x: round(box.x), y: round(box.y), w: round(box.w), h: round(box.h) }, radius);
  }

  /** @param look what the application says of the part; nothing leaves that as it is */
  applyStyleClasses(look?: PartLook): void {
    if (look) this.#classNames = look.svgClassName ?? '';
    const own = this.#classNames && ` ${this.#classNames}`;
    const names = this.#getDefaultClasses() + own;
    if (names !== this.getClassName()) {
      this.setClassName(names);
      this.#fill = null;
    }
    if (!look) return;
    const style = this.getStyle();
    applyOwnStyle(this, look.svgStyle);
    if (this.getStyle() !== style) this.#fill = null;
  }

  /** Paints a ring in the colour of the bar, a little darker. */
  matchFill({ fill, filter }: TaskFill): void {
    const stroke = SelectionEffectUtils.createSelectingStroke(fill);
    this.setStyle({
      fill: 'none',
      stroke: stroke.getColor(),
      ...(filter === 'none' && { filter: 'none' }),
    });
  }

  /** What the page shows the part in. Read only once, since the page must know its styles for it. */
  getFillColor(): TaskFill | null {
    if (!this.#fill && this.getElem().isConnected) {
      const { fill, filter } = getComputedStyle(this.getElem());
      this.#fill = { fill, filter };
    }
    return this.#fill;
  }

  /** How far a diamond reaches beyond its place on either side. */
  getOverhang(): number {
    return this.#isDiamond() ? this.#box.h / 2 : 0;
  }

  #generate(box: PartBox, radius: string): string {
    const { task, type } = this;
    const isReversed = task.getGantt().isRTL();
    if (this.#isDiamond(box)) {
      const margin = this.#getMargin() * Math.SQRT2;
      return getDiamondPath({ ...box, y: box.y - margin, h: box.h + 2 * margin }, radius);
    }
    if (type === 'main' && task.isSummary()) return getSummaryPath(box, isReversed);
    const margin = this.#getMargin();
    const around = {
      x: isReversed ? box.x + margin : box.x - margin,
      y: box.y - margin,
      w: box.w + 2 * margin,
      h: box.h + 2 * margin,
    };
    return getRectPath(around, radius, isReversed);
  }

  #getMargin(): number {
    const { type } = this;
    if (!LumoGanttTaskShape.MAIN_EFFECT_TYPES.includes(type)) return 0;
    const isClose = type === 'mainHover' && this.context.getThemeBehavior?.() !== 'brevin';
    return isClose ? 0 : LumoGanttStyleUtils.getTaskEffectMargin();
  }

  #isDiamond({ w }: PartBox = this.#box): boolean {
    const { type } = this;
    if (w !== 0) return false;
    if (LumoGanttTaskShape.MAIN_TYPES.includes(type)) return this.task.isMilestone('main');
    return type === 'baseline' && this.task.isMilestone('baseline');
  }

  #getDefaultClasses(): string {
    const { type } = this;
    const key = CLASS_KEYS[type];
    if (key) return getStyleClass(key);
    if (type === 'baseline') {
      return `${getStyleClass('baseline')} ${getStyleClass(this.#isDiamond() ? 'baselineMilestone' : 'baselineBar')}`;
    }
    const form = this.task.isSummary() ? 'taskSummary' : 'taskBar';
    return `${getStyleClass('task')} ${getStyleClass(this.#isDiamond() ? 'taskMilestone' : form)}`;
  }
}
