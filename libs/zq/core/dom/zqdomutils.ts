import { AgentUtils } from '../base/agent-utils';
import { getPlainFocusHandlers, makeFocusable } from '../input/focus-highlight';
import '../input/number-marking';
import '../input/press-focus';
import '../input/text-marking';
import {
  isChromeEvent,
  isCompatibilityMouseEvent,
  isMainPress,
  isMetaKeyPressed,
  isTouchSupported,
  PRESS_HOLD_THRESHOLD,
  recentPointer,
  recentTouchEnd,
  recentTouchStart,
} from '../input/user-input';
import { whenDocumentReady } from '../page/zqbootstrap';
import {
  findLauncher,
  getLogicalParent,
  isAncestor,
  isAncestorOrSelf,
  isLogicalAncestorOrSelf,
  setLogicalParent,
} from './ancestry';
import {
  _cleanElementHtml,
  _LEGAL_ATTRIBUTES,
  _LEGAL_ELEMENTS,
  cleanHtml,
  isHTMLContent,
  toLinkAddress,
  toMediaAddress,
  validateURL,
} from './clean-html';
import './move-before';
import { addResizeListener, removeResizeListener } from './resize-listeners';
import { getCSSLengthAsFloat, getCSSLengthAsInt, getCSSTimeUnitAsMillis } from './style-values';

export type { FocusableOptions, FocusHandler } from '../input/focus-highlight';
export type { ResizeListener } from './resize-tracker';

/** The node that the binding library is taking out of the page just now. */
let _bindingCleanNode: Node | null | undefined;

/** Called by the binding layer with the node that its library cleans, and with nothing afterwards. */
function setInBindingCleanExternal(node?: Node | null): void {
  _bindingCleanNode = node;
}

/**
 * Takes the wrapper around an element away: the replaced element, in whose place the located one goes, or else
 * the parent, in whose place its children go. Leaves an element alone that is on its way out of the page.
 */
function unwrap(locator: JQuery, replaceLocator?: JQuery): void {
  if (_bindingCleanNode && _bindingCleanNode === locator[0]) return;
  if (replaceLocator) replaceLocator.replaceWith(locator);
  else locator.unwrap();
}

/** Dispatches an event on an element that may be disabled, which browsers keep some events from. */
function dispatchEvent(element: Element & { disabled?: boolean }, event: Event): void {
  const { disabled } = element;
  if (disabled) element.disabled = false;
  try {
    element.dispatchEvent(event);
  } finally {
    if (disabled) element.disabled = disabled;
  }
}

function getReadingDirection(): 'ltr' | 'rtl' {
  return document.dir === 'rtl' ? 'rtl' : 'ltr';
}

/**
 * The `scrollLeft` for a distance in pixels from the start edge: in right-to-left reading it is negative, save
 * on the two browsers that never followed.
 */
function calculateScrollLeft(offset: number): number {
  const { IE, EDGE } = AgentUtils.BROWSER;
  const { browser } = AgentUtils.getAgentInfo();
  return getReadingDirection() === 'rtl' && browser !== IE && browser !== EDGE ? -offset : offset;
}

/** @param offset pixels from the start edge, in either reading direction */
function setScrollLeft(element: Element, offset: number): void {
  element.scrollLeft = calculateScrollLeft(offset);
}

/** Whether a text from an application can be an event name or an item's id. */
function isValidIdentifier(text: unknown): text is string {
  return typeof text === 'string' && /^[A-Za-z][\w.:-]*$/.test(text);
}

function cancelOutsideTextFields(event: Event): void {
  if (!(event.target as Element).matches('input, textarea')) event.preventDefault();
}

/** In the web view of a hybrid app, keeps the native context menu to text fields. */
function _suppressNativeContextMenu(): void {
  const { classList } = document.body;
  if (!classList.contains('zq-hybrid') || classList.contains('zq-hybrid-show-context-menu')) return;
  document.body.addEventListener('contextmenu', cancelOutsideTextFields, true);
}
whenDocumentReady().then(_suppressNativeContextMenu);

/** What nearly every component needs of the page. */
export const DomUtils = {
  _cleanElementHtml,
  _LEGAL_ATTRIBUTES,
  _LEGAL_ELEMENTS,
  _suppressNativeContextMenu,
  addResizeListener,
  calculateScrollLeft,
  cleanHtml,
  dispatchEvent,
  findLauncher,
  getCSSLengthAsFloat,
  getCSSLengthAsInt,
  getCSSTimeUnitAsMillis,
  getLogicalParent,
  getPlainFocusHandlers,
  getReadingDirection,
  isAncestor,
  isAncestorOrSelf,
  isChromeEvent,
  isCompatibilityMouseEvent,
  isHTMLContent,
  isLogicalAncestorOrSelf,
  isMainPress,
  isMetaKeyPressed,
  isTouchSupported,
  isValidIdentifier,
  makeFocusable,
  PRESS_HOLD_THRESHOLD,
  recentPointer,
  recentTouchEnd,
  recentTouchStart,
  removeResizeListener,
  setInBindingCleanExternal,
  setLogicalParent,
  setScrollLeft,
  toLinkAddress,
  toMediaAddress,
  unwrap,
  validateURL,
};
