/*
 * Keeps one path for each record, made and styled in the constructor but without any commands yet.
 * `setExtent` and `updateRefObjs` each store their part, heights or records, and then redraw all
 * paths from both. Times become horizontal positions through the chart at each drawing, so a
 * change of its scale shows only after one of these calls.
 */
import { toTime } from 'zqs/zqlumo-timecomponent';
import { Container, Path, PathUtils } from 'zqs/zqlumo-toolkit';
import type { Gantt } from './gantt';
import type { GanttReferenceObject } from './gantt-options';
import { applyOwnStyle } from './style-classes';

const { moveTo, horizontalLineTo, verticalLineTo, closePath } = PathUtils;

export type ReferenceKind = 'line' | 'area' | 'timeCursor';

const CLASS_KEYS: Record<ReferenceKind, string> = {
  line: 'referenceObjectLine',
  area: 'referenceObjectArea',
  timeCursor: 'timeCursor',
};

/** Lines or areas that mark times, between two heights of the content. */
export class LumoGanttReferenceObjects extends Container {
  #y1 = 0;
  #y2 = 0;
  readonly #shapes: Path[];

  constructor(
    private readonly gantt: Gantt,
    private readonly kind: ReferenceKind,
    private records: readonly GanttReferenceObject[],
  ) {
    super(gantt.getCtx());
    // Class and style are set only here; later records change just the position.
    this.#shapes = records.map((record) => {
      const shape = new Path(this.context);
      const own = record.svgClassName ? ` ${record.svgClassName}` : '';
      shape.setClassName(gantt.GetStyleClass(CLASS_KEYS[kind]) + own);
      applyOwnStyle(shape, record.svgStyle);
      this.addChild(shape);
      return shape;
    });
  }

  getY1(): number {
    return this.#y1;
  }

  getY2(): number {
    return this.#y2;
  }

  setExtent(y1: number, y2: number): void {
    this.#y1 = y1;
    this.#y2 = y2;
    this.#draw();
  }

  /** Shows as many other records as there were. */
  updateRefObjs(records: readonly GanttReferenceObject[]): void {
    // Paths and records are matched by index, so each path needs a record at its place.
    this.records = records;
    this.#draw();
  }

  #draw(): void {
    for (const [i, shape] of this.#shapes.entries()) shape.setCmds(this.#getPath(this.records[i]));
  }

  #getPath({ value, start, end }: GanttReferenceObject): string | null {
    const { gantt } = this;
    const place = (time: unknown) => {
      const milliseconds = toTime(this.context, time);
      return milliseconds === null ? null : gantt.mirror(gantt.getDatePos(milliseconds));
    };
    const isArea = this.kind === 'area';
    // The 0 only lets a line pass the check below; a line never uses `to`.
    const [from, to] = isArea ? [place(start), place(end)] : [place(value), 0];
    // An area that lacks either time is not drawn at all.
    if (from === null || to === null) return null;
    const line = moveTo(from, this.#y1) + verticalLineTo(this.#y2);
    // An area from 100 to 160 between heights 0 and 50 goes down at 100, across to 160, up to 0
    // and back.
    return isArea ? line + horizontalLineTo(to) + verticalLineTo(this.#y1) + closePath() : line;
  }
}
