/**
 * Has a drag mark no text that begins where none can be marked, such as one out of a drawing. Safari marks what it comes to.
 */
import { isMousePressed } from './mouse-press';
import { isForText } from './pointer-drag';

/** Whether the mouse has gone down where no text can be marked. What is drawn anew under it couldn't tell later. */
let isOutsideText = false;
/** Whether it has moved since. By a press or a click, the page may mark something itself, as for "Select all". */
let isMoving = false;

function follow({ type, target }: MouseEvent): void {
  isMoving = type === 'mousemove';
  if (type !== 'mousedown' || !(target instanceof Element)) return;
  isOutsideText = !isForText(target) && getComputedStyle(target).webkitUserSelect === 'none';
}

function refuse(event: Event): void {
  if (isOutsideText && isMoving && isMousePressed()) event.preventDefault();
}

for (const type of ['mousedown', 'mousemove', 'pointerup'] as const) {
  document.addEventListener(type, follow, { capture: true, passive: true });
}
document.addEventListener('selectstart', refuse, { capture: true });
