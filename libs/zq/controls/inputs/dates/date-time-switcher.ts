/*
 * Builds the two bars around the sides of a date and time picker: a header to cancel or finish,
 * with the choice between, and a footer that leads to the other side. The view that owns it places
 * both bars and hands in the actions once. Nothing chosen is kept here, so the owner has to call
 * `update` after each change. Until the first call no labels are set and both switch buttons show.
 */
import { CommandButton } from './picker/command-button';

interface SwitcherActions {
  cancel(event: Event): void;
  finish(event: Event): void;
  switchSide(event: Event): void;
}

interface SwitcherLook {
  isTimeShown: boolean;
  /** What has been chosen on the side that shows. */
  text: string;
  getText(key: string): string;
}

/** Shows what has been chosen, and leads from the date to the time and back, and out of the picker. */
export class DateTimeSwitcher {
  readonly header = document.createElement('div');
  readonly footer = document.createElement('div');
  readonly #text = document.createElement('span');
  readonly #cancel: CommandButton;
  readonly #done: CommandButton;
  /** One for each side, since their icons differ. */
  readonly #toTime: CommandButton;
  readonly #toDate: CommandButton;

  constructor({ cancel, finish, switchSide }: SwitcherActions) {
    this.#cancel = new CommandButton({ className: 'zq-datetimepicker-cancel' }, cancel);
    this.#done = new CommandButton({ className: 'zq-datetimepicker-done', chroming: 'solid' }, finish);
    // Both buttons run the same action; the owner knows which side shows and picks the other.
    const makeSwitch = (name: string) =>
      new CommandButton(
        {
          className: 'zq-datetimepicker-switch',
          icon: `zq-inputdatetime-${name}-icon`,
          hasText: true,
          chroming: 'outlined',
        },
        switchSide,
      );
    this.#toTime = makeSwitch('time');
    this.#toDate = makeSwitch('calendar');
    this.#text.className = 'zq-datetimepicker-switcher-text';
    this.header.className = 'zq-timepicker-header';
    this.header.append(this.#cancel.element, this.#text, this.#done.element);
    this.footer.className = 'zq-datetimepicker-switches';
    this.footer.append(this.#toTime.element, this.#toDate.element);
  }

  update({ isTimeShown, text, getText }: SwitcherLook): void {
    // Written only when it differs, which spares the page needless changes.
    if (this.#text.textContent !== text) this.#text.textContent = text;
    this.#cancel.update({ label: getText('cancel') });
    this.#done.update({ label: getText('done') });
    this.#toTime.update({ label: getText('setTime') });
    this.#toDate.update({ label: getText('setDate') });
    // Only the button for the side that is away shows.
    this.#toTime.element.hidden = isTimeShown;
    this.#toDate.element.hidden = !isTimeShown;
  }
}
