/** The bands of a meter's values, and the colours and words that follow from them. */

export interface Threshold {
  /** The greatest value of the band. The first band also holds all values below. */
  max: number;
  /** "danger", "warning", "success" or any colour. */
  color?: string;
  /** What screen readers say after a value of the band. */
  accessibleLabel?: string;
}

/** What shows the colours of thresholds: the whole track or the indicator that of the value, or the track all. */
export type ThresholdDisplay = 'track' | 'onIndicator' | 'all';

const NAMED_COLORS = ['danger', 'warning', 'success'];

/** @param thresholds in rising order */
export function findThreshold(value: number, thresholds?: readonly Threshold[]): Threshold | undefined {
  return thresholds?.find(({ max }) => value <= max);
}

export function getLumoThresholdColor(color: string): string {
  return NAMED_COLORS.includes(color) ? `var(--zq-c-PRIVATE-DO-NOT-USE-lumo-threshold-${color})` : color;
}

export function getThresholdColorFromValue(
  value: number,
  color: string | undefined,
  thresholds?: readonly Threshold[],
): string | undefined {
  return findThreshold(value, thresholds)?.color ?? color;
}

export function getTrackColor(
  display: ThresholdDisplay | undefined,
  threshold: Threshold | undefined,
  trackColor: string | undefined,
): string | undefined {
  return display === 'track' && threshold?.color ? getLumoThresholdColor(threshold.color) : trackColor;
}

/** The words given, with a blank between those that aren't empty. */
export function joinWords(...words: (string | undefined)[]): string | undefined {
  return words.filter(Boolean).join(' ') || undefined;
}

export function getMeterAriaProps(
  value: number,
  min: number,
  max: number,
  valueText: string,
  accessibleLabel?: string,
  ariaLabelledBy?: string,
  thresholds?: readonly Threshold[],
) {
  return {
    'aria-label': accessibleLabel,
    'aria-valuenow': String(value),
    'aria-valuemin': String(min),
    'aria-valuemax': String(max),
    'aria-valuetext': joinWords(valueText, findThreshold(value, thresholds)?.accessibleLabel),
    'aria-labelledby': ariaLabelledBy,
  } as object;
}
