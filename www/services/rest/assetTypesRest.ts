/*
 * Reads the list of machine types under `Launcher.QUILLON_PREFIX`, and rejects an answer whose
 * `items` is no array.
 */
import { Launcher } from '../../launcher';
import type { AssetType, ItemList } from '../records';
import { CommonRest, expectItems } from './commonRest';

export class AssetTypesREST extends CommonRest {
  constructor() {
    super(Launcher.QUILLON_PREFIX);
  }

  getAssetTypes(): Promise<ItemList<AssetType>> {
    return expectItems(this.send('GET', ['assetTypes']));
  }
}
