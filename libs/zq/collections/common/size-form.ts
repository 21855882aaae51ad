import { BINDING_PROVIDER_ATTR } from 'zqs/zqattributes';
import 'zqs/zqbutton';
import 'zqs/zqinputnumber';
import { getPressedKey } from 'zqs/zqpressedkey';

interface FormPart {
  id: string;
  label: string;
}

export interface SizeFormOwner {
  /** The field for the size. Its label should say that it is in pixels. */
  field: FormPart;
  cancelButton: FormPart;
  submitButton: FormPart;
  /** Gets the new size in pixels, at least 1. */
  submit(size: number): void;
  /** Hears that the user has given up by the button. Whatever else closes its surface, the owner knows itself. */
  cancel(): void;
}

/**
 * Lets the user type the size of a column or a row. The owner puts the parts into a popup or dialog, and closes that
 * when the user is done.
 */
export class SizeForm {
  readonly field = document.createElement('zq-input-number');
  readonly buttons: HTMLElement[];

  constructor(private readonly owner: SizeFormOwner) {
    const { field } = this;
    field.setAttribute(BINDING_PROVIDER_ATTR, 'none');
    field.id = owner.field.id;
    field.labelHint = owner.field.label;
    field.min = 1;
    field.required = true;
    // Nobody needs to be told that a size is more than nothing.
    field.displayOptions = { validatorHint: 'none' };
    // Who types a size wants it in place of the old one.
    field.addEventListener('focusin', ({ target }) => (target as HTMLInputElement).select?.());
    field.addEventListener('keydown', (event) => {
      if (getPressedKey(event) !== 'Enter') return;
      // The surface closes, and the key would press what has the focus then.
      event.preventDefault();
      this.#submit();
    });
    this.buttons = [
      makeButton(owner.cancelButton, 'borderless', () => owner.cancel()),
      makeButton(owner.submitButton, 'solid', () => this.#submit()),
    ];
  }

  /** Shows the size as it is, in place of what was typed last time. */
  show(size: number): void {
    // The field doesn't show a value anew that it has already.
    this.field.value = null;
    this.field.value = Math.round(size);
  }

  async #submit(): Promise<void> {
    const { field } = this;
    if ((await field.validate()) === 'valid') this.owner.submit(field.value as number);
  }
}

function makeButton(
  { id, label }: FormPart,
  chroming: 'borderless' | 'solid',
  press: () => void,
): HTMLElement {
  const button = document.createElement('zq-button');
  button.setAttribute(BINDING_PROVIDER_ATTR, 'none');
  Object.assign(button, { id, label, chroming });
  button.addEventListener('zqAction', press);
  return button;
}
