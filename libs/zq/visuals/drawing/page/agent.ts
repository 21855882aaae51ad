import { AgentUtils } from 'zqs/zqcore-base';
import { ThemeUtils } from 'zqs/zqthemeutils';
import { Point } from '../geometry/point';
import type { LumoContext } from '../scene/rendering-context';

type Browser = 'chrome' | 'edge-chromium' | 'firefox' | 'safari' | 'unknown';
type Engine = 'blink' | 'gecko' | 'webkit' | 'unknown';
type System = 'android' | 'ios' | 'mac' | 'windows' | 'windowsphone' | 'other';

/** The focus ring's colour where neither the theme nor the platform names one. */
const FOCUS_COLOR_DEFAULT = '#0a66b0';

const ENGINES: Record<Browser, Engine> = {
  chrome: 'blink',
  'edge-chromium': 'blink',
  firefox: 'gecko',
  safari: 'webkit',
  unknown: 'unknown',
};

function readBrowser(): Browser {
  const { browser, os } = AgentUtils.getAgentInfo();
  // There every browser draws with the platform's own engine.
  if (os === AgentUtils.OS.IOS) return 'safari';
  // Those two can't run this code.
  return browser === 'ie' || browser === 'edge' ? 'unknown' : browser;
}

const browser = readBrowser();

/** The colour that the platform gives to its focus ring, as far as it tells. */
function readPlatformFocusColor(): string {
  if (Agent.engine !== 'blink' && Agent.browser !== 'safari') return '';
  const probe = document.createElement('div');
  probe.style.outline = '1px solid -webkit-focus-ring-color';
  document.body.append(probe);
  const { outlineColor } = getComputedStyle(probe);
  probe.remove();
  return outlineColor;
}

/** What the toolkit needs to know of the environment. */
export class Agent {
  static readonly FOCUS_COLOR_DEFAULT = FOCUS_COLOR_DEFAULT;

  static readonly browser: Browser = browser;
  static readonly engine: Engine = ENGINES[browser];
  static readonly os = AgentUtils.getAgentInfo().os.toLowerCase() as System;
  /** The major version of the browser; 0 when it is unknown. */
  static readonly version: number = AgentUtils.getAgentInfo().browserVersion;

  static _bInitialized = false;
  static _bRtl = false;
  static _devicePixelRatio = 1;
  static _focusColor = '';
  static #environmentTest = false;
  static #forcedColors?: MediaQueryList;

  /** Reads what stays the same for the life of the page. */
  static _initialize(): void {
    if (Agent._bInitialized) return;
    Agent._bRtl = document.documentElement.getAttribute('dir') === 'rtl';
    Agent._devicePixelRatio = window.devicePixelRatio || 1;
    Agent._bInitialized = true;
  }

  /** Whether a component reads from right to left: as its host says, or else as the document did at first. */
  static isRightToLeft(context?: LumoContext | null): boolean {
    const direction = context?.getReadingDirection();
    if (direction) return direction === 'rtl';
    Agent._initialize();
    return Agent._bRtl;
  }

  static isTouchDevice(): boolean {
    return Agent.os === 'ios' || Agent.os === 'android';
  }

  static getDevicePixelRatio(): number {
    Agent._initialize();
    return Agent._devicePixelRatio;
  }

  /** Where an element stands on the page, as events tell it. What a body has scrolled by itself doesn't count. */
  static getElementPosition(element: Element): Point {
    const { left, top } = element.getBoundingClientRect();
    return new Point(left + window.scrollX, Math.round(top) + window.scrollY);
  }

  /** The colour of the ring around what has the keyboard focus: that of the theme's controls, else the platform's. */
  static getFocusColor(): string {
    Agent._focusColor ||=
      ThemeUtils.getCachedCSSVarValues(['--zq-color-focus'])[0] ||
      readPlatformFocusColor() ||
      FOCUS_COLOR_DEFAULT;
    return Agent._focusColor;
  }

  /** Whether the page runs automated tests, which want no animations and the same ids each time. */
  static isEnvironmentTest(): boolean {
    return Agent.#environmentTest;
  }

  /** Called by a page for automated tests before it draws. */
  static setEnvironmentTest(isTest: boolean): void {
    Agent.#environmentTest = isTest;
  }

  /** Whether the user has chosen the platform's high-contrast colours. */
  static isHighContrast(): boolean {
    Agent.#forcedColors ??= window.matchMedia('(forced-colors: active)');
    return Agent.#forcedColors.matches;
  }

  /**
   * Whether labels for assistive technology are written only when an item becomes the active one. With a finger
   * people reach each item directly, so there all labels must stand in the page.
   */
  static deferAriaCreation(): boolean {
    return !Agent.isTouchDevice();
  }
}
