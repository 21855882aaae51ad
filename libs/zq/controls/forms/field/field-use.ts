/**
 * Knows when people go on from what they have entered: they press something that is no field, such as a button, a row, a
 * link, Escape, a function key or a shortcut.
 */
import { AgentUtils } from 'zqs/zqcore-base';
import { FocusUtils } from 'zqs/zqfocusutils';
import { getPressedKey } from 'zqs/zqpressedkey';
import type { Claim, FieldContent } from '../value/field-content';

/** Where people enter something, with the lists and calendars that belong to it. */
const FIELDS = `.zq-form-control, .zq-listbox-drop, .zq-picker, :read-write, select,
  input:not([type=button], [type=reset], [type=submit])`;
/** What acts on a press, though it can't have the focus. */
const PRESSABLE = '[on-click], [on-mousedown], [onclick], [data-bind*=click]';
/** They lead from one field to the next, or say how another key is meant. */
const WAY_KEYS = ['Tab', 'Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock'];
/** With Control or Command they edit a text. */
const EDITING_KEYS = ['a', 'c', 'v', 'x', 'y', 'z'];

/** The fields in which somebody has entered something since the last press elsewhere. */
const entered = new Map<Element, FieldContent>();
/** Where people are changing the value at the moment. */
let changing: Element | undefined;

export function noteEntry(field: Element, content: FieldContent): void {
  // Who never presses anything else would keep all fields in memory that have left the page.
  for (const each of entered.keys()) if (!each.isConnected) entered.delete(each);
  entered.set(field, content);
}

/** Has entries outlive less from now on, except those inside an element. */
export function endClaims(names: readonly (keyof Claim)[], place?: Element | null): void {
  for (const [field, { claim }] of entered)
    if (!place?.contains(field)) for (const name of names) claim[name] = false;
}

/** @param change is announced meanwhile */
export function changeValue(field: Element, change: () => void): void {
  const outer = changing;
  changing = field;
  try {
    change();
  } finally {
    changing = outer;
  }
}

/** Tells that the value of an element may say which record shows. It may also change by itself, as when a choice goes. */
export function noteRecordChoice(element: Element): void {
  if (changing && element.contains(changing)) endClaims(['stays'], element);
}

/** Whether a key is meant for the page, and neither writes nor moves anything. */
function isForPage(event: KeyboardEvent, isInField: boolean): boolean {
  const key = getPressedKey(event);
  if (event.isComposing || event.getModifierState('AltGraph')) return false;
  if (key.length > 1 && key !== 'Enter') return key === 'Escape' || /^F\d/.test(key);
  const isControl = event.ctrlKey || event.metaKey;
  // On a Mac, that key writes other letters.
  const isAlt = event.altKey && AgentUtils.getAgentInfo().os !== AgentUtils.OS.MAC;
  if (!isInField && !isControl) return key !== ' ';
  return isAlt || (isControl && !EDITING_KEYS.includes(key.toLowerCase()));
}

/** What is pressed: the nearest thing that takes the focus or acts on a click. */
function findPressed(target: Element | null): Element | undefined {
  if (!target || target === document.body) return undefined;
  const isPressable = FocusUtils.isFocusable(target) || target.matches(PRESSABLE);
  return isPressable ? target : findPressed(target.parentElement);
}

function notePress(event: Event): void {
  const target = event.target instanceof Element ? event.target : null;
  const isInField = Boolean(target?.closest(FIELDS));
  const isKey = event instanceof KeyboardEvent;
  const isForAll = isKey && isForPage(event, isInField);
  if (!isForAll && (isInField || (isKey && WAY_KEYS.includes(getPressedKey(event))))) return;
  const pressed = isForAll ? undefined : findPressed(target);
  if (!isForAll && !pressed) return;
  endClaims(['stays', 'passes'], pressed);
  for (const field of entered.keys()) if (!pressed?.contains(field)) entered.delete(field);
}

const CAPTURE = { capture: true };
// A data grid selects as soon as the mouse goes down.
for (const type of ['mousedown', 'click', 'keydown']) document.addEventListener(type, notePress, CAPTURE);
document.addEventListener(
  'change',
  ({ target }) => target instanceof HTMLSelectElement && endClaims(['passes'], target),
  CAPTURE,
);
