import { clamp } from 'zqs/zqcore-base';

/** The edges and corners by which something is resized, named by the points of the compass. */
export type Axis = 'n' | 'e' | 's' | 'w' | 'se' | 'sw' | 'ne' | 'nw';

/** In pixels of the page. */
export interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface SizeLimits {
  minWidth: number;
  minHeight: number;
  /** Null for none. */
  maxWidth?: number | null;
  maxHeight?: number | null;
}

/**
 * Where a box is once one of its edges or corners has been dragged. The opposite one stays.
 * @param area what the box must stay in
 * @param keepsRatio keeps width and height in proportion
 */
export function resizeBox(
  start: Box,
  axis: Axis,
  way: { x: number; y: number },
  limits: SizeLimits,
  area: Box,
  keepsRatio = false,
): Box {
  const [isWest, isNorth] = [axis.includes('w'), axis.includes('n')];
  const isWide = isWest || axis.includes('e');
  const isHigh = isNorth || axis.includes('s');
  const widthRoom = isWest ? start.left + start.width - area.left : area.left + area.width - start.left;
  const heightRoom = isNorth ? start.top + start.height - area.top : area.top + area.height - start.top;
  const maxWidth = Math.min(limits.maxWidth ?? Number.POSITIVE_INFINITY, widthRoom);
  const maxHeight = Math.min(limits.maxHeight ?? Number.POSITIVE_INFINITY, heightRoom);

  let width = isWide ? start.width + (isWest ? -way.x : way.x) : start.width;
  let height = isHigh ? start.height + (isNorth ? -way.y : way.y) : start.height;
  if (keepsRatio && start.width > 0 && start.height > 0) {
    const wanted = isWide ? width / start.width : height / start.height;
    const least = Math.max(limits.minWidth / start.width, limits.minHeight / start.height);
    const scale = clamp(wanted, least, Math.min(maxWidth / start.width, maxHeight / start.height));
    [width, height] = [start.width * scale, start.height * scale];
  } else {
    if (isWide) width = clamp(width, limits.minWidth, maxWidth);
    if (isHigh) height = clamp(height, limits.minHeight, maxHeight);
  }
  return {
    left: isWest ? start.left + start.width - width : start.left,
    top: isNorth ? start.top + start.height - height : start.top,
    width,
    height,
  };
}
