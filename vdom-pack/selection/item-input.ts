import { isPressedInside } from 'zqs/zqpressedkey';
import { isKeyGiven } from './keys';

/** The key of the item that an element belongs to, if it belongs to any. */
export type KeyExtractor<K> = (target: Element) => K | null | undefined;

/** A line of text that has the focus while somebody works in its item. It is no control. */
const TEXT = '[data-zq-clickthrough="enabled"]';
const CONTROLS = `:is(a[href], button, input, select, textarea, summary, [contenteditable], [tabindex]):not(:disabled, ${TEXT})`;

/** The control inside an item that an event is meant for. Its input is no matter of the collection. */
export function findControl<K>(event: Event, getKey: KeyExtractor<K>): Element | null {
  const root = event.currentTarget as Element;
  const target = event.target as Element;
  // A click on a label is one on its control.
  const control = (target.closest('label')?.control ?? target).closest(CONTROLS);
  if (!control || control === root || !root.contains(control)) return null;
  // Items may have the focus themselves.
  return isKeyGiven(getKey(control.parentElement!)) ? control : null;
}

/** Whether a key that is released was pressed for the collection, not for a control or a line of text in it. */
export function isMeantForItems<K>(event: KeyboardEvent, getKey: KeyExtractor<K>): boolean {
  if ((event.target as Element).matches(TEXT)) return false;
  return isPressedInside(event.currentTarget as Element, event) && !findControl(event, getKey);
}
