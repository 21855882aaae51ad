import { clamp } from 'zqs/zqcore-base';
import { ColorUtils, type CSSStyle, OutputText, TextUtils } from 'zqs/zqlumo-toolkit';
import type { Gantt } from '../gantt';
import type { LabelPosition, TaskDefaults } from '../gantt-options';
import { getStyleClass } from '../style-classes';
import { LumoGanttStyleUtils } from '../style-sizes';
import type { PartBox } from './task-geometry';
import type { LumoGanttTaskNode } from './task-node';

/** Where labels are tried out that the application leaves to the chart. */
const USUAL_POSITIONS: LabelPosition[] = ['innerCenter', 'end', 'start'];

/** There is no room inside of a diamond or of the outline of a summary. */
const POSITIONS_BESIDE: Partial<Record<LabelPosition, LabelPosition>> = {
  innerStart: 'start',
  innerCenter: 'end',
  innerEnd: 'end',
};

/** How short a label may get. */
const LEAST_CHARACTERS = 4;

/** The positions to try out, in their order. The application's only one holds in any case. */
export function getLabelPositions(
  position: TaskDefaults['labelPosition'],
  hasRoomInside: boolean,
): LabelPosition[] {
  const positions = position == null ? USUAL_POSITIONS : [position].flat();
  return hasRoomInside ? positions : positions.map((name) => POSITIONS_BESIDE[name] ?? name);
}

/** The text that says what a task is, in its bar or beside it. */
export class LumoGanttTaskLabel {
  #text: OutputText | null = null;
  #position: LabelPosition | null = null;
  /** Whether it stands beside the middle of its bar, of which only a part is in view. */
  #isShifted = false;

  constructor(
    private readonly gantt: Gantt,
    private readonly node: LumoGanttTaskNode,
  ) {}

  getLabelOutputText(): OutputText | null {
    return this.#text;
  }

  /** Where the label stands now; nothing while it isn't there. */
  getEffectiveLabelPosition(): LabelPosition | null {
    return this.#text?.getParent() ? this.#position : null;
  }

  /** What the label takes up on a side of the bar with the space around it, in pixels. */
  getWidthAt(side: 'start' | 'end'): number {
    if (this.getEffectiveLabelPosition() !== side || !this.#text) return 0;
    return this.#text.getDimensions().w + 2 * LumoGanttStyleUtils.getTaskLabelMargin();
  }

  /** @param main the bar; the text has to fit to it and to the neighbours */
  render(main: PartBox | null): void {
    const { node } = this;
    const label = node.getValue('label');
    if (!label || !main) {
      this.remove();
      return;
    }
    const text = this.#getText(String(label));
    const task = node.getTask();
    const hasRoomInside = !task.isMilestone('main') && !task.isSummary();
    const positions = getLabelPositions(node.getValue('labelPosition'), hasRoomInside);
    const { w } = text.getDimensions();
    const rooms = positions.map((position) => this.#getRoom(position, main));
    const fitting = rooms.findIndex((room) => room >= w);
    const best = fitting >= 0 ? fitting : rooms.indexOf(Math.max(...rooms));
    const isShown = TextUtils.fitText(text, rooms[best], Number.POSITIVE_INFINITY, node, LEAST_CHARACTERS);
    if (!isShown || positions[best] === 'none') text.removeFromParent();
    else this.#place(text, positions[best], main);
  }

  /** Brings the label of a long bar to where people see it. */
  follow(): void {
    const { main } = this.node.getGeometry();
    if (!main || !this.#text || this.getEffectiveLabelPosition() !== 'innerCenter') return;
    const x = this.#getSeenMiddle(main, this.#text.getDimensions().w);
    if (x !== this.#text.getX()) this.#text.setX(x);
  }

  isShifted(): boolean {
    return this.#isShifted;
  }

  remove(): void {
    const text = this.#text;
    if (!text) return;
    this.#text = null;
    this.gantt.getAnimationManager().preAnimateRemove([text], () => {
      text.removeFromParent();
      text.destroy();
    });
  }

  #getText(label: string): OutputText {
    if (!this.#text) {
      this.#text = new OutputText(this.gantt.getCtx(), label, 0, 0);
      this.#text.alignMiddle();
    }
    const text = this.#text;
    const style = this._getLabelCSSStyle(this.node.getValue('labelStyle'));
    if (text.getCSSStyle() !== style) text.setCSSStyle(style);
    if (text.getUntruncatedTextString() !== label) text.setTextString(label);
    else if (text.isTruncated()) text.setTextString(label);
    return text;
  }

  /** Most labels share one style. */
  _getLabelCSSStyle(labelStyle?: object | null): CSSStyle {
    const options = this.gantt.getOptions();
    if (labelStyle && Object.keys(labelStyle).length > 0) {
      const style = LumoGanttStyleUtils.getTaskLabelStyle(options);
      style.parseInlineStyle(labelStyle as Record<string, string>);
      return style;
    }
    const cache = this.gantt.getCache();
    let shared = cache.getFromCache('baseTaskLabelCSSStyle') as CSSStyle | undefined;
    if (!shared) {
      shared = LumoGanttStyleUtils.getTaskLabelStyle(options);
      cache.putToCache('baseTaskLabelCSSStyle', shared);
    }
    return shared;
  }

  /** Pixels that a text has at a position. */
  #getRoom(position: LabelPosition, main: PartBox): number {
    if (position === 'none') return 0;
    const margin = LumoGanttStyleUtils.getTaskLabelMargin();
    if (position !== 'start' && position !== 'end') return main.w - 2 * margin;
    const { gantt, node } = this;
    const { previous, next } = node.getLayoutObject();
    const overhang = node.getTask().getShape('main')?.getOverhang() ?? 0;
    const place = gantt.mirror(node.getFinalX() + main.x);
    if (position === 'end') {
      const end = next ? gantt.getDatePos(next.overallStartTime) : gantt.getContentLength();
      return end - (place + main.w + overhang) - 2 * margin;
    }
    const start = previous ? gantt.getDatePos(previous.overallEndTime) : 0;
    const taken = previous?.node?.getTaskLabel().getWidthAt('end') ?? 0;
    return place - overhang - start - taken - 2 * margin;
  }

  #place(text: OutputText, position: LabelPosition, main: PartBox): void {
    const isReversed = this.gantt.isRTL();
    const direction = isReversed ? -1 : 1;
    const margin = LumoGanttStyleUtils.getTaskLabelMargin() * direction;
    const overhang = (this.node.getTask().getShape('main')?.getOverhang() ?? 0) * direction;
    const end = main.x + main.w * direction;
    const isBeside = position === 'start' || position === 'end';
    const x = {
      start: main.x - overhang - margin,
      innerStart: main.x + margin,
      innerCenter: this.#getSeenMiddle(main, text.getDimensions().w),
      innerEnd: end - margin,
      end: end + overhang + margin,
      none: 0,
    }[position];
    const endsThere = position === 'start' || position === 'innerEnd';
    if (position === 'innerCenter') text.alignCenter();
    else if (endsThere === isReversed) text.alignLeft();
    else text.alignRight();
    text.setX(x);
    text.setY(main.y + main.h / 2);
    this.#position = position;
    text.setClassName(getStyleClass(isBeside ? 'taskLabel' : 'taskInnerLabel'));
    // In the bar, the pointer finds the bar and its ends.
    text.setMouseEnabled(isBeside);
    const style = { ...this.node.getValue('labelStyle'), ...(isBeside ? null : this.#getInnerStyle()) };
    text.setStyle(style);
  }

  /** The middle of what is in view of a bar, as far as a text as wide fits in there. */
  #getSeenMiddle({ x, w }: PartBox, textWidth: number): number {
    const { gantt, node } = this;
    const direction = gantt.isRTL() ? -1 : 1;
    const start = gantt.mirror(node.getFinalX() + x);
    const [from, to] = [gantt.getViewportStartTime(), gantt.getViewportEndTime()].map((time) =>
      gantt.getDatePos(time),
    );
    const [seenStart, seenEnd] = [Math.max(start, from), Math.min(start + w, to)];
    const middle = seenStart < seenEnd ? (seenStart + seenEnd) / 2 : start + w / 2;
    const half = textWidth / 2 + LumoGanttStyleUtils.getTaskLabelMargin();
    const offset = w > 2 * half ? clamp(middle - start, half, w - half) : w / 2;
    this.#isShifted = offset !== w / 2;
    return x + offset * direction;
  }

  /** Texts stand out from the theme's bars. On a colour of the application's own, the chart sees to that. */
  #getInnerStyle(): object | null {
    const { node } = this;
    const { color } = (node.getValue('labelStyle') ?? {}) as { color?: string };
    if (color) return { fill: color };
    const [style, className] = [node.getValue('svgStyle'), node.getOwnClassName()];
    if (!style && !className) return null;
    // Asking the page for a colour takes long. Most tasks share theirs with others.
    const key = `fill ${className} ${JSON.stringify(style)}`;
    const cache = this.gantt.getCache();
    const fill = cache.getFromCache(key) ?? node.getTask().getFillColor()?.fill;
    if (!fill) return null;
    cache.putToCache(key, fill);
    return { fill: ColorUtils.getContrastingTextColor(fill as string) };
  }
}
