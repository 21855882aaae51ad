// biome-ignore-all lint/a11y/useSemanticElements: a list is no table, and nor is what stands for it
import type { ComponentChildren } from 'preact';

/** Stands where a list would be that has no rows, and says so. */
export function EmptyList({ children }: { children?: ComponentChildren }) {
  return (
    <div role="grid" aria-rowcount={0} tabIndex={0}>
      {/* biome-ignore lint/a11y/useFocusableInteractive: the grid has the focus */}
      <div role="row">
        {/* biome-ignore lint/a11y/useFocusableInteractive: the grid has the focus */}
        <div role="gridcell">{children}</div>
      </div>
    </div>
  );
}
