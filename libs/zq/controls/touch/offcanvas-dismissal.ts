import { DomUtils } from 'zqs/zqdomutils';
import { listenToDisabled } from 'zqs/zqmousepress';
import { dismissBehind, getDrawerDismissal } from 'zqs/zqpopupcore';
import { getPressedKey } from 'zqs/zqpressedkey';
import { TouchGestures } from 'zqs/zqtouchgestures';
import { getEdge, getSide, type OffcanvasRecord } from './offcanvas-record';

/**
 * Finds out when the user is done with an open drawer: goes on elsewhere, pushes it back to its edge, or presses Escape.
 * @param opener what opened the drawer, which may close it by itself
 * @param isPanned whether fingers that push the drawer back are followed already
 * @returns ends the watch
 */
export function watchDismissals(
  drawer: HTMLElement,
  record: OffcanvasRecord,
  opener: Element | null,
  isPanned: boolean,
  dismiss: () => void,
): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  const handleEvent = (event: Event) => {
    const isInside =
      event.target instanceof Element && DomUtils.isLogicalAncestorOrSelf(drawer, event.target);
    if (isInside || getDrawerDismissal(event, drawer, opener) === 'stay') return;
    if (record.modality === 'modal') dismiss();
    else dismissBehind(dismiss);
  };
  if (record.autoDismiss !== 'none') {
    const types = DomUtils.isTouchSupported() ? ['mousedown', 'focus', 'touchstart'] : ['mousedown', 'focus'];
    const options = { capture: true, passive: true, signal };
    for (const type of types) document.documentElement.addEventListener(type, handleEvent, options);
    listenToDisabled(handleEvent, signal);
  }
  const handleKey = (event: KeyboardEvent) => {
    if (event.defaultPrevented || getPressedKey(event) !== 'Escape') return;
    event.preventDefault();
    dismiss();
  };
  drawer.addEventListener('keydown', handleKey, { signal });
  const gestures = isPanned ? undefined : followSwipes(drawer, record, dismiss);
  return () => {
    listening.abort();
    gestures?.destroy();
  };
}

/** A swipe over something in the drawer is meant for that. */
function followSwipes(drawer: HTMLElement, record: OffcanvasRecord, dismiss: () => void): TouchGestures {
  const side = getSide(getEdge(record, drawer));
  const scrolls = side === 'up' || side === 'down';
  return new TouchGestures(drawer, { swipe: side, scrolls }).on(`swipe${side}`, (gesture) => {
    if (gesture.srcEvent.target !== drawer || (scrolls && drawer.scrollTop > 0)) return;
    gesture.preventDefault();
    dismiss();
  });
}
