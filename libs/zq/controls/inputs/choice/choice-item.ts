import { ElementUtils } from 'zqs/zqcustomelement-utils';
import type { OptionElement } from 'zqs/zqoption';

export type ChoiceType = 'checkbox' | 'radio';

/** Around the input, so that a theme can draw another one in its place. */
const ICON_CLASS = 'zq-radiocheckbox-icon zq-component-icon';

/** One choice of a set: an input and its label, made for an option or found in the markup of the page. */
export class ChoiceItem {
  readonly element: HTMLElement;
  readonly input: HTMLInputElement;
  readonly #isInputDisabled: boolean;

  constructor(
    readonly type: ChoiceType,
    source: OptionElement | HTMLInputElement,
    groupName: string,
  ) {
    const isOption = source.localName === 'zq-option';
    this.input = isOption ? document.createElement('input') : (source as HTMLInputElement);
    this.#isInputDisabled = this.input.disabled;
    this.element = isOption ? this.#wrapOption(source as OptionElement, groupName) : this.#wrapInput();
    this.input.classList.add(`zq-${type}`, 'zq-component');
  }

  /** Absent for an input of the page's own. */
  get option(): OptionElement | null {
    return this.element.querySelector<OptionElement>('zq-option');
  }

  get value(): unknown {
    return this.option ? this.option.value : this.input.value;
  }

  /** Whether this choice alone is disabled, whatever the set says. */
  get isDisabled(): boolean {
    return this.option ? Boolean(this.option.disabled) : this.#isInputDisabled;
  }

  show(isChecked: boolean, isDisabled: boolean): void {
    this.input.checked = isChecked;
    this.input.disabled = isDisabled;
    const { classList } = this.element;
    classList.toggle('zq-selected', isChecked);
    classList.toggle('zq-disabled', isDisabled);
    classList.toggle('zq-enabled', !isDisabled);
  }

  #wrapOption(option: OptionElement, groupName: string): HTMLElement {
    const { input, type } = this;
    option.id = ElementUtils.getUniqueId(option.id);
    input.type = type;
    input.id = `${option.id}|${type === 'checkbox' ? 'cb' : 'rb'}`;
    input.dataset.zqOptionId = option.id;
    if (type === 'radio') input.name = groupName;
    const item = document.createElement('span');
    item.className = 'zq-choice-item';
    option.before(item);
    const label = document.createElement('label');
    label.htmlFor = input.id;
    label.className = `zq-${type}-label`;
    const text = document.createElement('span');
    text.className = 'zq-radiocheckbox-label-text';
    text.append(option);
    label.append(text);
    item.append(this.#makeIcon(), label);
    return item;
  }

  /** The label of the page's own stands beside its input. */
  #wrapInput(): HTMLElement {
    const { input, type } = this;
    const parent = input.parentElement!;
    const isItem = parent.classList.contains('zq-choice-item');
    const item = isItem ? parent : document.createElement('span');
    item.classList.add('zq-choice-item');
    if (!isItem) input.before(item);
    const label = input.labels?.[0];
    label?.classList.add(`zq-${type}-label`);
    item.append(this.#makeIcon(), ...(label ? [label] : []));
    return item;
  }

  #makeIcon(): HTMLElement {
    const icon = document.createElement('span');
    icon.className = ICON_CLASS;
    icon.append(this.input);
    return icon;
  }
}
