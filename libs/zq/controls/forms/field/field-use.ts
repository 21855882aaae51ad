/**
 * Knows when people go on from what they have typed, or seen refused: they press something that is no field, such as a
 * button, a row, a link, Escape, a function key or a shortcut.
 */
import { AgentUtils } from 'zqs/zqcore-base';
import { FocusUtils } from 'zqs/zqfocusutils';
import { getPressedKey } from 'zqs/zqpressedkey';
import type { FieldContent, Standing } from '../value/field-content';

/** Where people enter something, with the lists and calendars that belong to it. A box that selects a row is none. */
const FIELDS = `.zq-form-control, .zq-listbox-drop, .zq-picker, :read-write, select, [role=slider],
  input:not([type=button], [type=reset], [type=submit], .zq-selector *)`;
/** Their choice may be another record, to which other rules belong. */
const CHOICES = '.zq-select, .zq-combobox, .zq-searchselect, select, [type=radio]';
/** What acts on a press, though it can't have the focus. */
const PRESSABLE = '[on-click], [on-mousedown], [onclick], [data-bind*=click]';
/** What has the focus while the list or calendar of a field is open. */
const OPEN = '.zq-form-control [aria-expanded=true], .zq-listbox-drop, .zq-picker';
/** They lead from one field to the next, or say how another key is meant. */
const WAY_KEYS = ['Tab', 'Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock'];
/** With Control or Command they edit a text. */
const EDITING_KEYS = ['a', 'c', 'v', 'x', 'y', 'z'];

/** How an entry stands after a press elsewhere. */
const ENDED: Partial<Standing> = { stays: false, passes: false };

/** The fields that may show an entry. */
const entered = new Map<Element, FieldContent>();
/** The field whose value people are changing. */
let changing: Element | undefined;

export function noteEntry(field: Element, content: FieldContent): void {
  // Who never presses anything else would keep all fields in memory that have left the page. They may come back.
  for (const [each, left] of entered) {
    if (each.isConnected) continue;
    Object.assign(left.standing, ENDED);
    entered.delete(each);
  }
  entered.set(field, content);
}

/** Has entries stand worse from now on, except those inside an element: what is around a field is nothing else. */
function weaken(loss: Partial<Standing>, place?: Element | null, lossInside: Partial<Standing> = {}): void {
  for (const [field, content] of entered) {
    if (!content.hasEntry) entered.delete(field);
    else Object.assign(content.standing, place?.contains(field) ? lossInside : loss);
  }
}

/** Whether a field inside an element, or the element itself, shows an entry that stays when the page gives its value again. */
export function keepsEntry(element: Element): boolean {
  return [...entered].some(([field, content]) => element.contains(field) && content.keepsEntry);
}

/** Whether a field inside an element shows an entry that may go when the page gives its value again. */
export function hasLostEntry(element: Element): boolean {
  const isLost = ({ hasEntry, standing }: FieldContent) =>
    hasEntry && (!standing.stays || standing.isInDoubt);
  return [...entered].some(([field, content]) => element.contains(field) && isLost(content));
}

export function noteValueChange(field: Element, isByPeople: boolean): void {
  changing = isByPeople ? field : undefined;
  if (isByPeople) noteChoice(field);
}

function noteChoice(field: Element): void {
  if (field.closest(CHOICES)) weaken({ isInDoubt: true }, field.closest('.zq-form-control') ?? field);
}

/** The value of an element, which may choose the record, is changing. People may have done it, or the element by itself. */
export function noteRecordChoice(element: Element): void {
  if (changing && element.contains(changing)) weaken({ stays: false }, element);
}

/** Apple's keyboards write more letters with that key, others do with the digits of their number pad. */
function isWritingByAlt({ location }: KeyboardEvent): boolean {
  const { os } = AgentUtils.getAgentInfo();
  const isOnNumberPad = location === KeyboardEvent.DOM_KEY_LOCATION_NUMPAD;
  return isOnNumberPad || os === AgentUtils.OS.MAC || os === AgentUtils.OS.IOS;
}

/** Whether a key is meant for the page, wherever the focus is. */
function isForPage(event: KeyboardEvent, isInField: boolean): boolean {
  const key = getPressedKey(event);
  if (event.getModifierState('AltGraph')) return false;
  if (key.length > 1 && key !== 'Enter') return key === 'Escape' || /^F\d/.test(key);
  const isControl = event.ctrlKey || event.metaKey;
  const isAlt = event.altKey && !isWritingByAlt(event);
  if (!isInField && !isControl) return key !== ' ';
  return isAlt || (isControl && !EDITING_KEYS.includes(key.toLowerCase()));
}

/** The nearest thing that takes the focus or acts on a click. Texts are none. */
function findPressable(element: Element | null): Element | undefined {
  if (!element || element === document.body) return undefined;
  const isPressable = FocusUtils.isFocusable(element) || element.matches(PRESSABLE);
  return isPressable ? element : findPressable(element.parentElement);
}

function notePress(event: Event): void {
  const target = event.target instanceof Element ? event.target : document.body;
  const isInField = target.closest(FIELDS) !== null;
  const isKey = event instanceof KeyboardEvent;
  if (isKey && isInField && getPressedKey(event) === 'Escape' && target.closest(OPEN)) {
    // It closes that, so only the entry beside it goes. The page may still take it for more.
    weaken({ passes: false }, target.closest('.zq-form-control'), ENDED);
    return;
  }
  const isPage = isKey && isForPage(event, isInField);
  const isOnWay = isInField || (isKey && WAY_KEYS.includes(getPressedKey(event)));
  const pressed = isPage || isOnWay ? undefined : findPressable(target);
  if (isPage || pressed) weaken(ENDED, pressed);
}

const CAPTURE = { capture: true };
// A data grid selects as soon as the mouse goes down.
for (const type of ['mousedown', 'click', 'keydown']) document.addEventListener(type, notePress, CAPTURE);
// Controls of the browser's own.
document.addEventListener('change', ({ target }) => noteChoice(target as Element), CAPTURE);
