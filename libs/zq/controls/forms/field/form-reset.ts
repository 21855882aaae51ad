import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import type { EditableValueWidget } from './editable-value';

/** Whichever it is, it has some of these. */
type Part = HTMLInputElement & HTMLOptionElement;

/**
 * Takes a field back to what the markup says, as the browser does with its own right after a form's "reset". Pages of
 * bindings or virtual nodes hold the values themselves.
 */
export function resetField(element: Element, widget: EditableValueWidget): void {
  const state = CustomElementUtils.getElementState(element);
  if (state?.getBindingProviderType() !== 'none') return;
  const text = element.getAttribute('value');
  if (text !== null) {
    // The same text counts anew.
    state.dirtyProps.add('value');
    element.setAttribute('value', text);
  } else if (widget.options.value != null) {
    widget.option('value', widget._getOptionDefault('value') ?? null);
  }
  widget.reset();
  // Or the browser would show something else there.
  keepAsDefault(element.querySelectorAll('input, textarea, option'));
}

/** Has the browser take what shows in the field for what the page says. */
export function keepAsDefault(parts: Iterable<Element>): void {
  for (const part of parts) {
    const { value, checked, selected } = part as Part;
    Object.assign(part, { defaultValue: value, defaultChecked: checked, defaultSelected: selected });
  }
}
