/** The options that pages can set with attributes. */

const oneOf = <T extends string>(...enumValues: T[]) => ({ type: 'string' as const, enumValues });

/**
 * These small descriptions are shared by reference among the tables below. The const assertions
 * hold only for the type checker, so changing one at run time would change it wherever it is used.
 */
const ON_OFF = oneOf('on', 'off');
const SHOWN = oneOf('visible', 'hidden');
const ENABLED = oneOf('enabled', 'disabled');
const TEXT = { type: 'string' } as const;
const NUMBER = { type: 'number' } as const;
const RECORD = { type: 'object' } as const;
const SIZE = { type: 'number|string' } as const;
const ANY = { type: 'any' } as const;
const LIST = { type: 'Array<object>' } as const;
const RENDERER = { type: 'object', properties: { renderer: { type: 'function' } } } as const;

/**
 * Dependencies take these two as well, and their node puts them on the line it draws.
 */
const LOOK = { svgClassName: TEXT, svgStyle: RECORD };
const BAR = { ...LOOK, height: SIZE, borderRadius: TEXT };
/**
 * Times are declared as text, here as in the start, end and viewport options of the chart.
 */
const SPAN = { start: TEXT, end: TEXT };

/**
 * Holds what both a single task and taskDefaults accept, so a key added here appears in both.
 * Baseline and progress build on BAR alone and therefore have no type or label position.
 */
const TASK_LOOK = {
  ...BAR,
  type: oneOf('normal', 'milestone', 'summary', 'auto'),
  labelPosition: { type: 'string|Array<string>' },
  overlapBehavior: oneOf('stack', 'overlay'),
} as const;

/**
 * Writeback is set on the axis as a whole and not on its scale or height. The same object serves
 * the minor and the major axis.
 */
const AXIS = {
  type: 'object',
  writeback: true,
  properties: {
    scale: { type: 'string|object' },
    height: NUMBER,
    converter: RECORD,
    zoomOrder: { type: 'Array<string|object>' },
  },
} as const;

/**
 * The options marked writeback are the viewport, the axes, the expanded rows, the selection and
 * the scroll position. The rest are declared without it.
 */
export const GANTT_PROPERTIES = {
  start: TEXT,
  end: TEXT,
  viewportStart: { type: 'string', writeback: true },
  viewportEnd: { type: 'string', writeback: true },
  minorAxis: AXIS,
  majorAxis: AXIS,
  axisPosition: oneOf('top', 'bottom'),
  rowData: RECORD,
  taskData: RECORD,
  dependencyData: RECORD,
  expanded: { type: 'object', writeback: true },
  selection: { type: 'Array<any>', writeback: true },
  selectionMode: oneOf('single', 'multiple', 'none'),
  selectionBehavior: oneOf('normal', 'highlightDependencies'),
  scrollPosition: {
    type: 'object',
    writeback: true,
    properties: { y: NUMBER, rowIndex: NUMBER, offsetY: NUMBER },
  },
  dragMode: oneOf('pan', 'select'),
  rowAxis: {
    type: 'object',
    properties: { rendered: ON_OFF, width: TEXT, maxWidth: TEXT, label: RENDERER },
  },
  gridlines: { type: 'object', properties: { horizontal: SHOWN, vertical: SHOWN } },
  scrollbars: { type: 'object', properties: { horizontal: ON_OFF, vertical: ON_OFF } },
  taskDefaults: {
    type: 'object',
    properties: {
      ...TASK_LOOK,
      resizable: ENABLED,
      baseline: { type: 'object', properties: BAR },
      progress: { type: 'object', properties: BAR },
      overtime: { type: 'object', properties: LOOK },
      downtime: { type: 'object', properties: LOOK },
      attribute: { type: 'object', properties: { ...LOOK, rendered: ON_OFF } },
    },
  },
  referenceObjects: LIST,
  timeCursor: ON_OFF,
  dependencyLineShape: oneOf('straight', 'rectilinear'),
  dependencyContent: RENDERER,
  taskContent: RENDERER,
  tooltip: RENDERER,
  valueFormats: RECORD,
  dnd: {
    type: 'object',
    properties: {
      move: { type: 'object', properties: { tasks: ENABLED } },
      drag: { type: 'object', properties: { tasks: RECORD } },
      drop: { type: 'object', properties: { rows: RECORD, tasks: RECORD } },
    },
  },
  animationOnDisplay: oneOf('auto', 'none'),
  animationOnDataChange: oneOf('auto', 'none'),
  trackResize: ON_OFF,
} as const;

/**
 * Here value gives the default, and shortDesc has none. The casts keep the empty arrays typed as
 * lists of objects, where the const assertion would make them empty tuples. Each default object
 * exists once, so it must not be changed in place.
 */
export const ROW_PROPERTIES = {
  label: { type: 'string', value: '' },
  labelStyle: { type: 'object', value: {} },
  referenceObjects: { type: 'Array<object>', value: [] as object[] },
  shortDesc: { type: 'string|function' },
  tasks: { type: 'Array<object>', value: [] as object[] },
} as const;

export const REFERENCE_OBJECT_PROPERTIES = {
  end: { type: 'string', value: '' },
  start: { type: 'string', value: '' },
  svgClassName: { type: 'string', value: '' },
  svgStyle: { type: 'object', value: {} },
} as const;

/**
 * Unlike rows, tasks declare no default values. Overtime and downtime have a look and a span but
 * no height of their own, while progress has a value in place of a span.
 */
export const TASK_PROPERTIES = {
  ...TASK_LOOK,
  ...SPAN,
  taskId: ANY,
  rowId: ANY,
  label: TEXT,
  labelStyle: RECORD,
  shortDesc: { type: 'string|function' },
  baseline: { type: 'object', properties: { ...BAR, ...SPAN } },
  progress: { type: 'object', properties: { ...BAR, value: NUMBER } },
  overtime: { type: 'object', properties: { ...LOOK, ...SPAN } },
  downtime: { type: 'object', properties: { ...LOOK, ...SPAN } },
  attribute: { type: 'object', properties: { ...LOOK, rendered: ON_OFF } },
} as const;

/**
 * The four types are also the keys of the table from which a dependency node reads its ends. A
 * type added only here would be drawn as finishStart.
 */
export const DEPENDENCY_PROPERTIES = {
  ...LOOK,
  predecessorTaskId: ANY,
  successorTaskId: ANY,
  type: oneOf('startStart', 'startFinish', 'finishStart', 'finishFinish'),
  shortDesc: TEXT,
} as const;
