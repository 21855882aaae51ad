/*
 * Gathers the helpers for focus, keys, styles, events and platform checks into one object, so that
 * collection components need a single import. Most members are handed through from other modules;
 * the rest are small questions about the provider or the browser. Because several modules are
 * spread into the object, a later member silently replaces an earlier one of the same name.
 */
import { handleActionablePrevTab, handleActionableTab } from 'zqs/zqactionablemode';
import { TABMOD_ATTR } from 'zqs/zqattributes';
import { AgentUtils } from 'zqs/zqcore-base';
import * as keyboardFocus from 'zqs/zqkeyboardfocus-utils';
import type { DataProvider } from '../contract/data-provider';
import { areKeySetsEqual } from '../keys/key-sets';
import * as focus from './collection-focus';
import { KEYBOARD_KEYS, keyPredicates } from './collection-keys';
import * as styles from './collection-styles';
import { getEventDetail } from './event-detail';

const { BROWSER, OS } = AgentUtils;
/**
 * Asks for the agent at each call instead of when the module loads. True if the browser is one of
 * those named.
 */
const isBrowser = (...browsers: string[]) => browsers.includes(AgentUtils.getAgentInfo().browser);
const isSystem = (...systems: string[]) => systems.includes(AgentUtils.getAgentInfo().os);

/** What list, table, grid and tree components share. */
export const DataCollectionUtils = {
  ...focus,
  handleActionableTab,
  handleActionablePrevTab,
  ...keyPredicates,
  ...styles,
  areKeySetsEqual,
  getEventDetail,
  getFocusableElementsInNode: keyboardFocus.getFocusableElementsInNode,
  getActionableElementsInNode: keyboardFocus.getActionableElementsInNode,
  disableAllFocusableElements: keyboardFocus.disableAllFocusableElements,
  enableAllFocusableElements: keyboardFocus.enableAllFocusableElements,
  disableElement: keyboardFocus.disableElement,

  _DATA_ZQ_TABMOD: TABMOD_ATTR,
  KEYBOARD_KEYS,
  /** After so many fetches that still leave the viewport unfilled, a collection warns that it has no height. */
  CHECKVIEWPORT_THRESHOLD: 3,

  /** Whether the provider's iterators must not be asked again once they are done. */
  isIterateAfterDoneNotAllowed(dataProvider: DataProvider): boolean {
    // A provider that doesn't state the capability gives undefined here, which counts as allowed.
    return dataProvider.getCapability('fetchFirst')?.iterateAfterDone === 'notAllowed';
  },

  // Looks for the function without calling it, and works where there is no window.
  isRequestIdleCallbackSupported: () => 'requestIdleCallback' in globalThis,
  isMac: () => isSystem(OS.MAC),
  isWindows: () => isSystem(OS.WINDOWS),
  isMobileTouchDevice: () => isSystem(OS.IOS, OS.ANDROID, OS.WINDOWSPHONE),
  isSafari: () => isBrowser(BROWSER.SAFARI),
  // Goes by the browser's name and not by its engine, so the answer is the same as that of
  // isSafari().
  isWebkit: () => isBrowser(BROWSER.SAFARI),
  // Edge counts here only under its Chromium name; isEdge() is true for the other one, so the two
  // never hold together.
  isBlink: () => isBrowser(BROWSER.CHROME, BROWSER.EDGE_CHROMIUM),
  isIE: () => isBrowser(BROWSER.IE),
  isEdge: () => isBrowser(BROWSER.EDGE),
  isFirefox: () => isBrowser(BROWSER.FIREFOX),
  getBrowserVersion: () => AgentUtils.getAgentInfo().browserVersion,
};
