import { MODALITY, type Modality } from '../popup-options';
import { FRONT_CLASS, hideBackground } from './background';
import {
  _DEFAULT_LAYER_ID,
  createPresentation,
  getDefaultLayer,
  NEW_DEFAULT_LAYER_ID,
  postOrderVisit,
  VISIT_RESULT,
} from './layer-tree';
import { lockScrolling, unlockScrolling } from './scroll-lock';

/** The class of the overlay that stands before each modal layer and covers what is behind it. */
export const _OVERLAY_SELECTOR = 'zq-popup-overlay';

/** On a modal layer: the id of its overlay. */
export const _OVERLAY_ATTR = 'data-zq-overlay-id';

/** On the top-level layer that has the focus in it, which the theme may put before its neighbours. */
export const FOCUS_WITHIN_CLASS = 'zq-popup-focus-within';

const _MODALITY_DATA = new WeakMap<HTMLElement, Modality | undefined>();
/** By modal layer, what shows again all that is behind it. */
const backgrounds = new WeakMap<HTMLElement, () => void>();

export function applyModality(layer: HTMLElement, modality?: Modality): void {
  if (_MODALITY_DATA.has(layer) && _MODALITY_DATA.get(layer) === modality) return;
  _MODALITY_DATA.set(layer, modality);
  if (modality !== MODALITY.MODAL) {
    endModality(layer);
    return;
  }
  lockScrolling(layer);
  addOverlay(layer);
  unmarkFocus();
  const earlierNews = getDefaultLayer().querySelectorAll(`.${FRONT_CLASS}`);
  for (const front of earlierNews) front.classList.remove(FRONT_CLASS);
  for (const element of [layer, ...getDialogs(layer)]) element.setAttribute('aria-modal', 'true');
  backgrounds.set(layer, hideBackground(layer));
}

/** Gives back all that a modal layer holds of the page. */
export function endModality(layer: HTMLElement): void {
  getOverlay(layer)?.remove();
  layer.removeAttribute(_OVERLAY_ATTR);
  for (const element of [layer, ...getDialogs(layer)]) element.removeAttribute('aria-modal');
  unlockScrolling(layer);
  backgrounds.get(layer)?.();
  backgrounds.delete(layer);
}

/** The layer has no role, so what stands in it says that it is modal, too. */
function getDialogs(layer: HTMLElement): Iterable<Element> {
  return layer.querySelectorAll(':scope > [role$="dialog"]');
}

function addOverlay(layer: HTMLElement): void {
  const overlay = createPresentation(`${layer.id}_overlay`, `${_OVERLAY_SELECTOR} ${layer.className}`);
  layer.before(overlay);
  layer.setAttribute(_OVERLAY_ATTR, overlay.id);
}

export function getOverlay(layer: HTMLElement): Element | null {
  const id = layer.getAttribute(_OVERLAY_ATTR);
  return id ? document.getElementById(id) : null;
}

/** Called when the focus has left all popups, or goes to another one. */
export function unmarkFocus(): void {
  getDefaultLayer().querySelector(`.${FOCUS_WITHIN_CLASS}`)?.classList.remove(FOCUS_WITHIN_CLASS);
}

export function hasModalDialogOpen(): boolean {
  return getDefaultLayer().querySelector(`:scope > .${_OVERLAY_SELECTOR}`) !== null;
}

/** Whether no modal layer covers the element. */
export function isAboveTopModalLayer(element: Element): boolean {
  const layer = getTopModalLayer();
  if (!layer || element.closest(`.${FRONT_CLASS}`)) return true;
  const isFloating = element.closest(`#${_DEFAULT_LAYER_ID}, #${NEW_DEFAULT_LAYER_ID}`) !== null;
  const isAfter = layer.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING;
  return isFloating && Boolean(isAfter);
}

export function getTopModalLayer(): HTMLElement | undefined {
  let top: HTMLElement | undefined;
  postOrderVisit(getDefaultLayer(), (layer) => {
    if (_MODALITY_DATA.get(layer) !== MODALITY.MODAL) return VISIT_RESULT.ACCEPT;
    top = layer;
    return VISIT_RESULT.COMPLETE;
  });
  return top;
}
