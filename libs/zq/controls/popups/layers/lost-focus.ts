import { getPressedKey } from 'zqs/zqpressedkey';
import { enterByTab } from '../popup-focus';
import { getDefaultLayer } from './layer-tree';
import { getTopModalLayer, isAboveTopModalLayer } from './modality';

/**
 * The focus is nowhere once what had it is disabled or gone, such as a button that saves. The keys that lead on from
 * there go to the modal popup that covers the page, until the function that this gives is called.
 */
export function watchLostFocus(): () => void {
  const listening = new AbortController();
  document.addEventListener('keydown', handleKey, { capture: true, signal: listening.signal });
  document.addEventListener('keyup', returnFocus, { capture: true, signal: listening.signal });
  return () => listening.abort();
}

const getPopup = () => getTopModalLayer()?.firstElementChild as HTMLElement | undefined;

/** Tab leads to the page behind where a frame ends the popup, since that keeps its keys to itself. */
function returnFocus(event: KeyboardEvent): void {
  const popup = getPopup();
  if (!popup || getPressedKey(event) !== 'Tab') return;
  const target = event.target as Element;
  if (isAboveTopModalLayer(target) || !target.closest('[aria-hidden="true"]')) return;
  // A box of another library is hidden with the page, but may float above all layers.
  const { left, top, width, height } = target.getBoundingClientRect();
  const stack = document.elementsFromPoint(left + width / 2, top + height / 2);
  const layers = getDefaultLayer();
  const uppermost = stack.findIndex((element) => layers.contains(element));
  if (!stack.slice(0, uppermost).some((element) => element.contains(target))) enterByTab(event, popup);
}

function handleKey(event: KeyboardEvent): void {
  const popup = getPopup();
  if (!popup || event.target !== document.body) return;
  const key = getPressedKey(event);
  if (key === 'Tab') enterByTab(event, popup);
  else if (key === 'Escape') {
    event.stopPropagation();
    if (!popup.dispatchEvent(new KeyboardEvent(event.type, event))) event.preventDefault();
  }
}
