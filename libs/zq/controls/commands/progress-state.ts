/** What the displays of progress have in common. */
export interface ProgressProps {
  /** The value at the end of the work. Default: 100. */
  max?: number;
  /** How far the work is, from 0 to `max`. -1 shows that work goes on whose end is unknown. */
  value?: number;
}

export interface ProgressState {
  isMeasured: boolean;
  /** The part of the work that is done, from 0 to 1. */
  share: number;
  /** What assistive technology gets to know. */
  aria: { role: 'progressbar'; 'aria-valuemin'?: number; 'aria-valuemax'?: number; 'aria-valuenow'?: number };
}

export function readProgress({ max = 100, value = 0 }: ProgressProps): ProgressState {
  const role = 'progressbar';
  if (!(value >= 0)) return { isMeasured: false, share: 0, aria: { role } };
  const reached = Math.min(value, max);
  return {
    isMeasured: true,
    share: max > 0 ? reached / max : 0,
    aria: { role, 'aria-valuemin': 0, 'aria-valuemax': max, 'aria-valuenow': reached },
  };
}
