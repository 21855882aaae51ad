/**
 * The phone around the web view, as its bridge shows itself to the page: an object that is there when the app
 * runs on a phone, and a "deviceready" event on the document, which also reaches whoever listens late.
 */
interface PhoneBridge {
  /** Shows a native alert with one button. */
  alert(message: string, closed: (() => void) | null, title: string, buttonText?: string): void;
}

declare global {
  interface Window {
    phoneBridge?: PhoneBridge;
  }
}

/** The bridge, or none in a plain browser. */
export function getPhoneBridge(): PhoneBridge | undefined {
  return window.phoneBridge;
}

/** Resolves when the phone's features can be used; at once where there is no phone. */
export function waitForDevice(): Promise<void> {
  if (!getPhoneBridge()) return Promise.resolve();
  return new Promise((resolve) => document.addEventListener('deviceready', () => resolve(), { once: true }));
}

/** Where the phone is, as exactly as it can tell. Rejects when it isn't allowed to, or finds nothing in time. */
export function getPosition(): Promise<GeolocationPosition> {
  return new Promise((resolve, reject) =>
    navigator.geolocation.getCurrentPosition(resolve, reject, {
      enableHighAccuracy: true,
      timeout: 5000,
      maximumAge: 60_000,
    }),
  );
}
