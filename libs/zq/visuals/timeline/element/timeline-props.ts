import type { Action, PropertyChanged, SubIdLocator } from 'zqs/zqcomponentcore';
import type { PageData } from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import type { VisualMethods } from 'zqs/zqlumo-base';
import type { AxisConverter, Scale } from 'zqs/zqtimeaxis-toolkit';
import type {
  TimelineItem,
  TimelineMarkerLook,
  TimelineOptions,
  TimelineSeriesRecord,
  TimelineValueFormat,
  ValueFormatType,
} from '../timeline-options';

/** How one of the axes is cut and written. */
export interface TimelineAxisProps {
  /** "seconds", "minutes", "hours", "days", "weeks", "months", "quarters", "years", or a scale of the page's own. */
  scale?: Scale;
  /** Writes the labels: one converter, or some by the names of scales. Default: what suits the scale. */
  converter?: AxisConverter;
}

/** What an item says of itself, in a drag for instance. */
export interface TimelineItemContext {
  data: object;
  seriesData: object;
  /** The row, where items come from a data provider. */
  itemData?: PageData;
  color: string | null;
}

interface MoveDetail {
  /** The dragged item first, then others that were selected and moved along. */
  itemContexts: TimelineItemContext[];
  /** The new time of what was dragged, as an ISO text. */
  value: string;
  /** The new start of the dragged item, as an ISO text. */
  start: string;
  /** Its new end. */
  end: string;
}

/** What items look like where they don't say so themselves. */
export interface TimelineStyleDefaults {
  /** The colours of bars, in their order. */
  series?: { colors?: string[] };
  item?: { backgroundColor?: string; borderColor?: string };
  /** The lines of `referenceObjects`. */
  referenceObject?: { color?: string };
  /** Milliseconds. */
  animationDuration?: number;
}

export interface TimelineProps {
  /** The start of all that can be seen, as an ISO text. */
  start?: string;
  /** The end of it. */
  end?: string;
  /** The start of what is in view. Default: `start`. */
  viewportStart?: string;
  onViewportStartChanged?: PropertyChanged<string>;
  /** The end of what is in view. Default: as much as fits at the scale of the minor axis. */
  viewportEnd?: string;
  onViewportEndChanged?: PropertyChanged<string>;
  /** "discrete" turns pages as long as the viewport instead of scrolling. Default: "continuous". */
  viewportNavigationMode?: 'continuous' | 'discrete';
  /** Whether time runs sideways or down. Default: "horizontal". */
  orientation?: 'horizontal' | 'vertical';
  /** The axis of the short intervals. `zoomOrder` lists the scales to zoom through, the longest first; without it nothing zooms. */
  minorAxis?: TimelineAxisProps & { zoomOrder?: Scale[] };
  onMinorAxisChanged?: PropertyChanged<TimelineAxisProps & { zoomOrder?: Scale[] }>;
  /** The axis of the long intervals, if there is to be one. */
  majorAxis?: TimelineAxisProps;
  onMajorAxisChanged?: PropertyChanged<TimelineAxisProps>;
  /** One series, or two on either side of the axis. */
  series?: TimelineSeriesRecord[];
  /** Gives the items. The template "itemTemplate" says what becomes of a row, "seriesTemplate" what of the series that rows name. */
  data?: DataProvider;
  /** The ids of the selected items. With a data provider these are the keys of their rows. */
  selection?: unknown[];
  onSelectionChanged?: PropertyChanged<unknown[]>;
  /** How many items can be selected. Default: "none". */
  selectionMode?: 'single' | 'multiple' | 'none';
  /** "select" draws a rectangle around items to select where "pan" moves the view. Default: "pan". */
  dragMode?: 'pan' | 'select';
  /** Whether a small view of all of the time shows below. Default: "off". */
  overview?: { rendered?: 'on' | 'off' };
  /** Times that get a line, as ISO texts. */
  referenceObjects?: string[];
  /** "enabled" under `move.items` lets people move items. */
  dnd?: { move?: { items?: 'enabled' | 'disabled' } };
  /** "enabled" under `resizable` lets people change when items begin and end; `feelers` are the lines from items to the axis. */
  itemDefaults?: { resizable?: 'enabled' | 'disabled'; feelers?: 'on' | 'off' };
  styleDefaults?: TimelineStyleDefaults;
  /** How tips write values, and which they leave out. */
  valueFormats?: Partial<Record<ValueFormatType, Omit<TimelineValueFormat, 'type'>>>;
  /** Makes what a bubble shows. The template "itemBubbleContentTemplate" can do so too. */
  itemBubbleContentRenderer?: ((context: PageData) => { insert: Element | string }) | null;
  /** `renderer` makes what tips show. The template "tooltipTemplate" can do so too. */
  tooltip?: { renderer?: ((context: PageData) => { insert: Element | string }) | null };
  /** "auto" lets the first items fade in. Default: "none". */
  animationOnDisplay?: 'auto' | 'none';
  /** "auto" moves items to their new places, and fades others in and out. Default: "none". */
  animationOnDataChange?: 'auto' | 'none';
  /** "off" for a drawing that keeps its size when the element has another one. Default: "on". */
  trackResize?: 'on' | 'off';
  /** Another part of the time is in view. Raises "zqViewportChange". */
  onZqViewportChange?: Action<{
    viewportStart: string;
    viewportEnd: string;
    majorAxisScale?: string;
    minorAxisScale: string;
  }>;
  /** The user has moved items. They go back unless the page changes its data. Raises "zqMove". */
  onZqMove?: Action<MoveDetail>;
  /** The user has dragged one end of an item, which `typeDetail` names. Raises "zqResize". */
  onZqResize?: Action<MoveDetail & { typeDetail: 'start' | 'end' }>;
}

export interface TimelineMethods extends VisualMethods {
  /** Tells what a node of the drawing stands for. */
  getContextByNode(node: Node): SubIdLocator | null;
}

/** What a row becomes. */
export interface TimelineItemProps
  extends Omit<TimelineItem, 'id' | 'title' | '_itemData' | 'start' | 'end' | keyof TimelineMarkerLook> {
  /** The title of the item. */
  label?: string;
  /** When it was or begins, as an ISO text. */
  start?: string;
  /** When it ends, if it takes time. */
  end?: string;
}

export type TimelineSeriesProps = Omit<TimelineSeriesRecord, 'id' | 'items'>;

export type TimelineElementOptions = Partial<
  Omit<TimelineOptions, 'selection' | 'viewportStart' | 'viewportEnd'>
>;
