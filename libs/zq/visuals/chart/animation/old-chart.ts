import { BaseComponentCache } from 'zqs/zqlumo-toolkit';
import { Chart } from '../chart';

/**
 * What a chart was before it took new options, for the animation between the two. `Chart` can't import a class that
 * extends it, so the toolkit's front hands this one to it.
 */
export class LumoChartDataChange extends Chart {
  // Made on demand, since the constructor of `Chart` may ask for them already.
  declare private ownOptionsCache?: BaseComponentCache;
  declare private ownCache?: BaseComponentCache;

  constructor(chart: Chart) {
    super(chart.getCtx(), null, null, true);
    this.Options = chart.Options;
    this.Peers = chart.Peers;
    this.SeriesStyleArray = chart.SeriesStyleArray;
    this.pieChart = chart.pieChart;
  }

  override getOptionsCache(): BaseComponentCache {
    this.ownOptionsCache ??= new BaseComponentCache();
    return this.ownOptionsCache;
  }

  override getCache(): BaseComponentCache {
    this.ownCache ??= new BaseComponentCache();
    return this.ownCache;
  }
}
