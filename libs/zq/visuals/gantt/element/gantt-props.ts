import type { Action, PropertyChanged } from 'zqs/zqcomponentcore';
import type { DataProvider } from 'zqs/zqdataprovider';
import type { KeySet } from 'zqs/zqkeyset';
import type { DragSourceOptions } from 'zqs/zqlumo-toolkit';
import type { AxisConverter, Scale } from 'zqs/zqtimeaxis-toolkit';
import type {
  DependencyType,
  GanttDependencyContentContext,
  GanttReferenceObject,
  GanttRowLabelContext,
  GanttTaskContentContext,
  GanttTaskDataContext,
  GanttValueFormats,
  LabelPosition,
  ScrollPosition,
  Size,
  TaskDefaults,
  TaskType,
} from '../gantt-options';

/** Content in place of what the chart draws. */
interface Content {
  insert?: Element | string;
  preventDefault?: boolean;
}

export interface GanttAxisProps {
  /** Into what the axis is cut: "seconds" to "years", or an own scale. */
  scale?: Scale;
  /** Pixels. */
  height?: number;
  /** Writes the labels: one converter, or some by the names of scales. Default: what suits the scale. */
  converter?: AxisConverter;
  /** The scales that zooming leads through, from the longest to the shortest. Without them, nothing zooms. */
  zoomOrder?: Scale[];
}

/** Where a drag of the user leads to. Times are ISO texts. */
export interface GanttResizeDetail {
  /** What there is to know of the task. */
  taskContexts: GanttTaskDataContext[];
  /** The new time of what was dragged. */
  value: string;
  start: string;
  end: string;
  /** The end that was dragged. */
  typeDetail: 'start' | 'end';
}

export interface GanttMoveDetail extends Omit<GanttResizeDetail, 'typeDetail'> {
  /** What was planned, if the task tells. */
  baselineStart: string | null;
  baselineEnd: string | null;
  /** The row on which the task was dropped. */
  rowContext: { rowData: object; itemData: unknown };
}

export interface GanttViewportDetail {
  viewportStart: string;
  viewportEnd: string;
  majorAxisScale: string | null;
  minorAxisScale: string;
}

export interface GanttProps {
  /** The start of the whole range, as an ISO text. */
  start?: string;
  /** The end of the whole range, as an ISO text. */
  end?: string;
  /** Where what is in view begins. Default: the start, with as much as fits at the scale of the minor axis. */
  viewportStart?: string;
  onViewportStartChanged?: PropertyChanged<string>;
  viewportEnd?: string;
  onViewportEndChanged?: PropertyChanged<string>;
  /** The axis of the smaller units. It must have a scale. */
  minorAxis?: GanttAxisProps;
  onMinorAxisChanged?: PropertyChanged<GanttAxisProps>;
  /** The axis of the larger units, if there is to be one. */
  majorAxis?: GanttAxisProps;
  onMajorAxisChanged?: PropertyChanged<GanttAxisProps>;
  /** Default: "top". */
  axisPosition?: 'top' | 'bottom';
  /**
   * Gives the rows. Each holds a list of its `tasks` and, if need be, of `referenceObjects`. The templates
   * "rowMappingTemplate", "taskMappingTemplate" and "referenceObjectMappingTemplate" say what becomes of them; without
   * them, they are taken as they are. In a tree, rows lie below others.
   */
  rowData?: DataProvider;
  /**
   * Gives the tasks, in place of `rowData`. Each has a row of its own. The template "taskTemplate" says what becomes of
   * a task, "rowTemplate" what of its row.
   */
  taskData?: DataProvider;
  /** Gives the lines between tasks. The template "dependencyTemplate" says what becomes of them. */
  dependencyData?: DataProvider;
  /** The keys of the rows, or of the tasks of `taskData`, whose rows below them are shown. Default: none. */
  expanded?: KeySet;
  onExpandedChanged?: PropertyChanged<KeySet>;
  /** The ids of the selected tasks. */
  selection?: unknown[];
  onSelectionChanged?: PropertyChanged<unknown[]>;
  /** How many tasks can be selected. Default: "none". */
  selectionMode?: 'single' | 'multiple' | 'none';
  /** "highlightDependencies" lets selected tasks stand out, with those before and after them. Default: "normal". */
  selectionBehavior?: 'normal' | 'highlightDependencies';
  /** Which rows are in view: by a pixel of their height, or by a row and a pixel of that. */
  scrollPosition?: ScrollPosition;
  onScrollPositionChanged?: PropertyChanged<ScrollPosition>;
  /** Whether dragging moves the view, or selects the tasks in a rectangle. Default: "pan". */
  dragMode?: 'pan' | 'select';
  /** The labels of the rows. */
  rowAxis?: {
    /** Default: "on". */
    rendered?: 'on' | 'off';
    /** Pixels, or a part of the chart such as "30%". Default: "max-content", but not more than the tasks can spare. */
    width?: string;
    /** The most that labels get. Default: "none". */
    maxWidth?: string;
    /** Makes a label. The template "rowAxisLabelTemplate" can do so too. */
    label?: { renderer?: ((context: GanttRowLabelContext) => Content) | null };
  };
  /** The lines between rows and between units of time. Default: "visible". */
  gridlines?: { horizontal?: 'visible' | 'hidden'; vertical?: 'visible' | 'hidden' };
  /** Default: "on". */
  scrollbars?: { horizontal?: 'on' | 'off'; vertical?: 'on' | 'off' };
  /** What holds for all tasks that say nothing else themselves. */
  taskDefaults?: TaskDefaults;
  /** Times that stand out in all rows: lines at a `value`, or areas from a `start` to an `end`. */
  referenceObjects?: GanttReferenceObject[];
  /** Whether a line follows the pointer. Default: "off". */
  timeCursor?: 'on' | 'off';
  /** Default: "rectilinear". */
  dependencyLineShape?: 'straight' | 'rectilinear';
  /** Draws what links two tasks. The template "dependencyContentTemplate" can do so too. */
  dependencyContent?: { renderer?: ((context: GanttDependencyContentContext) => Content | null) | null };
  /** Fills the bars of tasks; null leaves there what was. The template "taskContentTemplate" can do so too. */
  taskContent?: { renderer?: ((context: GanttTaskContentContext) => Content | null) | null };
  /** Makes the content of tips. The template "tooltipTemplate" can do so too. Default: the values of the task. */
  tooltip?: { renderer?: ((context: GanttTaskDataContext) => Content) | null };
  /** How tips write values, by their kind. */
  valueFormats?: GanttValueFormats;
  /**
   * What can be dragged. With `move`, the user moves tasks, which raises "zqMove". `drag` and `drop` say by the names of
   * data what "tasks" and "rows" exchange with the page.
   */
  dnd?: {
    move?: { tasks?: 'enabled' | 'disabled' };
    drag?: { tasks?: DragSourceOptions };
    drop?: { rows?: object; tasks?: object };
  };
  /** "auto" lets the first tasks fade in. Default: "none". */
  animationOnDisplay?: 'auto' | 'none';
  /** "auto" moves what stays to its new place. Default: "none". */
  animationOnDataChange?: 'auto' | 'none';
  /** "off" for a drawing that keeps its size when the element has another one. Default: "on". */
  trackResize?: 'on' | 'off';
  /** The user has moved or zoomed the view. */
  onZqViewportChange?: Action<GanttViewportDetail>;
  /** The user has moved tasks. They stay where they are until the data changes. */
  onZqMove?: Action<GanttMoveDetail>;
  /** The user has moved an end of a task, which stays as it is until the data changes. */
  onZqResize?: Action<GanttResizeDetail>;
}

/** The look of a part, by a style class and the names of style properties. */
interface Look {
  svgClassName?: string;
  svgStyle?: object;
}

export interface GanttTaskProps extends Look {
  /**
   * With `rowData`, the id by which the task is selected, and found by dependencies. With `taskData`, that is the key of
   * its item.
   */
  taskId?: unknown;
  /** With `taskData`, the id of the task's row. Default: that of the task. */
  rowId?: unknown;
  /** The start, as an ISO text. */
  start?: string;
  end?: string;
  /** "auto" draws a task without duration as a milestone. Default: "auto". */
  type?: TaskType;
  label?: string;
  /** One position, or several to try out. Default: where there is room. */
  labelPosition?: LabelPosition | LabelPosition[];
  labelStyle?: object;
  /** What screen readers say, and the tip shows. */
  shortDesc?: string | ((context: GanttTaskDataContext) => string);
  /** Pixels, or a text such as "12px". */
  height?: Size;
  /** As in styles. */
  borderRadius?: string;
  /** "overlay" lets the task cover others in its row. Default: "stack", which puts it below them. */
  overlapBehavior?: 'stack' | 'overlay';
  /** What was planned. */
  baseline?: Look & { start?: string; end?: string; height?: Size; borderRadius?: string };
  /** How much is done, from 0 to 1. */
  progress?: Look & { value?: number; height?: Size; borderRadius?: string };
  /** A part of the task that is worked on beyond the usual hours. */
  overtime?: Look & { start?: string; end?: string };
  /** A part of the task in which nothing goes on. */
  downtime?: Look & { start?: string; end?: string };
  /** A strip that marks the task by its colour. */
  attribute?: Look & { rendered?: 'on' | 'off' };
}

export interface GanttRowProps {
  label?: string;
  labelStyle?: object;
  /** What screen readers say instead of the label, and the tip shows. */
  shortDesc?: string | (() => string);
  /** The row's tasks, of which "taskMappingTemplate" makes more. */
  tasks?: object[];
  /** Areas in the row, of which "referenceObjectMappingTemplate" makes more. */
  referenceObjects?: object[];
}

export interface GanttReferenceObjectProps extends Look {
  start?: string;
  end?: string;
}

export interface GanttDependencyProps extends Look {
  /** The id of the task that comes first. */
  predecessorTaskId?: unknown;
  /** The id of the task that depends on it. */
  successorTaskId?: unknown;
  /** Which ends of the two tasks belong together. Default: "finishStart". */
  type?: DependencyType;
  /** What screen readers say, and the tip shows. */
  shortDesc?: string;
}
