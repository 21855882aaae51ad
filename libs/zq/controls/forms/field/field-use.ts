/**
 * Knows which fields the page may answer to. It often takes in a whole record then, in which the other fields have the
 * values that they had. What it does after a press elsewhere, as on Cancel, is meant for all of them.
 */
import { Context } from 'zqs/zqcontext';
import type { Services } from 'zqs/zqservices';
import { onNextTask } from 'zqs/zqtimerutils';

/** Where people enter something, with the lists and calendars that belong to it. */
const FIELDS = `.zq-form-control, .zq-listbox-drop, .zq-picker, :read-write, select,
  input:not([type=button], [type=reset], [type=submit])`;
/** They only lead from one field to the next. */
const WAY_KEYS = ['Tab', 'Shift'];

/** Where somebody has entered something since the last press elsewhere. */
const entered = new Set<Element>();
/** Which field has just told the page something of itself. It may answer to that at once. */
let told: Element | undefined;

export function noteReport(field: Element): void {
  const isFirst = told === undefined;
  told = field;
  if (!isFirst) return;
  onNextTask(async () => {
    // Repeated rows take in a change of their data provider with the next render.
    await Context.__whenVDomRendered();
    told = undefined;
  });
}

export function noteEntry(field: Element): void {
  // Who never presses anything else would keep all fields in memory that have left the page.
  for (const each of entered) if (!each.isConnected) entered.delete(each);
  entered.add(field);
  noteReport(field);
}

/** Whether the page handles an event of something else, such as the selection of the list that a field was left for. */
function isAnswerElsewhere(): boolean {
  const target = window.event?.target;
  const isAround = (field: Element) => (target as Element).contains(field);
  return target instanceof Element && !target.closest(FIELDS) && ![...entered].some(isAround);
}

/** The fields that the page may answer to with what it does now, if any. */
export const getFieldsInUse: Services['getFieldsInUse'] = () =>
  (told || entered.size > 0) && !isAnswerElsewhere() ? { told, entered } : undefined;

function findField({ target }: Event): Element | null {
  return target instanceof Element ? target.closest(FIELDS) : null;
}

/** Escape gives up what is in the field, too. */
function notePress(event: Event): void {
  const key = event instanceof KeyboardEvent ? event.key : '';
  if (WAY_KEYS.includes(key) || (findField(event) && key !== 'Escape')) return;
  entered.clear();
  told = undefined;
}

const CAPTURE = { capture: true };
// A data grid selects as soon as the mouse goes down. Only then the field that it leaves takes its entry.
for (const type of ['mousedown', 'click', 'keydown']) document.addEventListener(type, notePress, CAPTURE);
document.addEventListener(
  'focusout',
  (event) => findField(event) && noteReport(event.target as Element),
  CAPTURE,
);
// Inputs that other components draw have no other way to tell.
document.addEventListener('input', ({ target }) => noteEntry(target as Element), CAPTURE);
