/** The tag cloud. */
export { TagCloud } from './tag-cloud';
export { LumoTagCloudItem } from './tag-item';
export { LumoTagCloudKeyboardHandler } from './tag-keyboard';
export type * from './tag-options';
export { LumoTagCloudObjPeer } from './tag-peer';
export { LumoTagCloudLayoutUtils } from './tag-placement';
