import type { ReadingDirection } from 'zqs/zqlumo-toolkit';
import type { LegendItem, LegendOptions, LegendSection } from './legend-options';

/** Gives the items of some sections, also those inside further ones. */
export function* walkItems(sections?: readonly LegendSection[] | null): Generator<LegendItem> {
  for (const section of sections ?? []) {
    yield* walkItems(section.sections);
    yield* section.items ?? [];
  }
}

/** The style classes of the icons that open and close sections, for the option `_resources`. */
export function getSectionIcons(direction: ReadingDirection): LegendOptions['_resources'] {
  const [closed, open] = direction === 'rtl' ? ['w', 'sw'] : ['e', 'se'];
  const getClasses = (point: string) => `zq-fwk-icon zq-fwk-icon-arrow-${point}`;
  return { closed: getClasses(closed), open: getClasses(open) };
}

/** What the options say of a legend's items and sections at the moment. */
export const LumoLegendUtils = {
  getItemCategory({ categories, id, text }: LegendItem): string | null {
    // Rows of data often have numbers for keys.
    return categories?.[0] ?? (id == null ? text : String(id)) ?? null;
  },

  isCategoryHidden(category: string | null, { hiddenCategories }: LegendOptions): boolean {
    return category !== null && hiddenCategories.includes(category);
  },

  /** The hidden categories with those whose items say so. That counts once: from then on the list decides. */
  addHiddenAtFirst(
    hiddenCategories?: readonly string[] | null,
    sections?: readonly LegendSection[] | null,
  ): string[] {
    const items = [...walkItems(sections)].filter(
      ({ categoryVisibility }) => categoryVisibility === 'hidden',
    );
    const hidden = items.flatMap((item) => LumoLegendUtils.getItemCategory(item) ?? []);
    return [...new Set([...(hiddenCategories ?? []), ...hidden])];
  },

  /** Whether people can hide categories and show them again. */
  canHide({ hideAndShowBehavior }: LegendOptions): boolean {
    return hideAndShowBehavior !== 'off' && hideAndShowBehavior !== 'none';
  },

  /** By this the legend remembers whether a section is open. */
  getSectionKey({ id, title }: LegendSection): string | undefined {
    return id ?? title;
  },

  isSectionCollapsed(section: LegendSection, { expanded }: LegendOptions): boolean {
    if (section.collapsible !== 'on' || !expanded) return false;
    return !expanded.has(LumoLegendUtils.getSectionKey(section));
  },

  isDrillable({ drilling = 'inherit' }: LegendItem, options: LegendOptions): boolean {
    return (drilling === 'inherit' ? options.drilling : drilling) === 'on';
  },
};
