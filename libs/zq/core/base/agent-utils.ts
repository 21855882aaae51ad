const BROWSER = {
  IE: 'ie',
  EDGE: 'edge',
  EDGE_CHROMIUM: 'edge-chromium',
  FIREFOX: 'firefox',
  CHROME: 'chrome',
  SAFARI: 'safari',
  UNKNOWN: 'unknown',
} as const;

const OS = {
  MAC: 'Mac',
  IOS: 'iOS',
  ANDROID: 'Android',
  WINDOWS: 'Windows',
  WINDOWSPHONE: 'WindowsPhone',
  OTHER: 'other',
} as const;

export interface AgentInfo {
  browser: (typeof BROWSER)[keyof typeof BROWSER];
  os: (typeof OS)[keyof typeof OS];
  /** The major version; 0 when it is unknown. */
  browserVersion: number;
}

let current: AgentInfo | undefined;

/**
 * Each browser with the version in its agent text. Browsers also name those that they are compatible with, so the
 * first one found counts.
 */
const SIGNATURES: [AgentInfo['browser'], RegExp][] = [
  [BROWSER.IE, /(?:MSIE |Trident\/.*rv:)(\d+)/],
  [BROWSER.EDGE, /Edge\/(\d+)/],
  [BROWSER.EDGE_CHROMIUM, /Edg(?:A|iOS)?\/(\d+)/],
  [BROWSER.FIREFOX, /(?:Firefox|FxiOS)\/(\d+)/],
  [BROWSER.CHROME, /(?:Chrome|Chromium|CriOS)\/(\d+)/],
  [BROWSER.SAFARI, /(?:AppleWebKit|Safari)\/(?:.*Version\/(\d+))?/],
];

function detectBrowser(agent: string): Pick<AgentInfo, 'browser' | 'browserVersion'> {
  for (const [browser, signature] of SIGNATURES) {
    const match = signature.exec(agent);
    if (match) return { browser, browserVersion: Number(match[1] ?? 0) };
  }
  return { browser: BROWSER.UNKNOWN, browserVersion: 0 };
}

function detectOs(agent: string, touchPoints: number): AgentInfo['os'] {
  if (/Windows Phone/.test(agent)) return OS.WINDOWSPHONE;
  if (/Android/.test(agent)) return OS.ANDROID;
  if (/iPhone|iPad|iPod/.test(agent)) return OS.IOS;
  // A tablet that asks for desktop pages calls itself a Mac, but no Mac has a touch screen.
  if (/Macintosh/.test(agent)) return touchPoints > 1 ? OS.IOS : OS.MAC;
  return /Windows/.test(agent) ? OS.WINDOWS : OS.OTHER;
}

/** The browser and operating system that the page runs on. Compare only with the constants given here. */
export class AgentUtils {
  static readonly BROWSER = BROWSER;
  static readonly OS = OS;

  static getAgentInfo(): AgentInfo {
    current ??= AgentUtils.parseAgent(navigator.userAgent, navigator.maxTouchPoints);
    return current;
  }

  static parseAgent(agent: string, touchPoints = 0): AgentInfo {
    return { ...detectBrowser(agent), os: detectOs(agent, touchPoints) };
  }
}
