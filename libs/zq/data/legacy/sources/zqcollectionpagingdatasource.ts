import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import { type Collection, type Model, URLError } from 'zqs/zqmodel';
import type { SizeConfidence } from '../../contract/zqpagingmodel';
import { followEvents } from '../event-following';
import { countRecords, getSizeConfidence } from './collection-size';
import { WindowPagingSource } from './page-window';

// Apart from the class, so that nothing here holds the source.
const tellPageCount = (source: CollectionPagingDataSource) => source._turner.tellPageCount();

/** Shows the models of a collection page by page, as its server has them at the time. */
export class CollectionPagingDataSource extends WindowPagingSource<Model> {
  declare collection: Collection;

  constructor(collection: Collection) {
    super(collection);
  }

  override Init(collection: Collection): void {
    super.Init();
    this.collection = collection;
    followEvents(this, collection, { add: tellPageCount, remove: tellPageCount, reset: tellPageCount });
  }

  override totalSize(): number {
    return countRecords(this.collection);
  }

  override totalSizeConfidence(): SizeConfidence {
    return getSizeConfidence(this.collection);
  }

  override async _readWindow(start: number, end: number): Promise<Model[]> {
    const { collection } = this;
    const isBounded = Number.isFinite(end);
    try {
      // As a whole it may hold other models then, which concerns all who read it.
      const fillIn = collection.IsVirtual();
      await collection._read({ startIndex: start, fillIn, ...(isBounded && { fetchSize: end - start }) });
    } catch (error) {
      // A collection without an address has all its models already.
      if (!(error instanceof URLError)) throw error;
    }
    const isOpen = isBounded && collection.IsVirtual() && collection.totalResults < 0;
    const models = await collection.IterativeAt(start, isOpen ? end : Math.min(end, collection.length));
    return models.filter((model) => model !== null);
  }
}
ZqObject.createSubclass(CollectionPagingDataSource, WindowPagingSource, 'zq.CollectionPagingDataSource');

registerLegacyNamespaceProp('CollectionPagingDataSource', CollectionPagingDataSource);

export default CollectionPagingDataSource;
