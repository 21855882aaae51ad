import type { ConverterInstance } from 'zqs/zqconverter';
import { type Check, runStages } from './checks';
import { isVerdict } from './error-messages';
import { FieldContent } from './field-content';
import { FieldMessages, type FieldStore } from './field-messages';
import { isPromise, type MaybePromise, whenKnown } from './maybe-promise';
import type { ValidState } from './valid-state';

/** An application's validator may do its work later, too. */
export interface FieldValidator {
  validate(value: unknown): unknown;
}

/** What a field asks of the component that shows it. */
export interface FieldOwner<O extends EntryOptions = EntryOptions> extends FieldStore {
  /** While a converter loads, the promise of it, which is always fulfilled. */
  getConverter(): MaybePromise<ConverterInstance | null>;
  /** The validator that refuses a missing value, where one is required. */
  getRequiredValidator(): FieldValidator | null;
  getValidators(): readonly FieldValidator[];
  /** Those that take their time. They are only asked about what all others accept. */
  getAsyncValidators(): readonly FieldValidator[];
  isEmpty(value: unknown): boolean;
  /** False while the field is disabled: then nothing is read or checked. */
  canTakeValue(): boolean;
  /** Turns an entry into a value, or gives the promise of it. Throws what says why the entry can't be read. */
  parse(entry: unknown): unknown;
  /** Turns a value into an entry. */
  format(value: unknown): unknown;
  /** What the field holds now, as its user would enter it. */
  getEntry(): unknown;
  /** Whether the user counts on something that is still being looked up. */
  isAwaited(): boolean;
  showEntry(entry: unknown): void;
  /** Stores a value that has passed all checks, announces it and shows it. */
  writeValue(value: unknown, event: unknown, options: O): void;
  /** Keeps the page busy until the function that it gives is called. */
  addBusyState(subject: CheckSubject): () => void;
}

/** What is being checked: the application's value, or what the user entered. */
export type CheckSubject = 'value' | 'entry';

export interface EntryOptions {
  /** Default: true. With false an entry is also read when it is the one that the field held before. */
  doValueChangeCheck?: boolean;
  /** Keeps the application's messages. Default: false. */
  doNotClearMessages?: boolean;
  /** The code of what caused the check, for the messages that come of it. */
  validationContext?: number;
  /** Whether nobody has entered anything, but there are other rules. */
  isRecheck?: boolean;
}

/** Stands for a value that has yet to show as it should. */
const UNFORMATTED = Symbol('unformatted');

interface Verdict {
  errors: readonly unknown[];
  value?: unknown;
}

/**
 * What happens to the value of a field. An entry is read by the converter and then checked: for being there, by the
 * validators, and by those that take their time. Only what passes becomes the value. A value from the application
 * is shown at once, and only its absence counts, which the user isn't told before the field is asked to.
 *
 * Each entry and each value from outside has a number. What a check finds out later holds only while its own is
 * still the newest.
 */
export class FieldValue<O extends EntryOptions = EntryOptions> {
  readonly messages: FieldMessages;
  readonly content: FieldContent;
  readonly #owner: FieldOwner<O>;
  #newest = 0;
  #isChecking = false;
  /** Whether the newest entry could not be checked, as without a network. Entered again, it is. */
  #isUnjudged = false;
  #answer: MaybePromise<boolean> = true;
  /** `UNFORMATTED` while the converter that formats it is loading. */
  #shownValue: unknown = null;

  constructor(owner: FieldOwner<O>) {
    this.#owner = owner;
    this.messages = new FieldMessages(owner);
    this.content = new FieldContent(
      () => owner.getEntry(),
      () => owner.isAwaited(),
    );
  }

  /** Whether the newest entry or value was accepted, once that is known. */
  get answer(): MaybePromise<boolean> {
    return this.#answer;
  }

  /** Shows a value. One that can't be formatted shows as it is, with the reason. */
  show(value: unknown, event?: unknown): void {
    if (!this.content.allowsValue()) return;
    try {
      this.#owner.showEntry(this.#owner.format(value));
    } catch (error) {
      this.messages.add('messagesShown', [error], event);
      this.#setValid('invalidShown', event);
      this.#owner.showEntry(value);
    }
    this.#shownValue = isPromise(this.#owner.getConverter()) ? UNFORMATTED : value;
    this.content.settle();
  }

  /** Shows a value unless the field does so already. */
  showOnce(value: unknown): void {
    if ((value ?? null) !== this.#shownValue) this.show(value);
  }

  /** What the converter makes of a value. Kinds of fields may make more of it, or nothing. */
  format(value: unknown): unknown {
    const converter = this.#getLoadedConverter();
    return converter?.format ? converter.format(value) : value;
  }

  /** Throws what the converter throws. */
  parse(entry: unknown): unknown {
    const converter = this.#getLoadedConverter();
    return converter?.parse ? converter.parse(entry as string) : entry;
  }

  /**
   * Reads and checks what the user entered, and makes it the value when it passes.
   * @param event the user's
   * @returns whether it became the value
   */
  enter(entry: unknown, event: unknown = null, options = {} as O): MaybePromise<boolean> {
    if (!this.#owner.canTakeValue()) return false;
    if (this.content.standing.isOver) return this.#dropEntry();
    const isKnown = this.content.isSame(entry) && !this.#isUnjudged;
    if (isKnown && options.doValueChangeCheck !== false) {
      if (this.content.isBehind) this.content.yieldToUser(() => this.show(this.#owner.state.value));
      return this.#answer;
    }
    if (options.doNotClearMessages) this.messages.clearOwn();
    else this.messages.clear(event);
    this.content.open(entry);
    return this.#run(
      'entry',
      () => this.#judge(entry),
      (verdict) => this.#conclude(verdict, event, options),
    );
  }

  /** Checks whether the value is there, and holds back what comes of it. Whatever else was being checked is over. */
  checkPresence(validationContext?: number): void {
    const validator = this.#owner.getRequiredValidator();
    if (!validator || !this.#owner.canTakeValue()) {
      this.supersede();
      this.updateValid();
      return;
    }
    const { value } = this.#owner.state;
    if (this.messages.verdict === 'valid') this.#setValid('pending');
    this.#run(
      'value',
      () => runStages([[() => this.#validatePresence(validator, value)]]),
      (errors) => {
        this.messages.add('messagesHidden', errors, null, validationContext);
        this.updateValid();
        return errors.length === 0;
      },
    );
  }

  /**
   * Judges the field anew after a change of its rules: by its entry when that was refused or is still being checked,
   * else by its value. What the user is typing at the moment counts when it is entered.
   * @returns whether it was the entry
   */
  recheck(options: O): boolean {
    const { passes, isInDoubt } = this.content.readStanding;
    if (this.content.isOpen && passes && isInDoubt) {
      this.#recheckLater(options);
      return true;
    }
    return this.#recheckNow(options);
  }

  /** The rules may be those of another record, whose value comes in the same task. */
  #recheckLater(options: O): void {
    this.supersede();
    const number = this.#newest;
    const endBusyState = this.#owner.addBusyState('entry');
    setTimeout(() => {
      try {
        if (number === this.#newest) this.#recheckNow(options);
      } finally {
        endBusyState();
      }
    });
  }

  #recheckNow(options: O): boolean {
    const isEntryDue = this.content.isOpen || this.messages.verdict === 'invalidShown';
    this.messages.clearOwn();
    if (isEntryDue) this.enter(this.content.entry, null, { ...options, isRecheck: true });
    else this.checkPresence(options.validationContext);
    this.updateValid();
    return isEntryDue;
  }

  /** Shows the value again, since people have gone on from the entry. */
  #dropEntry(): boolean {
    this.messages.clearOwn();
    this.content.accept();
    this.content.yieldToUser(() => this.show(this.#owner.state.value));
    this.checkPresence();
    return this.messages.verdict === 'valid';
  }

  /** Makes checks that still run count for nothing. */
  supersede(): void {
    this.#newest++;
    this.#isChecking = false;
    this.#isUnjudged = false;
    this.#answer = true;
  }

  /** Gives up an entry that is still being read or checked, since its user has gone on. The same one is new then. */
  abandonEntry(): void {
    if (!this.#isChecking || !this.content.isOpen) return;
    this.supersede();
    this.content.abandon();
    this.updateValid();
  }

  showMessages(): void {
    this.content.renew();
    this.messages.reveal();
    this.updateValid();
  }

  updateValid(event?: unknown): void {
    const { verdict } = this.messages;
    this.#setValid(verdict === 'valid' && this.#isChecking ? 'pending' : verdict, event);
  }

  #setValid(valid: ValidState, event?: unknown): void {
    if (valid !== this.#owner.state.valid) this.#owner.store('valid', valid, event);
  }

  #getLoadedConverter(): ConverterInstance | null {
    const converter = this.#owner.getConverter();
    return isPromise(converter) ? null : converter;
  }

  /** The busy state is only taken when there is something to wait for. */
  #run<T>(
    subject: CheckSubject,
    check: () => MaybePromise<T>,
    conclude: (result: T) => boolean,
  ): MaybePromise<boolean> {
    this.supersede();
    const number = this.#newest;
    const result = check();
    if (!isPromise(result)) {
      this.#answer = conclude(result);
      return this.#answer;
    }
    this.#isChecking = true;
    this.updateValid();
    const endBusyState = this.#owner.addBusyState(subject);
    this.#answer = result
      .then((known) => {
        if (number !== this.#newest) return false;
        this.#isChecking = false;
        return conclude(known);
      })
      .finally(endBusyState);
    return this.#answer;
  }

  #judge(entry: unknown): MaybePromise<Verdict> {
    return whenKnown(this.#owner.getConverter(), () => {
      let value: unknown;
      try {
        value = this.content.isUntouched ? this.#owner.state.value : this.#owner.parse(entry);
      } catch (error) {
        return { errors: [error] };
      }
      if (!isPromise(value)) return this.#check(value);
      return value.then(
        (known) => this.#check(known),
        (error) => ({ errors: [error] }),
      );
    });
  }

  #check(value: unknown): MaybePromise<Verdict> {
    return whenKnown(runStages(this.#getStages(value)), (errors) => ({ errors, value }));
  }

  #getStages(value: unknown): Check[][] {
    const required = this.#owner.getRequiredValidator();
    const toCheck = (validator: FieldValidator) => () => validator.validate(value);
    return [
      required ? [() => this.#validatePresence(required, value)] : [],
      this.#owner.getValidators().map(toCheck),
      this.#owner.getAsyncValidators().map(toCheck),
    ];
  }

  /** One rule decides what is missing, not the validator's own. */
  #validatePresence(validator: FieldValidator, value: unknown): unknown {
    return validator.validate(this.#owner.isEmpty(value) ? null : value);
  }

  #conclude({ errors, value }: Verdict, event: unknown, options: O): boolean {
    if (errors.length > 0) {
      // A field that was disabled meanwhile has nothing to tell. It is checked again when it is back in use.
      if (!this.#owner.canTakeValue()) {
        this.updateValid(event);
        return false;
      }
      this.#isUnjudged = !errors.every(isVerdict);
      this.messages.add('messagesShown', errors, event, options.validationContext);
      this.#setValid('invalidShown', event);
      return false;
    }
    const { passes, isOver } = this.content.readStanding;
    if (isOver || (options.isRecheck && !passes)) return this.#dropEntry();
    this.content.accept();
    try {
      this.content.yieldToUser(() => this.#owner.writeValue(value, event, options));
    } finally {
      this.updateValid(event);
    }
    // The converter may still be unable to show it.
    return !this.messages.areOwnInvalid();
  }
}
