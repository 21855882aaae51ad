import { getPressedKey, isComposingKey } from 'zqs/zqpressedkey';
import type { ValueOption } from '../sources/choices';
import type { Chips } from './chips';
import type { ChoiceWidget } from './choice-widget';

export function makeElement<T extends keyof HTMLElementTagNameMap>(
  tag: T,
  className: string,
  attributes: Record<string, string> = {},
): HTMLElementTagNameMap[T] {
  const element = document.createElement(tag);
  element.className = className;
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
  return element;
}

/** The sign of a field with choices. The whole field opens them. */
export function makeArrow(kind: string): HTMLElement {
  const arrow = makeElement('a', `${kind}-arrow ${kind}-icon ${kind}-open-icon`, { role: 'presentation' });
  arrow.append(makeElement('span', 'zq-component-icon zq-choice-arrow'));
  return arrow;
}

/** The part of a control in which the user sees what is chosen, and from which the choices open. */
export abstract class ChoiceForm {
  /** Looks like that of a text field. */
  readonly frame = makeElement('div', 'zq-text-field-container', { role: 'presentation' });
  /** Where the choice stands, and the label of the field. */
  readonly middle = makeElement('div', 'zq-text-field-middle');
  /** What is chosen, where that can be several. */
  readonly chips?: Chips;
  /** What has the focus for the control. */
  abstract readonly focusElement: HTMLElement;

  constructor(protected readonly control: ChoiceWidget) {
    this.frame.append(this.middle);
    this.frame.addEventListener('mousedown', (event) => this.handlePress(event));
    this.frame.addEventListener('keydown', (event) => this.handleKey(event));
    // Whoever comes back means another chip, or none.
    this.frame.addEventListener('focusout', () => this.chips?.attend());
  }

  abstract show(options: readonly ValueOption[]): void;
  abstract setPlaceholder(text: string | null): void;
  /** What the page sees of the field while the user works on it. */
  abstract getDisplayValue(): unknown;
  /** Lets the parts of the field follow whether it can be used. */
  abstract followState(state: { disabled: boolean; readOnly: boolean }): void;

  /** What has the focus while the user goes through the choices. */
  get activeElement(): HTMLElement {
    return this.focusElement;
  }

  /** Whether choices that don't fit anything close, since something else can be entered. */
  get closesWhenEmpty(): boolean {
    return false;
  }

  /** Whether Enter takes the first choice that fits a text, since the text itself is no choice. */
  get offersFirst(): boolean {
    return false;
  }

  /** Lets the form follow that the choices have opened or closed. */
  showExpanded(isOpen: boolean): void {
    this.focusElement.setAttribute('aria-expanded', String(isOpen));
    if (isOpen) this.focusElement.setAttribute('aria-controls', this.control.picker.listId);
    else this.focusElement.removeAttribute('aria-controls');
  }

  /** All choices show. When there are more to come, their count is infinite. */
  handleAllChoices(_count: number): void {}

  /** Lets the form follow that there are other choices. */
  handleNewChoices(): void {}

  /** Stands above the choices. */
  get searchElement(): HTMLElement | null {
    return null;
  }

  /** What the user has typed and not entered yet. */
  get typed(): string | undefined {
    return undefined;
  }

  dropTyped(): void {}

  /** What the part of the field stands for that a node belongs to. */
  getOption(_node: Node): ValueOption | undefined {
    return undefined;
  }

  /** Whether what happened is for the field, and not for something that the page has put into it. */
  protected isOwn(_event: Event): boolean {
    return true;
  }

  /** Opens or closes the choices, and keeps the focus where the user can go on. */
  protected handlePress(event: MouseEvent): void {
    this.chips?.attend();
    if (event.button !== 0 || !this.isOwn(event) || !this.control._isUsable()) return;
    // The browser puts the caret where an input is pressed. Otherwise it would move the focus once all is done here.
    if (!(event.target instanceof HTMLInputElement)) {
      event.preventDefault();
      this.focusElement.focus();
    }
    const { picker } = this.control;
    if (picker.isOpen) picker.close();
    else picker.open(event, this.typed);
  }

  protected handleKey(event: KeyboardEvent): void {
    if (isComposingKey(event) || !this.isOwn(event) || !this.control._isUsable()) return;
    this.control._noteEntry();
    const { picker } = this.control;
    const { isOpen } = picker;
    const key = getPressedKey(event);
    const step = key === 'ArrowUp' ? -1 : 1;
    switch (key) {
      case 'PageUp':
      case 'PageDown':
        event.preventDefault();
        break;
      case 'ArrowUp':
      case 'ArrowDown':
        event.preventDefault();
        if (isOpen || picker.isSearching) picker.whenFound(() => picker.highlight.move(step));
        else picker.open(event, this.typed);
        break;
      case 'Enter':
        event.preventDefault();
        // What is around the field must not take it for the end of its own work.
        if (isOpen || picker.isAwaited) event.stopPropagation();
        if (this.offersFirst || picker.isAwaited) picker.whenFound(() => this.#activate(event));
        else this.#activate(event);
        break;
      case 'Tab':
        this.leave(event);
        break;
      case 'Escape':
        if (isOpen) {
          event.preventDefault();
          event.stopPropagation();
        }
        this.control._cancelEntry();
        break;
    }
  }

  #activate(event: Event): void {
    if (!this.control.picker.highlight.activateHeader()) this.enter(event);
  }

  /** Takes the choice that the user is at, or else what was typed. */
  protected enter(event: Event): void {
    // Where a text is an entry, it counts for more than a choice that lies under a resting pointer.
    const choice = this.control.picker.highlight.getChoice(!this.offersFirst);
    if (choice) this.control._pick(choice, event);
    else if (this.typed !== undefined) this.control._enterText(event);
  }

  /** The user goes on behind the field. What was typed counts, and so do keys that wait for their choices. */
  leave(event: Event): void {
    const { picker } = this.control;
    const finish = () => {
      if (this.typed !== undefined) this.enter(event);
      picker.close();
    };
    if (picker.isAwaited) picker.whenFound(finish);
    else finish();
  }
}
