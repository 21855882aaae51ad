/** Makes the rows of the chart from the items of data providers, with the templates of the page. */
import type { PlainRecord } from 'zqs/zqcore-base';
import type { TemplateHandler } from 'zqs/zqlumo-base';
import type { TemplateEngine } from 'zqs/zqtemplateengine-utils';
import type { GanttRow, GanttTask } from '../gantt-options';

/** What the element offers for this. */
export interface RowsHost {
  _getRootElement(): Element;
  _TemplateHandler: Pick<TemplateHandler, 'getTemplate' | 'processNodeTemplate'>;
}

type Item = PlainRecord & { id?: unknown };

/** A row as the template or the data has it, with the entries of which its tasks are to be made. */
type RawRow = Omit<GanttRow, 'rows' | 'tasks' | 'referenceObjects'> & {
  rows?: RawRow[];
  tasks?: Item[] | null;
  referenceObjects?: Item[] | null;
};

/** A task as the template or the data has it. In a tree it has others below it. */
type RawTask = GanttTask & { taskId?: unknown; rowId?: unknown; rows?: RawTask[] };

/** What the template of an entry of a row is told. */
export interface EntryContext extends PlainRecord {
  /** The entry. */
  data: unknown;
  /** Its place in the row, from 0. */
  index: number;
  /** The row that it stands in, as the data have it. */
  rowData: unknown;
}

/** What the template of a task's row is told. */
export interface TaskRowContext extends PlainRecord {
  componentElement: Element;
  id: unknown;
  index: number;
  /** The one task in the row. */
  tasks: PlainRecord[];
}

export class RowBuilder {
  constructor(
    private readonly host: RowsHost,
    private readonly engine: TemplateEngine | null,
  ) {}

  /** The rows of `rowData`, whose items hold their tasks. */
  completeRows(rows: readonly RawRow[]): GanttRow[] {
    return rows.map((row) => ({
      ...row,
      tasks: (row.tasks ?? []).map((task, i) => this.#makeTask(row, task, i)).filter((task) => task !== null),
      referenceObjects: (row.referenceObjects ?? [])
        .map((entry, index) =>
          this.#make('referenceObjectMappingTemplate', 'zq-gantt-reference-object', entry, row, index),
        )
        .filter((record) => record !== null),
      rows: row.rows && this.completeRows(row.rows),
    }));
  }

  /** The rows of `taskData`, one for each task. */
  wrapTasks(tasks: readonly RawTask[], parentData: unknown[] = [], parentKey: unknown = null): GanttRow[] {
    return tasks.map(({ rows, ...task }, index) => {
      const { id: key, _itemData: data } = task;
      const id = task.rowId ?? key;
      const taskContext = { data, index, key, parentData, parentKey };
      const row = { ...this.#makeRow(id, index, taskContext), id, tasks: [task], _expandKey: key };
      return rows ? { ...row, rows: this.wrapTasks(rows, [...parentData, data], key) } : row;
    });
  }

  #makeTask(row: RawRow, entry: Item, index: number): GanttTask | null {
    const record = this.#make('taskMappingTemplate', 'zq-gantt-task', entry, row, index);
    if (!record) return null;
    const { taskId, ...task } = record as RawTask;
    // Without an id of its own, the task is known by its place.
    return { ...task, id: taskId ?? task.id ?? [row.id, index] };
  }

  /** What the template makes of an entry of a row, or else a copy of that. Null when the template fails. */
  #make(slot: string, elementName: string, entry: Item, row: RawRow, index: number): PlainRecord | null {
    const template = this.host._TemplateHandler.getTemplate(slot);
    if (!template || !this.engine)
      return { ...entry, _itemData: entry, _noTemplate: true, _lumoNoClone: true };
    const context: EntryContext = { data: entry, index, rowData: row._itemData };
    const record = this.host._TemplateHandler.processNodeTemplate(
      'rowData',
      this.engine,
      template,
      elementName,
      context,
      [row.id, index],
    );
    return record && { ...record, _itemData: entry };
  }

  #makeRow(id: unknown, index: number, task: PlainRecord): PlainRecord {
    const template = this.host._TemplateHandler.getTemplate('rowTemplate');
    if (!template || !this.engine) return {};
    const context: TaskRowContext = {
      componentElement: this.host._getRootElement(),
      id,
      index,
      tasks: [task],
    };
    const record = this.host._TemplateHandler.processNodeTemplate(
      'taskData',
      this.engine,
      template,
      'zq-gantt-row',
      context,
      id,
    );
    return record ?? {};
  }
}
