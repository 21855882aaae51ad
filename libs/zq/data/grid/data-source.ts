import { EventSource, registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';

/** The base of what the data grid reads, and of all older data sources: they answer requests, and tell of changes through events. */
export abstract class DataSource extends EventSource {
  override Init(..._parameters: unknown[]): void {
    super.Init();
  }
}
ZqObject.createSubclass(DataSource, EventSource, 'zq.DataSource');

registerLegacyNamespaceProp('DataSource', DataSource);
