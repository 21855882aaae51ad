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

/**
 * Has a field beside a collection tell its entry before people go to another row, since pages save it for the current one.
 * The focus comes back at once, as the page may refuse the other row.
 * @param pressed has the focus meanwhile. The collection itself would make a row of its own choice the current one.
 * @param event leads to the other row; null for the page itself. Where it has been prevented, the focus is to stay.
 */
export function takeEntry(collection: Element, pressed: HTMLElement, event: Event | null): void {
  const field = document.activeElement as HTMLElement | null;
  // Fields that nobody types in have told of their entry already.
  if (!field?.matches(':read-write') || collection.contains(field)) return;
  if (!event || event.defaultPrevented) return;
  pressed.tabIndex = 0;
  pressed.focus({ preventScroll: true });
  field.focus({ preventScroll: true });
  pressed.removeAttribute('tabindex');
}

// A text field tells of its change before it tells that the focus goes.
for (const type of ['change', 'focusout']) window.addEventListener(type, noteWay, { capture: true });
