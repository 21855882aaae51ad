import { useState } from 'preact/hooks';

const BASE = 36;

/** An element id that stays the same for the component's life. */
export function useId(): string {
  return useState(() => `_${Math.random().toString(BASE).slice('0.'.length)}`)[0];
}
