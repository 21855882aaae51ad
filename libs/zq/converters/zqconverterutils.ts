import zq from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import type { Validation } from './validators/zqvalidationfactory-base';
import type { ConverterInstance, ConverterOption } from './zqconverter';

/** Gives the registry of type names for one of the properties that take them. Without it, nobody knows any. */
export function __findRegistry(kind: 'converter' | 'validator'): typeof Validation | undefined {
  // It is an older part, which pages load when they need it.
  if (zq.Validation?.[`${kind}Factory`]) return zq.Validation;
  Logger.error(
    `zq.Validation.${kind}Factory is not available and it is needed to support the deprecated json format for the ` +
      `${kind}s property. Please include the backward compatibility "zqvalidation-base" module.`,
  );
  return undefined;
}

export const ConverterUtils = {
  /** The converter that a component's `converter` property stands for, or null. */
  getConverterInstance(converterOption: ConverterOption | null | undefined): ConverterInstance | null {
    if (!converterOption) return null;
    if (typeof converterOption === 'object') {
      const { parse, format } = converterOption as ConverterInstance;
      if (typeof parse === 'function' || typeof format === 'function')
        return converterOption as ConverterInstance;
    }
    const { type, options = {} } =
      typeof converterOption === 'string'
        ? { type: converterOption }
        : (converterOption as { type?: string; options?: object });
    if (!type) return null;
    return __findRegistry('converter')?.converterFactory(type)?.createConverter(options) ?? null;
  },
};
