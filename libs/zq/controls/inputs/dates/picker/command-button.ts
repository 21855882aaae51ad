import $ from 'zqs/zqjquery';
import 'zqs/zqbutton';

interface CommandLook {
  /** By which tests and automation find the button. */
  className: string;
  /** The class of its icon. */
  icon?: string;
  /** Whether the button also shows its text beside an icon. Default: false. */
  hasText?: boolean;
  chroming?: 'borderless' | 'outlined' | 'solid';
}

interface CommandState {
  label?: string;
  disabled?: boolean;
}

type ButtonSource = { zqButton(...args: unknown[]): void };

/** A button of a picker. */
export class CommandButton {
  readonly element = document.createElement('button');
  #state: CommandState = {};

  constructor(
    { className, icon, hasText = !icon, chroming = 'borderless' }: CommandLook,
    run: (event: Event) => void,
  ) {
    this.#call({
      label: '',
      chroming,
      display: hasText ? 'all' : 'icons',
      icons: { start: icon },
    });
    this.element.classList.add(...className.split(' '));
    this.element.addEventListener('click', run);
  }

  /** What hasn't changed stays as it is, also under a finger. */
  update(state: CommandState): void {
    const { label, disabled } = this.#state;
    if (state.label === label && state.disabled === disabled) return;
    this.#state = state;
    this.#call('option', state);
  }

  #call(...args: unknown[]): void {
    ($(this.element) as unknown as ButtonSource).zqButton(...args);
  }
}
