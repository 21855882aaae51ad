import { onNextTask } from 'zqs/zqtimerutils';

let arrival: Promise<void> | undefined;

/**
 * Resolves once the focus has got to where it is on its way to; nothing when it is at its place. Fields tell of an entry on
 * this way, and what the page replaces then can take neither the focus nor the click that it is meant for.
 */
export const getFocusArrival = (): Promise<void> | undefined => arrival;

/** Browsers take the focus all the way in one task, together with the click of a tap. */
function noteWay({ target }: Event): void {
  if (target === document.activeElement) return;
  arrival ??= new Promise((resolve) => {
    onNextTask(() => {
      arrival = undefined;
      resolve();
    });
  });
}

// A text field tells of its change before it tells that the focus goes.
for (const type of ['change', 'focusout']) window.addEventListener(type, noteWay, { capture: true });
