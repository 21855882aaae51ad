import { useEffect, useState } from 'preact/hooks';

/** The value that last stayed unchanged for so many milliseconds; at first, the first one. */
export function useDebounce<Value>(value: Value, delay: number): Value {
  const [settled, setSettled] = useState({ value });
  useEffect(() => {
    const timer = setTimeout(() => setSettled((last) => (last.value === value ? last : { value })), delay);
    return () => clearTimeout(timer);
  }, [value, delay]);
  return settled.value;
}

export interface TimerSettings {
  isStarted: boolean;
  /** Milliseconds. */
  delay: number;
}

/** Whether so much time has passed since the start. */
export function useTimer({ isStarted, delay }: TimerSettings): boolean {
  const [isOver, setIsOver] = useState(false);
  useEffect(() => {
    if (!isStarted) return;
    const timer = setTimeout(() => setIsOver(true), delay);
    return () => {
      clearTimeout(timer);
      setIsOver(false);
    };
  }, [isStarted, delay]);
  return isStarted && isOver;
}

const LOADING_DELAY = 50;

/** Whether to show that something loads. What is there at once shows nothing. */
export function useLoadingIndicatorTimer(isLoading: boolean): boolean {
  return useTimer({ isStarted: isLoading, delay: LOADING_DELAY });
}
