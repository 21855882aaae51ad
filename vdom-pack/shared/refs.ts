import type { Ref, RefCallback } from 'preact';
import { useMemo } from 'preact/hooks';

/** Hands a value to a reference of either form. */
export function assignRef<T>(ref: Ref<T> | undefined, value: T | null): void {
  if (!ref) return;
  if (typeof ref === 'function') {
    ref(value);
    return;
  }
  try {
    ref.current = value;
  } catch (cause) {
    throw new Error(`Cannot assign value '${value}' to ref '${ref}'`, { cause });
  }
}

/**
 * One reference that serves several. Each call gives another, to which a render hands the node anew, so components
 * take `useMergedRefs`.
 */
export function mergeRefs<T>(...refs: (Ref<T> | undefined)[]): RefCallback<T> {
  return (value) => {
    for (const ref of refs) assignRef(ref, value);
  };
}

/** One reference that serves several, and stays the same while they do. */
export function useMergedRefs<T>(...refs: (Ref<T> | undefined)[]): RefCallback<T> {
  return useMemo(() => mergeRefs(...refs), refs);
}
