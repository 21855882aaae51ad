import { Translations } from 'zqs/zqtranslation';
import { _getOptionValueDetailMessage } from './dates/iso-comparison';
import type { ErrorInfo } from './engine-error';
import { ConverterError } from './validators/zqvalidation-error';

function translate(key: string, parameters: object): string | undefined {
  const text = Translations.getTranslatedString(key, parameters as Record<string, unknown>);
  return text === key ? undefined : text;
}

export const NativeConverterErrorHandler = {
  /**
   * Makes the user's error of what an engine has thrown.
   * @param value the text or value that could not be converted
   * @param hintValue an example of what can be
   */
  processError(error: unknown, value: unknown, hintValue: string): ConverterError {
    if (error instanceof ConverterError) return error;
    const { errorCode, parameterMap } = (error as { errorInfo?: ErrorInfo }).errorInfo ?? {
      parameterMap: {},
    };
    const parameters = { value, example: hintValue, ...parameterMap };
    const key = `zq-converter.errors.${errorCode}`;
    const summary =
      translate(`${key}.summary`, parameters) ?? Translations.getTranslatedString('zq-message.error');
    const { propertyName, propertyValueValid } = parameterMap;
    const detail =
      errorCode === 'optionOutOfRange'
        ? _getOptionValueDetailMessage(propertyName as string, propertyValueValid as string[])
        : translate(`${key}.detail`, parameters);
    return new ConverterError(summary, detail ?? Translations.getTranslatedString('zq-converter.detail'), {
      cause: error,
    });
  },
};
