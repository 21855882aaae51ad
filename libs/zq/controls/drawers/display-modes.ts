import { type DisplayMode, DrawerConstants, type DrawerEdge } from './drawer-constants';
import { DrawerUtils } from './drawer-utils';

/** "reflow" takes room from the content, "overlay" covers it; "auto" does the one where there is room, else the other. */
export type DrawerDisplay = 'auto' | 'overlay' | 'reflow';

/** How the width and the height of a window each let drawers show. */
export interface ViewportModes {
  horizontal: DisplayMode;
  vertical: DisplayMode;
}

export function getViewportModes(
  width = DrawerUtils.getViewportWidth(),
  height = DrawerUtils.getViewportHeight(),
): ViewportModes {
  const { displayTypeChangeThreshold, fullWidthDrawerChangeThreshold, fullHeightDrawerChangeThreshold } =
    DrawerConstants;
  const narrowMode = width >= fullWidthDrawerChangeThreshold ? 'overlay' : 'full-overlay';
  return {
    horizontal: width >= displayTypeChangeThreshold ? 'reflow' : narrowMode,
    vertical: height >= fullHeightDrawerChangeThreshold ? 'reflow' : 'full-overlay',
  };
}

/** How a drawer of a layout shows in a window. */
export function resolveDisplayMode(
  edge: DrawerEdge,
  display: DrawerDisplay,
  { horizontal, vertical }: ViewportModes,
): DisplayMode {
  if (display === 'reflow') return 'reflow';
  const isBottom = edge === 'bottom';
  if (display === 'overlay') {
    return (isBottom ? vertical : horizontal) === 'full-overlay' ? 'full-overlay' : 'overlay';
  }
  const modes = isBottom ? [horizontal, vertical] : [horizontal];
  return (['full-overlay', 'overlay'] as const).find((mode) => modes.includes(mode)) ?? 'reflow';
}
