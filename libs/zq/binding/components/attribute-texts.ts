/** What bound values mean for the attributes of an element, in live pages and compiled templates alike. */

/** The states that these attributes tell are texts, "false" included; elsewhere false takes the attribute away. */
const STATE_ATTRIBUTE = /^(aria-.*|data-.*|contenteditable|draggable|spellcheck)$/;

/** These apply as soon as they are there, whatever their text says. */
const SWITCH_ATTRIBUTE = /^(checked|disabled|hidden|inert|multiple|open|readonly|required|selected)$/;

export function toAttributeValue(name: string, value: unknown): unknown {
  if (typeof value === 'boolean' && STATE_ATTRIBUTE.test(name)) return String(value);
  return SWITCH_ATTRIBUTE.test(name) ? value || false : value;
}

/** A control that the user has changed no longer follows these attributes, so its state has to be set too. */
export function isControlState(element: Element, name: string): boolean {
  const isControl = element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;
  return isControl && /^(value|checked)$/.test(name);
}
