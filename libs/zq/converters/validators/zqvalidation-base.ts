/** Puts the converters, validators and factories on the namespace, where older applications look for them. */
import zq from 'zqs/zqcore-base';
import { ColorConverter } from '../colors/zqconverter-color';
import { Converter } from '../zqconverter';
import { IntlConverterUtils, KesI18nUtils } from '../zqconverterutils-i18n';
import { ConverterFactory, Validation, ValidatorFactory } from './zqvalidationfactory-base';
import { Validator } from './zqvalidator';
import { LengthValidator } from './zqvalidator-length';
import { RegExpValidator } from './zqvalidator-regexp';
import { RequiredValidator } from './zqvalidator-required';

/**
 * Fewer names are exported here than go on the namespace below: the base classes and factory
 * contracts are reachable there only as far as this module goes.
 */
export {
  ColorConverter,
  IntlConverterUtils,
  LengthValidator,
  RegExpValidator,
  RequiredValidator,
  Validation,
};

// Runs once, when the module is first evaluated, and changes the shared `zq` object in place. The
// shorthand keys become the public names, so renaming an import here renames what applications
// find.
Object.assign(zq, {
  ColorConverter,
  Converter,
  ConverterFactory,
  IntlConverterUtils,
  KesI18nUtils,
  LengthValidator,
  RegExpValidator,
  RequiredValidator,
  Validation,
  Validator,
  ValidatorFactory,
});
