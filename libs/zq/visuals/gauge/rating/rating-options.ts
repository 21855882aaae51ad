import type { GaugeOptions } from '../gauge-options';

/** How the shapes of a rating look in one of its states. */
export interface RatingState {
  /** The name of a shape, or the path of one. Default: "star". */
  shape?: string;
  /** Default: that of the theme, as for `borderColor`. */
  color?: string;
  borderColor?: string;
  /** The address of a picture to show instead. */
  source?: string;
  svgClassName?: string;
  svgStyle?: object;
}

export type RatingStateName = 'unselected' | 'selected' | 'hover' | 'changed';

/** A state as it is drawn. */
export interface DrawnState extends RatingState {
  type: string;
  state: RatingStateName;
}

export interface RatingGaugeOptions extends GaugeOptions {
  orientation: 'horizontal' | 'vertical';
  unselectedState: DrawnState;
  selectedState: DrawnState;
  hoverState: DrawnState;
  changedState: DrawnState;
  /** "none" stretches pictures to the room of a shape. */
  preserveAspectRatio: 'meet' | 'none';
  /** Whether the user has set the value. */
  changed?: boolean;
}
