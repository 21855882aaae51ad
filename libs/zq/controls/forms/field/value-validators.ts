import type { ConverterInstance } from 'zqs/zqconverter';
import { __findRegistry } from 'zqs/zqconverterutils';
import { Logger } from 'zqs/zqlogger';
import type { AsyncValidator } from 'zqs/zqvalidator-async';
import { RequiredValidator } from 'zqs/zqvalidator-required';
import { ConverterSource } from '../value/converter-source';
import type { MaybePromise } from '../value/maybe-promise';
import type { HintingValidator, ValidatorOption, ValidatorRecord } from '../value/validator-hints';
import { MessagingWidget } from './value-messaging';

/** Makes the validator that its type name and its options stand for. */
function create(record: ValidatorRecord): HintingValidator | undefined {
  const factory = __findRegistry('validator')?.validatorFactory(record.type);
  if (factory === null) Logger.error('Unable to parse the validator provided:', record);
  return factory?.createValidator(record.options);
}

/** Leaves out what can't validate. */
function normalize<V extends HintingValidator>(validators: readonly V[] | null | undefined): V[] {
  return (validators ?? []).filter((validator) => {
    if (Object(validator) === validator) return typeof validator.validate === 'function';
    Logger.error('Unable to parse the validator provided:', validator);
    return false;
  });
}

function isRecord(validator: ValidatorOption): validator is ValidatorRecord {
  const { validate, type } = Object(validator);
  return typeof validate !== 'function' && typeof type === 'string';
}

/** Has the converter and the validators that the options of a field stand for. */
export class ValidatedWidget extends MessagingWidget {
  declare _converterSource: ConverterSource;
  declare _allValidators?: readonly HintingValidator[];
  /** Emptied by whoever changes what its texts are made of. */
  declare _implicitReqValidator?: HintingValidator | null;

  override _ComponentCreate(): void {
    this._converterSource = new ConverterSource(() => this.options.converter);
    super._ComponentCreate();
  }

  /** The converter, the promise of it while it loads, or null when the field has none. */
  _GetConverter(): MaybePromise<ConverterInstance | null> {
    return this._converterSource.get();
  }

  _IsRequired(): boolean {
    return this.options.required === true;
  }

  /** The validators that the field needs for itself, by kind. The kinds of fields add theirs. */
  _GetImplicitValidators(): Record<string, HintingValidator | null | undefined> {
    return {};
  }

  _getImplicitRequiredValidator(): HintingValidator {
    const { hint = null, messageSummary, messageDetail } = this.options.translations?.required ?? {};
    this._implicitReqValidator ??= new RequiredValidator({
      hint,
      label: this._getLabelText(),
      messageSummary,
      messageDetail,
    });
    return this._implicitReqValidator;
  }

  _GetNormalizedValidatorsFromOption(): HintingValidator[] {
    const validators = this.options.validators ?? [];
    return normalize(validators.flatMap((given) => (isRecord(given) ? (create(given) ?? []) : given)));
  }

  _GetNormalizedAsyncValidatorsFromOption(): AsyncValidator[] {
    return normalize(this.options.asyncValidators);
  }

  /** All but those that take their time, and the one that requires a value. */
  _GetAllValidatorsFromValidatorsOptionAndImplicit(): readonly HintingValidator[] {
    this._allValidators ??= [
      ...Object.values(this._GetImplicitValidators()).filter((validator) => validator != null),
      ...this._GetNormalizedValidatorsFromOption(),
    ];
    return this._allValidators;
  }

  _getHintingValidators(): readonly HintingValidator[] {
    return [
      ...(this._IsRequired() ? [this._getImplicitRequiredValidator()] : []),
      ...this._GetNormalizedAsyncValidatorsFromOption(),
      ...this._GetAllValidatorsFromValidatorsOptionAndImplicit(),
    ];
  }

  _ResetAllValidators(): void {
    this._allValidators = undefined;
    this._hints.refresh();
  }
}
