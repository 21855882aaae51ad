/*
 * Shows what the application's renderer makes for a task, clipped to the outline of the bar.
 * `place` has to run before `render`, because the renderer is told the size that `place` stored.
 * Each context also carries the state of the one before, so a renderer can tell what changed.
 */
import { ItemContent } from 'zqs/zqlumo-itemcontent';
import { PathUtils } from 'zqs/zqlumo-toolkit';
import type { Gantt } from '../gantt';
import type { GanttTaskContentContext } from '../gantt-options';
import { getStyleClass } from '../style-classes';
import type { PartBox } from './task-geometry';
import type { LumoGanttTaskNode } from './task-node';

/** What the application shows in the bar of a task. It begins at the bar's upper left corner, and ends with the bar. */
export class LumoGanttTaskContent extends ItemContent<GanttTaskContentContext> {
  #size = { width: 0, height: 0 };
  #state: GanttTaskContentContext['state'] | undefined;

  constructor(
    private readonly gantt: Gantt,
    private readonly node: LumoGanttTaskNode,
  ) {
    super(gantt.getCtx());
    this.setClassName(getStyleClass('taskCustom'));
  }

  place({ x, y, w, h }: PartBox, radius = '0'): void {
    // A diamond has no width and `x` is its middle: `x` 50 and `h` 20 give a box from 40 to 60. A
    // reversed bar with `x` 0 and `w` 80 begins at -80.
    const width = w === 0 ? h : w;
    const left = w === 0 ? x - h / 2 : x - (this.gantt.isRTL() ? w : 0);
    this.setTranslate(left, y);
    // The outline is relative to the content's own corner, so a mere move needs no new one.
    if (width === this.#size.width && h === this.#size.height) return;
    this.#size = { width, height: h };
    const outline = PathUtils.rectangleWithBorderRadius(0, 0, width, h, radius, Math.min(width, h), '0');
    this.getContainerElem().style.clipPath = `path('${outline}') view-box`;
  }

  render(): void {
    const renderer = this.gantt.getOptions().taskContent?.renderer;
    if (renderer) this.show(renderer, this.getRendererContext());
  }

  getRendererContext(): GanttTaskContentContext {
    const { node } = this;
    // Read before it is replaced below. The first time there is none, and the current state is
    // passed as both.
    const previousState = this.#state;
    const state = {
      expanded: node.getLayoutObject().rowObj.expanded === true,
      focused: node.isShowingKeyboardFocusEffect(),
      hovered: node.isHovered(),
      selected: node.isSelected(),
    };
    this.#state = state;
    const { data, rowData, itemData } = node.getDataContext();
    const context: GanttTaskContentContext = {
      data,
      rowData,
      itemData,
      content: this.#size,
      state,
      previousState: previousState ?? state,
    };
    return (this.context.fixRendererContext?.(context) as GanttTaskContentContext) ?? context;
  }
}
