import { BINDING_PROVIDER_ATTR, SURROGATE_ATTR } from 'zqs/zqattributes';
import { bindWithPlace } from 'zqs/zqbindfloating';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import { services } from 'zqs/zqservices';
import { linkPlaceholder } from 'zqs/zqvdom-patch';
import { LAYER_LEVEL, MODALITY, type PopupEvents, type PopupOptions, toElement } from '../popup-options';
import { createPresentation, getDefaultLayer, getFirstAncestorLayer } from './layer-tree';
import { applyModality, endModality } from './modality';
import { lockScrolling } from './scroll-lock';

/** The layer of each open popup. */
const _LAYER_ID_DATA = new WeakMap<Node, HTMLElement>();
/** By open popup, what stands in its place. A popup that came from nowhere has none. */
const placeholders = new WeakMap<Node, HTMLElement>();

/** By layer, the callbacks of the popup's owner. */
const _EVENTS_DATA = new WeakMap<Element, PopupEvents>();

export function getEvents(layer: Element): PopupEvents {
  return _EVENTS_DATA.get(layer) ?? {};
}

export function applyEvents(layer: Element, events: PopupEvents): void {
  _EVENTS_DATA.set(layer, events);
}

export function getOpenPopupLayer(popup: Node): HTMLElement | undefined {
  return _LAYER_ID_DATA.get(popup);
}

/** The element that stands where an open popup stood. */
export function getPlaceholder(popup: Node): HTMLElement | undefined {
  return placeholders.get(popup);
}

/** Moves a popup into a new layer, in which it still belongs to its place in the page. */
export function addToAncestorLayer(options: PopupOptions): HTMLElement {
  const popup = toElement(options.popup);
  if (_LAYER_ID_DATA.has(popup)) throw new Error(`Torvik Popup is already open - id: ${popup.id}`);
  const { layerSelectors, layerLevel, modality } = options;
  const id = popup.id ? `${popup.id}_layer` : ElementUtils.getUniqueId();
  const layer = createPresentation(id, layerSelectors);
  // Measures the page, so it comes before anything changes there.
  if (modality === MODALITY.MODAL) lockScrolling(layer);

  const isTopLevel = layerLevel === LAYER_LEVEL.TOP_LEVEL;
  const ancestor = isTopLevel ? getDefaultLayer() : getFirstAncestorLayer(toElement(options.launcher));
  if (popup.isConnected) services.components?.subtreeDetached(popup);
  leavePlaceholder(popup, layer, options.customElement);
  _LAYER_ID_DATA.set(popup, layer);
  ancestor.append(layer);
  layer.append(popup);
  services.components?.subtreeAttached(popup);
  if (modality === MODALITY.MODAL && !options.leavesFocus) takeFocus(layer);
  applyModality(layer, modality);
  return layer;
}

/** What has the focus can't be hidden from assistive technology, not even once the focus has moved on. */
function takeFocus(layer: HTMLElement): void {
  layer.tabIndex = -1;
  layer.style.outline = 'none';
  layer.focus({ preventScroll: true });
}

function leavePlaceholder(popup: HTMLElement, layer: HTMLElement, isCustomElement = false): void {
  // A script may stand anywhere, also between the items of a list.
  const placeholder = document.createElement(isCustomElement ? 'zq-surrogate' : 'script');
  placeholder.id = `${layer.id}_surrogate`;
  placeholder.setAttribute(BINDING_PROVIDER_ATTR, 'none');
  // This makes it a layer.
  layer.setAttribute(SURROGATE_ATTR, placeholder.id);
  if (!popup.parentElement) return;
  placeholders.set(popup, placeholder);
  popup.after(placeholder);
  // Whoever binds or cleans its place doesn't find the popup there. A widget on a plain element ends by itself.
  if (isCustomElement) bindWithPlace(popup, placeholder);
  // The virtual-DOM library finds the popup that it has rendered.
  linkPlaceholder(placeholder, popup);
}

/** Takes a popup out of its layer and back to its place, or out of the page when its place is gone. */
export function removeFromAncestorLayer(popup: HTMLElement): void {
  const layer = _LAYER_ID_DATA.get(popup);
  if (!layer) return;
  const placeholder = placeholders.get(popup);
  endModality(layer);
  _LAYER_ID_DATA.delete(popup);
  placeholders.delete(popup);
  services.components?.subtreeDetached(popup);
  // Somebody may have taken the popup out of its layer.
  if (placeholder?.parentNode && popup.parentElement === layer) placeholder.replaceWith(popup);
  else placeholder?.remove();
  layer.remove();
  if (popup.isConnected) services.components?.subtreeAttached(popup);
}
