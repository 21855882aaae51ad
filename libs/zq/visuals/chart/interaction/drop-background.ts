import { type Container, Rect, type Rectangle } from 'zqs/zqlumo-toolkit';
import { isPlotAreaDraggable, isPlotAreaDropTarget } from '../axes/behavior';
import type { Chart } from '../chart';

/**
 * Lets a chart without a ground of its own be dragged from and dropped onto.
 * @param isHorizontal false for a container that is turned by a quarter
 */
export function addPlotAreaDnDBackground(
  chart: Chart,
  container: Container,
  { w, h }: Pick<Rectangle, 'w' | 'h'>,
  isHorizontal: boolean,
): void {
  const isDraggable = isPlotAreaDraggable(chart);
  if (!isDraggable && !isPlotAreaDropTarget(chart)) return;
  const [width, height] = isHorizontal ? [w, h] : [h, w];
  const background = new Rect(chart.getCtx(), 0, 0, width, height);
  background.setInvisibleFill();
  if (isDraggable) background.setClassName('zq-draggable');
  container.addChild(background);
  chart.getCache().putToCache('plotAreaBackground', background);
}
