import type { SubIdLocator } from 'zqs/zqcomponentcore';

const TOOLTIP = 'zq-diagram-tooltip';

/** "node[2]" for { subId: "zq-diagram-node", index: 2 }. */
export function convertLocatorToSubId({ subId, index }: SubIdLocator): string {
  const [, kind] = /^zq-diagram-(node|link)$/.exec(subId) ?? [];
  if (kind) return `${kind}[${index}]`;
  return subId === TOOLTIP ? 'tooltip' : subId;
}

/** An empty record for what is no part of a diagram. */
export function convertSubIdToLocator(subId: string): Partial<SubIdLocator> {
  if (subId === 'tooltip') return { subId: TOOLTIP };
  const [, kind, index] = /^(node|link)\[(\d+)\]/.exec(subId) ?? [];
  return kind ? { subId: `zq-diagram-${kind}`, index: Number(index) } : {};
}
