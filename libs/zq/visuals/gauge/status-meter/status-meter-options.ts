import type { GaugeOptions } from '../gauge-options';

/** A value to compare with, drawn as a line across the gauge. */
export interface GaugeReferenceLine {
  value: number;
  /** Default: that of the texts. */
  color?: string;
  /** In pixels. Default: 2. */
  lineWidth?: number;
  /** Default: "solid". */
  lineStyle?: 'solid' | 'dashed' | 'dotted';
}

/** The track behind the indicator. */
export interface GaugePlotArea {
  /** Default: "auto", which shows it. */
  rendered?: 'auto' | 'on' | 'off';
  color?: string;
  borderColor?: string;
  /** Of a bar's corners, as in a style. Percentages are of its thickness. */
  borderRadius?: string;
  svgClassName?: string;
  svgStyle?: object;
}

export interface StatusMeterGaugeOptions extends GaugeOptions {
  orientation: 'horizontal' | 'vertical' | 'circular';
  /** Degrees that a circular gauge covers. */
  angleExtent: number;
  /** Where a circular gauge begins: 0 is at the right, 90 at the top. */
  startAngle: number;
  /** Where the ring of a circular gauge begins, as a part of its radius. */
  innerRadius: number;
  borderRadius: string;
  /** How thick the indicator is, compared with the plot area. */
  indicatorSize: number;
  plotArea: GaugePlotArea & { color: string };
  thresholdDisplay: 'onIndicator' | 'currentOnly' | 'all';
  referenceLines?: GaugeReferenceLine[] | null;
}
