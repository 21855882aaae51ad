/** Shows the text of a read-only field in a box of its own, where long texts wrap and no caret blinks. */

import { LabelledByUtils } from 'zqs/zqlabelledbyutils';
import type { EditableValueWidget } from './editable-value';

function _createReadonlyDiv(this: EditableValueWidget, input: HTMLElement): HTMLElement | null {
  if (!this._UseReadonlyDiv()) return null;
  const text = document.createElement('div');
  text.className = 'zq-text-field-readonly';
  text.setAttribute('role', 'textbox');
  text.setAttribute('aria-readonly', 'true');
  // Around it, so that the text can be centred.
  const frame = document.createElement('div');
  frame.className = 'zq-text-field-readonly-div';
  frame.append(text);
  input.before(frame);
  return text;
}

/** Names the box by the field's labels, or else as the page or the label hint names its input. */
export function nameReadonlyDiv(this: EditableValueWidget): void {
  const text = this._getReadonlyDiv();
  if (!text) return;
  const { labelledBy, labelHint } = this.options;
  const labels = LabelledByUtils.getLabelElementIds(labelledBy);
  if (labels) text.setAttribute('aria-labelledby', labels);
  else text.removeAttribute('aria-labelledby');
  const name = labelHint || this._GetContentElement().attr('aria-label');
  if (!labels && name) text.setAttribute('aria-label', name);
  else text.removeAttribute('aria-label');
}

/** @param isCreationAllowed false only updates a box that is there */
export function _createOrUpdateReadonlyDiv(
  this: EditableValueWidget,
  input: HTMLElement,
  isCreationAllowed = true,
): void {
  const text = this._getReadonlyDiv() ?? (isCreationAllowed ? _createReadonlyDiv.call(this, input) : null);
  if (!text) return;
  nameReadonlyDiv.call(this);
  text.textContent = String(this._GetDisplayValue() ?? '');
  _setTabIndex(input, text);
}

/** The box stands in the tab order where the input does. */
export function _setTabIndex(input: HTMLElement, text: HTMLElement): void {
  text.tabIndex = Number(input.getAttribute('tabindex') ?? 0);
}
