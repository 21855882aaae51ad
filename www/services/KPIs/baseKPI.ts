import { Translations } from 'zqs/zqtranslation';
import { type BigNumber, formatBigNumber, formatPercentage } from '../../shortNumbers';
import type { Machine } from '../records';

export interface KPIOptions {
  id: string;
  /** The style class of its entry in the KPI bar. */
  style: string;
  /** The key of the text that says what it tells. */
  tooltip: string;
  /** Its colour, also on the map. */
  color: string;
}

/** The KPI that simply counts assets. */
export const TOTAL = 'total';

/** A ring is split between what counts for the KPI and what doesn't: the first share has its colour, the second is black. */
export interface Ring {
  data: [number, number];
  ringColor: string;
}

/** What a cluster of assets shows in its ring. */
export interface ClusterFigures extends Pick<Ring, 'data'> {
  label: string;
  unit: string;
  /** Stands between the number of assets that count and that of all. */
  text: string | null;
  label2: string | null;
  unit2: string | null;
}

/** Names a drawing function of the marker renderer, and what it draws from. */
export interface IconConfiguration<N extends string, C> {
  renderer: N;
  config: C;
}

/** A group of markers on the map. */
export interface Cluster {
  getAllChildMarkers(): { asset: Machine }[];
}

/** A key performance indicator: tells for each asset whether it counts, and how that is shown. */
export abstract class BaseKPI {
  readonly id: string;
  readonly style: string;
  readonly tooltip: string;
  readonly color: string;
  /** Whether groups of assets show the share of those that count instead of their number. */
  readonly percentile: boolean = false;

  constructor({ id, style, tooltip, color }: KPIOptions) {
    this.id = id;
    this.style = style;
    this.tooltip = tooltip;
    this.color = color;
  }

  abstract predicate(asset: Machine): boolean;

  /** Reads what the predicate needs besides the assets themselves. */
  async load(): Promise<void> {}

  /** What the bar shows for all assets on the map. */
  summarize(assets: Machine[]): BigNumber {
    const { label, unit } = describeCluster(this, assets);
    return { number: label, unit };
  }

  getClusterIcon(cluster: Cluster): IconConfiguration<'cluster', ClusterFigures & Ring> {
    const assets = cluster.getAllChildMarkers().map(({ asset }) => asset);
    return { renderer: 'cluster', config: { ...describeCluster(this, assets), ringColor: this.color } };
  }

  getMapIcon(asset: Machine): IconConfiguration<'pin', Ring> {
    return { renderer: 'pin', config: { data: rate(this, asset), ringColor: this.color } };
  }
}

/** The ring of a single asset. */
export function rate(kpi: BaseKPI | null, asset: Machine): Ring['data'] {
  return kpi && !kpi.predicate(asset) ? [0, 1] : [1, 0];
}

/** Without a KPI the assets are counted. */
export function describeCluster(kpi: BaseKPI | null, assets: Machine[]): ClusterFigures {
  const all = formatBigNumber(assets.length);
  const plain = { label: all.number, unit: all.unit, text: null, label2: null, unit2: null };
  if (!kpi || kpi.id === TOTAL) return { ...plain, data: [1, 0] };

  const count = assets.filter((asset) => kpi.predicate(asset)).length;
  const data: Ring['data'] = [count, assets.length - count];
  if (kpi.percentile) {
    const share = assets.length > 0 ? (count * 100) / assets.length : 0;
    return { ...plain, label: formatPercentage(share), unit: '%', data };
  }
  const { number: label, unit } = formatBigNumber(count);
  const text = `${Translations.getTranslatedString('of')} `;
  return { label, unit, text, label2: all.number, unit2: all.unit, data };
}
