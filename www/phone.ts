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

/** The address of the script that brings the bridge. Fixed when the app is built; empty for a plain browser. */
const BRIDGE_SCRIPT: string | undefined = import.meta.env.VITE_PHONE_BRIDGE;

let loading: Promise<unknown> | undefined;

/** Loads the bridge where the app was built for one. */
export function loadPhoneBridge(address = BRIDGE_SCRIPT): void {
  if (!address) return;
  const script = document.createElement('script');
  script.src = address;
  loading = new Promise((resolve) => {
    script.onload = resolve;
    // The app then runs as in a plain browser.
    script.onerror = resolve;
  });
  document.head.append(script);
}

/** The bridge, or none in a plain browser. */
export function getPhoneBridge(): PhoneBridge | undefined {
  return window.phoneBridge;
}

/** Resolves when the phone's features can be used; at once where there is no phone. */
export async function waitForDevice(): Promise<void> {
  if (loading) await loading;
  if (!getPhoneBridge()) return;
  await new Promise((resolve) => document.addEventListener('deviceready', resolve, { once: true }));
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
