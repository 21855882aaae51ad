/**
 * Tells when the mouse is pressed. A click goes to what lies under the pointer at both its ends, so nothing may move
 * there in between. Browsers make up the whole press for a tap, after the finger has left.
 */
import { onNextTask } from '../base/next-task';

const waiting = new Set<() => void>();
/** Elements whose height an animation is changing. */
const gliding = new Set<HTMLElement>();
/** Ends with the press. */
let listening: AbortController | undefined;
let isReleased = false;
/** What the mouse is just going down on. */
let target: Node | null = null;

document.addEventListener('mousedown', startPress, { capture: true, passive: true });

function startPress(event: MouseEvent): void {
  // The release of a press that a script made up may never come.
  if (!event.isTrusted) return;
  target = event.target as Node;
  onNextTask(() => {
    target = null;
  });
  isReleased = false;
  if (listening) return;
  listening = new AbortController();
  const options = { capture: true, passive: true, signal: listening.signal };
  // Where the release went elsewhere, as to a dialog of the browser, the next move or key tells.
  for (const type of ['mouseup', 'mousemove', 'dragend', 'pointercancel', 'keyup']) {
    document.addEventListener(type, noteRelease, options);
  }
  for (const element of gliding) holdHeight(element);
}

/** Keeps an element as high as it is until the press is over, if there is one. */
export function holdHeight(element: HTMLElement): void {
  if (!isMousePressed()) return;
  const { style } = element;
  // Both, since an animation may change the greatest height.
  style.height = style.minHeight = `${element.getBoundingClientRect().height}px`;
  waiting.add(() => {
    style.height = style.minHeight = '';
  });
}

/** The click comes in the same task, if any does. */
function noteRelease({ buttons }: Event & { buttons?: number }): void {
  if (buttons) return;
  isReleased = true;
  onNextTask(endPress);
}

function endPress(): void {
  // The next press may have begun.
  if (!isReleased || !listening) return;
  listening.abort();
  listening = undefined;
  const callbacks = [...waiting];
  waiting.clear();
  for (const callback of callbacks) callback();
}

/**
 * Has a listener hear of presses on disabled buttons and fields. Browsers tell no "mousedown" and no "click" there, only
 * that the pointer went down and up.
 * @param hearsTaps whether also of taps, for those who hear of no touches otherwise
 */
export function listenToDisabled(
  listener: (event: MouseEvent) => void,
  signal: AbortSignal,
  hearsTaps = false,
): void {
  const handlePointer = (event: PointerEvent) => {
    const { target, type, pointerType } = event;
    // Fingers may be about to scroll. Of those that do, browsers don't tell when they go up.
    const isPress = pointerType === 'mouse' ? type === 'pointerdown' : hearsTaps && type === 'pointerup';
    if (isPress && target instanceof Element && target.closest(':disabled:not(fieldset)')) listener(event);
  };
  for (const type of ['pointerdown', 'pointerup'] as const) {
    document.addEventListener(type, handlePointer, { capture: true, signal });
  }
}

export function isMousePressed(): boolean {
  return listening !== undefined;
}

/** Whether people press there. Firefox says so by itself only once the focus has arrived, after fields have told their entry. */
export function isPressed(element: Element): boolean {
  return element.matches(':active') || element.contains(target);
}

/** Calls back at once, or when the click of a press is over. One function is called once, however often it was given. */
export function afterMousePress(callback: () => void): void {
  if (isMousePressed()) waiting.add(callback);
  else callback();
}

/** Runs an animation that changes the height of an element. Under a press the height stays, and follows afterwards. */
export async function glide(element: HTMLElement, animate: () => Promise<void>): Promise<void> {
  gliding.add(element);
  try {
    await animate();
  } finally {
    gliding.delete(element);
  }
}
