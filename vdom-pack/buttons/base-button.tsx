import type { ComponentChildren, Ref } from 'preact';
import { useTabbableMode } from '../focus/tabbable-mode';
import { useActionable } from '../input/actionable';
import { classNames } from '../style/class-names';
import { dimensionInterpolations, mergeInterpolations } from '../style/interpolations';
import { forwardRef } from '../surroundings/forward-ref';
import css from './buttons.module.css';

/** How much a button stands out. */
const CHROMINGS = {
  borderless: 'zq-button-borderless-chrome',
  outlined: 'zq-button-outlined-chrome',
  full: 'zq-button-full-chrome',
  solid: 'zq-button-solid-chrome',
};

const interpolate = mergeInterpolations(Object.values(dimensionInterpolations));

export type BaseButtonProps = Parameters<typeof interpolate>[0] & {
  /** How much it stands out. Default: "outlined". */
  variant?: keyof typeof CHROMINGS;
  /** Default: "md". */
  size?: 'sm' | 'md' | 'lg';
  /** A tip for people who see the button. It names a button that shows only icons. */
  title?: string;
  accessibleLabel?: string;
  ariaLabelledBy?: string;
  ariaDescribedBy?: string;
  ariaControls?: string;
  ariaExpanded?: boolean;
  ariaHasPopup?: 'menu' | 'dialog' | 'listbox';
  id?: string;
  isDisabled?: boolean;
  /** Whether a key that is held down presses the button again and again. */
  isRepeat?: boolean;
  onAction?: (event: MouseEvent | KeyboardEvent) => void;
  ref?: Ref<HTMLButtonElement>;
  children?: ComponentChildren;
};

/** A button without any layout of its content. */
export const BaseButton = forwardRef(function BaseButton(props: BaseButtonProps) {
  const { variant = 'outlined', size = 'md', isDisabled = false, isRepeat, onAction } = props;
  const { tabbableModeProps } = useTabbableMode();
  const { isHover, isActive, actionableProps } = useActionable(onAction, { isDisabled, isRepeat });
  const { class: dimensions, ...style } = interpolate(props);
  const classes = [
    'zq-button',
    CHROMINGS[variant],
    css.button,
    css[size],
    isHover && 'zq-hover',
    isActive && 'zq-active',
    isDisabled && 'zq-disabled',
    dimensions,
  ];
  return (
    <button
      {...actionableProps}
      {...tabbableModeProps}
      ref={props.ref}
      id={props.id}
      // Without it the button would send the form that it is in.
      type="button"
      class={classNames(classes)}
      style={style}
      disabled={isDisabled}
      title={props.title}
      aria-label={props.accessibleLabel}
      aria-labelledby={props.ariaLabelledBy}
      aria-describedby={props.ariaDescribedBy}
      aria-controls={props.ariaControls}
      aria-expanded={props.ariaExpanded}
      aria-haspopup={props.ariaHasPopup}
    >
      {props.children}
    </button>
  );
});
