import type { SubIdLocator } from 'zqs/zqcomponentcore';

/**
 * Turns the locators of a visualization whose parts are items and a tip into names such as "item[2]", and back.
 * @param name as it stands in the locators: "ratinggauge" for "zq-ratinggauge-item"
 */
export function makeItemLocators(name: string) {
  const itemId = `zq-${name}-item`;
  const tooltipId = `zq-${name}-tooltip`;
  return {
    toSubId({ subId, index }: SubIdLocator): string {
      if (subId === tooltipId) return 'tooltip';
      return subId === itemId ? `item[${index}]` : subId;
    },
    /** An empty record for what is no such part. */
    toLocator(subId: string): Partial<SubIdLocator> {
      if (subId === 'tooltip') return { subId: tooltipId };
      const [, index] = /^item\[(\d+)\]$/.exec(subId) ?? [];
      return index === undefined ? {} : { subId: itemId, index: Number(index) };
    },
  };
}
