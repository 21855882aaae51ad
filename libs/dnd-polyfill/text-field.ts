type TextField = HTMLInputElement | HTMLTextAreaElement;

/** Whether the element takes dropped text by itself. Inputs for other things than text have no selection. */
export function isTextField(element: Element | null): element is TextField {
  if (!(element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement)) return false;
  return element.selectionEnd !== null && !element.readOnly && !element.disabled;
}

/** Inserts the text at the end of the selection, as if the user had typed it. */
export function updateTextField(field: TextField, text: string): void {
  if (!text) return;
  const end = field.selectionEnd ?? field.value.length;
  field.setRangeText(text, end, end, 'end');
  field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertFromDrop', data: text }));
}
