import {
  __registerWidget,
  CustomElementBridge,
  createDynamicPropertyGetter,
  setDefaultOptions,
} from 'zqs/zqcomponentcore';
import { IntlNumberConverter } from 'zqs/zqconverter-number';
import type { PlainRecord } from 'zqs/zqcore-base';
import { KeySetImpl } from 'zqs/zqkeyset';
import { setExpandedDefault, VISUAL_METHODS, type VisualMethods } from 'zqs/zqlumo-base';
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
      rowMappingTemplate: { data: {} },
      taskMappingTemplate: { data: {} },
      referenceObjectMappingTemplate: { data: {} },
      taskTemplate: { data: {} },
      rowTemplate: { data: {} },
      dependencyTemplate: { data: {} },
      tooltipTemplate: { data: {} },
      rowAxisLabelTemplate: { data: {} },
      taskContentTemplate: { data: {} },
      dependencyContentTemplate: { data: {} },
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
