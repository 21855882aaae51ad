import { createContext } from 'preact';
import { useContext } from 'preact/hooks';

export interface TabbableMode {
  /** Whether the controls below are in the tab order. */
  isTabbable?: boolean;
}

export const TabbableModeContext = createContext<TabbableMode>({ isTabbable: true });

export function useTabbableMode() {
  const { isTabbable = true } = useContext(TabbableModeContext);
  return { isTabbable, tabbableModeProps: { tabIndex: isTabbable ? 0 : -1 } };
}
