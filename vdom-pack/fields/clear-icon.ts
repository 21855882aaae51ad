import type { ComponentChildren } from 'preact';
import { useEffect } from 'preact/hooks';
import { useToggle } from '../input/toggle';

export interface ClearIconSettings {
  clearIcon: ComponentChildren;
  /** "conditionally" shows the icon while there is something to clear and the user is at the field. */
  display?: 'always' | 'conditionally' | 'never';
  hasValue?: boolean;
  isEnabled?: boolean;
  isFocused?: boolean;
  isHover?: boolean;
}

/** The icon that clears a field, while there is a use for it. */
export function useClearIcon(settings: ClearIconSettings): ComponentChildren {
  const { display, hasValue, isEnabled = true, isFocused = false, isHover = false } = settings;
  const isUseful = hasValue && (isFocused || isHover);
  const isShown = Boolean(isEnabled && (display === 'always' || (display === 'conditionally' && isUseful)));
  const { bool, setTrue, setFalse } = useToggle(isShown);
  useEffect(() => {
    if (isShown) setTrue();
    else setFalse();
  }, [isShown]);
  return bool ? settings.clearIcon : undefined;
}
