/** The layers, positions and helpers of all that floats above the page. */
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import $ from 'zqs/zqjquery';
import { services } from 'zqs/zqservices';
import { hideBackground } from './layers/background';
import { closeLayerHost, findOpenVPopups, getLayerHost, openOwnLayerHost } from './layers/layer-host';
import { findOpenPopups } from './layers/layer-tree';
import { getPlaceholder } from './layers/layers';
import { isAboveTopModalLayer } from './layers/modality';
import { lockScrolling, unlockScrolling } from './layers/scroll-lock';
import { ZOrderUtils } from './layers/zorder-utils';
import { PopupService } from './popup-service';
import { getStatus, STATUS } from './popup-status';
import { PositionUtils } from './position/position-utils';

export { type FocusRegion, focusRegions } from 'zqs/zqfocusregions';
export {
  type Dismissal,
  dismissBehind,
  getDismissal,
  getDrawerDismissal,
  tellEntryInside,
} from './dismissal';
export { FloatingWidget } from './floating-widget';
export { bringToFront } from './layers/bring-to-front';
export {
  closeLayerHost,
  findOpenVPopups,
  getLayerHost,
  getPopupServiceOptions,
  openLayerHost,
} from './layers/layer-host';
export { PopupLiveRegion } from './live-region';
export { focusInside, isUserInside, letKeysScroll, wrapTab } from './popup-focus';
export { type ElementOrCollection, type PopupEvents, type PopupOptions, toElement } from './popup-options';
export type { PopupStatus } from './popup-status';
export { placeApart } from './position/place-apart';
export { placePopup } from './position/place-popup';
export type {
  Alignment,
  AnyPosition,
  Point,
  PopupPosition,
  PositionFeedback,
  StringPosition,
} from './position/position';
export { POSITION_METADATA } from './position/position-metadata';
export { PopupSkipLink, type SkipLinkOptions } from './skip-link';
export { VPopup, type VPopupProps } from './vdom-popup';
export { type Operation, PopupWhenReadyMediator } from './when-ready';
/**
 * Exported from the local imports, since the registrations at the end need the same bindings.
 */
export { PopupService, PositionUtils, ZOrderUtils };

// Filled in when this module is evaluated, so code that reaches popups through `services` depends
// on the module having been imported first. Note that `openLayerHost` here is `openOwnLayerHost`,
// not the function this module exports as `openLayerHost`; the two names can't be swapped freely.
services.popups = {
  closeLayerHost,
  // Wraps each layer in a jQuery collection of its own, so callers get an array of collections and
  // not one collection of all layers.
  findOpenPopups: () => findOpenPopups().map((layer) => $(layer)),
  findOpenVPopups,
  getLayerHost,
  getPlaceholder,
  hideBackground,
  isAboveTopModalLayer,
  // True for the open status alone; a popup with any other status counts as not open. The cast
  // checks and converts nothing, so the caller must pass a jQuery collection.
  isOpen: (popup) => getStatus(popup as JQuery<HTMLElement>) === STATUS.OPEN,
  lockScrolling,
  openLayerHost: openOwnLayerHost,
  unlockScrolling,
};

// Registers the very objects exported above, so both ways of access share one `PopupService` and
// its state.
registerLegacyNamespaceProp('PopupService', PopupService);
registerLegacyNamespaceProp('ZOrderUtils', ZOrderUtils);
registerLegacyNamespaceProp('PositionUtils', PositionUtils);
