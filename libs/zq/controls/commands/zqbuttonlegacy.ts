import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';

/** Kept for applications that test for the class. */
export class ButtonLegacy {}

registerLegacyNamespaceProp('ButtonLegacy', ButtonLegacy);
