import { type InputEvent, takeEvent } from '../input/event-info';
import type { Displayable } from '../scene/displayable';

/** Keeps clicks and fingers on a control from acting on the component around it, whose items they don't mean. */
export function keepPresses(control: Displayable): void {
  const take = (event: InputEvent) => takeEvent(event, control);
  for (const type of ['click', 'touchstart']) control.addEvtListener(type, take, { passive: false });
}
