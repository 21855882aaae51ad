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

function detectBrowser(agent: string): AgentInfo['browser'] {
  if (/Trident\/|MSIE /.test(agent)) return BROWSER.IE;
  if (/Edge\//.test(agent)) return BROWSER.EDGE;
  if (/Edg(A|iOS)?\//.test(agent)) return BROWSER.EDGE_CHROMIUM;
  if (/Firefox\/|FxiOS\//.test(agent)) return BROWSER.FIREFOX;
  if (/Chrome\/|Chromium\/|CriOS\//.test(agent)) return BROWSER.CHROME;
  if (/Safari\/|AppleWebKit\//.test(agent)) return BROWSER.SAFARI;
  return BROWSER.UNKNOWN;
}

function detectOs(agent: string, touchPoints: number): AgentInfo['os'] {
  if (/Windows Phone/.test(agent)) return OS.WINDOWSPHONE;
  if (/Android/.test(agent)) return OS.ANDROID;
  if (/iPhone|iPad|iPod/.test(agent)) return OS.IOS;
  // A tablet that asks for desktop pages calls itself a Mac, but no Mac has a touch screen.
  if (/Macintosh/.test(agent)) return touchPoints > 1 ? OS.IOS : OS.MAC;
  return /Windows/.test(agent) ? OS.WINDOWS : OS.OTHER;
}

/** Browsers also name those that they are compatible with; their own name comes last, but for Safari's. */
function detectVersion(agent: string): number {
  const version =
    /(?:rv:|MSIE |Edg(?:e|A|iOS)?\/|Firefox\/|FxiOS\/|CriOS\/|Version\/)(\d+)/.exec(agent) ??
    /Chrom(?:e|ium)\/(\d+)/.exec(agent);
  return Number(version?.[1] ?? 0);
}

/** The browser and operating system that the page runs on. Compare only with the constants given here. */
export class AgentUtils {
  static readonly BROWSER = BROWSER;
  static readonly OS = OS;

  static getAgentInfo(): AgentInfo {
    current ??= AgentUtils._parseAgent(navigator.userAgent, navigator.maxTouchPoints);
    return current;
  }

  static _parseAgent(agent: string, touchPoints = 0): AgentInfo {
    return {
      browser: detectBrowser(agent),
      browserVersion: detectVersion(agent),
      os: detectOs(agent, touchPoints),
    };
  }
}
