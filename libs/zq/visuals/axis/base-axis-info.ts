/** What there is to know of an axis for one layout of its drawing. */
export abstract class BaseAxisInfo {
  /** How far the labels of a horizontal axis may run past its ends, in pixels. */
  static readonly MIN_AXIS_BUFFER = 10;

  /** The place of a value on the axis, which is at one of the ends for a value beyond it. */
  abstract getBoundedCoordAt(value: number | null): number | null;
}
