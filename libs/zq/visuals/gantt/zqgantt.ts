import {
  __registerWidget,
  CustomElementBridge,
  createDynamicPropertyGetter,
  setDefaultOptions,
} from 'zqs/zqcomponentcore';
import { IntlNumberConverter } from 'zqs/zqconverter-number';
import type { PlainRecord } from 'zqs/zqcore-base';
import { KeySetImpl } from 'zqs/zqkeyset';
import { type RowContext, setExpandedDefault, VISUAL_METHODS, type VisualMethods } from 'zqs/zqlumo-base';
import { LumoTimeComponent, loadTimeResources } from 'zqs/zqtime-base';
import {
  DEPENDENCY_PROPERTIES,
  GANTT_PROPERTIES,
  REFERENCE_OBJECT_PROPERTIES,
  ROW_PROPERTIES,
  TASK_PROPERTIES,
} from './element/gantt-metadata';
import type {
  GanttDependencyProps,
  GanttProps,
  GanttReferenceObjectProps,
  GanttRowProps,
  GanttTaskProps,
} from './element/gantt-props';
import { ZqGantt } from './element/gantt-widget';
import type { EntryContext, TaskRowContext } from './element/rows-from-data';
import type {
  GanttDependencyContentContext,
  GanttRowLabelContext,
  GanttTaskContentContext,
  GanttTaskDataContext,
} from './gantt-options';

export type * from './element/gantt-props';

declare global {
  interface TorvikComponents {
    /** Shows rows of tasks along time, what was planned, how far they are, and how they depend on each other. */
    'zq-gantt': { props: GanttProps; methods: VisualMethods };
    /** Says in the templates of a Gantt chart what becomes of a row. */
    'zq-gantt-row': { props: GanttRowProps };
    /** The same of a task. */
    'zq-gantt-task': { props: GanttTaskProps };
    /** The same of an area in a row. */
    'zq-gantt-reference-object': { props: GanttReferenceObjectProps };
    /** The same of a line between two tasks. */
    'zq-gantt-dependency': { props: GanttDependencyProps };
  }
}

__registerWidget('zq.zqGantt', LumoTimeComponent, ZqGantt);

/** The converters of a time axis by scale. */
function getAxisDefaults() {
  const options: { _resources?: PlainRecord } = {};
  loadTimeResources(options);
  return { converter: { ...(options._resources?.converter as PlainRecord), default: null } };
}

setExpandedDefault('zqGantt', new KeySetImpl());
setDefaultOptions({
  zqGantt: {
    majorAxis: createDynamicPropertyGetter(getAxisDefaults),
    minorAxis: createDynamicPropertyGetter(getAxisDefaults),
    valueFormats: createDynamicPropertyGetter(() => ({
      progress: { converter: new IntlNumberConverter({ style: 'percent' }) },
    })),
  },
});

CustomElementBridge.register('zq-gantt', {
  metadata: {
    properties: GANTT_PROPERTIES,
    events: { zqMove: {}, zqResize: {}, zqViewportChange: {} },
    methods: VISUAL_METHODS,
    slots: {
      /** Makes a row of the chart of each row of `rowData`: it holds a `zq-gantt-row`. */
      rowMappingTemplate: { data: {} as RowContext },

      /** Makes a task of each entry of a row's `tasks`: it holds a `zq-gantt-task`. */
      taskMappingTemplate: { data: {} as EntryContext },

      /** Makes an area of each entry of a row's `referenceObjects`: it holds a `zq-gantt-reference-object`. */
      referenceObjectMappingTemplate: { data: {} as EntryContext },

      /** Makes a task of each row of `taskData`: it holds a `zq-gantt-task`. */
      taskTemplate: { data: {} as RowContext },

      /** Says what becomes of the row of a task from `taskData`: it holds a `zq-gantt-row`. */
      rowTemplate: { data: {} as TaskRowContext },

      /** Makes a line between tasks of each row of `dependencyData`: it holds a `zq-gantt-dependency`. */
      dependencyTemplate: { data: {} as RowContext },

      /** Makes what tips show. */
      tooltipTemplate: { data: {} as GanttTaskDataContext },

      /** Makes the label of a row. */
      rowAxisLabelTemplate: { data: {} as GanttRowLabelContext },

      /** Fills the bar of a task. */
      taskContentTemplate: { data: {} as GanttTaskContentContext },

      /** Draws what links two tasks. */
      dependencyContentTemplate: { data: {} as GanttDependencyContentContext },
      contextMenu: {},
    },
    extension: { _WIDGET_NAME: 'zqGantt' },
  },
});

// Of these only the properties are read.
const extension = { _CONSTRUCTOR: class {} };

CustomElementBridge.register('zq-gantt-row', { metadata: { properties: ROW_PROPERTIES, extension } });
CustomElementBridge.register('zq-gantt-task', { metadata: { properties: TASK_PROPERTIES, extension } });
CustomElementBridge.register('zq-gantt-reference-object', {
  metadata: { properties: REFERENCE_OBJECT_PROPERTIES, extension },
});
CustomElementBridge.register('zq-gantt-dependency', {
  metadata: { properties: DEPENDENCY_PROPERTIES, extension },
});
