import { TABMOD_ATTR } from 'zqs/zqattributes';
import { DomUtils } from 'zqs/zqdomutils';
import { FocusUtils } from 'zqs/zqfocusutils';
import { listenToDisabled } from 'zqs/zqmousepress';
import { services } from 'zqs/zqservices';
import { _DEFAULT_LAYER_ID, findOpenPopups, NEW_DEFAULT_LAYER_ID } from './layers/layer-tree';
import { getEvents, getOpenPopupLayer } from './layers/layers';
import { _OVERLAY_SELECTOR, FOCUS_WITHIN_CLASS, unmarkFocus } from './layers/modality';
import { getStatus, STATUS } from './popup-status';
import { SimpleTapRecognizer } from './tap-recognizer';

/** What an event means for a popup that closes by itself. */
export type Dismissal =
  /** It belongs to the popup, or a focus event is about to follow it. */
  | 'stay'
  | 'close'
  /** The focus has a new place already, which it must keep. */
  | 'closeWithoutFocus';

/** What happens in the popup, in those opened from it and in its launcher leaves it open. */
export function getDismissal(event: Event, popup: HTMLElement, launcher?: Element | null): Dismissal {
  const { target } = event;
  if (!(target instanceof Element)) return 'stay';
  // Of what happens in a shadow root, the target tells no more than where that root is.
  const isInLauncher = launcher?.contains(target) || event.composedPath().includes(launcher as Element);
  if (isInLauncher && launcher !== document.body) return 'stay';
  if (getOpenPopupLayer(popup)?.contains(target)) return 'stay';
  const taker = findFocusTaker(target);
  if (!taker) return 'close';
  // The field that loses the focus is to check its value before the popup goes.
  const isPress = ['mousedown', 'touchstart', 'pointerdown'].includes(event.type);
  return isPress && taker !== document.activeElement ? 'stay' : 'closeWithoutFocus';
}

/**
 * What an event means for a drawer. Its user often goes on in a dialog, in another drawer or at a message, and then in
 * the drawer again. Only who goes back to where it was opened is done with it.
 */
export function getDrawerDismissal(event: Event, drawer: HTMLElement, opener?: Element | null): Dismissal {
  const surface = event.target instanceof Element ? findSurface(event.target) : null;
  const isOrigin = surface?.contains(drawer) || (opener && surface?.contains(opener));
  return surface && !isOrigin ? 'stay' : getDismissal(event, drawer, opener);
}

/** What floats above the page around an element. */
function findSurface(element: Element): Element | null {
  const surface = element.closest(`#${_DEFAULT_LAYER_ID} > *, #${NEW_DEFAULT_LAYER_ID} > *`);
  // An overlay stands right before the layer that it belongs to.
  return isOverlay(surface) ? (surface as Element).nextElementSibling : surface;
}

/**
 * What gets the focus by a press: that on a button's text gives it to the button. The controls in the rows of a
 * collection take it as well, though Tab doesn't reach them.
 */
function findFocusTaker(pressed: Element): Element | null {
  let taker: Element | null = pressed;
  while (taker && !FocusUtils.isFocusable(taker)) taker = taker.parentElement;
  return taker?.matches(`[tabindex="-1"]:not([${TABMOD_ATTR}])`) ? null : taker;
}

/** Hands what may dismiss popups to all that are open, until the function that it gives is called. */
export function watchDismissals(): () => void {
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  document.addEventListener('mousedown', handlePress, options);
  listenToDisabled(handlePress, listening.signal);
  document.addEventListener('focus', handleFocus, options);
  document.addEventListener('click', handleClick, options);
  const taps = DomUtils.isTouchSupported() ? new SimpleTapRecognizer(handleTap) : undefined;
  return () => {
    listening.abort();
    taps?.destroy();
  };
}

function handlePress(event: Event): void {
  const { activeElement } = document;
  // What browsers make up after a tap has been answered with the tap.
  if (!DomUtils.isCompatibilityMouseEvent(event)) dismiss(event);
  // Neither may an overlay take the focus, nor the page what a popup that has just closed gave back.
  if (isOverlay(event.target) || document.activeElement !== activeElement) event.preventDefault();
}

/** What was tapped, until its click comes. */
let tapped: Element | undefined;

function handleTap(touchStart: Event, touchEnd: Event): void {
  tapped = isOverlay(touchStart.target) ? undefined : (touchStart.target as Element);
  // The click would go to what is behind the overlay, if that is gone by then.
  if (!tapped) touchEnd.preventDefault();
  dismiss(touchStart);
}

/** Some buttons keep the focus from coming to them, so nothing else tells that the user has gone on there. */
function handleClick(event: MouseEvent): void {
  const { target } = event;
  // Who double-clicks "OK" means it once, but the button still shows while all fades.
  if (event.detail > 1 && isClosing(target)) {
    event.preventDefault();
    event.stopPropagation();
  }
  if (tapped && target instanceof Element && !isOnlyAround(target, tapped)) dismiss(event);
  tapped = undefined;
}

function isClosing(target: EventTarget | null): boolean {
  const layers = findOpenPopups().filter((layer) => layer.contains(target as Node));
  return layers.some(
    ({ firstElementChild }) => getStatus(firstElementChild as HTMLElement) === STATUS.CLOSING,
  );
}

/**
 * Whether nobody means the target of a click: where the press has opened something under the finger, browsers give the
 * click to what is around both. A button whose icon gives way under the finger is meant.
 */
function isOnlyAround(clicked: Element, tapped: Element): boolean {
  return clicked !== tapped && clicked.contains(tapped) && !findFocusTaker(clicked);
}

function handleFocus(event: Event): void {
  markFocus(event.target);
  // Custom elements raise the focus of their inner parts again.
  if (event.target === document.activeElement) dismiss(event);
}

function dismiss(event: Event): void {
  const dismissAll = () => {
    for (const layer of findOpenPopups()) getEvents(layer).autoDismiss?.(event);
  };
  if (isOverlay(event.target)) dismissAll();
  else dismissBehind(dismissAll);
}

/** Whether surfaces close because their user goes on in the page behind them. */
let isPageUsed = false;

/** Closes surfaces whose user goes on in the page behind them. */
export function dismissBehind(dismiss: () => void): void {
  isPageUsed = true;
  try {
    dismiss();
  } finally {
    isPageUsed = false;
  }
}

/**
 * Lets the page know what is being typed in a surface before it is asked whether that may close. While the page itself
 * is pressed, its answer to the entry could move another row under the finger. Then the field tells when it is left.
 */
export function tellEntryInside(surface: Element): void {
  if (!isPageUsed) services.tellEntry?.(surface);
}

function isOverlay(target: EventTarget | null): boolean {
  return target instanceof Element && target.classList.contains(_OVERLAY_SELECTOR);
}

function markFocus(target: EventTarget | null): void {
  const layer = target instanceof Element ? target.closest(`#${_DEFAULT_LAYER_ID} > *`) : null;
  if (layer?.classList.contains(FOCUS_WITHIN_CLASS)) return;
  unmarkFocus();
  layer?.classList.add(FOCUS_WITHIN_CLASS);
}
