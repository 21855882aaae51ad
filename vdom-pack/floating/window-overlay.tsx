import type { ComponentChildren } from 'preact';
import { Layer } from '../surroundings/layer';

/** Covers the window without keeping anybody from the page. Children that are to be used take pointer events again. */
export function WindowOverlay({ children }: { children?: ComponentChildren }) {
  return (
    <Layer>
      <div style={{ position: 'fixed', top: 0, right: 0, bottom: 0, left: 0, pointerEvents: 'none' }}>
        {children}
      </div>
    </Layer>
  );
}
