/*
 * Serves pages straight from an array in memory, which is held by reference, so the size and the
 * rows are those it has at the moment of each call.
 */
import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import type { SizeConfidence } from '../../contract/zqpagingmodel';
import { WindowPagingSource } from './page-window';

/** Shows a list of rows page by page. */
export class ArrayPagingDataSource<D = unknown> extends WindowPagingSource<D> {
  declare data: D[];

  constructor(data: D[]) {
    super(data);
  }

  override Init(data: D[]): void {
    super.Init();
    this.data = data;
  }

  override totalSize(): number {
    return this.data.length;
  }

  override totalSizeConfidence(): SizeConfidence {
    return 'actual';
  }

  /**
   * `end` is exclusive and may lie past the last row: of 5 rows, 3 to 6 gives two.
   */
  override async _readWindow(start: number, end: number): Promise<D[]> {
    return this.data.slice(start, end);
  }
}
ZqObject.createSubclass(ArrayPagingDataSource, WindowPagingSource, 'zq.ArrayPagingDataSource');

registerLegacyNamespaceProp('ArrayPagingDataSource', ArrayPagingDataSource);

export default ArrayPagingDataSource;
