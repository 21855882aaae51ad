import type { GridAxis } from 'zqs/zqgriddatasource';
import type { GridOptions } from '../element/grid-options';
import type { GridItem } from './grid-items';

/** A row or column that comes or has gone. The window takes in those that come afterwards. */
export interface AxisMove {
  axis: GridAxis;
  operation: 'insert' | 'delete';
  index: number;
  key: unknown;
  /** Whether a row that goes comes back at once in another place. */
  isMove: boolean;
}

/** What users can do with a grid beside looking at it. The engine tells each feature what happens. */
export interface GridFeature {
  /** An item has been painted, and lacks all that the feature shows on it. */
  dress?(item: GridItem): void;
  /** The element of an item is about to change or go. */
  leave?(item: GridItem): void;
  /** Rows or columns stand elsewhere in the page, with all that lies over them. */
  place?(): void;
  followMove?(move: AxisMove): void;
  /** All rows may stand elsewhere. */
  followReorder?(): void;
  /** Everything is there that can be seen. @param isFirst whether it is so for the first time with this data */
  settle?(isFirst: boolean): void;
  /** The page has set options. */
  followOptions?(options: Partial<GridOptions>): void;
  /** The grid leaves the page, or gets new data. */
  reset?(): void;
}
