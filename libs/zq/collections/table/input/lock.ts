import { getPressedKey } from 'zqs/zqpressedkey';
import type { Table } from '../table';
import { isForControl } from './pointer-input';

/** What links, fields and boxes in cells answer, and browsers by themselves. */
const ACTIONS = ['click', 'beforeinput', 'dragstart'];
/** What moves sliders and opens lists. Elsewhere it may select texts or scroll. */
const CONTROL_ACTIONS = ['pointerdown', 'mousedown', 'keydown'];
/** They lead on to other parts of the page. */
const WAYS_OUT = ['Tab', 'Escape'];

/**
 * Keeps people from using what the cells of a disabled table hold. The table's own parts know that by themselves. What
 * stands below the rows, such as a paging control, and what reads lost rows again help to read the table.
 */
export function lockWhileDisabled(table: Table): void {
  const { element, rest, structure } = table;
  const refuse = (event: Event) => {
    const leadsToRows = rest.hasFailure() && structure.rest.contains(event.target as Node);
    if (!table.isDisabled() || leadsToRows) return;
    event.stopPropagation();
    event.preventDefault();
  };
  const refuseForControl = (event: Event) => {
    const leadsOut = event instanceof KeyboardEvent && WAYS_OUT.includes(getPressedKey(event));
    if (event.target !== element && isForControl(event) && !leadsOut) refuse(event);
  };
  for (const type of ACTIONS) element.addEventListener(type, refuse, { capture: true });
  for (const type of CONTROL_ACTIONS) element.addEventListener(type, refuseForControl, { capture: true });
}
