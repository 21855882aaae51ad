import { Config } from 'zqs/zqconfig';
import { clamp } from 'zqs/zqcore-base';
import { type DragMode, KeyboardDrag, readDragCommand } from 'zqs/zqlumo-timeviews';
import { AriaUtils, type LumoKeyboardEvent, ResourceUtils } from 'zqs/zqlumo-toolkit';
import type { Gantt } from '../gantt';
import type { LumoGanttTaskNode } from '../tasks/task-node';
import { LumoGanttTooltipUtils } from '../tasks/task-tips';
import { TaskDrag } from './task-drag';

/** What is said when a drag begins and when it is given up. */
const TEXTS: Record<DragMode, { start: string[]; cancel: string }> = {
  move: {
    start: ['taskMoveInitiated', 'taskMoveSelectionInfo', 'taskMoveInitiatedInstruction'],
    cancel: 'taskMoveCancelled',
  },
  resizeStart: {
    start: ['taskResizeStartInitiated', 'taskResizeSelectionInfo', 'taskResizeInitiatedInstruction'],
    cancel: 'taskResizeCancelled',
  },
  resizeEnd: {
    start: ['taskResizeEndInitiated', 'taskResizeSelectionInfo', 'taskResizeInitiatedInstruction'],
    cancel: 'taskResizeCancelled',
  },
};

/** The steps by scale, in units that browsers can name. */
const STEPS: Record<string, readonly [amount: number, unit: string]> = {
  milliseconds: [1, 'millisecond'],
  seconds: [1, 'second'],
  minutes: [1, 'minute'],
  hours: [1, 'hour'],
  days: [1, 'day'],
  weeks: [1, 'week'],
  months: [1, 'month'],
  quarters: [3, 'month'],
  years: [1, 'year'],
};

/** Moves a task, or an end of it, by keys: to other times, and to other rows. */
export class TaskKeyboardDrag {
  readonly drag: TaskDrag;
  readonly #steps: KeyboardDrag<LumoGanttTaskNode>;
  /** The time at which it began. */
  readonly #startValue: number;

  constructor(
    private readonly gantt: Gantt,
    node: LumoGanttTaskNode,
    mode: DragMode,
  ) {
    const { startTime, endTime, overallStartTime, overallEndTime } = node.getLayoutObject();
    this.drag = new TaskDrag(gantt, node, mode);
    const times = { start: startTime ?? overallStartTime, end: endTime ?? overallEndTime };
    this.#steps = new KeyboardDrag(node, mode, times, gantt.getMinorAxis()?.getScale());
    this.#startValue = this.#steps.value;
    this.#show();
    const { translations = {} } = gantt.getOptions();
    const count = this.drag.getDraggedTaskObjs().length;
    const [initiated, selectionInfo, instruction] = TEXTS[mode].start.map((key) =>
      ResourceUtils.format(translations[key] ?? '', [count]),
    );
    // Nobody needs to hear that nothing else comes along.
    gantt.updateLiveRegionText(
      [initiated, count > 1 && selectionInfo, instruction].filter(Boolean).join(' '),
    );
  }

  /** Whether the drag goes on. All keys belong to it meanwhile. */
  handleKey(event: LumoKeyboardEvent): boolean {
    const { gantt } = this;
    const command = readDragCommand(event, false, gantt.isRTL());
    switch (command?.type) {
      case 'commit':
        this.drag.report();
        return false;
      case 'cancel':
        this.cancel();
        return false;
      case 'scale':
        this.#steps.changeScale(command.steps);
        this.#announceScale();
        break;
      case 'step':
        this.#steps.step(command.steps, { start: gantt._start, end: gantt._end });
        this.#showAndAnnounce();
        break;
      case 'across':
        if (this.drag.mode !== 'move') break;
        this.#showAndAnnounce(command.steps);
    }
    return true;
  }

  cancel(): void {
    const { translations = {} } = this.gantt.getOptions();
    this.gantt.updateLiveRegionText(translations[TEXTS[this.drag.mode].cancel] ?? '');
    this.drag.cancel();
  }

  /** @param rows how many rows further down the task comes */
  #show(rows = 0): void {
    const { drag, gantt } = this;
    const rowObjs = gantt.getDataLayoutManager().getRowObjs();
    const index = clamp(drag.getPreview().rowObj.index + rows, 0, rowObjs.length - 1);
    drag.moveTo(this.#steps.value - this.#startValue, rowObjs[index]);
    drag.scrollIntoView();
    const { x, y } = drag.getBounds().getCenter();
    const place = gantt.getCtx().stageToPageCoords(x, y);
    gantt.getEventManager().showDragTip(drag, place.x, place.y);
  }

  #showAndAnnounce(rows?: number): void {
    this.#show(rows);
    const { drag, gantt } = this;
    const text = LumoGanttTooltipUtils.getDatatip(drag.source, false, drag.getPreview());
    gantt.updateLiveRegionText(AriaUtils.toSpokenText(String(text ?? '')));
  }

  /** Says how far the next step goes, such as "3 months". */
  #announceScale(): void {
    const [amount, unit] = STEPS[this.#steps.scale];
    const options = { style: 'unit', unit, unitDisplay: 'long', numberingSystem: 'latn' } as const;
    this.gantt.updateLiveRegionText(new Intl.NumberFormat(Config.getLocale(), options).format(amount));
  }
}
