import type { Table } from '../table';
import { isForControl } from './pointer-input';

/** What links, fields and boxes in cells answer, and browsers by themselves. */
const ACTIONS = ['click', 'beforeinput', 'dragstart'];

/** Keeps people from using what the cells of a disabled table hold. The table's own parts know that by themselves. */
export function lockWhileDisabled(table: Table): void {
  const { container } = table.structure;
  const refuse = (event: Event) => {
    if (!table.isDisabled()) return;
    event.stopPropagation();
    event.preventDefault();
  };
  for (const type of ACTIONS) container.addEventListener(type, refuse, { capture: true });
  container.addEventListener('mousedown', (event) => {
    // A press elsewhere may begin to select texts.
    if (table.isDisabled() && isForControl(event)) event.preventDefault();
  });
}
