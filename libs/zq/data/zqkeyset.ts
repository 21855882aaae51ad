/*
 * Re-exports the key set classes and, on loading, registers the two expanded ones under their
 * legacy names.
 */
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { ExpandAllKeySet, ExpandedKeySet } from './expanded-key-sets';

export { AllKeySetImpl, type KeyArray, KeySet, KeySetImpl, KeySetUtils } from './key-sets';
export type { Keys } from './key-store';
/**
 * Imported first, since `export from` would give the calls below no local names.
 */
export { ExpandAllKeySet, ExpandedKeySet };

registerLegacyNamespaceProp('ExpandedKeySet', ExpandedKeySet);
registerLegacyNamespaceProp('ExpandAllKeySet', ExpandAllKeySet);
