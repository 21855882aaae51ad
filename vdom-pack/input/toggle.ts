import type { JSX } from 'preact';
import { useEffect, useMemo, useState } from 'preact/hooks';

export interface Toggle {
  bool: boolean;
  toggle(): void;
  setTrue(): void;
  setFalse(): void;
}

/** A flag with setters that stay the same functions. */
export function useToggle(initial = false): Toggle {
  const [bool, setBool] = useState(initial);
  const setters = useMemo(
    () => ({
      toggle: () => setBool((value) => !value),
      setTrue: () => setBool(true),
      setFalse: () => setBool(false),
    }),
    [],
  );
  return { bool, ...setters };
}

export interface InteractionSettings {
  isDisabled?: boolean;
}

// biome-ignore lint/suspicious/noExplicitAny: handlers fit any element
export type Handlers = JSX.HTMLAttributes<any>;

/** A flag that handlers on an element set. One that is disabled forgets it, since nobody may tell its end. */
export function useInteraction(
  { isDisabled = false }: InteractionSettings,
  makeHandlers: (toggle: Omit<Toggle, 'bool'>) => Handlers,
): [isActive: boolean, handlers: Handlers] {
  const { bool, toggle, setTrue, setFalse } = useToggle();
  const handlers = useMemo(() => makeHandlers({ toggle, setTrue, setFalse }), [toggle, setTrue, setFalse]);
  useEffect(() => {
    if (isDisabled) setFalse();
  }, [isDisabled, setFalse]);
  return isDisabled ? [false, NO_HANDLERS] : [bool, handlers];
}

const NO_HANDLERS: Handlers = {};
