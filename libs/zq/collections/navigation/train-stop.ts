import { Translations } from 'zqs/zqtranslation';

/** A step of a process. */
export interface TrainStep {
  id: string;
  label: string;
  disabled?: boolean;
  /** Whether the user has been there. The train marks the steps that it leaves. */
  visited?: boolean;
  /** The gravest kind of message that the step holds. */
  messageType?: 'error' | 'warning' | 'info' | 'confirmation' | null;
}

export interface StopState {
  index: number;
  selectedIndex: number;
  isLast: boolean;
}

/** One stop of a train: its number on the line, its name below. It keeps its elements, and so the focus. */
export class TrainStop {
  readonly element = document.createElement('li');
  readonly link = document.createElement('a');
  readonly #connector = makeDiv();
  readonly #fill = makeDiv();
  readonly #button = makeDiv('zq-train-button');
  readonly #number = makeDiv('zq-train-button-text');
  readonly #message = document.createElement('span');

  constructor() {
    this.element.className = 'zq-train-step-individual';
    this.link.className = 'zq-train-label';
    const label = makeDiv('zq-train-label-wrapper');
    label.append(this.#message, this.link);
    this.#message.setAttribute('role', 'img');
    this.#button.append(this.#number);
    this.element.append(this.#connector, this.#fill, this.#button, label);
  }

  show(
    { label, disabled, visited, messageType }: TrainStep,
    { index, selectedIndex, isLast }: StopState,
  ): void {
    const isSelected = index === selectedIndex;
    this.#number.textContent = String(index + 1);
    this.#connector.hidden = isLast;
    this.#connector.className = isLast
      ? ''
      : getClasses('zq-train-step-individual-connector', {
          'zq-train-connector-before-selected-step': index < selectedIndex,
        });
    this.#fill.className = getClasses('zq-train-button-connector', {
      'zq-train-fill': index <= selectedIndex,
    });
    this.#button.className = getClasses('zq-train-button', {
      'zq-selected': isSelected,
      'zq-visited': Boolean(visited && !disabled && !isSelected),
      'zq-disabled': Boolean(disabled && !isSelected),
    });
    this.#message.hidden = !messageType;
    this.#message.className = messageType
      ? `zq-train-message zq-component-icon zq-message-icon zq-message-${messageType}`
      : '';
    const message = messageType && Translations.getTranslatedString(`zq-message.${messageType}`);
    setAttribute(this.#message, 'aria-label', message);

    const { link } = this;
    link.textContent = label || '';
    for (const state of ['zq-selected', 'zq-visited', 'zq-disabled']) {
      link.classList.toggle(state, this.#button.classList.contains(state));
    }
    setAttribute(link, 'aria-current', isSelected && 'step');
    setAttribute(link, 'aria-disabled', disabled && !isSelected && 'true');
    setAttribute(link, 'href', !disabled && '#');
  }
}

function makeDiv(className = ''): HTMLElement {
  const div = document.createElement('div');
  div.className = className;
  return div;
}

function getClasses(first: string, others: Record<string, boolean>): string {
  return [first, ...Object.keys(others).filter((name) => others[name])].join(' ');
}

function setAttribute(element: Element, name: string, value: string | false | null | undefined): void {
  if (value) element.setAttribute(name, value);
  else element.removeAttribute(name);
}
