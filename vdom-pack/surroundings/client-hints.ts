import { AgentUtils } from 'zqs/zqcore-base';

export interface ClientHints {
  browser: string;
  /** -1 when it is unknown. */
  browserMajorVersion: number;
  deviceType: 'phone' | 'tablet' | 'unknown';
  platform: string;
  /** Whether touch is no input at all, the main one or one beside others. */
  touchSupport: 'none' | 'primary' | 'secondary' | 'unknown';
  /** Whether style sheets may show that the pointer is over something, or events have to. */
  hoverSupport: 'none' | 'events' | 'pseudo-classes' | 'unknown';
}

type DeviceFacts = Pick<ClientHints, 'browser' | 'browserMajorVersion' | 'deviceType' | 'platform'>;

/** What some browsers tell in place of one text that has to be taken apart. */
interface StructuredAgent {
  brands: { brand: string; version: string }[];
  mobile: boolean;
  platform: string;
}

const UNKNOWN: DeviceFacts = {
  browser: 'unknown',
  browserMajorVersion: -1,
  deviceType: 'unknown',
  platform: 'unknown',
};

function readStructuredAgent({ brands, mobile, platform }: StructuredAgent): DeviceFacts {
  const facts = { ...UNKNOWN };
  for (const { brand, version } of brands) {
    const browser = ['chrome', 'edge'].find((name) => brand.toLowerCase().includes(name));
    if (!browser) continue;
    Object.assign(facts, { browser, browserMajorVersion: Number(version) });
    break;
  }
  const platforms: Record<string, Partial<DeviceFacts>> = {
    windows: { platform: 'windows' },
    android: { platform: 'android', deviceType: mobile ? 'phone' : 'tablet' },
    macos: { platform: 'mac' },
  };
  const name = platform.toLowerCase();
  return { ...facts, ...(Object.hasOwn(platforms, name) && platforms[name]) };
}

function detectDevice(agent: string, os: string): ClientHints['deviceType'] {
  if (/iPhone|iPod/.test(agent) || (os === 'Android' && agent.includes('Mobile'))) return 'phone';
  return os === 'Android' || os === 'iOS' ? 'tablet' : 'unknown';
}

function readAgent(agent: string, touchPoints?: number): DeviceFacts {
  const { browser, browserVersion, os } = AgentUtils.parseAgent(agent, touchPoints);
  return {
    browser,
    browserMajorVersion: browserVersion || UNKNOWN.browserMajorVersion,
    deviceType: detectDevice(agent, os),
    platform: os === 'other' ? UNKNOWN.platform : os.toLowerCase(),
  };
}

function matches(query: string): boolean {
  return globalThis.matchMedia?.(query).matches ?? false;
}

function detectTouch(): ClientHints['touchSupport'] {
  if (typeof window === 'undefined') return 'none';
  if (!('ontouchstart' in window) && !navigator.maxTouchPoints) return 'none';
  if (matches('(pointer: coarse)')) return 'primary';
  return matches('(any-pointer: coarse)') ? 'secondary' : 'unknown';
}

function detectHover(touchSupport: ClientHints['touchSupport']): ClientHints['hoverSupport'] {
  if (typeof window === 'undefined' || matches('(hover: none)')) return 'none';
  return touchSupport !== 'none' && matches('(pointer: fine)') ? 'events' : 'pseudo-classes';
}

let pageHints: Readonly<ClientHints> | undefined;

/**
 * What there is to know of the device: for the page, found out once, or for another agent text, which tells nothing of
 * touch and hover.
 */
export function getClientHints(agent?: string): Readonly<ClientHints> {
  if (!agent && pageHints) return pageHints;
  const page = globalThis.navigator as (Navigator & { userAgentData?: StructuredAgent }) | undefined;
  const facts = page?.userAgentData
    ? readStructuredAgent(page.userAgentData)
    : readAgent(agent ?? page?.userAgent ?? '', agent === undefined ? page?.maxTouchPoints : undefined);
  if (agent !== undefined) return { ...facts, touchSupport: 'unknown', hoverSupport: 'unknown' };
  const touchSupport = detectTouch();
  pageHints = Object.freeze({ ...facts, touchSupport, hoverSupport: detectHover(touchSupport) });
  return pageHints;
}
