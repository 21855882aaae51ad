import './table-widget';

export type {
  FirstSelectedRow,
  RowDragOptions,
  RowEdit,
  RowPlace,
  RowRecord,
  SelectionRange,
  SelectionRanges,
  TableColumn,
  TableDndOptions,
  TableMethods,
  TableProps,
  TableRenderer,
  TableScrollPolicyOptions,
  TableScrollPosition,
  TableSelection,
  TableTexts,
} from './table-options';
