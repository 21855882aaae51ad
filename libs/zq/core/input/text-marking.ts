/**
 * Has a drag mark no text that begins where none can be marked, such as one out of a drawing. Safari marks what it comes to.
 */
import { isMousePressed } from './mouse-press';
import { isForText } from './pointer-drag';

/** What the mouse went down on last. */
let pressed: Element | undefined;

function notePress({ target }: MouseEvent): void {
  pressed = target as Element;
}

function refuse(event: Event): void {
  if (!pressed || !isMousePressed() || isForText(pressed)) return;
  if (getComputedStyle(pressed).webkitUserSelect === 'none') event.preventDefault();
}

document.addEventListener('mousedown', notePress, { capture: true, passive: true });
document.addEventListener('selectstart', refuse, { capture: true });
