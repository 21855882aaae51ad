import { SelectionHandler } from 'zqs/zqlumo-toolkit';
import type { Gantt } from './gantt';
import type { LumoGanttTaskNode } from './tasks/task-node';

/** Which tasks are selected, and which others stand out with them. */
export class GanttSelection {
  /** Nothing where tasks can't be selected. */
  handler: SelectionHandler | null = null;

  constructor(private readonly gantt: Gantt) {}

  setMode(mode?: string): void {
    const { TYPE_SINGLE, TYPE_MULTIPLE } = SelectionHandler;
    const type = mode === TYPE_SINGLE || mode === TYPE_MULTIPLE ? mode : null;
    if (type === (this.handler?.getType() ?? null)) return;
    this.handler?.clearSelection(true);
    this.handler = type && new SelectionHandler(this.gantt.getCtx(), type);
    this.gantt.getEventManager().setSelectionHandler(this.handler);
  }

  isMultiple(): boolean {
    return this.handler?.getType() === SelectionHandler.TYPE_MULTIPLE;
  }

  getNodes(): LumoGanttTaskNode[] {
    return (this.handler?.getSelection() ?? []) as LumoGanttTaskNode[];
  }

  /** Selects what the options say, also tasks that nobody sees. */
  apply(): void {
    const layout = this.gantt.getDataLayoutManager();
    const ids = this.gantt.getOptions().selection ?? [];
    // Those that nobody sees lose their nodes with it.
    this.handler?.clearSelection(true);
    const taskObjs = this.handler ? ids.map((id) => layout.findTaskObj(id)) : [];
    const nodes = taskObjs.flatMap((taskObj) => (taskObj ? [layout.getTaskNode(taskObj)] : []));
    this.handler?.processInitialSelections(ids, nodes);
  }

  /** Lets the selected tasks stand out with those before and after them, if the options ask for it. */
  showDependencies(): void {
    const isAsked = this.gantt.getOptions().selectionBehavior === 'highlightDependencies';
    const selected = new Set(isAsked ? this.getNodes().map((node) => node.getLayoutObject()) : []);
    const found = new Set(selected);
    const layout = this.gantt.getDataLayoutManager();
    for (const { predecessorTaskObj: from, successorTaskObj: to } of layout.getDependencyObjs()) {
      if (selected.has(from)) found.add(to);
      if (selected.has(to)) found.add(from);
    }
    layout.highlightTasks(found);
  }
}
