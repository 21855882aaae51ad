import type { SubIdLocator } from 'zqs/zqcomponentcore';

const KINDS = ['area', 'marker', 'link'] as const;

export type ItemKind = (typeof KINDS)[number];

const PREFIX = 'zq-thematicmap-';
const TOOLTIP = `${PREFIX}tooltip`;

/** As tests name a part of the map. */
export interface MapLocator extends SubIdLocator {
  /** Only the older widgets have data layers that pages know. */
  dataLayer?: string;
}

/** @param getDataLayer in which data layer an item is */
export function toSubId(
  locator: MapLocator,
  getDataLayer: (kind: ItemKind, index: number) => string,
): string {
  const { subId, index } = locator;
  if (subId === TOOLTIP) return 'tooltip';
  const kind = KINDS.find((candidate) => subId === PREFIX + candidate);
  return kind ? `${getDataLayer(kind, Number(index))}:${kind}[${index}]` : subId;
}

/** An empty record for what is no part of the map. */
export function toLocator(subId: string): Partial<MapLocator> {
  const kind = KINDS.find((candidate) => subId.includes(`:${candidate}`));
  if (kind) {
    const [, index] = /\[(\d+)\]/.exec(subId) ?? [];
    return { subId: PREFIX + kind, index: Number(index), dataLayer: subId.slice(0, subId.indexOf(':')) };
  }
  return subId === 'tooltip' ? { subId: TOOLTIP } : {};
}

export function isTooltip({ subId }: Partial<SubIdLocator>): boolean {
  return subId === TOOLTIP;
}
