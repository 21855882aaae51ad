import type { PropertyChanged } from 'zqs/zqcomponentcore';
import type { Renderer } from 'zqs/zqlumo-base';
import type {
  GaugeLabel,
  GaugeMetricLabel,
  GaugePlotArea,
  GaugeReferenceLine,
  GaugeThreshold,
  RatingState,
} from './zqgauge-toolkit';

export interface GaugeProps {
  /** The lowest value. Default: 0. */
  min?: number;
  /** Ranges of values that mean something. The one that holds the value gives its colour and its tip. */
  thresholds?: GaugeThreshold[];
  /** What the tip says, and what screen readers add. Default: the label and the value. */
  shortDesc?: string;
  /** The ids of the labels of the gauge, separated by blanks. */
  labelledBy?: string;
  /** What the tip shows. Its `renderer` is told of the value's `label` and `color`, and gives a record with `insert`. */
  tooltip?: { renderer?: Renderer };
  /** "off" for a drawing that keeps its size when the element has another one. Default: "on". */
  trackResize?: 'on' | 'off';
}

/** Of gauges that are one shape in one colour. */
export interface ColoredGaugeProps extends GaugeProps {
  /** The highest value. Default: 100. */
  max?: number;
  /** While no threshold says otherwise. Default: that of the theme. */
  color?: string;
  /** Default: none. */
  borderColor?: string;
  /** Says what the gauge shows. */
  label?: GaugeLabel;
  /** How the value is written. */
  metricLabel?: GaugeMetricLabel;
  /** Stands there while there is no value. Default: a text that says so. */
  emptyText?: string;
  /** "none" draws without gradients. Default: "auto". */
  visualEffects?: 'auto' | 'none';
  /** In milliseconds. Default: that of the theme. */
  animationDuration?: number;
  /** A style class of the shape that tells of the value. */
  svgClassName?: string;
  /** Style properties of that shape. */
  svgStyle?: object;
}

export interface EditableGaugeProps {
  /** The value while the user is choosing it. `value` follows when he is done. */
  transientValue?: number | null;
  onTransientValueChanged?: PropertyChanged<number | null>;
  /** Whether the value can only be looked at. Default: false. */
  readonly?: boolean;
  /** Whether the gauge is of no use for now. Default: false. */
  disabled?: boolean;
}

type Animation = 'auto' | 'alphaFade' | 'zoom' | 'none';

export interface LedGaugeProps extends ColoredGaugeProps {
  /** Without one there is nothing to show. */
  value?: number | null;
  /**
   * "arrow", "square", "rectangle", "circle", "diamond", "triangle", "human", "star" or the path of a shape of one's
   * own. Default: "circle".
   */
  type?: string;
  /** Degrees in the direction of the clock, in quarter turns. Default: 0. */
  rotation?: number;
  /** How the gauge appears. Default: "none". */
  animationOnDisplay?: Animation;
  /** How it takes other values. Default: "none". */
  animationOnDataChange?: Animation;
}

export interface RatingGaugeProps extends GaugeProps, EditableGaugeProps {
  /** How many shapes there are. Default: 5. */
  max?: number;
  /** Default: 0. */
  value?: number | null;
  onValueChanged?: PropertyChanged<number>;
  /** What the user can choose: 0.5 allows halves. Default: 1. */
  step?: number;
  /** Columns are read from below. Default: "horizontal". */
  orientation?: 'horizontal' | 'vertical';
  /** Of each shape, by the theme. "fit" fills the element, whose size is the page's then. Default: "medium". */
  size?: 'small' | 'medium' | 'large' | 'sm' | 'md' | 'lg' | 'fit';
  /** Whether the user has set the value. Such values look different. Default: false. */
  changed?: boolean;
  onChangedChanged?: PropertyChanged<boolean>;
  /** The shapes beyond the value. They may also be a "dot" or "none". */
  unselectedState?: RatingState;
  /** The shapes up to the value. */
  selectedState?: RatingState;
  /** The shapes up to the pointer. */
  hoverState?: RatingState;
  /** The shapes up to a value that the user has set. */
  changedState?: RatingState;
  /** "none" stretches pictures to their room. Default: "meet". */
  preserveAspectRatio?: 'meet' | 'none';
}

export interface StatusMeterGaugeProps extends ColoredGaugeProps, EditableGaugeProps {
  /** Without one there is nothing to show. */
  value?: number | null;
  onValueChanged?: PropertyChanged<number>;
  /** Values that the user chooses are multiples of it. Default: as exact as the pointer. */
  step?: number;
  /** Default: "horizontal". */
  orientation?: 'horizontal' | 'vertical' | 'circular';
  /** Where a circle begins, in degrees: 0 is at the right, 90 at the top, 180 at the left. Default: 90. */
  startAngle?: number;
  /** How many degrees of the circle there are. Default: 360. */
  angleExtent?: number;
  /** How wide the hole of a circle is, as a part of its radius. Default: 0.7. */
  innerRadius?: number;
  /** Of a bar's corners, as in a style. Percentages are of its thickness. Default: 15%. */
  borderRadius?: string;
  /** How thick the indicator is, compared with the plot area. Default: 1. */
  indicatorSize?: number;
  /** What lies behind the indicator. */
  plotArea?: GaugePlotArea;
  /** Values to compare with. */
  referenceLines?: GaugeReferenceLine[];
  /**
   * Whether the indicator has the colour of the value's threshold, or the plot area has that or those of all. Default:
   * "onIndicator".
   */
  thresholdDisplay?: 'onIndicator' | 'currentOnly' | 'all';
  /** "auto" lets the indicator grow when it appears. Default: "none". */
  animationOnDisplay?: Animation;
  /** "auto" lets the indicator move to other values. Default: "none". */
  animationOnDataChange?: Animation;
}
