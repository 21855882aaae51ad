import { keepAwaitedFocus } from 'zqs/zqcustomelement-utils';
import { DomUtils } from 'zqs/zqdomutils';
import { FocusUtils } from 'zqs/zqfocusutils';
import { getFocusableElementsInNode } from 'zqs/zqkeyboardfocus-utils';
import { getPressedKey } from 'zqs/zqpressedkey';
import { getOpenPopupLayer } from './layers/layers';
import { getFocusTarget } from './popup-launcher';

/** Where the focus goes when a popup has opened. */
export type InitialFocus = 'auto' | 'none' | 'firstFocusable' | 'popup';

/** The focus goes into modal popups alone. There a touch device doesn't bring up its keyboard by itself. */
export function deriveInitialFocus(
  initialFocus: InitialFocus,
  isModal: boolean,
): Exclude<InitialFocus, 'auto'> {
  if (initialFocus !== 'auto') return initialFocus;
  if (!isModal) return 'none';
  return DomUtils.isTouchSupported() ? 'popup' : 'firstFocusable';
}

/**
 * Whether the user has gone to something in an open popup, or to what floats above that. Until then the focus is with
 * the layer of a modal one, and a press beside all fields leads it to the popup itself.
 */
export function isUserInside(popup: HTMLElement): boolean {
  const { activeElement } = document;
  const layer = getOpenPopupLayer(popup);
  return activeElement !== layer && activeElement !== popup && Boolean(layer?.contains(activeElement));
}

/**
 * Lets Tab go to a text that is longer than its place and holds nothing to go to, so that the arrow keys scroll it.
 * @param otherwise the tab index of any other text. Default: none
 */
export function letKeysScroll(scroller: HTMLElement, otherwise?: number): void {
  const isLong = scroller.scrollHeight > scroller.clientHeight;
  if (isLong && getFocusableElementsInNode(scroller).length === 0) scroller.tabIndex = 0;
  else if (otherwise !== undefined) scroller.tabIndex = otherwise;
  else scroller.removeAttribute('tabindex');
}

/** Moves the focus into what opens, to the first of these that takes it: what asks for the focus may be disabled. */
export function focusInside(
  container: HTMLElement,
  candidates: readonly HTMLElement[],
  options?: FocusOptions,
): void {
  for (const candidate of candidates) {
    candidate.focus(options);
    if (FocusUtils.containsFocus(container)) break;
  }
  keepAwaitedFocus(container);
}

/** Keeps Tab inside what covers the page: from one end it goes to the other. */
export function wrapTab(event: KeyboardEvent, container: HTMLElement): void {
  if (getPressedKey(event) !== 'Tab') return;
  const { isFirstActiveElement, isLastActiveElement } = FocusUtils;
  const isAtEnd = event.shiftKey ? isFirstActiveElement(container) : isLastActiveElement(container);
  // The container itself may have the focus, or there may be nothing else that could.
  if (isAtEnd || document.activeElement === container) enterByTab(event, container);
}

/** Has Tab go to the first stop in the container, and backwards to the last one. */
export function enterByTab(event: KeyboardEvent, container: HTMLElement): void {
  const { getFirstTabStop, getLastTabStop } = FocusUtils;
  const next = event.shiftKey ? getLastTabStop(container) : getFirstTabStop(container);
  next?.focus();
  event.preventDefault();
}

/**
 * Lets Tab leave a popup as if its content stood right behind its launcher, though the two are far apart in the page.
 */
export function tabToLauncher(event: KeyboardEvent, popup: HTMLElement, launcher: HTMLElement): void {
  if (getPressedKey(event) !== 'Tab') return;
  const isAtStart = document.activeElement === popup || FocusUtils.isFirstActiveElement(popup);
  const isBack = event.shiftKey && isAtStart;
  // A text has no last stop, but may have been pressed. What stands in a shadow root can't be found from here.
  const isText = !document.activeElement?.shadowRoot && !FocusUtils.getLastTabStop(popup);
  const isAtEnd = isText || FocusUtils.isLastActiveElement(popup);
  if (!isBack && (event.shiftKey || !isAtEnd)) return;
  getFocusTarget(launcher)?.focus();
  // Forwards the browser goes on from the launcher to what comes after it.
  if (isBack) event.preventDefault();
}

/** The way in for that: from the launcher Tab goes on to the content. */
export function tabIntoPopup(event: KeyboardEvent, content: HTMLElement, launcher: HTMLElement): void {
  if (getPressedKey(event) !== 'Tab' || event.shiftKey) return;
  if (document.activeElement !== launcher && !FocusUtils.isLastActiveElement(launcher)) return;
  const first = FocusUtils.getFirstTabStop(content);
  if (!first) return;
  first.focus();
  event.preventDefault();
}
