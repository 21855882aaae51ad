import { CustomElementUtils, ElementUtils } from 'zqs/zqcustomelement-utils';
import { type HelpHints, isAssistanceAtLabel, type UserAssistanceDensity } from '../field/value-options';
import '../labels/label-element';

/** On all elements that a layout makes. */
export const GENERATED_ATTR = 'data-zq-formlayout-bonus-dom';

/** What a layout reads of the elements in it, any of which may be missing. */
export interface FormControlElement extends HTMLElement {
  colspan?: number;
  labelHint?: string;
  labelEdge?: string;
  helpHints?: HelpHints;
  required?: boolean;
  userAssistanceDensity?: UserAssistanceDensity;
  refresh?(): void;
}

type LabelElement = HTMLElementTagNameMap['zq-label'];

/** Changes of these properties show on the label, or move the field. */
const CHANGES = ['labelHint', 'labelEdge', 'helpHints', 'required', 'userAssistanceDensity', 'colspan'].map(
  (property) => `${property}Changed`,
);

/** Gives the fields of a form their labels, except those that care for their own. */
export class LayoutLabels {
  readonly #labels = new Map<FormControlElement, LabelElement | undefined>();

  /** @param onChange is called when a field may need another place */
  constructor(private readonly onChange: () => void) {}

  /** Takes in which fields there are. Labels stand right before theirs, wherever bindings have moved them. */
  follow(controls: readonly FormControlElement[]): void {
    const current = new Set(controls);
    for (const control of this.#labels.keys()) {
      if (!current.has(control)) this.#forget(control);
    }
    for (const control of controls) {
      if (!this.#labels.has(control)) this.#listen(control);
      this.#update(control);
    }
  }

  get(control: FormControlElement): LabelElement | undefined {
    return this.#labels.get(control);
  }

  #listen(control: FormControlElement): void {
    for (const type of CHANGES) control.addEventListener(type, this.#handleChange);
    // Until a field is created it neither has all of its properties nor tells of them.
    const whenBound = CustomElementUtils.getElementState(control)?.getBindingProviderPromise();
    whenBound?.then(
      () => this.#labels.has(control) && this.#updateAndTell(control),
      () => {},
    );
  }

  readonly #handleChange = ({ currentTarget }: Event) =>
    this.#updateAndTell(currentTarget as FormControlElement);

  #updateAndTell(control: FormControlElement): void {
    this.#update(control);
    this.onChange();
  }

  #update(control: FormControlElement): void {
    const { labelHint, labelEdge, helpHints, required, userAssistanceDensity } = control;
    if (!labelHint || labelEdge === 'inside' || labelEdge === 'none') {
      this.#removeLabel(control);
      this.#labels.set(control, undefined);
      return;
    }
    const label = this.get(control) ?? this.#createLabel(control);
    if (label.nextElementSibling !== control) control.before(label);
    const isMarked = isAssistanceAtLabel(userAssistanceDensity);
    // Not by the document, which knows nothing of shadow roots.
    const text = label.querySelector(`#${CSS.escape(`${label.id}|text`)}`);
    if (text) text.textContent = labelHint;
    label.showRequired = isMarked && required === true;
    label.help = (isMarked && helpHints) || {};
  }

  #createLabel(control: FormControlElement): LabelElement {
    control.id ||= ElementUtils.getUniqueId();
    const label = document.createElement('zq-label');
    label.id = `${control.id}|layoutlabel`;
    label.setAttribute(GENERATED_ATTR, '');
    label.setAttribute('data-zq-binding-provider', 'none');
    label.setAttribute('for', control.id);
    const text = document.createElement('span');
    text.id = `${label.id}|text`;
    label.append(text);
    this.#labels.set(control, label);
    return label;
  }

  #forget(control: FormControlElement): void {
    for (const type of CHANGES) control.removeEventListener(type, this.#handleChange);
    this.#removeLabel(control);
    this.#labels.delete(control);
  }

  #removeLabel(control: FormControlElement): void {
    const label = this.get(control);
    if (!label) return;
    label.for = '';
    label.remove();
  }
}
