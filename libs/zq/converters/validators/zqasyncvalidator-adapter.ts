/*
 * Lets synchronous validators be used through promises, with each validator's module fetched by a
 * dynamic import on first need. Validation and hints both go through one private step: it has the
 * subclass hook store an import promise, awaits it, constructs the module's default export with
 * the kept options and holds on to that instance. The hook has to set the promise before it
 * returns, because it is read straight after. The validator imports here are type-only, so they
 * load none of those modules early.
 */
import type { Validator } from './zqvalidator';
import type { AsyncValidator } from './zqvalidator-async';
import type { DateRestrictionValidatorOptions } from './zqvalidator-daterestriction';
import type { DateTimeRangeValidatorOptions } from './zqvalidator-datetimerange';
import type { NumberRangeValidatorOptions } from './zqvalidator-numberrange';
import type { RegExpValidatorOptions } from './zqvalidator-regexp';

/**
 * A parameter of type `never` lets classes with different option types fit this one shape.
 */
interface ValidatorModule {
  default: new (options?: never) => Validator;
}

/**
 * Offers a validator as an asynchronous one: its module loads when it is first needed. Each subclass says which
 * module that is.
 */
export class SyncValidatorAdapter<O extends object = object> implements AsyncValidator {
  protected _loadingPromise?: Promise<ValidatorModule>;
  #validator?: Validator;

  /** @param _options go to the validator as they are */
  constructor(protected readonly _options?: O) {}

  get hint(): Promise<string | null> {
    return this._GetHint();
  }

  /**
   * The validator throws synchronously; inside an async method that becomes a rejection.
   * Fulfilment with null means the value passed, and whatever the validator returned is dropped.
   */
  async validate(value: unknown): Promise<null> {
    (await this.#getValidator()).validate(value);
    return null;
  }

  async _GetHint(): Promise<string | null> {
    return (await this.#getValidator()).getHint();
  }

  /** Starts loading the validator's module into `_loadingPromise`. */
  protected _InitLoadingPromise(): void {}

  /**
   * Calls that overlap before the first import settles each get past this check and construct an
   * instance; the last one assigned stays.
   */
  async #getValidator(): Promise<Validator> {
    if (this.#validator) return this.#validator;
    this._InitLoadingPromise();
    const { default: LoadedValidator } = await this._loadingPromise!;
    this.#validator = new LoadedValidator(this._options as never);
    return this.#validator;
  }
}

export class AsyncDateRestrictionValidator extends SyncValidatorAdapter<DateRestrictionValidatorOptions> {
  protected override _InitLoadingPromise(): void {
    this._loadingPromise = import('./zqvalidator-daterestriction');
  }
}

export class AsyncDateTimeRangeValidator extends SyncValidatorAdapter<DateTimeRangeValidatorOptions> {
  protected override _InitLoadingPromise(): void {
    this._loadingPromise = import('./zqvalidator-datetimerange');
  }
}

export class AsyncNumberRangeValidator extends SyncValidatorAdapter<NumberRangeValidatorOptions> {
  protected override _InitLoadingPromise(): void {
    this._loadingPromise = import('./zqvalidator-numberrange');
  }
}

export class AsyncRegExpValidator extends SyncValidatorAdapter<RegExpValidatorOptions> {
  protected override _InitLoadingPromise(): void {
    this._loadingPromise = import('./zqvalidator-regexp');
  }
}
