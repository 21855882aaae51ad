import zq from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import type { ConverterInstance, ConverterOption } from './zqconverter';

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
    // The registry of converters by type name is an older part, which pages load when they need it.
    if (!zq.Validation?.converterFactory) {
      Logger.error(
        'zq.Validation.converterFactory is not available and it is needed to support the deprecated json format ' +
          'for the converters property. Please include the backward compatibility "zqvalidation-base" module.',
      );
      return null;
    }
    return zq.Validation.converterFactory(type)?.createConverter(options) ?? null;
  },
};
