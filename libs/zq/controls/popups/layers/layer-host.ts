import { BINDING_PROVIDER_ATTR, LOGICAL_PARENT } from 'zqs/zqattributes';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import type { Modality, PopupOptions } from '../popup-options';
import { PopupService } from '../popup-service';
import { _DEFAULT_LAYER_ID, NEW_DEFAULT_LAYER_ID } from './layer-tree';

const HOST_ID_PREFIX = '__v_layer_host_';

/** An element with floating content. It may name what the content stands at: an element or a point. */
interface HostedElement extends HTMLElement {
  anchorRef?: { current: unknown };
}

/** The id of an element's own host, which is made anew under the same id whenever it is needed. */
const V_LAYER_HOST_ID_REF = new WeakMap<HTMLElement, string>();

/**
 * The element that hosts the floating content of a virtual-DOM element. Inside a popup the content needs a host of its
 * own above that popup. All other elements share one.
 */
export function getLayerHost(element: HostedElement): HTMLElement {
  const id = V_LAYER_HOST_ID_REF.get(element) ?? `${HOST_ID_PREFIX}${ElementUtils.getUniqueId()}`;
  V_LAYER_HOST_ID_REF.set(element, id);
  const existing = document.getElementById(id);
  if (existing) return existing;
  const anchor = element.anchorRef?.current;
  const launcher = anchor instanceof HTMLElement ? anchor : element;
  return isInPopup(element) || isInPopup(launcher) ? openLayerHost(id, launcher) : getRootLayerHost();
}

function isInPopup(element: Element): boolean {
  return element.closest(`#${_DEFAULT_LAYER_ID}`) !== null;
}

function getRootLayerHost(): HTMLElement {
  const existing = document.getElementById(NEW_DEFAULT_LAYER_ID);
  if (existing) return existing;
  const host = createHost(NEW_DEFAULT_LAYER_ID);
  host.className = 'zq-root-layer-host';
  const defaultLayer = document.getElementById(_DEFAULT_LAYER_ID);
  if (defaultLayer) defaultLayer.after(host);
  else document.body.prepend(host);
  return host;
}

function createHost(id: string): HTMLElement {
  const host = document.createElement('div');
  host.id = id;
  host.setAttribute(BINDING_PROVIDER_ATTR, 'vdom');
  return host;
}

/** Opens a host above the popup around the launcher. It closes with that popup. */
export function openLayerHost(id: string, launcher?: HTMLElement, modality?: Modality): HTMLElement {
  const host = document.getElementById(id) ?? createHost(id);
  PopupService.getInstance().open({ ...getPopupServiceOptions(host, launcher), modality });
  return host;
}

/** Opens a host for a single surface, in which popups that are opened from the surface stand above it. */
export function openOwnLayerHost(modality: Modality, launcher?: HTMLElement): HTMLElement {
  return openLayerHost(`${HOST_ID_PREFIX}${ElementUtils.getUniqueId()}`, launcher, modality);
}

export function closeLayerHost(host: HTMLElement, launcher?: HTMLElement): void {
  PopupService.getInstance().closeImplicitly(getPopupServiceOptions(host, launcher));
  host.remove();
}

export function getPopupServiceOptions(host: HTMLElement, launcher?: HTMLElement): PopupOptions {
  return {
    popup: host,
    launcher,
    layerSelectors: 'zq-v-layer-host-layer',
    events: {
      // The surfaces in the host show and place themselves.
      beforeOpen() {},
      refresh: () => PopupService.getInstance().triggerOnDescendents(host, 'refresh'),
      close: () => closeLayerHost(host, launcher),
    },
  };
}

/** The layers of the floating surfaces in all hosts. Each tells what launched it. */
export function findOpenVPopups(): HTMLElement[] {
  const layers = document.querySelectorAll<HTMLElement>(
    `#${NEW_DEFAULT_LAYER_ID} > *, [id^="${HOST_ID_PREFIX}"] > *`,
  );
  return [...layers].filter((layer) => LOGICAL_PARENT in layer);
}
