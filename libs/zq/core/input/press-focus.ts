import { onNextTask } from '../base/next-task';

/** Text fields take the focus by themselves. In editable text it stays with the text, whatever is pressed there. */
const CONTROLS = ':is(a[href], area[href], button, input):not(:read-write, [readonly])';

/** The tab index 0. Nobody else writes it so, and what others set meanwhile stays. */
const WHILE_PRESSED = '00';

/**
 * A press gives the focus to the control that is pressed. Safari does so for links, buttons, check boxes and the like
 * only where they have a tab index of their own. Otherwise what had the focus would lose it to nothing, and nobody
 * would know that the user has gone on.
 */
function letTakeFocus(control: Element | null | undefined): void {
  if (!control?.matches(CONTROLS) || control.hasAttribute('tabindex')) return;
  control.setAttribute('tabindex', WHILE_PRESSED);
  // Browsers give the focus in the task of the event, behind all listeners.
  onNextTask(() => {
    if (control.getAttribute('tabindex') === WHILE_PRESSED) control.removeAttribute('tabindex');
  });
}

/** What was pressed, also in a shadow root, and what is around it. */
const getPath = (event: Event) => event.composedPath().filter((place) => place instanceof Element);

function handlePress(event: MouseEvent): void {
  letTakeFocus(getPath(event).find((element) => element.matches(CONTROLS)));
}

/** The control of a label takes the focus with the click. */
function handleClick(event: MouseEvent): void {
  const [target] = getPath(event);
  const control = target?.closest('label')?.control;
  if (control !== target) letTakeFocus(control);
}

document.addEventListener('mousedown', handlePress, { capture: true, passive: true });
document.addEventListener('click', handleClick, { capture: true, passive: true });
