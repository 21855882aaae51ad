import { Config } from 'zqs/zqconfig';
import { ZqObject } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import { Translations } from 'zqs/zqtranslation';
import { NativeConverterErrorHandler } from '../converter-errors';
import type { LocaleElements } from '../locale-bundle';
import { Converter } from '../zqconverter';
import { LocaleData } from '../zqlocaledata';
import { KesNumberConverter } from './number-engine';
import type { NumberConverterOptions, ResolvedNumberOptions } from './number-options';

export type * from './number-options';

/** A converter between numbers and their texts. */
export abstract class NumberConverter extends Converter<number, NumberConverterOptions> {}
ZqObject.createSubclass(NumberConverter, Converter, 'zq.NumberConverter');

/**
 * Shows numbers, currencies, percentages and sizes of data as they are written in the current locale, and reads
 * them as people type them.
 */
export class IntlNumberConverter extends NumberConverter {
  #resolved?: { bundle: LocaleElements; locale: string; options: ResolvedNumberOptions };

  /** @param value also a text that holds a number; any other text is an application's mistake, which is logged */
  override format(value: number | string | null | undefined): string {
    if (value == null || Number.isNaN(value) || (typeof value === 'string' && !value.trim())) return '';
    const text = this.#explainFailure(value, () =>
      KesNumberConverter.format(value, LocaleData.__getBundle(), this.resolvedOptions(), Config.getLocale()),
    );
    if (text === 'NaN') {
      const key = 'zq-converter.number.invalidNumberFormat';
      const summary = Translations.getTranslatedString(`${key}.summary`, { value });
      Logger.error(`${summary} ${Translations.getTranslatedString(`${key}.detail`)}`);
    }
    return text;
  }

  override parse(text: string | null | undefined): number | null {
    if (text == null || text === '') return null;
    return this.#explainFailure(text, () =>
      KesNumberConverter.parse(
        typeof text === 'string' ? text.trim() : text,
        LocaleData.__getBundle(),
        this.resolvedOptions(),
        Config.getLocale(),
      ),
    );
  }

  override __isGroupSign(character: string): boolean {
    try {
      return KesNumberConverter.isGroupSign(
        character,
        LocaleData.__getBundle(),
        this.resolvedOptions(),
        Config.getLocale(),
      );
    } catch {
      // Short forms can't be read, and wrong options are told to whoever converts by them.
      return false;
    }
  }

  /** The options in force in the current locale; the record stays the same as long as the locale does. */
  override resolvedOptions(): ResolvedNumberOptions {
    const bundle = LocaleData.__getBundle();
    const locale = Config.getLocale();
    if (this.#resolved?.bundle !== bundle || this.#resolved.locale !== locale) {
      const options = KesNumberConverter.resolvedOptions(bundle, this.getOptions(), locale);
      this.#resolved = { bundle, locale, options };
    }
    return this.#resolved.options;
  }

  /** Runs a conversion and turns what the engine throws into an error for the user. */
  #explainFailure<T>(value: unknown, convert: () => T): T {
    try {
      return convert();
    } catch (error) {
      throw NativeConverterErrorHandler.processError(error, value, this.getHint());
    }
  }
}
ZqObject.createSubclass(IntlNumberConverter, NumberConverter, 'zq.IntlNumberConverter');
