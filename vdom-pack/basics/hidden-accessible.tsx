/*
 * Puts its children into a span, and leaves hiding them to the style sheet.
 */
import type { ComponentChildren } from 'preact';

/** For screen readers only. */
export function HiddenAccessible({ children }: { children?: ComponentChildren }) {
  return <span class="zq-helper-hidden-accessible">{children}</span>;
}
