import type { PlainRecord } from 'zqs/zqcore-base';
import type { ItemRenderer } from 'zqs/zqlumo-itemcontent';
import type { Time, TimeOptions } from 'zqs/zqlumo-timecomponent';
import {
  BaseComponentDefaults,
  type Context,
  CSSStyle,
  type NoCloneMap,
  type TipRenderer,
} from 'zqs/zqlumo-toolkit';
import type { AxisConverter, Scale, TimeConverter, TimeResources } from 'zqs/zqtimeaxis-toolkit';

/** "duration-event" has the bubble reach from the start to the end, where the theme has such ones. */
export type TimelineItemType = 'auto' | 'event' | 'duration-bar' | 'duration-event';

/** How an item looks in the overview. */
export interface TimelineMarkerLook {
  /** A shape as in charts, such as "diamond", or the path of one's own. Default: "circle". Bars stay bars. */
  markerShape?: string;
  /** How many times wider than others the shape is, and higher. */
  markerScaleX?: number;
  markerScaleY?: number;
  /** Default: the colour of the item's bar. */
  markerFillColor?: string;
  /** From 0 to 1. */
  markerOpacity?: number;
  /** What the tip says. Default: the title. */
  markerShortDesc?: string;
}

export interface TimelineItem extends TimelineMarkerLook {
  /** Tells the item from all others, in the selection as well. */
  id?: unknown;
  /** When it was or begins, as an ISO text or in milliseconds. */
  start?: Time;
  /** When it ends, if it takes time. */
  end?: Time | null;
  title?: string;
  description?: string;
  /** Default: "auto", which shows a bar for what takes time. */
  itemType?: TimelineItemType;
  /** The address of a picture. */
  thumbnail?: string;
  /** Stands in place of the tip, and is read out. */
  shortDesc?: string | ((context: object) => string);
  /** The colour of the bubble. */
  background?: string;
  /** The colour of the bar. Default: the next one of the ramp. */
  durationFillColor?: string;
  /** The look of the bubble and its texts, by the names of style properties. */
  svgStyle?: string | object;
  seriesId?: unknown;
  /** The application's own record. */
  _itemData?: unknown;
}

export interface TimelineSeriesRecord {
  id?: unknown;
  label?: string;
  /** Shown while the series has no items. */
  emptyText?: string;
  /** Where items stack up from: the axis, or a side. Default: "auto", which is the axis. */
  itemLayout?: 'auto' | 'topToBottom' | 'bottomToTop';
  svgStyle?: string | object;
  items?: TimelineItem[];
}

export interface TimelineAxisOptions {
  scale?: Scale;
  converter?: AxisConverter;
  zoomOrder?: Scale[];
  labelStyle?: object;
  separatorColor?: string;
  borderColor?: string;
}

export type ValueFormatType = 'title' | 'description' | 'start' | 'end' | 'date' | 'series';

export interface TimelineValueFormat {
  converter?: TimeConverter;
  tooltipDisplay?: 'auto' | 'off';
  tooltipLabel?: string;
  /** In a list of formats, the row that this one is for. */
  type?: ValueFormatType;
}

export interface TimelineItemStyle {
  backgroundColor?: string;
  borderColor?: string;
  titleStyle?: CSSStyle;
  descriptionStyle?: CSSStyle;
  /** Pixels, as all lengths. */
  padding?: string;
  _withStripePaddingTop?: string;
  _withStripePaddingBottom?: string;
  _withStripePaddingStart?: string;
  _withStripePaddingEnd?: string;
  _borderRadius?: string;
}

export interface TimelineOptions extends TimeOptions {
  orientation?: 'horizontal' | 'vertical';
  /** "discrete" turns pages instead of scrolling. */
  viewportNavigationMode?: 'continuous' | 'discrete';
  majorAxis?: TimelineAxisOptions;
  minorAxis?: TimelineAxisOptions;
  series?: TimelineSeriesRecord[] | null;
  selection?: unknown[] | null;
  overview?: { rendered?: 'on' | 'off' };
  seriesStyleDefaults?: { backgroundColor?: string };
  axisStyleDefaults?: { separatorColor?: string };
  referenceObjects?: (Time | null)[] | null;
  styleDefaults?: {
    item?: TimelineItemStyle;
    series?: { colors?: string[]; labelStyle?: CSSStyle };
    tooltipLabelStyle?: CSSStyle;
    tooltipValueStyle?: CSSStyle;
    referenceObject?: { color?: string };
    animationDuration?: string | number;
  };
  valueFormats?: Partial<Record<ValueFormatType, TimelineValueFormat>> | TimelineValueFormat[];
  dnd?: PlainRecord & { move?: { items?: 'enabled' | 'disabled' } };
  itemDefaults?: { resizable?: 'enabled' | 'disabled'; feelers?: 'on' | 'off' };
  itemBubbleContentRenderer?: ItemRenderer | null;
  tooltip?: { renderer?: TipRenderer | null } | null;
  translations?: Record<string, string>;
  _emptyTextStyle?: CSSStyle;
  _resources?: TimeResources & Record<string, unknown>;
  _widgetConstructor?: unknown;
  _cts?: PlainRecord | null;
  _cfs?: PlainRecord | null;
}

function toStyles<N extends string>(
  record: Partial<Record<N, CSSStyle>> | undefined,
  names: readonly N[],
): void {
  for (const name of names) {
    const value = record?.[name];
    if (record && value && !(value instanceof CSSStyle)) record[name] = new CSSStyle(value);
  }
}

/** The theme and the element say all that there is to say by default. */
export class LumoTimelineDefaults extends BaseComponentDefaults<TimelineOptions> {
  constructor(context: Context) {
    super({ [CSSStyle.SKIN_BREVIN]: {} }, context);
  }

  /** The items are the application's own: nothing is ever written into them. */
  override getNoCloneObject(): NoCloneMap {
    const format = { converter: true } as const;
    return {
      series: true,
      selection: true,
      majorAxis: { converter: true, scale: true, zoomOrder: true },
      minorAxis: { converter: true, scale: true, zoomOrder: true },
      valueFormats: { date: format, end: format, start: format },
      _resources: {
        converter: true,
        converterVert: true,
        defaultDateConverter: true,
        defaultDateTimeConverter: true,
      },
    };
  }

  /** The theme gives the styles of texts as records. */
  override calcOptions(userOptions?: (Partial<TimelineOptions> & { skin?: string }) | null): TimelineOptions {
    const options = super.calcOptions(userOptions);
    const { item, ...others } = options.styleDefaults ?? {};
    toStyles(item, ['titleStyle', 'descriptionStyle']);
    toStyles(others.series, ['labelStyle']);
    toStyles(others, ['tooltipLabelStyle', 'tooltipValueStyle']);
    toStyles(options, ['_emptyTextStyle']);
    if (options.styleDefaults) options.styleDefaults = { item, ...others };
    return options;
  }

  override getAnimationDuration({ styleDefaults }: TimelineOptions): unknown {
    return styleDefaults?.animationDuration;
  }
}
