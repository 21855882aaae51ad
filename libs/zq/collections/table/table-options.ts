import type {
  Action,
  CancelableAction,
  ComponentOptions,
  OwnProperties,
  PropertyChanged,
  ReadOnlyPropertyChanged,
  SubIdLocator,
} from 'zqs/zqcomponentcore';
import type { PageData, PlainRecord } from 'zqs/zqcore-base';
import type { DataProvider, ItemMetadata } from 'zqs/zqdataprovider';
import type { KeySet } from 'zqs/zqkeyset';

/** A length: pixels as a number, or a CSS length. */
export type Length = number | string;

/** Fills an element of the table. It gets the element's context, and may give a node or a text to put in. */
export type TableRenderer = (context: PageData) => unknown;

export interface TableColumn {
  /** Names the column in events, selections and scroll positions. The table makes one up for columns without it. */
  id?: string;
  /** The data field that the column shows; "address.city" and "lines[0].text" lead further into a record. */
  field?: string;
  headerText?: string;
  /** Inline styles of the header cell. */
  headerStyle?: string | null;
  /** Fills the column's cells, in place of a template. `refresh` asks it again where it shows more than its row. */
  renderer?: TableRenderer | null;
  headerRenderer?: TableRenderer | null;
  footerRenderer?: TableRenderer | null;
  /** The slot whose template the column's cells are made from. */
  template?: string;
  headerTemplate?: string;
  footerTemplate?: string;
  /** Whether the user can sort by the column. Default: "disabled". */
  sortable?: 'enabled' | 'disabled';
  /** The data field to sort by, when that isn't `field`. */
  sortProperty?: string;
  /** Whether the user can change the column's width. Default: "disabled". */
  resizable?: 'enabled' | 'disabled';
  /** The edge at which the column stays in sight while the others scroll. */
  frozenEdge?: 'start' | 'end';
  /** Shows in the header that the column needs a value. */
  showRequired?: boolean;
  /** The column's width. Without it the content decides. */
  width?: Length;
  /** What the user and the content can't go below. */
  minWidth?: Length;
  /** What the user and the content can't exceed. */
  maxWidth?: Length;
}

/** A row as the page names it. The key counts before the index. */
export interface RowPlace<K = unknown> {
  rowKey?: K | null;
  /** Its place among the rows, from 0. */
  rowIndex?: number;
}

/** Where the table is scrolled to. Keys count before indexes, and those before pixels. */
export interface TableScrollPosition<K = unknown> extends RowPlace<K> {
  /** Pixels from the start edge. */
  x?: number;
  /** Pixels from the top. */
  y?: number;
  /** The id of the first column that can be seen. */
  columnKey?: string | null;
  columnIndex?: number;
  /** Pixels beyond the column. */
  offsetX?: number;
  /** Pixels beyond the row. */
  offsetY?: number;
}

export interface TableSelection<K = unknown> {
  /** The keys of the selected rows. */
  row?: KeySet<K>;
  /** The ids of the selected columns. */
  column?: KeySet<string>;
}

type Axes<T, U = T> = { row?: T; column?: U };

/** Selected rows or columns from one to another. Either the keys or the indexes tell which. */
export interface SelectionRange<K = unknown> {
  startKey?: Axes<K, string>;
  endKey?: Axes<K, string>;
  startIndex?: Axes<number>;
  endIndex?: Axes<number>;
}

/** With `inverted` the ranges hold what is not selected. */
export type SelectionRanges<K = unknown> = SelectionRange<K>[] & { inverted?: boolean };

export interface FirstSelectedRow<K = unknown, D = unknown> {
  key: K | null;
  data: D | null;
}

export interface TableScrollPolicyOptions {
  /** Rows that are fetched at a time. Default: 25. */
  fetchSize?: number;
  /** The most rows that the table shows. Without it there is no limit. */
  maxCount?: number;
  /** The element that scrolls, or a selector for it, when that is one around the table. */
  scroller?: string | Element | null;
  /** Pixels at the edges of that element which something covers, such as the page's own header. */
  scrollerOffsetTop?: number;
  scrollerOffsetBottom?: number;
  scrollerOffsetStart?: number;
  scrollerOffsetEnd?: number;
}

type DragCallback<D = PlainRecord> = (event: DragEvent, details: D) => unknown;

export interface RowDragOptions {
  /** The types under which the data of the rows is offered, as JSON. */
  dataTypes?: string | string[];
  /** Preventing the event's default keeps the rows where they are. */
  dragStart?: DragCallback<{ rows: RowRecord[] }>;
  drag?: DragCallback;
  dragEnd?: DragCallback;
}

export interface DropTargetOptions<D> {
  /** The types that are taken in. */
  dataTypes?: string | string[];
  dragEnter?: DragCallback<D>;
  dragOver?: DragCallback<D>;
  dragLeave?: DragCallback<D>;
  drop?: DragCallback<D>;
}

export interface TableDndOptions {
  /** Lets the user drag the selected rows out of the table. */
  drag?: 'rows' | { rows?: RowDragOptions | null } | null;
  /** What may be dropped on the rows, and what on the column headers. */
  drop?: {
    rows?: DropTargetOptions<{ rowIndex: number }> | null;
    columns?: DropTargetOptions<{ columnIndex: number }> | null;
  } | null;
  /** Whether the user may change the order of the columns. */
  reorder?: { columns?: 'enabled' | 'disabled' };
}

/** A row as the table hands it over. */
export interface RowRecord<K = unknown, D = unknown> {
  key: K;
  data: D;
  metadata?: ItemMetadata<K>;
  index: number;
}

/** What the table asks about single rows. */
type RowTest<K, D> = (item: { key: K; data: D; metadata: ItemMetadata<K> }) => 'on' | 'off';

export interface RowEdit<K = unknown, D = unknown> {
  rowContext: { rowIndex: number; rowKey: K; data: D };
}

export interface TableTexts {
  msgFetchingData?: string;
  msgNoData?: string;
  msgFetchFailed?: string;
  labelSort?: string;
  labelSortAsc?: string;
  labelSortDsc?: string;
  labelResizeColumn?: string;
  labelColumnWidth?: string;
  labelCancel?: string;
  labelApply?: string;
  labelSelectAllRows?: string;
  tooltipRequired?: string;
  accessibleTable?: string;
  accessibleStateSelected?: string;
  accessibleStateUnselected?: string;
  accessibleSortAscending?: string;
  accessibleSortDescending?: string;
  accessibleAddRow?: string;
}

export interface TableProps<K = PageData, D = PageData> {
  /**
   * The rows to show. Those that change belong into the observable array of one lasting provider: a new provider begins
   * anew, also in a field where somebody types.
   */
  data?: DataProvider<K, D> | null;
  /**
   * The columns in their order. People type on while only texts of headers change. Renderers that are new functions each
   * time have all cells made anew, also a field where somebody types.
   */
  columns?: TableColumn[] | null;
  /** Which cells name their row for people who don't see it: those of the first column, unless ids say otherwise. */
  accessibility?: { rowHeader?: string | string[] };
  /** "top" keeps a row for a new record above the others. It needs a template in "addRowTemplate" or "addRowCellTemplate". */
  addRowDisplay?: 'top' | 'hidden';
  /**
   * The row that the keyboard is at. When that row goes, it is the next one, so a page that asks before it deletes notes the
   * key when it asks.
   */
  currentRow?: RowPlace<K> | null;
  /** While it is true, the user can read and scroll the table, and do nothing else with it. */
  disabled?: boolean;
  /** Rows with lines between them, or a grid with lines on all sides. */
  display?: 'list' | 'grid';
  /** Drag and drop of rows and columns. */
  dnd?: TableDndOptions | null;
  /**
   * "rowEdit" lets the user edit one row at a time: templates then see `mode` "edit". The row stays open while people work
   * elsewhere on the page. When a search hides it meanwhile, what they have typed there is lost. So whatever saves all rows
   * or may hide this one first sets `editRow` to `{}`, and waits until the page is ready.
   */
  editMode?: 'none' | 'rowEdit';
  /** The row that is being edited. Setting a record without key and index ends that. */
  editRow?: RowPlace<K> | null;
  /** "auto" follows `display`. */
  horizontalGridVisible?: 'auto' | 'enabled' | 'disabled';
  /** Lines between the columns. "auto" leaves it to the theme. */
  verticalGridVisible?: 'auto' | 'enabled' | 'disabled';
  /** Columns as wide as their content needs, or, with "fixed", equally wide. */
  layout?: 'contentWidth' | 'fixed';
  /** Whether a row can be edited. All can when absent. */
  rowEditable?: RowTest<K, D> | null;
  /** Whether a row can be selected. All can when absent. */
  rowSelectable?: RowTest<K, D> | null;
  /** Whether a row stays in sight below the header while the others scroll on. None does when absent. */
  rowSticky?: RowTest<K, D> | null;
  /** Fills whole rows. */
  rowRenderer?: TableRenderer | null;
  /**
   * When rows are fetched: "loadAll" at once, "loadMoreOnScroll" as the user scrolls. "auto" does the latter for data
   * providers.
   */
  scrollPolicy?: 'auto' | 'loadMoreOnScroll' | 'loadAll';
  /** How many rows are read at once, and in which element the user scrolls. */
  scrollPolicyOptions?: TableScrollPolicyOptions;
  /** Follows the user, and scrolls the table when it is set. */
  scrollPosition?: TableScrollPosition<K>;
  /**
   * Whether the table may fetch rows to get to the row of a key. "auto" allows it for data that is there at once.
   * Where it may not, the index in the position counts.
   */
  scrollToKey?: 'auto' | 'always' | 'never';
  /** The selected rows and columns. */
  selected?: TableSelection<K>;
  /** The same as a list of ranges: of rows or, when none is selected, of columns. */
  selection?: SelectionRanges<K>;
  /** How many rows and columns can be selected. With "multiple" rows get boxes. */
  selectionMode?: Axes<'none' | 'single' | 'multiple'>;
  /** Whether one row or column at least is always selected. */
  selectionRequired?: boolean;
  /** The table's own texts, in place of those that come with the page's language. */
  translations?: TableTexts;

  onCurrentRowChanged?: PropertyChanged<RowPlace<K> | null>;
  onEditRowChanged?: PropertyChanged<RowPlace<K> | null>;
  onScrollPositionChanged?: PropertyChanged<TableScrollPosition<K>>;
  onSelectedChanged?: PropertyChanged<Required<TableSelection<K>>>;
  onSelectionChanged?: PropertyChanged<SelectionRanges<K>>;
  /** The first of the selected rows; both members are null when there is none. */
  onFirstSelectedRowChanged?: ReadOnlyPropertyChanged<FirstSelectedRow<K, D>>;

  /** Everything that was to be shown is there. */
  onZqReady?: Action<PlainRecord>;
  /** The user has sorted by a column. */
  onZqSort?: Action<{ header: string; direction: 'ascending' | 'descending' }>;
  /** The user has tapped a row, or pressed Enter on it. */
  onZqRowAction?: Action<{ context: { key: K; data: D; metadata: ItemMetadata<K> } }>;
  /** Preventing the event's default keeps the keyboard at the row where it is. */
  onZqBeforeCurrentRow?: Action<{
    currentRow: RowPlace<K> | null;
    previousCurrentRow: RowPlace<K> | null;
  }>;
  /**
   * Listeners of this and the next two events may ask for time: the table goes on once the promises that they hand to
   * `accept` are kept, and stays as it is if one breaks.
   */
  onZqBeforeRowEdit?: CancelableAction<RowEdit<K, D>>;
  /** `cancelEdit` tells that the user gives up. */
  onZqBeforeRowEditEnd?: CancelableAction<RowEdit<K, D> & { cancelEdit: boolean }>;
  /** The user adds the row in "addRowTemplate", or gives up. */
  onZqBeforeRowAddEnd?: CancelableAction<{ cancelAdd: boolean }>;
}

export interface TableMethods {
  /** Reads and makes all rows anew, such as after a change of a template. */
  refresh(): void;
  /** Makes one row anew from its data. False when the table has no data. */
  refreshRow(rowIndex: number): Promise<boolean>;
  /** The record of a row by its place; null when it isn't there. */
  getDataForVisibleRow(rowIndex: number): RowRecord | null;
  /**
   * A part of the table by its name for tests: "zq-table-cell" with `rowIndex` and `columnIndex`; "zq-table-header",
   * "zq-table-footer", "zq-table-sort-ascending" or "zq-table-sort-descending" with `index`.
   */
  getNodeBySubId(locator: SubIdLocator | null): Element | null;
  /** For tests: sorts by a column, or says why it can't. */
  _doSortHelper(columnKey: string, direction: 'ascending' | 'descending'): string | null;
  /** The name of the part that a node is in. */
  getSubIdByNode(node: Node, ignoreSortIcons?: boolean): SubIdLocator | null;
}

type Properties = OwnProperties<TableProps>;

/** What the table itself reads. */
export interface TableOptions extends ComponentOptions, Omit<Properties, 'data' | 'translations'> {
  translations: PlainRecord;
  /** Also one of the older data sources. */
  data: unknown;
  firstSelectedRow: FirstSelectedRow;
}
