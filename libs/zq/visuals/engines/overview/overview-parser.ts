import { Agent, BaseComponentDefaults, type Context, CSSStyle } from 'zqs/zqlumo-toolkit';
import type { OverviewOptions } from './overview-options';

/** A range of values and the part of it that the window marks. */
export interface ParsedRange {
  min: number;
  max: number;
  start: number;
  end: number;
}

export interface ParsedTick {
  time: number;
  label: string;
}

export interface ParsedTimeRange {
  start: number;
  end: number;
  color: string | null;
}

/** What an overview works with. */
export interface ParsedOverview {
  isVertical: boolean;
  isRtl: boolean;
  /** Nothing for a direction in which the window can't move. */
  x: ParsedRange | null;
  y: ParsedRange | null;
  minimumWindowSize: number | null;
  ticks: ParsedTick[];
  labelStyle: CSSStyle;
  timeRanges: ParsedTimeRange[];
  /** Pixels that the owner wants for the time axis. Without one, there is no axis. */
  timeAxis: { width: number; height: number } | null;
}

/** Times and lengths may come as texts. */
const toInteger = (value: unknown) => Number.parseInt(String(value), 10);

function parseRange(
  min?: number | null,
  max?: number | null,
  start?: number | null,
  end?: number | null,
): ParsedRange | null {
  if (min == null || max == null) return null;
  return { min, max, start: start ?? min, end: end ?? max };
}

/** Turns the options of an overview into what it works with. */
export class OverviewParser {
  constructor(protected readonly context: Context) {}

  parse(options: OverviewOptions): ParsedOverview {
    const { xMin, xMax, x1, x2, yMin, yMax, y1, y2, readingDirection, timeAxisInfo } = options;
    return {
      isVertical: options.orientation === 'vertical',
      isRtl: readingDirection ? readingDirection === 'rtl' : Agent.isRightToLeft(this.context),
      x: parseRange(xMin, xMax, x1, x2),
      y: parseRange(yMin, yMax, y1, y2),
      minimumWindowSize: options.minimumWindowSize ?? null,
      ticks: (options.ticks ?? []).map(({ time, label }) => ({ time: toInteger(time), label })),
      labelStyle: this.parseLabelStyle(options.labelStyle),
      timeRanges: this.parseTimeRanges(options.filledTimeRanges),
      timeAxis: timeAxisInfo
        ? { width: toInteger(timeAxisInfo.width), height: toInteger(timeAxisInfo.height) }
        : null,
    };
  }

  private parseLabelStyle(style: OverviewOptions['labelStyle']): CSSStyle {
    return style instanceof CSSStyle
      ? style
      : new CSSStyle(style ?? BaseComponentDefaults.FONT_FAMILY_BREVIN_12);
  }

  private parseTimeRanges(ranges: OverviewOptions['filledTimeRanges']): ParsedTimeRange[] {
    return (ranges ?? [])
      .map(({ rs, re, c }) => ({ start: toInteger(rs), end: toInteger(re), color: c ?? null }))
      .filter(({ start, end }) => !Number.isNaN(start) && !Number.isNaN(end));
  }
}
