import { Assert } from 'zqs/zqcore-base';
import type { Converter } from '../zqconverter';
import type { Validator } from './zqvalidator';
import { LengthValidator, type LengthValidatorOptions } from './zqvalidator-length';

export interface ConverterFactory {
  createConverter(options?: object): Converter;
}

export interface ValidatorFactory {
  createValidator(options?: object): Validator;
}

/** Factories by type name in lower case. */
type FactoryTable<F> = Record<string, { instance: F }>;

/** A contract's name, and an object with the functions that it asks for. */
interface Contract {
  type: object;
  name: string;
}

/** The contracts as objects, whose functions are only there to be looked for. */
export const ConverterFactory = { createConverter() {} };
export const ValidatorFactory = { createValidator() {} };

const converterFactories: FactoryTable<ConverterFactory> = {};
const validatorFactories: FactoryTable<ValidatorFactory> = {};

/** The converters and validators that can be asked for by type name, in any case. */
export class Validation {
  static converterFactory(type: string): ConverterFactory | null {
    return Validation._getFactory(type, converterFactories);
  }

  static validatorFactory(type: string): ValidatorFactory | null {
    return Validation._getFactory(type, validatorFactories);
  }

  static registerConverterFactory(type: string, factory: ConverterFactory): void {
    const contract = { type: ConverterFactory, name: 'ConverterFactory' };
    Validation._registerFactory(type, factory, converterFactories, contract);
  }

  static registerValidatorFactory(type: string, factory: ValidatorFactory): void {
    const contract = { type: ValidatorFactory, name: 'ValidatorFactory' };
    Validation._registerFactory(type, factory, validatorFactories, contract);
  }

  static _registerFactory<F extends object>(
    name: string,
    instance: F,
    factories: FactoryTable<F>,
    contractDef: Contract,
  ): void {
    Assert.assertString(name);
    Assert.assertObject(instance);
    Validation._doImplementsCheck(instance, contractDef.type, contractDef.name);
    factories[name.toLowerCase()] = { instance };
  }

  static _getFactory<F>(name: string, factories: FactoryTable<F>): F | null {
    Assert.assertString(name);
    const key = name.toLowerCase();
    return Object.hasOwn(factories, key) ? factories[key].instance : null;
  }

  static _doImplementsCheck(instance: object, type: object, name: string): void {
    if (!Validation._quacksLike(instance, type)) {
      throw new Error(`The factory lacks functions of the contract ${name}`);
    }
  }

  /** Whether the one object has all functions of the other. */
  static _quacksLike(thingie: object, duck: object): boolean {
    Assert.assertObject(thingie);
    Assert.assertObject(duck);
    return Object.entries(duck).every(
      ([name, member]) =>
        typeof member !== 'function' || typeof (thingie as Record<string, unknown>)[name] === 'function',
    );
  }
}

export const LengthValidatorFactory = {
  createValidator: (options?: LengthValidatorOptions) => new LengthValidator(options),
};
Validation.registerValidatorFactory('length', LengthValidatorFactory);
