import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';

interface DataProviderMembers {
  fetchFirst?: unknown;
  getChildDataProvider?: unknown;
}

/** Tells data providers from the arrays that collection components also take: by their members, not their class. */
export class DataProviderFeatureChecker {
  static isDataProvider(value: unknown): value is TorvikDataProviders['list'] {
    return Boolean((value as DataProviderMembers | null | undefined)?.fetchFirst);
  }

  static isTreeDataProvider(value: unknown): value is TorvikDataProviders['tree'] {
    return Boolean((value as DataProviderMembers | null | undefined)?.getChildDataProvider);
  }
}

registerLegacyNamespaceProp('DataProviderFeatureChecker', DataProviderFeatureChecker);
