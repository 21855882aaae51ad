import type { HeaderAxis } from './element/grid-options';

/** The style classes of a grid's parts, by what carries them. */
export const CLASSES = {
  databody: 'zq-datagrid-databody',
  /** What is scrolled: headers, cells and all. */
  scroller: 'zq-datagrid-scroller',
  /** The cells alone. */
  content: 'zq-datagrid-content',
  row: 'zq-datagrid-row',
  cell: 'zq-datagrid-cell',
  header: 'zq-datagrid-header',
  endheader: 'zq-datagrid-end-header',
  headercell: 'zq-datagrid-header-cell',
  endheadercell: 'zq-datagrid-end-header-cell',
  headerlabel: 'zq-datagrid-header-label',
  corner: 'zq-datagrid-corner',
  status: 'zq-datagrid-status',
  loadingicon: 'zq-datagrid-loading-icon',
  emptytext: 'zq-datagrid-empty-text',
  cleared: 'zq-datagrid-cleared',
  failure: 'zq-datagrid-failure',
  banded: 'zq-datagrid-banded',
  editable: 'zq-datagrid-editable',
  readOnly: 'zq-datagrid-read-only',
  cellEdit: 'zq-datagrid-cell-edit',
  hover: 'zq-hover',
  selected: 'zq-selected',
  cut: 'zq-datagrid-cut',
  drag: 'zq-datagrid-drag',
  drop: 'zq-datagrid-drop',
  sortIcon: 'zq-datagrid-sort-icon',
  sortascending: 'zq-datagrid-sort-ascending-icon',
  sortdescending: 'zq-datagrid-sort-descending-icon',
  sortdefault: 'zq-datagrid-sort-default-icon',
  disclosureIcon: 'zq-datagrid-disclosure-icon',
} as const;

/** On headers and labels, by their side. */
export const AXIS_CLASSES: Record<HeaderAxis, string> = {
  row: 'zq-datagrid-row-header',
  column: 'zq-datagrid-column-header',
  rowEnd: 'zq-datagrid-row-end-header',
  columnEnd: 'zq-datagrid-column-end-header',
};
