import config from '../../config';
import type { DataSetAttribute, ItemList } from '../records';
import { expectItems, makePath, sendRequest } from './commonRest';

/** Reads which attributes the machines of a type have. */
export class DataSetsREST {
  static readonly ASSOCIATIONS_URL = config.ASSOCIATIONS_URL;

  /** @param url address of the data sets */
  constructor(private readonly url: string) {}

  async getDataSetAttributes(
    machineTypeId: string,
    organizationId: string,
  ): Promise<ItemList<DataSetAttribute>> {
    const query = organizationId ? { organization: organizationId } : undefined;
    return expectItems(sendRequest('GET', this.url + makePath(machineTypeId, 'attributes'), { query }));
  }
}
