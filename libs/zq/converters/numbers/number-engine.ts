import { getKeyboardHint } from '../keyboard-hint';
import type { LocaleElements } from '../locale-bundle';
import { KesI18nUtils } from '../zqconverterutils-i18n';
import { checkOptions } from './number-option-checks';
import type { NumberConverterOptions, ResolvedNumberOptions } from './number-options';
import { NumberReader } from './number-reading';
import { createSettings, type NumberSettings } from './number-settings';
import { createWriter } from './number-writing';

const DEFAULT_OPTIONS: NumberConverterOptions = { useGrouping: true, style: 'decimal' };

/** Writes and reads numbers under one set of options in one locale. */
class NumberFormat {
  readonly bundle: LocaleElements;
  readonly locale: string;
  readonly #options: NumberConverterOptions;
  #settings?: NumberSettings;
  #write?: (value: number) => string;
  #reader?: NumberReader;

  constructor(bundle: LocaleElements, options: NumberConverterOptions, locale: string) {
    this.bundle = bundle;
    this.locale = locale;
    this.#options = options;
  }

  format(value: number): string {
    this.#write ??= createWriter(this.#prepare('format'), this.#options);
    // Some languages have words for it, but callers look for this one.
    return Number.isNaN(value) ? 'NaN' : this.#write(value);
  }

  get reader(): NumberReader {
    this.#reader ??= new NumberReader(this.#prepare('parse'), this.#options);
    return this.#reader;
  }

  resolvedOptions(): ResolvedNumberOptions {
    const settings = this.#prepare('resolvedOptions');
    return {
      style: 'decimal',
      currencyDisplay: 'symbol',
      useGrouping: true,
      roundingMode: 'HALF_UP',
      roundDuringParse: false,
      lenientParse: 'full',
      ...this.#options,
      ...settings.digits,
      numberingSystem: settings.numberingSystemKey,
      virtualKeyboardHint: getKeyboardHint(this.#options, settings),
    };
  }

  #prepare(operation: string): NumberSettings {
    checkOptions(this.#options, operation);
    this.#settings ??= createSettings(this.bundle, this.#options, this.locale);
    return this.#settings;
  }
}

/** The last format made for each record of options; such a record never changes. */
const formats = new WeakMap<NumberConverterOptions, NumberFormat>();

function getFormat(
  bundle: LocaleElements,
  options: NumberConverterOptions = DEFAULT_OPTIONS,
  locale = KesI18nUtils.getLocaleElementsMainNodeKey(bundle),
): NumberFormat {
  let format = formats.get(options);
  if (format?.bundle !== bundle || format.locale !== locale) {
    format = new NumberFormat(bundle, options, locale);
    formats.set(options, format);
  }
  return format;
}

/**
 * The engine behind the number converters. What goes wrong is thrown with `errorInfo`, of which the converter
 * makes the user's message.
 */
export const KesNumberConverter = {
  /** @param value a text that holds no number gives "NaN" */
  format(
    value: number | string,
    bundle: LocaleElements,
    options?: NumberConverterOptions,
    locale?: string,
  ): string {
    return getFormat(bundle, options, locale).format(Number(value));
  },

  /** @param value a number is returned as it is */
  parse(
    value: string | number,
    bundle: LocaleElements,
    options?: NumberConverterOptions,
    locale?: string,
  ): number {
    if (typeof value !== 'string') return Number(value);
    return getFormat(bundle, options, locale).reader.read(value);
  },

  /** Whether a character separates groups of digits, as it is written or typed. */
  isGroupSign(
    character: string,
    bundle: LocaleElements,
    options?: NumberConverterOptions,
    locale?: string,
  ): boolean {
    return getFormat(bundle, options, locale).reader.isGroupSign(character);
  },

  resolvedOptions(
    bundle: LocaleElements,
    options?: NumberConverterOptions,
    locale?: string,
  ): ResolvedNumberOptions {
    return getFormat(bundle, options, locale).resolvedOptions();
  },
};
