import { KEEP_FOCUS } from '../input/keep-focus';
import { usePress } from '../input/press';
import { useDebounce } from '../input/timing';
import { LiveRegion } from '../messages/live-region';
import { classNames } from '../style/class-names';
import { useFormFieldContext } from '../surroundings/forms';
import { usePackTexts } from '../surroundings/texts';
import css from './fields.module.css';

/** Milliseconds that people pause before they hear how much room is left. */
export const MAX_LENGTH_UPDATE_DELAY = 500;

export interface MaxLengthLiveRegionProps {
  isMaxLengthExceeded: boolean;
  maxLength: number;
  valueLength?: number;
}

/** Tells screen readers how many characters still fit. Only the field that has the focus renders it. */
export function MaxLengthLiveRegion({
  isMaxLengthExceeded,
  maxLength,
  valueLength = 0,
}: MaxLengthLiveRegionProps) {
  const texts = usePackTexts();
  const remaining = useDebounce(maxLength - valueLength, MAX_LENGTH_UPDATE_DELAY);
  return (
    <>
      <LiveRegion>{texts.formControl_maxLengthRemaining({ CHARACTER_COUNT: String(remaining) })}</LiveRegion>
      {isMaxLengthExceeded && (
        <LiveRegion type="assertive">
          {texts.formControl_maxLengthExceeded({ MAX_LENGTH: String(maxLength) })}
        </LiveRegion>
      )}
    </>
  );
}

export interface MaxLengthCounterProps {
  maxLength: number;
  valueLength?: number;
  /** The user has pressed the counter, which stands where the text could be. */
  onClick?(): void;
}

/** Shows how long the text is and may be, while the user is in the field. */
export function MaxLengthCounter({ maxLength, valueLength = 0, onClick }: MaxLengthCounterProps) {
  const { isFocused } = useFormFieldContext();
  const { pressProps } = usePress(onClick);
  return (
    <div {...pressProps} {...KEEP_FOCUS} class={css.counter}>
      <span class={classNames([!isFocused && css.hidden])}>
        {valueLength}/{maxLength}
      </span>
    </div>
  );
}
