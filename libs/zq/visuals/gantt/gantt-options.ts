import type { PageData, PlainRecord } from 'zqs/zqcore-base';
import type { KeySet } from 'zqs/zqkeyset';
import type { ItemContext, ItemRenderer } from 'zqs/zqlumo-itemcontent';
import type { Time, TimeOptions } from 'zqs/zqlumo-timecomponent';
import type { CSSStyle, ShortDesc, TipDataContext, TipRenderer } from 'zqs/zqlumo-toolkit';

type OnOff = 'on' | 'off';

/** Pixels, or a text such as "12px" or "50%". */
export type Size = number | string;

/** What an application says of the look of one part. */
export interface PartLook {
  svgClassName?: string | null;
  /** By the names of style properties. */
  svgStyle?: object | null;
}

export interface TimeSpan {
  start?: Time | null;
  end?: Time | null;
}

export type TaskType = 'normal' | 'milestone' | 'summary' | 'auto';

/** Where a label stands: beside its bar or inside of it. */
export type LabelPosition = 'start' | 'innerStart' | 'innerCenter' | 'innerEnd' | 'end' | 'none';

/** What holds for a task unless it says something else itself. */
export interface TaskDefaults extends PartLook {
  type?: TaskType | null;
  height?: Size | null;
  borderRadius?: string | null;
  labelPosition?: LabelPosition | LabelPosition[] | null;
  overlapBehavior?: 'stack' | 'overlay' | null;
  /** Whether people can drag the ends of tasks. */
  resizable?: 'enabled' | 'disabled' | null;
  baseline?: (PartLook & { height?: Size | null; borderRadius?: string | null }) | null;
  progress?: (PartLook & { height?: Size | null; borderRadius?: string | null }) | null;
  overtime?: PartLook | null;
  downtime?: PartLook | null;
  attribute?: (PartLook & { rendered?: OnOff | null }) | null;
}

export interface GanttTask extends TaskDefaults, TimeSpan {
  id?: unknown;
  label?: string | null;
  labelStyle?: object | null;
  shortDesc?: ShortDesc<GanttTaskDataContext>;
  baseline?: (NonNullable<TaskDefaults['baseline']> & TimeSpan) | null;
  progress?: (NonNullable<TaskDefaults['progress']> & { value?: number | null }) | null;
  overtime?: (PartLook & TimeSpan) | null;
  downtime?: (PartLook & TimeSpan) | null;
  /** The older name of `svgClassName`, also in the records of parts. */
  className?: string | null;
  _itemData?: unknown;
}

export interface GanttReferenceObject extends PartLook, TimeSpan {
  /** Default: "line". Those of rows are always areas. */
  type?: 'line' | 'area' | null;
  /** The time of a line. */
  value?: Time | null;
  shortDesc?: string | null;
}

export interface GanttRow {
  id?: unknown;
  label?: string | null;
  labelStyle?: object | null;
  shortDesc?: string | (() => string) | null;
  tasks?: readonly GanttTask[] | null;
  referenceObjects?: readonly GanttReferenceObject[] | null;
  /** The rows below it in a tree. */
  rows?: readonly GanttRow[] | null;
  _itemData?: unknown;
  /** By this the row is opened and closed. Default: its id. */
  _expandKey?: unknown;
}

export type DependencyType = 'startStart' | 'startFinish' | 'finishStart' | 'finishFinish';

export interface GanttDependency extends PartLook {
  id?: unknown;
  predecessorTaskId?: unknown;
  successorTaskId?: unknown;
  type?: DependencyType | null;
  shortDesc?: string | null;
  _itemData?: unknown;
}

/** The kinds of values that tips show. */
export type GanttValueKind =
  | 'row'
  | 'start'
  | 'end'
  | 'date'
  | 'progress'
  | 'baselineStart'
  | 'baselineEnd'
  | 'baselineDate'
  | 'overtimeStart'
  | 'overtimeEnd'
  | 'downtimeStart'
  | 'downtimeEnd';

export interface GanttValueFormat {
  converter?: { format(value: never): unknown } | null;
  /** Whether tips show the value. Default: "auto", which does. */
  tooltipDisplay?: 'auto' | 'off' | null;
  /** What tips call the value. */
  tooltipLabel?: string | null;
}

export type GanttValueFormats = { [K in GanttValueKind]?: GanttValueFormat | null };

/** What an application is told of a task. */
export interface GanttTaskDataContext extends TipDataContext {
  data: PlainRecord;
  rowData: PlainRecord | null;
  /** The item of the data provider that the task was made from. */
  itemData: PageData;
  color: string | null;
  component: unknown;
}

/** What the renderer of a task's content is told. */
export interface GanttTaskContentContext extends ItemContext {
  data: PlainRecord;
  rowData: PlainRecord | null;
  itemData: PageData;
  /** Pixels. */
  content: { width: number; height: number };
  state: { expanded: boolean; focused: boolean; hovered: boolean; selected: boolean };
}

/** What the renderer of a dependency's content is told. */
export interface GanttDependencyContentContext extends ItemContext {
  data: PlainRecord;
  itemData: PageData;
  content: { predecessorX: number; predecessorY: number; successorX: number; successorY: number };
  state: { focused: boolean; hovered: boolean };
}

/** What the renderer of a row's label is told. */
export interface GanttRowLabelContext extends ItemContext {
  component: unknown;
  parentElement: Element;
  rowData: PlainRecord;
  /** The items that the row's tasks were made from. */
  itemData: PageData[] | null;
  maxWidth: number;
  maxHeight: number;
  /** The item that the row was made from. */
  data: PageData;
  depth: number;
  leaf: boolean;
  parentKey: unknown;
}

export interface GanttAxisOptions {
  /** The name of a scale, or one that the application has made. */
  scale?: unknown;
  /** Pixels. */
  height?: number | null;
  converter?: unknown;
  /** The scales that zooming leads through, from the longest to the shortest. */
  zoomOrder?: readonly unknown[] | null;
}

/** Where the rows are: at a pixel of their content, or a pixel of a row, which wins. */
export interface ScrollPosition {
  y?: number | null;
  rowIndex?: number | null;
  offsetY?: number | null;
}

export interface GanttOptions extends TimeOptions {
  rows?: readonly GanttRow[] | null;
  dependencies?: readonly GanttDependency[] | null;
  expanded?: KeySet | null;
  selection?: readonly unknown[] | null;
  selectionBehavior: 'normal' | 'highlightDependencies';
  scrollPosition?: ScrollPosition | null;
  axisPosition: 'top' | 'bottom';
  majorAxis?: GanttAxisOptions | null;
  minorAxis?: GanttAxisOptions | null;
  rowAxis: {
    rendered: OnOff;
    width?: Size | null;
    maxWidth?: Size | null;
    label?: { renderer?: ItemRenderer<GanttRowLabelContext> | null } | null;
  };
  gridlines: { horizontal: 'visible' | 'hidden'; vertical: 'visible' | 'hidden' };
  scrollbars: { horizontal: OnOff; vertical: OnOff };
  taskDefaults: TaskDefaults;
  referenceObjects?: readonly GanttReferenceObject[] | null;
  timeCursor: OnOff;
  dependencyLineShape?: 'straight' | 'rectilinear' | null;
  dependencyContent?: { renderer?: ItemRenderer<GanttDependencyContentContext> | null } | null;
  taskContent?: { renderer?: ItemRenderer<GanttTaskContentContext> | null } | null;
  tooltip?: { renderer?: TipRenderer<GanttTaskDataContext> | null } | null;
  /** In an older form, a list of formats that each name their type. */
  valueFormats?: GanttValueFormats | readonly (GanttValueFormat & { type: GanttValueKind })[] | null;
  dnd?: {
    move?: { tasks?: 'enabled' | 'disabled' | null } | null;
    drag?: Record<string, PlainRecord> | null;
    drop?: Record<string, PlainRecord> | null;
  } | null;
  /** The application's providers, of which the chart asks which rows are open to others. */
  rowData?: unknown;
  taskData?: unknown;
  dependencyData?: unknown;
  translations?: Record<string, string>;
  style?: CSSStyle | null;
  _widgetConstructor?: unknown;
}
