import { Rect } from 'zqs/zqlumo-toolkit';
import type { Overview } from './overview';
import type { ParsedOverview } from './overview-parser';
import { drawReferenceLines, drawTimeAxis, drawTimeRange } from './overview-scale';

/** Lies under everything and takes the pointer where nothing else is. */
function drawBackground(overview: Overview): void {
  const background = new Rect(overview.getCtx(), 0, 0, overview.Width, overview.Height, 'bg');
  background.setSolidFill(overview.Options.style.overviewBackgroundColor);
  background.setPixelHinting(true);
  overview.addChild(background);
}

export const LumoOverviewRenderer = {
  /** Draws all of an overview, each thing over those before it. */
  renderOverview(overview: Overview, parsed: ParsedOverview): void {
    if (overview.isBackgroundRendered()) drawBackground(overview);
    if (overview.isInteractive()) overview._drawWindow();
    drawTimeAxis(overview, parsed);
    for (const range of parsed.timeRanges) drawTimeRange(overview, range);
    drawReferenceLines(overview);
    overview.renderData(overview.Width, overview.Height);
    if (overview.isInteractive()) overview._drawWindowBorder();
    overview.placeWindow();
  },
};
