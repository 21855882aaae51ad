import type { DataProvider } from 'zqs/zqdataprovider';
import { type ReadRow, SCROLL_POLICY_METADATA } from 'zqs/zqvcollection';
import type { MetadataOf, PropertyChanged, TemplateSlot } from 'zqs/zqvcomponent';

/** Where a waterfall layout is scrolled to. The card counts before the pixels. */
export interface WaterfallScrollPosition {
  /** Pixels from the top. */
  y?: number;
  /** The card at the top. */
  key?: string | number | null;
  /** Pixels beyond the top of that card. */
  offsetY?: number;
}

export interface WaterfallLayoutProps {
  /** A card shows for each row. The keys are texts and numbers. */
  data?: DataProvider | null;
  /** Whether rows are fetched as the user scrolls, which is the default, or all at once. */
  scrollPolicy?: 'loadMoreOnScroll' | 'loadAll';
  /**
   * `fetchSize`: rows that are fetched at a time; 25 by default. `maxCount`: the most cards that show; without it there
   * is no limit. `scroller`: the element that scrolls, or a selector for it, when that is one around the layout.
   */
  scrollPolicyOptions?: { fetchSize?: number; maxCount?: number; scroller?: string | Element | null };
  /** Follows the user, and scrolls the layout when it is set. */
  scrollPosition?: WaterfallScrollPosition;
  onScrollPositionChanged?: PropertyChanged<WaterfallScrollPosition>;
  /** Shows a card. All become as wide as the first one. */
  itemTemplate?: TemplateSlot<ReadRow>;
}

export const WATERFALL_METADATA: MetadataOf<WaterfallLayoutProps> = {
  properties: {
    data: { type: 'object|null' },
    ...SCROLL_POLICY_METADATA,
    scrollPosition: {
      type: 'object',
      writeback: true,
      properties: { y: { type: 'number' }, key: { type: 'string|number' }, offsetY: { type: 'number' } },
    },
  },
  slots: { itemTemplate: { data: {} } },
  extension: {
    _WRITEBACK_PROPS: ['scrollPosition'],
    _OBSERVED_GLOBAL_PROPS: ['aria-label', 'aria-labelledby'],
  },
};

declare global {
  interface TorvikComponents {
    /** Shows rows as cards in columns, which go on as the user scrolls. */
    'zq-waterfall-layout': { props: WaterfallLayoutProps };
  }
}
