import { type Context, CSSStyle, type Displayable, type StyleSource } from 'zqs/zqlumo-toolkit';
import type { GanttAxisOptions, GanttOptions, Size } from './gantt-options';

type Sized = Pick<GanttOptions, '_resources'>;

/** What the theme says, in pixels or as texts of styles. */
interface ThemeSizes {
  taskDefaults?: { height?: Size | null; baseline?: { height?: Size | null } | null } | null;
  majorAxis?: { height?: Size | null } | null;
  minorAxis?: { height?: Size | null } | null;
  chartArea?: { strokeWidth?: Size | null } | null;
  animationDuration?: string | null;
  taskLabelStyle?: StyleSource;
  rowLabelStyle?: StyleSource;
}

const getSizes = ({ _resources }: Sized): ThemeSizes => _resources ?? {};

/** Sizes of a Gantt chart in pixels: those of the theme, or else its own. */
export const LumoGanttStyleUtils = {
  _DEFAULT_STANDALONE_TASK_HEIGHT: 22,
  _DEFAULT_BASELINE_TASK_HEIGHT: 6,
  _DEFAULT_AXIS_HEIGHT: 28,
  /** Seconds. */
  _DEFAULT_ANIMATION_DURATION: 0.3,
  _DEFAULT_ZOOM_CONTROL_PADDING: 12,
  _DEFAULT_ZOOM_CONTROL_DIAMETER: 24,
  _DEFAULT_ZOOM_CONTROL_SPACING: 8,

  /**
   * @param size pixels, a text such as "12px" or "50%", or a number up to 1 as a part of the total
   * @returns NaN for a text that is no size
   */
  getSizeInPixels(size: unknown, totalSize?: number): number {
    if (typeof size === 'string') {
      if (size.endsWith('%')) return (Number(totalSize) * Number(size.slice(0, -1))) / 100;
      if (size.endsWith('px')) return Number(size.slice(0, -2));
      return LumoGanttStyleUtils.getSizeInPixels(Number(size), totalSize);
    }
    if (typeof size !== 'number') return 0;
    return size <= 1 && totalSize !== undefined ? size * totalSize : size;
  },

  getStandaloneTaskHeight(options: Sized): number {
    const height = getSizes(options).taskDefaults?.height;
    return height == null
      ? LumoGanttStyleUtils._DEFAULT_STANDALONE_TASK_HEIGHT
      : LumoGanttStyleUtils.getSizeInPixels(height);
  },

  getBaselineTaskHeight(options: Sized): number {
    const height = getSizes(options).taskDefaults?.baseline?.height;
    return height == null
      ? LumoGanttStyleUtils._DEFAULT_BASELINE_TASK_HEIGHT
      : LumoGanttStyleUtils.getSizeInPixels(height);
  },

  /** Between a bar and the baseline below it. */
  getBaselineMarginTop: (): number => 2,

  /** Of a bar with a baseline. In the Brevin theme both together are as high as a bar alone. */
  getActualTaskHeight(options: Sized, context: Context): number {
    const height = LumoGanttStyleUtils.getStandaloneTaskHeight(options);
    if (context.getThemeBehavior?.() !== 'brevin') return height;
    const { getBaselineMarginTop, getBaselineTaskHeight } = LumoGanttStyleUtils;
    return height - getBaselineMarginTop() - getBaselineTaskHeight(options);
  },

  getTimeAxisHeight(options: Sized & Partial<GanttOptions>, axisName: 'majorAxis' | 'minorAxis'): number {
    const { height: own } = (options[axisName] ?? {}) as GanttAxisOptions;
    if (own) return own;
    const height = getSizes(options)[axisName]?.height;
    return height == null
      ? LumoGanttStyleUtils._DEFAULT_AXIS_HEIGHT
      : LumoGanttStyleUtils.getSizeInPixels(height);
  },

  getChartStrokeWidth(options: Sized): number {
    const width = getSizes(options).chartArea?.strokeWidth;
    return width == null || width === '' ? 1 : CSSStyle.toNumber(width);
  },

  /** Seconds. */
  getAnimationDuration(options: Sized): number {
    const { animationDuration: duration } = getSizes(options);
    return duration == null || duration === ''
      ? LumoGanttStyleUtils._DEFAULT_ANIMATION_DURATION
      : CSSStyle.getTimeMilliseconds(duration) / 1000;
  },

  /** How far the rings around a bar are from it. */
  getTaskEffectMargin: (): number => 2,

  /** Between a bar and the label beside it. */
  getTaskLabelMargin: (): number => 6,

  getTaskLabelStyle: (options: Sized): CSSStyle => new CSSStyle(getSizes(options).taskLabelStyle),

  /** Above and below the tasks of a row. */
  getRowPadding: (): number => 5,

  /** Between tasks of a row that lie below each other. */
  getLaneGap: (): number => 4,

  getRowLabelStyle: (options: Sized): CSSStyle => new CSSStyle(getSizes(options).rowLabelStyle),

  getRowLabelIndentSize: (): number => 16,

  getRowLabelButtonSize: (): number => 16,

  getRowLabelButtonContentGapSize: (): number => 8,

  /** Between the labels of the rows and the chart. */
  getRowAxisGap: (): number => 0,

  /** Before all that the chart draws. */
  getComponentPaddingStart: (): number => 0,

  /** How close to an edge the pointer has the view follow what it drags. */
  getAutoPanEdgeThreshold: (): number => 24,

  hasClass: (displayable: Displayable, className: string): boolean =>
    displayable.getElem().classList.contains(className),
} as const;
