import type { DataProvider, TreeDataProvider } from 'zqs/zqdataprovider';
import type { KeySet } from 'zqs/zqkeyset';
import { type ReadRow, SCROLL_POLICY_METADATA } from 'zqs/zqvcollection';
import type { MetadataOf, PropertyChanged, TemplateSlot } from 'zqs/zqvcomponent';

/** Where a stream list is scrolled to. The item counts before the pixels. */
export interface StreamScrollPosition {
  /** Pixels from the top. */
  y?: number;
  /** The item at the top, and the one that it is below. */
  key?: string | number | null;
  parentKey?: string | number | null;
  /** Pixels beyond the top of that item. */
  offsetY?: number;
}

/** The row of a group, as its template gets it. */
export interface StreamGroup extends ReadRow {
  metadata: ReadRow['metadata'] & {
    /** Whether the group is open. */
    expanded: boolean;
  };
}

export interface StreamListProps {
  /** The rows to show, also those of a tree. Their keys are texts and numbers. */
  data?: DataProvider | TreeDataProvider | null;
  /** The keys of the open groups. */
  expanded?: KeySet;
  onExpandedChanged?: PropertyChanged<KeySet>;
  /** Whether rows are fetched as the user scrolls, which is the default, or all at once. */
  scrollPolicy?: 'loadMoreOnScroll' | 'loadAll';
  /**
   * `fetchSize`: rows that are fetched at a time; 25 by default. `maxCount`: the most rows that the list shows; without
   * it there is no limit. `scroller`: the element that scrolls, or a selector for it, when that is one around the list.
   */
  scrollPolicyOptions?: { fetchSize?: number; maxCount?: number; scroller?: string | Element | null };
  /** Follows the user, and scrolls the list when it is set. */
  scrollPosition?: StreamScrollPosition;
  onScrollPositionChanged?: PropertyChanged<StreamScrollPosition>;
  /** Shows an item. */
  itemTemplate?: TemplateSlot<ReadRow>;
  /** Shows the header of a group, whose `metadata.expanded` says if it is open. Without it the items' template does. */
  groupTemplate?: TemplateSlot<StreamGroup>;
}

export const STREAM_LIST_METADATA: MetadataOf<StreamListProps> = {
  properties: {
    data: { type: 'object|null' },
    expanded: { type: 'object', writeback: true },
    ...SCROLL_POLICY_METADATA,
    scrollPosition: {
      type: 'object',
      writeback: true,
      properties: {
        y: { type: 'number' },
        key: { type: 'string|number' },
        parentKey: { type: 'string|number' },
        offsetY: { type: 'number' },
      },
    },
  },
  slots: { itemTemplate: { data: {} }, groupTemplate: { data: {} } },
  extension: {
    _WRITEBACK_PROPS: ['expanded', 'scrollPosition'],
    _OBSERVED_GLOBAL_PROPS: ['aria-label', 'aria-labelledby'],
  },
};

declare global {
  interface TorvikComponents {
    /** Shows rows as an endless stream, which goes on as the user scrolls, or in groups that open. */
    'zq-stream-list': { props: StreamListProps };
  }
}
