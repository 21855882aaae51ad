/** What visualizations of single items understand in common. */
export interface ItemOptions {
  /** Some have their items under another name. */
  items?: readonly object[] | null;
  /** "none", "auto", or one of the ways in which whole drawings can appear. */
  animationOnDisplay: string;
  animationOnDataChange: string;
  hiddenCategories: string[];
  highlightedCategories: string[];
  /** Whether an item stands out by one of the highlighted categories, or only when it has all of them. */
  highlightMatch: 'any' | 'all';
  hoverBehavior: 'dim' | 'none';
  selectionMode: 'single' | 'multiple' | 'none';
  /** The ids of the selected items. */
  selection?: readonly unknown[] | null;
  touchResponse?: string;
  translations?: Record<string, string>;
}

interface CategorizedItem {
  categories?: readonly string[] | null;
}

/** An item without categories is one of its own. */
export function getItemCategories({ categories }: CategorizedItem, id: unknown): readonly string[] {
  return categories?.length ? categories : [String(id)];
}

export function isItemHidden(
  item: CategorizedItem,
  id: unknown,
  { hiddenCategories }: Pick<ItemOptions, 'hiddenCategories'>,
): boolean {
  return getItemCategories(item, id).some((category) => hiddenCategories?.includes(category));
}
