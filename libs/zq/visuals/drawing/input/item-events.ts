import { ComponentEventType } from './event-types';

/** An event that a component sends. Whoever gets it may change it. */
export interface ComponentEvent {
  type: string;
  id?: unknown;
}

export interface SelectionEvent extends ComponentEvent {
  /** The ids of all that is selected now. */
  selection: unknown[];
}

export interface CategoryHighlightEvent extends ComponentEvent {
  categories: unknown[];
  /** Whether the pointer has come to the categories or left them. */
  _highlightType: 'over' | 'out';
}

/** Items of a timeline, with the new times of the one that the user has dragged, as ISO texts. */
interface MovedItems {
  itemContexts: object[];
  /** Of what the user has taken hold of. */
  value: string;
  start: string;
  end: string;
}

/** What happened to the items that a component draws. */
export const itemEvents = {
  newEvent(type: string, id?: unknown): ComponentEvent {
    return id === undefined ? { type } : { type, id };
  },

  newSelectionEvent(selection: unknown[]): SelectionEvent {
    return { type: ComponentEventType.SELECTION, selection };
  },

  newCategoryHighlightEvent(categories: unknown, over: boolean): CategoryHighlightEvent {
    const single = categories == null ? [] : [categories];
    return {
      type: ComponentEventType.CATEGORY_HIGHLIGHT,
      categories: Array.isArray(categories) ? categories : single,
      _highlightType: over ? 'over' : 'out',
    };
  },

  /** The user asks for what lies behind an item, a series, a group or several series of a chart. */
  newChartDrillEvent(
    id: unknown,
    series: unknown,
    group: unknown,
    subType: 'item' | 'series' | 'multiSeries' | 'group',
  ) {
    return { type: ComponentEventType.CHART_DRILL, id, series, group, subType };
  },

  newTreeDrillEvent(id: unknown, data: unknown, component: unknown) {
    return { type: ComponentEventType.DRILL, id, data, component };
  },

  /**
   * @param data the record of the node
   * @param component the constructor of the element's widget
   * @param expanded the new set of expanded nodes
   */
  newExpandCollapseEvent(
    type: 'expand' | 'collapse',
    id: unknown,
    data: unknown,
    component: unknown,
    expanded: unknown,
  ) {
    return { type, id, data, component, expanded };
  },

  /** @param value the new time of the end that was dragged, which is the "start" or the "end" */
  newGanttResizeEvent(
    taskContexts: unknown[],
    value: unknown,
    start: unknown,
    end: unknown,
    typeDetail: 'start' | 'end',
  ) {
    return { type: ComponentEventType.RESIZE, taskContexts, value, start, end, typeDetail };
  },

  /** Times are those that the tasks have where they were dropped. */
  newGanttMoveEvent(
    taskContexts: unknown[],
    value: unknown,
    start: unknown,
    end: unknown,
    baselineStart: unknown,
    baselineEnd: unknown,
    rowContext: unknown,
  ) {
    const times = { value, start, end, baselineStart, baselineEnd };
    return { type: ComponentEventType.MOVE, taskContexts, ...times, rowContext };
  },

  newTimelineMoveEvent(detail: MovedItems) {
    return { type: ComponentEventType.MOVE, ...detail };
  },

  /** @param typeDetail the end that was dragged */
  newTimelineResizeEvent(detail: MovedItems, typeDetail: 'start' | 'end') {
    return { type: ComponentEventType.RESIZE, ...detail, typeDetail };
  },

  /** The pointer has come to an item in the overview of a timeline, or left it. */
  newTimelineOverviewEvent(subtype: 'highlight' | 'unhighlight', itemId: unknown) {
    return { type: ComponentEventType.TIMELINE_OVERVIEW, subtype, itemId };
  },

  /** @param target what the popup was opened for */
  newActionTooltipEvent<T>(type: string, target: T) {
    return { type, target };
  },

  /** A finger was held and lifted inside a component, which asks for its context menu. */
  newTouchHoldReleaseEvent(nativeEvent: Event) {
    return { type: ComponentEventType.TOUCH_HOLD_RELEASE, nativeEvent };
  },
};
