import type { MetadataOf, PropertyChanged } from 'zqs/zqcomponentcore';

type ItemAnimation = 'auto' | 'alphaFade' | 'zoom' | 'none';

/** What pages can say of every visualization of single items. */
export interface ItemVisualProps {
  /** The ids of the selected items. With a data provider these are the keys of their rows. */
  selection?: unknown[];
  onSelectionChanged?: PropertyChanged<unknown[]>;
  /** How many items can be selected. Default: "none". */
  selectionMode?: 'single' | 'multiple' | 'none';
  /** The categories whose items are hidden. */
  hiddenCategories?: string[];
  onHiddenCategoriesChanged?: PropertyChanged<string[]>;
  /** "dim" lets the items stand out that share the categories of the one under the pointer. Default: "none". */
  hoverBehavior?: 'dim' | 'none';
  /** The categories whose items stand out. */
  highlightedCategories?: string[];
  onHighlightedCategoriesChanged?: PropertyChanged<string[]>;
  /** Whether an item stands out by any of the highlighted categories, or only when it has all. Default: "all". */
  highlightMatch?: 'any' | 'all';
  /** How the first items appear. "auto" lets each fade in. Default: "none". */
  animationOnDisplay?: ItemAnimation;
  /** How other items take their place. "auto" moves those that stay. Default: "none". */
  animationOnDataChange?: ItemAnimation;
  /** "off" for a drawing that keeps its size when the element has another one. Default: "on". */
  trackResize?: 'on' | 'off';
}

const ANIMATIONS: ItemAnimation[] = ['auto', 'alphaFade', 'zoom', 'none'];

/** The metadata of these properties. */
export const ITEM_VISUAL_PROPERTIES: MetadataOf<ItemVisualProps>['properties'] = {
  selection: { type: 'Array<any>', writeback: true },
  selectionMode: { type: 'string', enumValues: ['single', 'multiple', 'none'] },
  hiddenCategories: { type: 'Array<string>', writeback: true },
  hoverBehavior: { type: 'string', enumValues: ['dim', 'none'] },
  highlightedCategories: { type: 'Array<string>', writeback: true },
  highlightMatch: { type: 'string', enumValues: ['any', 'all'] },
  animationOnDisplay: { type: 'string', enumValues: ANIMATIONS },
  animationOnDataChange: { type: 'string', enumValues: ANIMATIONS },
  trackResize: { type: 'string', enumValues: ['on', 'off'] },
};
