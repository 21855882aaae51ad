import type {
  Action,
  CancelableAction,
  ComponentOptions,
  PropertyChanged,
  SubIdLocator,
} from 'zqs/zqcomponentcore';
import type { PageData, PlainRecord } from 'zqs/zqcore-base';
import type { DataGridProvider } from 'zqs/zqdatagridprovider';
import type { DataProvider } from 'zqs/zqdataprovider';
import type { GridDataSource, GridIndexes, GridKeys } from 'zqs/zqgriddatasource';

export type HeaderAxis = 'row' | 'column' | 'rowEnd' | 'columnEnd';

/** Fills an element. It gets the context, and may give a node or a text to put in. */
export type GridRenderer = (context: PageData) => unknown;

/** One answer for all, or a function of the context. */
type TextOption = string | ((context: PageData) => string | null | undefined) | null;
type SwitchOption = 'enable' | 'disable' | ((context: PageData) => string | null | undefined);

export interface LookOptions {
  /** Style classes, separated by blanks. */
  className?: TextOption;
  /** Inline styles, such as "width: 8rem". Those of headers also size their rows and columns. */
  style?: TextOption;
  /** Fills the element in place of the template. */
  renderer?: GridRenderer | null;
}

export interface CellOptions extends LookOptions {
  /** Whether users may cut ranges of cells. Only with a data grid provider, as the next two. Default: "disable". */
  cut?: 'enable' | 'disable';
  copy?: 'enable' | 'disable';
  paste?: 'enable' | 'disable';
  /** Whether users may fill cells from the selected ones. Default: "disable". */
  fill?: 'enable' | 'disable';
}

export interface HeaderOptions extends LookOptions {
  /** Whether users may sort by a header. "auto", the default, leaves it to the data. */
  sortable?: 'auto' | SwitchOption;
  /** Which sizes users may change. Default: none. */
  resizable?: { width?: SwitchOption; height?: SwitchOption };
  /** What names the levels of the headers. */
  label?: LookOptions;
}

export type GridHeaderOptions = { [A in HeaderAxis]?: HeaderOptions };

/** A rectangle of cells. An end of -1 stands for the last row or column, however many there are. */
export interface SelectionRange {
  startIndex: Partial<GridIndexes>;
  endIndex?: Partial<GridIndexes>;
  startKey?: Partial<GridKeys>;
  endKey?: Partial<GridKeys>;
}

/** What the keyboard is at. */
export type CurrentCell =
  | { type: 'cell'; indexes: GridIndexes; keys?: GridKeys; extents?: GridIndexes }
  | { type: 'header'; axis: HeaderAxis; index: number; level: number; key?: PageData }
  | { type: 'label'; axis: HeaderAxis; level: number }
  | { type: 'empty' };

/** A cell that the page names by its keys alone. */
export interface KeyedCell {
  type: 'cell';
  keys: GridKeys;
  indexes?: undefined;
}

/** Where the grid is scrolled to. Keys count before indexes, and those before pixels. */
export interface GridScrollPosition {
  /** Pixels from the start edge. */
  x?: number;
  /** Pixels from the top. */
  y?: number;
  /** The row at the top. */
  rowKey?: unknown;
  rowIndex?: number;
  /** The column at the start edge. */
  columnKey?: unknown;
  columnIndex?: number;
  /** Pixels beyond the start of that column and row. */
  offsetX?: number;
  offsetY?: number;
}

export type EditMode = 'none' | 'cellNavigation' | 'cellEdit';
type SelectionCount = 'none' | 'single' | 'multiple';

/** Where something is dropped. */
export interface DataGridDropContext {
  axis: 'row' | 'column';
  /** The row or column. Where a drag comes to a cell, both. */
  index: number | GridIndexes;
  position: 'before' | 'inside' | 'after';
}

// biome-ignore lint/suspicious/noExplicitAny: each kind of drag has details of its own
type DragCallback = (event: DragEvent, details: any) => unknown;

export interface GridDragOptions {
  /** The types under which the selected ranges are offered, as JSON. */
  dataTypes?: string | string[];
  dragStart?: DragCallback;
  dragEnd?: DragCallback;
}

export interface GridDropOptions {
  /** The types that the grid takes in. */
  dataTypes?: string | string[];
  dragEnter?: DragCallback;
  /** Preventing the event's default allows a drop at the place that the second argument tells. */
  dragOver?: DragCallback;
  dragLeave?: DragCallback;
  drop?: DragCallback;
}

export interface GridDndOptions {
  /** Lets users drag selected rows or columns of a data grid provider by their headers. */
  drag?: { rows?: GridDragOptions | null; columns?: GridDragOptions | null } | null;
  /** What may be dropped between the rows or columns. */
  drop?: { rows?: GridDropOptions | null; columns?: GridDropOptions | null } | null;
  /** Whether users may move rows, where the data source can. Default: "disable". */
  reorder?: { rows?: 'enable' | 'disable' };
}

/** A cell as the events of editing tell of it. */
export interface CellDetail {
  cell: Element;
  cellContext: PageData;
}

/** A header as events tell of it. */
export interface HeaderItem {
  data: PageData;
  metadata: unknown;
  axis: HeaderAxis;
  index: number;
  level: number;
  depth: number;
  extent: number;
}

export interface ResizeReport {
  /** The key of the header. */
  header: PageData;
  oldDimensions: { width: number; height: number };
  newDimensions: { width: number; height: number };
  /** The new size as a CSS length. */
  size: string;
}

export interface TransferDetail {
  action: 'cut' | 'copy' | 'unknown';
  sourceRange: SelectionRange | Record<string, never>;
}

export interface DataGridProps {
  /**
   * What the grid shows: a data provider, whose rows' attributes are the columns; a data grid provider, which brings
   * headers and spanning cells; or one of the older grid data sources.
   */
  data?: DataProvider | DataGridProvider | GridDataSource | null;
  /** How cells look and what they hold. */
  cell?: CellOptions;
  /** The headers of rows and columns on each side. */
  header?: GridHeaderOptions;
  /** After how many rows or columns the ground changes; 0, the default, for never. Rows count before columns. */
  bandingInterval?: { row?: number; column?: number };
  /** The lines between the cells. Default: both. */
  gridlines?: { horizontal?: 'visible' | 'hidden'; vertical?: 'visible' | 'hidden' };
  /**
   * "scroll" lets users go anywhere at once and keeps only what is near in the page. The others, "auto" being the
   * default, read from the first row on as users scroll.
   */
  scrollPolicy?: 'auto' | 'loadMoreOnScroll' | 'scroll';
  /** The most rows and columns that a grid reads which doesn't have the policy "scroll". */
  scrollPolicyOptions?: { maxRowCount?: number; maxColumnCount?: number };
  /** Follows the user, and scrolls the grid when it is set. */
  scrollPosition?: GridScrollPosition;
  /** What users may select: whole rows, or rectangles of cells. One of the two at most. Default: nothing. */
  selectionMode?: { row?: SelectionCount | null; cell?: SelectionCount | null };
  /** The selected ranges, the latest one last. */
  selection?: SelectionRange[] | null;
  /** What the keyboard is at: a cell, a header or what names a level of headers. To set a cell, its keys are enough. */
  currentCell?: CurrentCell | KeyedCell | null;
  /** Whether cells can be edited, and whether users are about to. Default: "none". */
  editMode?: EditMode;
  /** Drag and drop. */
  dnd?: GridDndOptions | null;
  /** The grid's own texts, in place of those that come with the page's language. */
  translations?: PlainRecord;

  onScrollPositionChanged?: PropertyChanged<GridScrollPosition>;
  onSelectionChanged?: PropertyChanged<SelectionRange[]>;
  onCurrentCellChanged?: PropertyChanged<CurrentCell | null>;
  onEditModeChanged?: PropertyChanged<EditMode>;

  /** The first cells are there, also after new data. */
  onZqReady?: Action;
  /** The user has scrolled and come to rest. */
  onZqScroll?: Action<{ scrollX: number; scrollY: number }>;
  /** The user has changed the size of a row, a column or a level of headers. */
  onZqResize?: Action<ResizeReport>;
  /** The user wants a data grid provider sorted. The page does it. */
  onZqSortRequest?: Action<{
    direction: 'ascending' | 'descending';
    item: HeaderItem;
    axis: 'row' | 'column';
  }>;
  /** The user wants to see what is below a header. The page expands it. */
  onZqExpandRequest?: Action<{ item: HeaderItem; axis: HeaderAxis }>;
  /** The user wants to close a group. */
  onZqCollapseRequest?: Action<{ item: HeaderItem; axis: HeaderAxis }>;
  /** Raised before the keyboard goes elsewhere. A listener that cancels it keeps it where it is. */
  onZqBeforeCurrentCell?: CancelableAction<{
    currentCell: CurrentCell | null;
    previousCurrentCell: CurrentCell | null;
  }>;
  /** Raised before a cell shows its editor. A listener that cancels it keeps the cell as it is. */
  onZqBeforeEdit?: CancelableAction<CellDetail>;
  /** Raised before an editor closes: the page takes the new value. A listener that cancels it keeps the editor open. */
  onZqBeforeEditEnd?: CancelableAction<CellDetail & { cancelEdit: boolean }>;
  /** The user cuts cells. A listener that cancels it keeps them. */
  onZqCutRequest?: CancelableAction<TransferDetail>;
  /** The user copies cells. A listener may cancel it. */
  onZqCopyRequest?: CancelableAction<TransferDetail>;
  /** The user wants to paste what was cut or copied. The page changes the data. */
  onZqPasteRequest?: CancelableAction<TransferDetail & { targetRange?: SelectionRange }>;
  /** The user wants to fill cells from others. The page changes the data. */
  onZqFillRequest?: CancelableAction<{
    action: 'flood';
    sourceRange: SelectionRange;
    targetRange: SelectionRange;
  }>;
}

/** What a node of the grid belongs to. */
export interface GridNodeContext extends PlainRecord {
  subId: 'zq-datagrid-cell' | 'zq-datagrid-header' | 'zq-datagrid-header-label';
}

export interface DataGridMethods {
  /** Reads everything anew, such as after a change of a template. */
  refresh(): void;
  /** The context of the cell, header or label that a node belongs to, as renderers get it. */
  getContextByNode(node: Node): GridNodeContext | null;
  /**
   * A part of the grid by its name for tests: "zq-datagrid-cell" with a `rowIndex` and a `columnIndex`,
   * "zq-datagrid-header" with an `axis`, an `index` and a `level`, "zq-datagrid-header-label", or one of the sort icons.
   */
  getNodeBySubId(locator: SubIdLocator | null): Element | null;
  /** The name of the part that a node is. */
  getSubIdByNode(node: Node): SubIdLocator | null;
}

type Properties = {
  [N in keyof DataGridProps as N extends `on${string}` ? never : N]-?: NonNullable<DataGridProps[N]>;
};

/** What the engine reads. */
export interface GridOptions
  extends ComponentOptions,
    Omit<Properties, 'data' | 'selection' | 'currentCell' | 'dnd' | 'translations'> {
  data: unknown;
  selection: SelectionRange[] | null;
  currentCell: CurrentCell | KeyedCell | null;
  dnd: GridDndOptions | null;
  translations: PlainRecord;
}
