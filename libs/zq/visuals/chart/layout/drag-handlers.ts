import { MarqueeHandler, PanZoomHandler, Rectangle } from 'zqs/zqlumo-toolkit';
import { getZoomDir, isScrollable, isZoomable } from '../axes/behavior';
import type { Chart } from '../chart';
import { hasAxes, isHorizontal, isPolar } from '../model/chart-types';

/** The part of the view by which a line of the wheel moves each edge. */
const ZOOM_RATE = 0.05;

/** Lets the user move, zoom and select by drags. The marquee gets its looks from the theme. */
export function addDragHandlers(chart: Chart): void {
  const { EventManager: manager, Options: options } = chart;
  const [plotArea, axes] = [chart.__getPlotAreaSpace(), chart.__getAxisSpace()];
  if (!manager || !plotArea || !axes || !hasAxes(chart)) return;
  const all = new Rectangle(0, 0, chart.Width, chart.Height);
  if (isScrollable(chart)) manager.setPanZoomHandler(new PanZoomHandler(chart, plotArea, all, ZOOM_RATE));
  if (isZoomable(chart)) {
    const direction = getZoomDir(chart);
    const isXAcross = !isHorizontal(chart);
    const canZoom = { x: direction !== 'y', y: direction !== 'x' };
    const [allowsHorizontal, allowsVertical] = isXAcross ? [canZoom.x, canZoom.y] : [canZoom.y, canZoom.x];
    const marquee = new MarqueeHandler(
      chart,
      plotArea,
      all,
      null,
      null,
      allowsHorizontal,
      allowsVertical,
      allowsHorizontal ? new Rectangle(plotArea.x, axes.y, plotArea.w, axes.h) : null,
      allowsVertical ? new Rectangle(axes.x, plotArea.y, axes.w, plotArea.h) : null,
    );
    manager.setMarqueeZoomHandler(marquee);
  }
  if (options.selectionMode === 'multiple' && !isPolar(chart)) {
    manager.setMarqueeSelectHandler(new MarqueeHandler(chart, plotArea, all, null, null));
  }
}
