/** Milliseconds that screen readers need to notice the region before its content changes. */
const DELAY = 250;

/**
 * Tells people who use a screen reader what others see happen. All instances share one region of the page; each
 * replaces what it said itself before.
 */
export class PopupLiveRegion {
  static readonly _POPUP_LIVE_REGION_ID = 'zq-popup-live-region';
  /** How many instances there are. The region goes with the last. */
  static _refCounter = 0;

  readonly #announcements = new Set<Element>();

  constructor() {
    PopupLiveRegion._refCounter++;
  }

  announce(message: string): void {
    if (!message) return;
    const region = getRegion();
    // Those that still wait for the region to be noticed are to be heard as well.
    for (const earlier of this.#announcements) {
      if (earlier.isConnected) this.#remove(earlier);
    }
    const announcement = document.createElement('div');
    announcement.textContent = message;
    this.#announcements.add(announcement);
    setTimeout(() => {
      if (this.#announcements.has(announcement)) region.append(announcement);
    }, DELAY);
  }

  destroy(): void {
    for (const announcement of this.#announcements) this.#remove(announcement);
    if (--PopupLiveRegion._refCounter < 1) findRegion()?.remove();
  }

  #remove(announcement: Element): void {
    this.#announcements.delete(announcement);
    announcement.remove();
  }
}

function findRegion(): HTMLElement | null {
  return document.getElementById(PopupLiveRegion._POPUP_LIVE_REGION_ID);
}

function getRegion(): HTMLElement {
  const existing = findRegion();
  if (existing) return existing;
  const region = document.createElement('div');
  region.id = PopupLiveRegion._POPUP_LIVE_REGION_ID;
  region.className = 'zq-helper-hidden-accessible';
  region.setAttribute('role', 'log');
  region.setAttribute('aria-live', 'polite');
  region.setAttribute('aria-relevant', 'additions');
  document.body.append(region);
  return region;
}
