import type { Item } from '../contract/data-provider';
import type { NestedHeader, ParsedHeader } from './nested-headers';

/** Attribute names, or a function that chooses them by the first row. */
export type AttributesOption<K, D> = string[] | ((firstRow: Item<K, D>) => string[]);

type Headers = NestedHeader[] | string[];
/** "attributeName" stands for the names of the attributes. */
export type HeadersOption = Headers | ((columns: string[]) => Headers) | 'attributeName';
type RowLabelsOption = unknown[] | ((attributes: string[]) => unknown[]) | 'attributeName';
type ColumnLabelsOption = unknown[] | ((headers: ParsedHeader[]) => unknown[]);

export interface RowDataGridProviderOptions<K = unknown, D = unknown> {
  /** Which attributes the rows' headers and cells show. The cells show all that the headers don't when absent. */
  columns?: {
    rowHeader?: AttributesOption<K, D>;
    rowEndHeader?: AttributesOption<K, D>;
    databody?: AttributesOption<K, D>;
  };
  columnHeaders?: { column?: HeadersOption; columnEnd?: HeadersOption };
  headerLabels?: {
    row?: RowLabelsOption;
    rowEnd?: RowLabelsOption;
    column?: ColumnLabelsOption;
    columnEnd?: ColumnLabelsOption;
  };
}

/** Reads an option that may be given as a function. */
export function getFromOptions<T, A>(
  option: T | ((argument: A) => T) | undefined,
  argument: A,
): T | undefined {
  return typeof option === 'function' ? (option as (argument: A) => T)(argument) : option;
}
