/**
 * Has each press begin with "pointerdown". Safari never learns that the press of a native drag has ended, and tells of the
 * next one as if it were a move.
 */

/** What `buttons` is while only that button is down. */
const ALONE = [1, 4, 2];

function tellPress(event: PointerEvent): void {
  const { button, buttons, pointerType, isTrusted } = event;
  // A pen above the screen tells of its button by a move, too.
  if (!isTrusted || pointerType !== 'mouse' || buttons !== ALONE[button]) return;
  event.stopImmediatePropagation();
  const [target] = event.composedPath();
  // Who refuses a press keeps the focus where it is.
  if (!target.dispatchEvent(new PointerEvent('pointerdown', event))) event.preventDefault();
}

document.addEventListener('pointermove', tellPress, { capture: true });
