import { _DEFAULT_LAYER_ID, NEW_DEFAULT_LAYER_ID } from './layer-tree';

const HIDDEN = 'aria-hidden';
/** What tells people of changes must reach them also while they work in a dialog. */
const LIVE = '[aria-live], [role="alert"], [role="log"], [role="status"]';

/** On a layer with news, which stands before the modal ones that were there already. */
export const FRONT_CLASS = 'zq-popup-front';

/** The elements behind which all is hidden. Only the uppermost counts, since it covers the others. */
const fronts = new Set<Element>();
/** What is hidden now, with its own value of the attribute. */
const hiddenElements = new Map<Element, string | null>();

/**
 * Hides from assistive technology all that lies behind an element, until the function that it gives is called. Live
 * regions and what floats above the element stay.
 */
export function hideBackground(front: Element): () => void {
  fronts.add(front);
  updateBackground();
  return () => {
    if (fronts.delete(front)) updateBackground();
  };
}

export function updateBackground(): void {
  for (const [element, value] of hiddenElements) {
    if (value === null) element.removeAttribute(HIDDEN);
    else element.setAttribute(HIDDEN, value);
  }
  hiddenElements.clear();
  for (let on: Element | null = getTopFront(); on && on !== document.body; on = on.parentElement) {
    for (const sibling of on.parentElement?.children ?? []) {
      if (sibling !== on && !isExempt(sibling, on)) hide(sibling);
    }
  }
}

function hide(element: Element): void {
  const value = element.getAttribute(HIDDEN);
  // What hides itself, such as a closed popup, may show itself meanwhile.
  if (value === 'true') return;
  hiddenElements.set(element, value);
  element.setAttribute(HIDDEN, 'true');
}

/** Layers stand above the page, and later ones above earlier ones. */
function getTopFront(): Element | null {
  const inLayers = [...fronts].filter((front) => front.closest(`#${_DEFAULT_LAYER_ID}`));
  const candidates = inLayers.length > 0 ? inLayers : [...fronts];
  return candidates.reduce<Element | null>((top, front) => (top && isBehind(front, top) ? top : front), null);
}

function isBehind(element: Element, other: Element): boolean {
  return Boolean(element.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING);
}

function isExempt(sibling: Element, on: Element): boolean {
  if (sibling.id === NEW_DEFAULT_LAYER_ID || sibling.matches(LIVE)) return true;
  const isLayer = sibling.closest(`#${_DEFAULT_LAYER_ID}`) !== null;
  const isAbove = isBehind(on, sibling) || sibling.classList.contains(FRONT_CLASS);
  return isLayer && sibling.id !== _DEFAULT_LAYER_ID && isAbove;
}
