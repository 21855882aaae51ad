/*
 * Translates both ways between drawn chart nodes and text ids. One direction asks the event
 * manager for the logical object behind a displayable and builds the id from its layout record;
 * the other parses the id, looks the record up in the data layout manager and returns its element.
 */
import { Automation, type Displayable } from 'zqs/zqlumo-toolkit';
import { LumoGanttDependencyNode } from './dependencies/dependency-node';
import type { Gantt } from './gantt';
import { LumoGanttRowLabelContent } from './rows/row-label';
import { LumoGanttTaskNode } from './tasks/task-node';

/** Leads tests to the parts of a chart by names such as "taskbar[2][0]", and back. */
export class LumoGanttAutomation extends Automation<Gantt> {
  override GetSubIdForDomElement(displayable: Displayable): string | null {
    const object = this._component.getEventManager().GetLogicalObject(displayable);
    if (object instanceof LumoGanttTaskNode) {
      const taskObj = object.getLayoutObject();
      return `taskbar[${taskObj.rowObj.index}][${taskObj.rowObj.taskObjs.indexOf(taskObj)}]`;
    }
    if (object instanceof LumoGanttRowLabelContent) return `rowLabel[${object.getRowLayoutObject().index}]`;
    return object instanceof LumoGanttDependencyNode ? `dependency[${object.getLayoutObject().index}]` : null;
  }

  /** Parts out of view are drawn for it. */
  override getDomElementForSubId(subId: string): Element | null {
    // "taskbar[2][0]" gives "taskbar", "2" and "0"; without a match the empty array leaves `name`
    // undefined, and the base class answers.
    const [, name, first, second] =
      /^(taskbar|rowLabel|dependency)\[(\d+)\](?:\[(\d+)\])?$/.exec(subId) ?? [];
    if (!name) return super.getDomElementForSubId(subId);
    const layout = this._component.getDataLayoutManager();
    if (name === 'dependency') {
      const dependencyObj = layout.getDependencyObjs().find(({ index }) => index === Number(first));
      // Unlike rows and tasks, a dependency without a node isn't drawn on request, so the result
      // is null.
      return dependencyObj?.node?.getElem() ?? null;
    }
    const rowObj = layout.getRowObjs()[Number(first)];
    if (!rowObj) return null;
    if (name === 'rowLabel') return layout.ensureInDOM(rowObj, 'row').getRowLabelContent()?.getElem() ?? null;
    // For "taskbar[2]" `second` is undefined, `Number` makes it NaN, and the lookup finds no task.
    const taskObj = rowObj.taskObjs[Number(second)];
    return taskObj ? layout.ensureInDOM(taskObj, 'task').getElem() : null;
  }
}
