import type { CSSStyle, TipRenderer } from 'zqs/zqlumo-toolkit';

/** A part of a gauge's range that means something, such as "too hot". It begins where the one before ends. */
export interface GaugeThreshold {
  /** The highest value of the part. Default: the gauge's `max`. */
  max?: number;
  /** Default: red, yellow and green, in this order. */
  color?: string;
  borderColor?: string;
  /** What the tip says while the value is in this part. An empty text leaves the tip out. */
  shortDesc?: string;
}

/** The name of what a gauge shows. */
export interface GaugeLabel {
  text?: string;
  /** Style properties of the text. */
  style?: object;
  /** Where the text stands in a bar. Default: "auto", at the start. */
  position?: 'auto' | 'center' | 'start';
}

/** The value as a text. */
export interface GaugeMetricLabel {
  /** Default: "auto", which shows it beside or in a status meter where there is room, and not in an LED. */
  rendered?: 'auto' | 'on' | 'off';
  /** Stands there instead of the value. */
  text?: string;
  /** Default: "number". */
  textType?: 'number' | 'percent';
  /** Shortens large numbers to "12.5K". Default: "auto". */
  scaling?: 'auto' | 'none' | 'thousand' | 'million' | 'billion' | 'trillion' | 'quadrillion';
  /** Writes the number, as the converters of the toolkit do. */
  converter?: { format(value: number): string };
  /** "off" lets each value have as many digits as it has. Default: "on". */
  autoPrecision?: 'on' | 'off';
  /** Style properties of the text. */
  style?: object;
  /** Default: "auto", beside a bar and in the middle of a circle. */
  position?:
    | 'auto'
    | 'center'
    | 'insideIndicatorEdge'
    | 'outsideIndicatorEdge'
    | 'outsidePlotArea'
    | 'withLabel'
    | 'withTitle';
}

/** What all gauges understand. */
export interface GaugeOptions {
  skin?: string;
  min: number;
  max: number;
  value?: number | null;
  /** Edited values are multiples of it. */
  step?: number | null;
  color: string;
  borderColor?: string | null;
  /** "none" draws without gradients. */
  visualEffects: 'auto' | 'none';
  /** Stands in place of a missing value. */
  emptyText?: string | null;
  animationOnDataChange: string;
  animationOnDisplay: string;
  /** Milliseconds, or a time as styles have it. */
  animationDuration: number | string;
  readOnly: boolean;
  disabled?: boolean;
  metricLabel: Omit<GaugeMetricLabel, 'style'> & { style: CSSStyle };
  label: Omit<GaugeLabel, 'style'> & { style: CSSStyle };
  thresholds?: GaugeThreshold[] | null;
  shortDesc?: string | null;
  tooltip?: { renderer?: TipRenderer | null } | null;
  className?: string;
  style?: object;
  svgClassName?: string;
  svgStyle?: object;
  translations?: Record<string, string>;
  _widgetConstructor?: unknown;
  _statusMessageStyle: CSSStyle;
  _thresholdColors: string[];
  /** Gaps in pixels. */
  __layout: { outerGap: number; labelGap: number };
}
