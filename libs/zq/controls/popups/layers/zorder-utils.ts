/*
 * Gathers the layer, modality, status and event helpers in one object that holds no state of its
 * own; three lookups are wrapped to unpack their argument with `toElement`, the others are passed
 * on unchanged.
 */
import { SURROGATE_ATTR } from 'zqs/zqattributes';
import { type ElementOrCollection, toElement } from '../popup-options';
import { getStatus, STATUS, setStatus } from '../popup-status';
import {
  _DEFAULT_LAYER_ID,
  findOpenPopups,
  getDefaultLayer,
  getFirstAncestorLayer,
  postOrderVisit,
  preOrderVisit,
  VISIT_RESULT,
} from './layer-tree';
import { applyEvents, getEvents, getOpenPopupLayer } from './layers';
import {
  _OVERLAY_ATTR,
  _OVERLAY_SELECTOR,
  applyModality,
  hasModalDialogOpen,
  isAboveTopModalLayer,
} from './modality';

/** The layers of the open popups. Popups and launchers may be elements or collections; layers are elements. */
export const ZOrderUtils = {
  STATUS,
  VISIT_RESULT,
  _DEFAULT_LAYER_ID,
  _OVERLAY_ATTR,
  _OVERLAY_SELECTOR,
  _SURROGATE_ATTR: SURROGATE_ATTR,
  applyEvents,
  applyModality,
  findOpenPopups,
  getDefaultLayer,
  getEvents,
  // A missing launcher and an empty collection both arrive as undefined.
  getFirstAncestorLayer: (launcher?: ElementOrCollection | null) =>
    getFirstAncestorLayer(toElement(launcher)),
  // Of a collection only the first element counts.
  getOpenPopupLayer: (popup: ElementOrCollection) => getOpenPopupLayer(toElement(popup)),
  getStatus,
  hasModalDialogOpen,
  isAboveTopModalLayer,
  // Asks for a layer, not for `STATUS.OPEN`, so a popup that is still opening or closing counts as
  // open too.
  isPopupOpen: (popup: ElementOrCollection) => getOpenPopupLayer(toElement(popup)) !== undefined,
  postOrderVisit,
  preOrderVisit,
  setStatus,
};
