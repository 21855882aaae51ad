/** Options that the page gives in the markup of a plain element. */
import type { PlainRecord } from 'zqs/zqcore-base';

export interface DomOption {
  /** The name of the attribute and of the option. */
  attribute: string;
  /** Refuses a value that the option can't have. */
  validateOption?: boolean;
  /** Turns the text into the option's type; true makes a boolean. */
  coerceDomValue?: boolean | ((text: string) => unknown);
}

const BOOLEAN_OPTIONS = ['required', 'readOnly', 'disabled'];

export function validateValueForOption(option: string, value: unknown): void {
  if (!BOOLEAN_OPTIONS.includes(option) || value === null || typeof value === 'boolean') return;
  throw new Error(`Option '${option}' has invalid value set: ${value}`);
}

/** The property knows more than the attribute: a boolean, or what the user has typed already. */
function readOption(element: HTMLElement, { attribute, coerceDomValue }: DomOption): unknown {
  const value = (element as unknown as PlainRecord)[attribute] ?? element.getAttribute(attribute);
  if (attribute === 'value' ? !value : !element.hasAttribute(attribute)) return undefined;
  if (typeof coerceDomValue === 'function') return coerceDomValue(String(value));
  return coerceDomValue ? value !== false : value;
}

/** Fills in the options that the creator of a widget left to the attributes of its element. */
export function initializeOptionsFromDom(
  domOptions: readonly DomOption[],
  constructorOptions: object,
  control: { element: JQuery<HTMLElement>; options: object },
): void {
  for (const domOption of domOptions) {
    const name = domOption.attribute;
    if ((constructorOptions as PlainRecord)[name] !== undefined) continue;
    const value = readOption(control.element[0], domOption);
    if (value === undefined) continue;
    if (domOption.validateOption) validateValueForOption(name, value);
    (control.options as PlainRecord)[name] = value;
  }
}
