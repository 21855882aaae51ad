import { FocusUtils } from 'zqs/zqfocusutils';
import { pressKept } from 'zqs/zqpressagain';
import { getPressedKey } from 'zqs/zqpressedkey';

/**
 * Keeps what users do before a cell is ready for it: its field is still being made, or the one that they come from waits
 * for an answer. Afterwards all of that is done again, in its order.
 */
export class EarlyInput {
  #kept: (() => void)[] = [];
  #wait?: { isForAnswer: boolean };
  #isRepeating = false;

  constructor(root: HTMLElement) {
    root.addEventListener('paste', (event) => {
      if (this.keep(event)) event.preventDefault();
    });
  }

  get isWaiting(): boolean {
    return this.#wait !== undefined;
  }

  /** Whether users wait for an answer, and not for a field. */
  get isForAnswer(): boolean {
    return this.#wait?.isForAnswer === true;
  }

  /** Keeps from now on what users do. */
  begin(isForAnswer = false): void {
    this.#wait = { isForAnswer };
  }

  /** The same until something is there. Tells then whether users still wait for it. */
  async beginUntil(ready: Promise<unknown>, isForAnswer = false): Promise<boolean> {
    this.begin(isForAnswer);
    const wait = this.#wait;
    await ready;
    return wait === this.#wait;
  }

  /** False when nothing keeps users from doing it now. */
  keep(event: Event): boolean {
    // The text comes with the event that follows the key.
    if (!this.#wait || isPasteKey(event)) return false;
    const repeat = makeRepeat(event);
    // What is being done again may still be too early. It comes before the others.
    if (this.#isRepeating) this.#kept.unshift(repeat);
    else this.#kept.push(repeat);
    return true;
  }

  /** The same for what has to wait only where something else was kept. */
  keepBehind(event: Event): boolean {
    return this.#kept.length > 0 && this.keep(event);
  }

  /** Does what was kept, up to where users have to wait again. */
  goOn(): void {
    this.#wait = undefined;
    if (this.#isRepeating) return;
    this.#isRepeating = true;
    while (!this.#wait && this.#kept.length > 0) this.#kept.shift()?.();
    this.#isRepeating = false;
  }

  forget(): void {
    this.#wait = undefined;
    this.#kept = [];
  }
}

function isPasteKey(event: Event): boolean {
  if (!(event instanceof KeyboardEvent)) return false;
  return (event.ctrlKey || event.metaKey) && getPressedKey(event).toLowerCase() === 'v';
}

/** Gives what does it again. Events know their path and what is pasted only while they are under way. */
function makeRepeat(event: Event): () => void {
  if (event instanceof KeyboardEvent) return () => pressKept(event);
  if (event instanceof ClipboardEvent) {
    const text = event.clipboardData?.getData('text/plain');
    // On a cell that isn't edited, the key pastes other cells.
    const key = new KeyboardEvent('keydown', { key: 'v', ctrlKey: true, bubbles: true, cancelable: true });
    return () => pressKept(key, text);
  }
  const path = event.composedPath();
  return () => clickAgain(event, path);
}

/**
 * Has a press or double click reach its place once more, where something else may stand by now. Browsers give the focus
 * only by a press from the user.
 */
function clickAgain(event: Event, path: EventTarget[]): void {
  const places = path.filter((each): each is HTMLElement => each instanceof HTMLElement && each.isConnected);
  const isFree = places[0].dispatchEvent(new MouseEvent(event.type, event));
  if (isFree && event.type === 'mousedown')
    places.find(FocusUtils.isFocusable)?.focus({ preventScroll: true });
}
