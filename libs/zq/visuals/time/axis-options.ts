import type { PlainRecord } from 'zqs/zqcore-base';
import { type Time, toTime } from 'zqs/zqlumo-timecomponent';
import { BaseComponentDefaults, type Context, CSSStyle, type NoCloneMap } from 'zqs/zqlumo-toolkit';
import type { ListedScale } from './calendar';
import type { AxisConverter, ConvertersByScale, TimeConverter } from './converters';
import type { LabelPosition, Scale } from './time-scales';

/** What elements give their time axes for the labels. */
export interface TimeResources {
  converter?: ConvertersByScale;
  /** For axes from top to bottom. */
  converterVert?: ConvertersByScale;
  defaultDateConverter?: TimeConverter;
  defaultDateTimeConverter?: TimeConverter;
  /** 0 is Sunday. */
  firstDayOfWeek?: number;
}

/** Lines that stand across an axis. */
export interface AxisReferenceObjects {
  referenceObjects?: readonly PlainRecord[] | null;
  defaultStyleClass?: string | null;
  defaultStroke?: string | null;
}

/** What hosts tell an axis each time that the view has moved. */
export interface AxisView {
  /** Milliseconds of what people see. Only that is drawn, and what is near it. */
  _viewStartTime?: number | null;
  _viewEndTime?: number | null;
  _referenceObjects?: AxisReferenceObjects | null;
  /** Whether what is drawn may stay while it reaches beyond the view. For moves that nothing else comes with. */
  _throttle?: boolean;
}

export interface TimeAxisOptions extends AxisView {
  id?: unknown;
  start?: Time;
  end?: Time;
  scale?: Scale | null;
  /** From the longest scale to the shortest. Without them the host doesn't zoom. */
  zoomOrder?: Scale[] | null;
  converter?: AxisConverter | null;
  orientation?: 'horizontal' | 'vertical';
  shortDesc?: string;
  style?: string | object | null;
  backgroundColor?: string;
  borderColor?: string;
  separatorColor?: string;
  labelStyle?: CSSStyle;
  _resources?: TimeResources;
  /** By name, scales whose intervals are listed, and the texts of others at certain times. */
  _cts?: Record<string, ListedScale> | null;
  _cfs?: Record<string, ListedScale> | null;
  _ip?: unknown;
  _secondaryAxis?: unknown;
  _scaleLabelPosition?: Record<string, LabelPosition>;
  _labelAlignment?: { horizontal: string; vertical: string };
}

/** What an axis has read from its options. */
export interface ParsedAxis {
  /** Milliseconds; NaN for what is no time. */
  start: number;
  end: number;
  inlineStyle: string | object | null;
  id: unknown;
  shortDesc: string | null;
  itemPosition: unknown;
  customTimeScales: Record<string, ListedScale> | null;
  customFormatScales: Record<string, ListedScale> | null;
  scale: Scale | null;
  converter: AxisConverter | null;
  zoomOrder: Scale[] | null;
  orientation: string;
}

export class LumoTimeAxisParser {
  protected _startTime = Number.NaN;
  protected _endTime = Number.NaN;

  constructor(private readonly context: Context) {}

  parse(options: TimeAxisOptions): ParsedAxis {
    this._startTime = toTime(this.context, options.start) ?? Number.NaN;
    this._endTime = toTime(this.context, options.end) ?? Number.NaN;
    return {
      ...this.ParseRootAttributes(),
      inlineStyle: options.style ?? null,
      id: options.id,
      shortDesc: options.shortDesc ?? null,
      itemPosition: options._ip,
      customTimeScales: options._cts ?? null,
      customFormatScales: options._cfs ?? null,
      scale: options.scale ?? null,
      converter: options.converter ?? null,
      zoomOrder: options.zoomOrder ?? null,
      orientation: options.orientation || 'horizontal',
    };
  }

  protected ParseRootAttributes(): { start: number; end: number } {
    return { start: this._startTime, end: this._endTime };
  }
}

/** How an axis looks where the theme and the application say nothing. */
export class LumoTimeAxisDefaults extends BaseComponentDefaults<TimeAxisOptions> {
  constructor(context: Context) {
    const defaults = {
      backgroundColor: 'rgba(255,255,255,0)',
      borderColor: '#d9dfe3',
      separatorColor: '#bcc7d2',
      labelStyle: new CSSStyle(BaseComponentDefaults.FONT_FAMILY_BREVIN_12),
    };
    super({ [CSSStyle.SKIN_BREVIN]: defaults }, context);
  }

  /** Converters and scales of applications may be instances of classes, which lose what they can do when copied. */
  override getNoCloneObject(): NoCloneMap {
    return {
      _secondaryAxis: true,
      scale: true,
      zoomOrder: true,
      converter: true,
      _resources: {
        converter: true,
        converterVert: true,
        defaultDateConverter: true,
        defaultDateTimeConverter: true,
      },
    };
  }
}
