import { Config } from 'zqs/zqconfig';

/** Sizes in pixels. */
interface PanelSize {
  width: number;
  height: number;
  /** What the bars of the browser cover when the page is in a frame. */
  paddingBottom: number;
}

function getHeight({ innerHeight, screen }: Window): number {
  return Math.min(innerHeight, screen.availHeight);
}

/** The height of the window around a frame, unless that belongs to another site. */
function getParentHeight(): number {
  try {
    return window.parent === window ? Number.POSITIVE_INFINITY : getHeight(window.parent);
  } catch {
    return Number.POSITIVE_INFINITY;
  }
}

/** The size of a panel that covers the whole window, as far as the keyboard leaves it free. */
export function getFullScreenSize(): PanelSize {
  const height = getHeight(window);
  const hidden = Config.getDeviceType() === 'phone' ? Math.max(0, height - getParentHeight()) : 0;
  return {
    width: Math.min(window.innerWidth, window.screen.availWidth),
    height: Math.min(height, window.visualViewport?.height ?? height),
    paddingBottom: hidden,
  };
}
