/*
 * Builds a panel of time wheels between a header with cancel and OK buttons and a footer with a
 * button for the present time. Settings are pulled from the owner on opening and updating, and the
 * wheels' model holds the pending time. OK or Enter hands that time to the owner, while cancelling
 * hands over undefined.
 */
import type { ConverterInstance } from 'zqs/zqconverter';
import { getPressedKey } from 'zqs/zqpressedkey';
import { CommandButton } from '../picker/command-button';
import type { PickerView } from '../picker/picker-view';
import type { TimeSettings } from './time-model';
import { TimeWheels } from './time-wheels';

export interface TimeOwner {
  getTimeSettings(): TimeSettings;
  /** Whether the picker offers a button for the present time. */
  hasNowButton(): boolean;
  /** The user has chosen a time, in minutes since midnight; nothing when they take it back. */
  chooseTime(time: number | undefined, event: Event): void;
  chooseNow(event: Event): void;
  getTranslatedString(key: string): string;
}

/** Wheels as the picker of a field. What they are turned to counts once the user says so. */
export class TimeView implements PickerView {
  readonly element = document.createElement('div');
  readonly #wheels: TimeWheels;
  readonly #cancel: CommandButton;
  readonly #ok: CommandButton;
  readonly #now: CommandButton;
  readonly #footer = document.createElement('div');

  constructor(
    private readonly owner: TimeOwner,
    converter: ConverterInstance,
  ) {
    this.#wheels = new TimeWheels(converter);
    // Reads the model when the event comes, so OK and Enter both pass on the latest turn.
    const choose = (event: Event) => owner.chooseTime(this.#wheels.model.value, event);
    this.#cancel = new CommandButton({ className: 'zq-timepicker-cancel-button' }, (event) =>
      owner.chooseTime(undefined, event),
    );
    this.#ok = new CommandButton({ className: 'zq-timepicker-ok-button', chroming: 'solid' }, choose);
    this.#now = new CommandButton({ className: 'zq-timepicker-now' }, (event) => owner.chooseNow(event));
    const header = document.createElement('div');
    header.className = 'zq-timepicker-header';
    header.append(this.#cancel.element, this.#ok.element);
    this.#footer.className = 'zq-timepicker-footer';
    this.#footer.append(this.#now.element);
    this.element.className = 'zq-timepicker-content';
    this.element.append(header, this.#wheels.element, this.#footer);
    this.#wheels.element.addEventListener('keydown', (event) => {
      // The wheels leave Enter unhandled, so it bubbles up to here. The buttons lie outside this
      // element and keep their own Enter.
      if (getPressedKey(event) !== 'Enter') return;
      event.preventDefault();
      event.stopPropagation();
      choose(event);
    });
  }

  open(): void {
    this.#updateButtons();
    this.#wheels.open(this.owner.getTimeSettings());
  }

  /**
   * Unlike open, this keeps turned wheels: with the hour turned from 8:30 to 9:30, a new outside
   * value of 10:45 gives 9:45.
   */
  update(): void {
    this.#updateButtons();
    this.#wheels.model.setProperties(this.owner.getTimeSettings());
  }

  /**
   * Opening anew drops whatever the wheels were turned to.
   */
  follow(): void {
    this.open();
  }

  focus(options?: FocusOptions): void {
    this.#wheels.focus(options);
  }

  destroy(): void {
    this.#wheels.destroy();
  }

  /**
   * Runs on each open and update, so changed translations and a changed offer of the present time
   * show up then.
   */
  #updateButtons(): void {
    const { owner } = this;
    this.#cancel.update({ label: owner.getTranslatedString('cancelText') });
    this.#ok.update({ label: owner.getTranslatedString('okText') });
    this.#now.update({ label: owner.getTranslatedString('currentTimeText') });
    this.#footer.hidden = !owner.hasNowButton();
  }
}
