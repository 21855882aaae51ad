import { mergeProps } from './merge-props';
import { useActive, useHover } from './pointer';
import { usePress } from './press';
import type { Handlers, InteractionSettings } from './toggle';

export interface ActionableSettings extends InteractionSettings {
  /** Whether a key that is held down acts again and again. */
  isRepeat?: boolean;
}

/** Has an element act like a button, and tells what the user is doing with it. */
export function useActionable(
  onAction: ((event: MouseEvent | KeyboardEvent) => void) | undefined,
  { isDisabled, isRepeat }: ActionableSettings = {},
) {
  const { pressProps } = usePress(onAction, { isDisabled, isRepeat });
  const { isHover, hoverProps } = useHover({ isDisabled });
  const { isActive, activeProps } = useActive({ isDisabled });
  return { isHover, isActive, actionableProps: mergeProps<Handlers>(pressProps, hoverProps, activeProps) };
}
