import { Legend, type LegendOptions } from 'zqs/zqlegend-toolkit';
import { JsonUtils, LayoutUtils, type Rectangle } from 'zqs/zqlumo-toolkit';
import type { TagCloud } from './tag-cloud';
import type { TagCloudOptions } from './tag-options';

function getLegendOptions(options: TagCloudOptions): Partial<LegendOptions> {
  const { hoverBehavior, hideAndShowBehavior, hiddenCategories, translations, _resources } = options;
  return {
    hoverBehaviorDelay: options.styleDefaults.hoverBehaviorDelay,
    ...JsonUtils.clone(options.legend),
    orientation: 'horizontal',
    halign: 'center',
    hoverBehavior,
    hideAndShowBehavior,
    hiddenCategories,
    // The cloud itself has taken in what the items say.
    _isVisibilityKnown: true,
    translations,
    _resources,
  };
}

/** Draws a legend at the bottom of a space, and takes its room off that. */
function drawLegend(legend: Legend, options: Partial<LegendOptions>, space: Rectangle): void {
  const { w, h } = legend.getPreferredSize(options, space.w, space.h / 3);
  legend.render(options, w, h);
}

/**
 * Brings the legend of a tag cloud up to date. It stays the same one as long as there is one, since a click in it may
 * be what has changed the cloud.
 * @param isDrawn whether it shows already what has changed
 */
export function updateLegend(cloud: TagCloud, space: Rectangle, isDrawn: boolean): Legend | null {
  const options = cloud.getOptions();
  if (!options.legend?.sections) return null;
  const legend = cloud.legend ?? new Legend(cloud.getCtx(), cloud.processEvent, cloud);
  cloud.addChild(legend);
  if (!isDrawn) drawLegend(legend, getLegendOptions(options), space);
  LayoutUtils.position(space, 'bottom', legend, legend.getWidth(), legend.getHeight(), 0);
  return legend;
}
