import type { Action, MetadataOf, PropertyChanged, SubIdLocator } from 'zqs/zqcomponentcore';
import type { PageData } from 'zqs/zqcore-base';
import type { ExpanderContext } from './expander-row';

export interface RowExpanderTexts {
  /** Says how deep a row stands in the tree, from {level}. */
  accessibleLevelDescription?: string;
  /** Says where it stands: {num} of {total} rows with the same parent, at {level}. */
  accessibleRowDescription?: string;
  /** Say that the row has just been opened or closed. */
  accessibleRowExpanded?: string;
  accessibleRowCollapsed?: string;
  /** Say how the row is when the keyboard comes to it. */
  accessibleStateExpanded?: string;
  accessibleStateCollapsed?: string;
}

export interface RowDetail {
  rowKey: PageData;
}

export interface RowExpanderProps {
  /** What the table or data grid tells the template or renderer of the cell. Without it the element stays empty. */
  context?: ExpanderContext | null;
  /**
   * Whether the row is expanded. Setting it opens and closes rows of older data sources only: for a data provider the
   * `FlattenedTreeDataProviderView` says which rows are expanded.
   */
  expanded?: boolean;
  /** The expander's own texts, in place of those that come with the page's language. */
  translations?: RowExpanderTexts;

  onExpandedChanged?: PropertyChanged<boolean>;

  /** The row has been expanded. */
  onZqExpand?: Action<RowDetail>;
  /** The row has been collapsed. */
  onZqCollapse?: Action<RowDetail>;
}

export interface RowExpanderMethods {
  /** Reads the context anew. */
  refresh(): void;
  /** The icon by its name for tests: "zq-rowexpander-disclosure" or "zq-rowexpander-icon". */
  getNodeBySubId(locator: SubIdLocator | null): Element | null;
  /** The name of the part that a node is in. */
  getSubIdByNode(node: Node): SubIdLocator | null;
}

export const EXPANDER_METADATA: MetadataOf<RowExpanderProps, RowExpanderMethods> = {
  properties: {
    context: { type: 'object' },
    expanded: { type: 'boolean', writeback: true },
    translations: {
      type: 'object',
      value: {},
      properties: {
        accessibleLevelDescription: { type: 'string' },
        accessibleRowCollapsed: { type: 'string' },
        accessibleRowDescription: { type: 'string' },
        accessibleRowExpanded: { type: 'string' },
        accessibleStateCollapsed: { type: 'string' },
        accessibleStateExpanded: { type: 'string' },
      },
    },
  },
  events: { zqExpand: {}, zqCollapse: {} },
  methods: { refresh: {}, getNodeBySubId: {}, getSubIdByNode: {} },
  extension: { _WIDGET_NAME: 'zqRowExpander' },
};
