/*
 * Renders a small button that joins three sources of properties: the tabbable mode, the press and
 * hover handling, and whatever else its owner passes. Disabling goes both to the handling and to
 * the element.
 */
import type { ComponentChildren, JSX } from 'preact';
import { useTabbableMode } from '../focus/tabbable-mode';
import { useActionable } from '../input/actionable';
import { mergeProps } from '../input/merge-props';
import { classNames } from '../style/class-names';
import { forwardRef } from '../surroundings/forward-ref';
import css from './buttons.module.css';

export interface ChipProps extends Omit<JSX.HTMLAttributes<HTMLButtonElement>, 'size'> {
  accessibleLabel?: string;
  isDisabled?: boolean;
  onAction?: (event: MouseEvent | KeyboardEvent) => void;
  /** A short text, such as a number. */
  children?: ComponentChildren;
}

/** A small button within something else. All other properties go to its element. */
export const Chip = forwardRef(function Chip(props: ChipProps) {
  // The owner's class and className are taken out and dropped, so the chip keeps its own classes.
  const {
    accessibleLabel,
    isDisabled = false,
    onAction,
    children,
    class: _,
    className,
    ref,
    ...others
  } = props;
  const { tabbableModeProps } = useTabbableMode();
  const { isHover, actionableProps } = useActionable(onAction, { isDisabled });
  // What follows the merged properties wins over them. A "disabled" or "aria-label" among the
  // others has no effect, and owners use isDisabled and accessibleLabel instead.
  return (
    <button
      {...mergeProps<object>(tabbableModeProps, actionableProps, others)}
      ref={ref}
      type="button"
      class={classNames(['zq-chip', css.chip, isHover && css.hovered])}
      disabled={isDisabled}
      aria-label={accessibleLabel}
    >
      <span class="zq-chip-label">{children}</span>
    </button>
  );
});
