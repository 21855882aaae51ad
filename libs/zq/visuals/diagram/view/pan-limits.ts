import type { PanZoomCanvas } from 'zqs/zqlumo-panzoomcanvas';
import type { Rectangle } from 'zqs/zqlumo-toolkit';
import type { DiagramOptions } from '../diagram-options';

/** Between which places the origin of the content may stand on the canvas, in pixels. */
export interface PanLimits {
  minX: number;
  maxX: number;
  minY: number;
  maxY: number;
}

/**
 * How far a diagram can be moved at a zoom.
 * @param bounds of all nodes and links
 */
export function getPanLimits(
  panning: DiagramOptions['panning'],
  canvas: PanZoomCanvas,
  { x, y, w, h }: Rectangle,
  zoom: number,
): PanLimits {
  const { width, height } = canvas.getSize();
  if (panning !== 'fixed') {
    // Some of it always covers the middle.
    const [middleX, middleY] = [width / 2, height / 2];
    return {
      minX: middleX - (x + w) * zoom,
      maxX: middleX - x * zoom,
      minY: middleY - (y + h) * zoom,
      maxY: middleY - y * zoom,
    };
  }
  // Only what can be seen at the smallest zoom can be seen at all.
  const smallest = Math.min(canvas.getMinZoom() || zoom, zoom);
  const [centerX, centerY] = [x + w / 2, y + h / 2];
  const [reachX, reachY] = [width / 2 / smallest, height / 2 / smallest];
  return {
    minX: width - (centerX + reachX) * zoom,
    maxX: (reachX - centerX) * zoom,
    minY: height - (centerY + reachY) * zoom,
    maxY: (reachY - centerY) * zoom,
  };
}
