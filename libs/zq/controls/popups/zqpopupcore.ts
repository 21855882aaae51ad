/** The layers, positions and helpers of all that floats above the page. */
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import $ from 'zqs/zqjquery';
import { services } from 'zqs/zqservices';
import { hideBackground } from './background';
import { findOpenVPopups, getLayerHost } from './layer-host';
import { findOpenPopups } from './layer-tree';
import { getPlaceholder } from './layers';
import { isAboveTopModalLayer } from './modality';
import { PopupService } from './popup-service';
import { getStatus, STATUS } from './popup-status';
import { PositionUtils } from './position-utils';
import { lockScrolling, unlockScrolling } from './scroll-lock';
import { ZOrderUtils } from './zorder-utils';

export { bringToFront } from './bring-to-front';
export { type Dismissal, getDismissal } from './dismissal';
export { FloatingWidget } from './floating-widget';
export { type FocusRegion, focusRegions } from './focus-regions';
export {
  closeLayerHost,
  findOpenVPopups,
  getLayerHost,
  getPopupServiceOptions,
  openLayerHost,
} from './layer-host';
export { PopupLiveRegion } from './live-region';
export { placeApart } from './place-apart';
export { placePopup } from './place-popup';
export { wrapTab } from './popup-focus';
export { type ElementOrCollection, type PopupEvents, type PopupOptions, toElement } from './popup-options';
export type { PopupStatus } from './popup-status';
export type {
  Alignment,
  AnyPosition,
  Point,
  PopupPosition,
  PositionFeedback,
  StringPosition,
} from './position';
export { POSITION_METADATA } from './position-metadata';
export { PopupSkipLink, type SkipLinkOptions } from './skip-link';
export { VPopup, type VPopupProps } from './vdom-popup';
export { type Operation, PopupWhenReadyMediator } from './when-ready';
export { PopupService, PositionUtils, ZOrderUtils };

services.popups = {
  findOpenPopups: () => findOpenPopups().map((layer) => $(layer)),
  findOpenVPopups,
  getLayerHost,
  getPlaceholder,
  hideBackground,
  isAboveTopModalLayer,
  isOpen: (popup) => getStatus(popup as JQuery<HTMLElement>) === STATUS.OPEN,
  lockScrolling,
  unlockScrolling,
};

registerLegacyNamespaceProp('PopupService', PopupService);
registerLegacyNamespaceProp('ZOrderUtils', ZOrderUtils);
registerLegacyNamespaceProp('PositionUtils', PositionUtils);
