import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { ExpandAllKeySet, ExpandedKeySet } from './expanded-key-sets';
import { AllKeySetImpl, KeySetImpl } from './key-sets';

export { areKeyArraysEqual, type KeyArray, KeySet, KeySetUtils, type Keys } from './key-sets';
export { AllKeySetImpl, ExpandAllKeySet, ExpandedKeySet, KeySetImpl };

registerLegacyNamespaceProp('KeySetImpl', KeySetImpl);
registerLegacyNamespaceProp('AllKeySetImpl', AllKeySetImpl);
registerLegacyNamespaceProp('ExpandedKeySet', ExpandedKeySet);
registerLegacyNamespaceProp('ExpandAllKeySet', ExpandAllKeySet);
