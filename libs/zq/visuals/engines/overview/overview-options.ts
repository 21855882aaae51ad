import { BaseComponentDefaults, CSSStyle } from 'zqs/zqlumo-toolkit';

/** Style classes are those of the theme's icons. */
export interface OverviewStyle {
  currentTimeIndicatorColor: string;
  handleBackgroundClass?: string | null;
  vertHandleBackgroundClass?: string | null;
  handleFillColor: string;
  /** Of the icons on the handles, in pixels. */
  handleSize?: number;
  handleTextureColor: string;
  leftFilterPanelAlpha: number;
  leftFilterPanelColor: string;
  overviewBackgroundColor: string;
  rightFilterPanelAlpha: number;
  rightFilterPanelColor: string;
  timeAxisBarColor: string;
  timeAxisBarAlpha: number;
  timeIndicatorColor: string;
  windowBackgroundAlpha: number;
  windowBackgroundColor: string;
  windowBorderBottomColor: string;
  windowBorderLeftColor: string;
  windowBorderRightColor: string;
  windowBorderTopColor: string;
  windowBorderBottomStyle: string;
  windowBorderLeftStyle: string;
  windowBorderRightStyle: string;
  windowBorderTopStyle: string;
}

export interface OverviewTick {
  /** Milliseconds. */
  time: number | string;
  label: string;
}

/** A piece of time that stands out: from, to, and the colour. */
export interface FilledTimeRange {
  rs: number | string;
  re: number | string;
  c?: string;
}

/** Pixels. */
export interface TimeAxisInfo {
  width?: number | string;
  height?: number | string;
}

/**
 * What an overview shows. A direction in which the window moves has a range, and in it the part that the window marks.
 * Values are what the owner counts in: times in milliseconds, values of an axis, pixels.
 */
export interface OverviewOptions {
  xMin?: number | null;
  xMax?: number | null;
  x1?: number | null;
  x2?: number | null;
  yMin?: number | null;
  yMax?: number | null;
  y1?: number | null;
  y2?: number | null;
  style: OverviewStyle;
  /** Where the overview stands beside what it belongs to. Its time axis is on the other side. Default: "below". */
  overviewPosition: 'above' | 'below' | (string & {});
  /** "off" lets the window jump to where the user clicks. */
  animationOnClick?: string;
  /** "zoom" for a window that keeps its size. */
  featuresOff?: string;
  /** Times that get a line. */
  referenceObjects?: (number | null | undefined)[] | null;
  /** Along which side time runs. Default: "horizontal". */
  orientation?: 'horizontal' | 'vertical';
  /** Default: that of the drawing. */
  readingDirection?: 'ltr' | 'rtl';
  ticks?: OverviewTick[] | null;
  /** Of the labels of ticks. */
  labelStyle?: CSSStyle | string | null;
  filledTimeRanges?: FilledTimeRange[] | null;
  timeAxisInfo?: TimeAxisInfo | null;
  /** The least that the window can mark, in values. */
  minimumWindowSize?: number | null;
  /** Win over the classes in the style. */
  _hbc?: string | null;
  _vhbc?: string | null;
}

/** What owners hand over: what is missing comes from the defaults, also inside the style. */
export type GivenOverviewOptions = Partial<Omit<OverviewOptions, 'style'>> & {
  style?: Partial<OverviewStyle>;
};

const BORDER_COLOR = '#4f4f4f';

const DEFAULTS: OverviewOptions = {
  overviewPosition: 'below',
  style: {
    currentTimeIndicatorColor: '#c000d1',
    handleFillColor: '#ffffff',
    handleTextureColor: '#b3c6db',
    leftFilterPanelAlpha: 0.7,
    leftFilterPanelColor: '#ffffff',
    overviewBackgroundColor: '#e6ecf3',
    rightFilterPanelAlpha: 0.7,
    rightFilterPanelColor: '#ffffff',
    timeAxisBarColor: '#e5e5e5',
    timeAxisBarAlpha: 1,
    timeIndicatorColor: '#bcc7d2',
    windowBackgroundAlpha: 1,
    windowBackgroundColor: '#ffffff',
    windowBorderBottomColor: BORDER_COLOR,
    windowBorderLeftColor: BORDER_COLOR,
    windowBorderRightColor: BORDER_COLOR,
    windowBorderTopColor: BORDER_COLOR,
    windowBorderBottomStyle: 'solid',
    windowBorderLeftStyle: 'solid',
    windowBorderRightStyle: 'solid',
    windowBorderTopStyle: 'solid',
  },
};

export class LumoOverviewDefaults extends BaseComponentDefaults<OverviewOptions> {
  constructor() {
    super({ [CSSStyle.SKIN_BREVIN]: { ...DEFAULTS } });
  }
}

export const LumoOverviewStyleUtils = {
  /** Pixels between a tick and its label. */
  _DEFAULT_AXIS_LABEL_PADDING: 5,

  /** The icon on the handles with which the window is resized, or nothing. */
  getHandleBackgroundClass({ style, _hbc, _vhbc }: OverviewOptions, isVertical: boolean): string | null {
    return (
      (isVertical ? (_vhbc ?? style.vertHandleBackgroundClass) : (_hbc ?? style.handleBackgroundClass)) ??
      null
    );
  },
};
