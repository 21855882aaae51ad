import type { ComponentChild, ComponentChildren } from 'preact';
import { coerceArray } from './lists';

/** Puts rendered items before others. Items that are false, absent or empty are left out. */
export function beforeVNode(source: ComponentChildren, ...items: ComponentChild[]): ComponentChildren {
  const shown = items.filter(Boolean);
  if (shown.length === 0) return source;
  return source ? [...shown, ...coerceArray<ComponentChildren>(source)] : shown;
}
