import { BINDING_PROVIDER_ATTR } from 'zqs/zqattributes';
import { DelayedIndicator } from 'zqs/zqeditablevalue';

function makeDiv(className: string, attributes: Record<string, string> = {}): HTMLElement {
  const div = document.createElement('div');
  div.className = className;
  for (const [name, value] of Object.entries(attributes)) div.setAttribute(name, value);
  return div;
}

/** Says how it stands with the choices: that they are on their way, how many there are, or why there are none. */
export class PickerStatus {
  /** Stands above the choices. */
  readonly element = makeDiv('zq-listbox-loader-wrapper');
  /** Stands in the field, since nothing in a drop-down is read while it is closed. */
  readonly liveRegion = makeDiv('zq-helper-hidden-accessible zq-listbox-liveregion', {
    'aria-live': 'polite',
  });
  #message?: HTMLElement;
  #circle?: HTMLElement;
  readonly #indicator: DelayedIndicator;

  /** @param list the choices, which hide while others load */
  constructor(list: HTMLElement) {
    this.#indicator = new DelayedIndicator({
      show: () => {
        list.classList.add('zq-loading');
        this.#circle ??= makeProgressCircle();
        this.element.append(this.#circle);
      },
      hide: () => {
        list.classList.remove('zq-loading');
        this.#circle?.remove();
      },
    });
  }

  startLoading(): () => void {
    return this.#indicator.start();
  }

  /** Shows a message above the choices and has it read; an empty text takes it away. */
  showMessage(text: string): void {
    this.#message?.remove();
    this.#message = undefined;
    if (text === '') return;
    const message = makeDiv('zq-listbox-filter-message-text', { role: 'region' });
    message.textContent = text;
    this.#message = makeDiv('zq-listbox-filter-message-box');
    this.#message.append(message, makeDiv('zq-listbox-filter-message-separator'));
    this.element.before(this.#message);
    this.announce(text);
  }

  announce(text: string): void {
    this.liveRegion.textContent = text;
  }
}

function makeProgressCircle(): HTMLElement {
  const circle = document.createElement('zq-progress-circle');
  circle.className = 'zq-listbox-loading-progress-circle';
  circle.setAttribute('data-zq-internal', '');
  circle.setAttribute(BINDING_PROVIDER_ATTR, 'none');
  circle.setAttribute('value', '-1');
  circle.setAttribute('size', 'sm');
  return circle;
}
