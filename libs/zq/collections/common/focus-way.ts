import { DomUtils } from 'zqs/zqdomutils';
import { afterMousePress, isMousePressed } from 'zqs/zqmousepress';
import { PRESS_TOLERANCE } from 'zqs/zqpressandhold';
import { onNextTask } from 'zqs/zqtimerutils';

const ROW = 'li, tr, [role="row"]';

interface RowPress {
  row: Element;
  x: number;
  y: number;
}

let arrival: Promise<void> | undefined;
/** The last press, if it was in a row. */
let press: RowPress | undefined;
/** Resolves when its click is over. Only there for a press that has brought people to the row from elsewhere. */
let click: Promise<void> | undefined;

/**
 * Resolves once the focus has got to where it is on its way to; nothing when it is at its place. Fields tell of an entry on
 * this way, and what the page replaces then can take neither the focus nor the click that it is meant for.
 */
export const getFocusArrival = (): Promise<void> | undefined => arrival;

/**
 * Resolves once people have clicked what they press in one of some rows. Nothing when they don't press there, when they drag,
 * or when they were in that row already. What they have entered elsewhere, as in a filter, may bring other rows, and the
 * click would be lost with the old ones.
 */
export const getRowClick = (rows: Element): Promise<void> | undefined =>
  press && rows.contains(press.row) ? click : undefined;

function notePress(event: MouseEvent): void {
  const { target, clientX: x, clientY: y } = event;
  const row = target instanceof Element && DomUtils.isMainPress(event) ? target.closest(ROW) : null;
  press = row ? { row, x, y } : undefined;
}

/** What the page does by the click waits for nothing. Filters may press a button of their own by a script before. */
function forgetPress({ isTrusted }: Event): void {
  if (isTrusted) press = undefined;
}

/** Browsers take the focus all the way in one task, together with the click of a tap. */
function noteWay({ target }: Event): void {
  if (target === document.activeElement) return;
  if (isMousePressed() && press && !press.row.contains(target as Node)) click ??= awaitClick(press);
  arrival ??= new Promise((resolve) => {
    onNextTask(() => {
      arrival = undefined;
      resolve();
    });
  });
}

function awaitClick({ x, y }: RowPress): Promise<void> {
  const listening = new AbortController();
  return new Promise((resolve) => {
    const end = () => {
      listening.abort();
      click = undefined;
      resolve();
    };
    afterMousePress(end);
    // Who drags something, or marks text, may do so for long. Browsers begin their own drag in the task of a move.
    const follow = ({ clientX, clientY }: MouseEvent) => {
      if (Math.hypot(clientX - x, clientY - y) > PRESS_TOLERANCE) onNextTask(end);
    };
    const options = { capture: true, passive: true, signal: listening.signal };
    for (const type of ['mousemove', 'dragover'] as const) window.addEventListener(type, follow, options);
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
window.addEventListener('mousedown', notePress, { capture: true, passive: true });
// Not by the window: there, virtual trees are rendered before the page hears of the click.
document.addEventListener('click', forgetPress, { capture: true, passive: true });
