/**
 * Every open popup lies in a layer of its own, and the layers form a tree in the page: a later layer stands above an
 * earlier one, and a nested layer above the one around it.
 */
import { SURROGATE_ATTR } from 'zqs/zqattributes';

export const _DEFAULT_LAYER_ID = 'zq-popup-layers';

/** The host of the floating content of all virtual-DOM elements that lie in no popup. It stands above the layers. */
export const NEW_DEFAULT_LAYER_ID = 'zq-root-layer-host';

/** How a visitor answers. */
export const VISIT_RESULT = {
  ACCEPT: 'accept',
  /** The rest of this level is left out and, in pre-order, what the layer contains. */
  REJECT: 'reject',
  /** The visit has found what it looked for. */
  COMPLETE: 'complete',
} as const;

export type VisitResult = (typeof VISIT_RESULT)[keyof typeof VISIT_RESULT];

/** @param level 0 for the layers directly inside the one where the visit starts */
export type LayerVisitor = (layer: HTMLElement, level: number) => VisitResult;

type Traversal = 'preOrder' | 'postOrder';

/** The layer that holds all others. */
export function getDefaultLayer(): HTMLElement {
  const existing = document.getElementById(_DEFAULT_LAYER_ID);
  if (existing) return existing;
  const layer = createPresentation(_DEFAULT_LAYER_ID);
  document.body.prepend(layer);
  return layer;
}

export function createPresentation(id: string, classes?: string): HTMLElement {
  const element = document.createElement('div');
  element.id = id;
  if (classes) element.className = classes;
  element.setAttribute('role', 'presentation');
  return element;
}

/** The innermost layer around the launcher. */
export function getFirstAncestorLayer(launcher?: Element | null): HTMLElement {
  return launcher?.closest<HTMLElement>(`[${SURROGATE_ATTR}]`) ?? getDefaultLayer();
}

/** Visits the layers inside a layer from the top down, each before those that it contains. */
export function preOrderVisit(layer: Element, visitor: LayerVisitor): VisitResult {
  return visit(layer, visitor, 'preOrder', 0);
}

/** Visits the layers inside a layer strictly from the top down. */
export function postOrderVisit(layer: Element, visitor: LayerVisitor): VisitResult {
  return visit(layer, visitor, 'postOrder', 0);
}

function visit(layer: Element, visitor: LayerVisitor, traversal: Traversal, level: number): VisitResult {
  const { ACCEPT, REJECT, COMPLETE } = VISIT_RESULT;
  // A list of its own, since visitors may close what they visit.
  const nestedLayers = [...layer.children].filter((child) => child.hasAttribute(SURROGATE_ATTR)).reverse();
  for (const nested of nestedLayers as HTMLElement[]) {
    const early = traversal === 'preOrder' ? visitor(nested, level) : ACCEPT;
    if (early !== ACCEPT) return early === REJECT ? ACCEPT : early;
    if (visit(nested, visitor, traversal, level + 1) === COMPLETE) return COMPLETE;
    const late = traversal === 'postOrder' ? visitor(nested, level) : ACCEPT;
    if (late !== ACCEPT) return late === REJECT ? ACCEPT : late;
  }
  return ACCEPT;
}

/** The layers of all open popups from the top down. The popup is the first child of its layer. */
export function findOpenPopups(): HTMLElement[] {
  const layers: HTMLElement[] = [];
  postOrderVisit(getDefaultLayer(), (layer) => {
    layers.push(layer);
    return VISIT_RESULT.ACCEPT;
  });
  return layers;
}
