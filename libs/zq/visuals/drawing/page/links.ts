import { DomUtils } from 'zqs/zqdomutils';

function openWindow(destination: string, target: string): void {
  const opened = window.open(destination, target);
  if (!opened) return;
  // The page behind the link is not ours: it must not reach this one.
  opened.opener = null;
  opened.focus();
}

/**
 * What opens a link from an item's data, or nothing when there is no link.
 * @param target the name of the window to open it in; this one without it
 */
export function getLinkCallback(target?: string | null, destination?: string | null): (() => void) | null {
  if (!target && !destination) return null;
  return () => {
    const address = destination ? DomUtils.toLinkAddress(destination) : '';
    if (address === undefined) return;
    if (target) openWindow(address, target);
    else window.location.assign(address);
  };
}
