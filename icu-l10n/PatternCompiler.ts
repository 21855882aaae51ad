import {
  type DateElement,
  type MessageFormatElement,
  type NumberElement,
  type PluralElement,
  parse,
  type SelectElement,
  type Skeleton,
  type TimeElement,
  TYPE,
} from '@formatjs/icu-messageformat-parser';
import { writeLiteral } from '../component-compiler/write-literal';
import { describeSlip, refuseElision } from './pattern-slips';

export type ParameterType = 'string' | 'number' | 'Date';

export interface CompiledPattern {
  /** The type of each parameter that the pattern names. */
  paramTypes: Record<string, ParameterType>;
  /** An expression that gives the text. It reads the parameters from the record `p`, which may be missing. */
  formatter: string;
}

export interface PatternCompilerOptions {
  /** The locale whose language the patterns are written in, when it isn't the one that numbers and dates follow. */
  textLocale?: string;
  /** Gets the expression that creates a formatter of `Intl`, and gives what stands for it in the compiled pattern. */
  keepFormatter?: (creation: string) => string;
}

type Styles = Record<string, Intl.NumberFormatOptions | Intl.DateTimeFormatOptions>;

const LONG_TIME: Intl.DateTimeFormatOptions = {
  hour: 'numeric',
  minute: 'numeric',
  second: 'numeric',
  timeZoneName: 'short',
};

const NUMBER_STYLES: Styles = { currency: { style: 'currency' }, percent: { style: 'percent' } };

const DATE_STYLES: Styles = {
  short: { month: 'numeric', day: 'numeric', year: '2-digit' },
  medium: { month: 'short', day: 'numeric', year: 'numeric' },
  long: { month: 'long', day: 'numeric', year: 'numeric' },
  full: { weekday: 'long', month: 'long', day: 'numeric', year: 'numeric' },
};

const MEDIUM_TIME: Intl.DateTimeFormatOptions = { hour: 'numeric', minute: 'numeric', second: 'numeric' };

const TIME_STYLES: Styles = {
  short: { hour: 'numeric', minute: 'numeric' },
  medium: MEDIUM_TIME,
  long: LONG_TIME,
  full: LONG_TIME,
};

/**
 * An apostrophe between a word and a tag, as in "l'<b>". Those written twice and quotations are passed by. What begins
 * with a closing tag or ends with a tag, and has no parameter in it, is a quotation, as in "'<b>'Name'</b>: '". None
 * ends inside a word, as in "<b>l'</b>eau d'ici". Scripts without capitals, such as Chinese, have no such words.
 */
const APOSTROPHES =
  /(?<=\p{LC})'(?=<[^'<>]*>)(?!<\/(?:[^'{]|'')*'(?!'|(?<=\p{LC}')\p{LC})|(?:[^'{]|'')*>'(?:'')*(?!'))|''|'[{}<>#](?:[^']|'')*'?/gu;

/** All that any language has, beside "other". */
const PLURAL_CATEGORIES = ['zero', 'one', 'two', 'few', 'many'];

/** Turns patterns in ICU message format into expressions that write the text as one locale does. */
export class PatternCompiler {
  readonly #locale: string;
  readonly #textLocale: string;
  readonly #keepFormatter: (creation: string) => string;
  #paramTypes: Record<string, ParameterType> = {};

  constructor(locale: string, { textLocale = locale, keepFormatter = String }: PatternCompilerOptions = {}) {
    this.#locale = locale;
    this.#textLocale = textLocale;
    this.#keepFormatter = keepFormatter;
  }

  /** Throws for a pattern that can't be read, and for a format that the platform refuses. */
  compile(pattern: string): CompiledPattern {
    this.#paramTypes = Object.create(null);
    const formatter = this._processParts(this.#parse(pattern));
    return { paramTypes: this.#paramTypes, formatter };
  }

  #parse(pattern: string): MessageFormatElement[] {
    refuseElision(pattern);
    // Tags are plain text here, but for the parser that apostrophe would begin a quotation.
    const readable = pattern.replace(APOSTROPHES, (found) => (found === "'" ? "''" : found));
    try {
      // Skeletons that leave the form of the hour to the locale need to know it.
      return parse(readable, { ignoreTag: true, locale: new Intl.Locale(this.#locale) });
    } catch (error) {
      throw new Error(describeSlip(error, readable), { cause: error });
    }
  }

  /** @param plural the plural argument whose option holds the elements, which "#" stands for */
  _processParts(elements: MessageFormatElement[], plural?: PluralElement): string {
    const parts = elements.map((element) => this.#compileElement(element, plural));
    // Beginning with a text keeps two numbers in a row from being added up.
    if (elements[0]?.type !== TYPE.literal) parts.unshift('""');
    return parts.join(' + ');
  }

  #compileElement(element: MessageFormatElement, plural?: PluralElement): string {
    switch (element.type) {
      case TYPE.literal:
        return writeLiteral(element.value);
      case TYPE.argument:
        return this._getParameterExpression(element.value, 'string');
      case TYPE.number:
        return this._getNumberFormat(element);
      case TYPE.date:
      case TYPE.time:
        return this._getDateTimeFormat(element);
      case TYPE.select:
        return this._getSelectFormat(element);
      case TYPE.plural:
        return this._getPluralFormat(element);
      case TYPE.pound:
        return this._getPoundFormat(plural);
      default:
        throw new Error(`Unsupported token type: ${element.type}`);
    }
  }

  /** Reads a parameter, and notes its type: the last use in the pattern tells it. */
  _getParameterExpression(name: string, type: ParameterType): string {
    this.#paramTypes[name] = type;
    return `p?.[${writeLiteral(name)}]`;
  }

  _getNumberFormat({ value, style }: NumberElement): string {
    const { scale = 1, ...options } = this._getFormatOpts(style, NUMBER_STYLES) as { scale?: number };
    const parameter = this._getParameterExpression(value, 'number');
    // Percent multiplies by itself.
    const isScaled = scale !== 1 && !('style' in options && options.style === 'percent');
    return `${this.#create('NumberFormat', options)}.format(${parameter}${isScaled ? ` * ${scale}` : ''})`;
  }

  _getDateTimeFormat({ type, value, style }: DateElement | TimeElement): string {
    const options =
      type === TYPE.date
        ? this._getFormatOpts(style, DATE_STYLES)
        : // Without options the platform would write the date.
          this._getFormatOpts(style, TIME_STYLES, MEDIUM_TIME);
    return `${this.#create('DateTimeFormat', options)}.format(${this._getParameterExpression(value, 'Date')})`;
  }

  _getFormatOpts(style: string | Skeleton | null | undefined, styles: Styles, unnamed = {}): object {
    if (style && typeof style === 'object') return style.parsedOptions;
    return style && Object.hasOwn(styles, style) ? styles[style] : unnamed;
  }

  _getSelectFormat({ value, options }: SelectElement): string {
    const { other, ...cases } = this._getSelectOptions(options);
    return choose(`String(${this._getParameterExpression(value, 'string')})`, Object.entries(cases), other);
  }

  /** Exact numbers go before the categories of the language, and don't know of the offset. */
  _getPluralFormat(element: PluralElement): string {
    const { other, ...cases } = this._getSelectOptions(element.options, element);
    const isExact = ([key]: [string, string]) => key.length > 1 && key.startsWith('=');
    const exact = Object.entries(cases).filter(isExact);
    const categories = Object.entries(cases).filter((option) => !isExact(option));
    const unknown = categories.find(([key]) => !PLURAL_CATEGORIES.includes(key));
    if (unknown) throw new Error(`no language has the plural "${unknown[0]}"; numbers are written like "=1"`);
    const rules = this.#create('PluralRules', element.pluralType === 'ordinal' ? { type: 'ordinal' } : {});
    const byCategory = choose(`${rules}.select(${this.#getCount(element)})`, categories, other);
    const exactNumbers = exact.map(([key, text]): [string, string] => [key.slice(1), text]);
    return choose(
      `String(${this._getParameterExpression(element.value, 'number')})`,
      exactNumbers,
      byCategory,
    );
  }

  _getPoundFormat(plural?: PluralElement): string {
    if (!plural) throw new Error('Unexpected pound roken outside of the plural rule!');
    return `${this.#create('NumberFormat', {})}.format(${this.#getCount(plural)})`;
  }

  /** The expression of each option's text. */
  _getSelectOptions(options: SelectElement['options'], plural?: PluralElement): Record<string, string> {
    const entries = Object.entries(options);
    return Object.fromEntries(entries.map(([key, { value }]) => [key, this._processParts(value, plural)]));
  }

  #getCount({ value, offset }: PluralElement): string {
    const parameter = this._getParameterExpression(value, 'number');
    return offset ? `${parameter} - ${offset}` : parameter;
  }

  #create(kind: 'NumberFormat' | 'DateTimeFormat' | 'PluralRules', options: object): string {
    const locale = kind === 'PluralRules' ? this.#textLocale : this.#locale;
    // What the platform refuses, such as a currency style without a currency, must not wait for a page to find out.
    new (Intl[kind] as new (locale: string, options: object) => object)(locale, options);
    const hasOptions = Object.keys(options).length > 0;
    const parameters = [locale, ...(hasOptions ? [options] : [])].map(writeLiteral);
    return this.#keepFormatter(`new Intl.${kind}(${parameters.join(', ')})`);
  }
}

/** An expression for the text of the case that a selector names, or else the other one. */
function choose(selector: string, cases: [key: string, text: string][], other: string): string {
  if (cases.length === 0) return `(${other})`;
  const tests = cases.map(([key, text]) => `o === ${writeLiteral(key)} ? ${text} : `);
  return `((o) => ${tests.join('')}${other})(${selector})`;
}
