import { unifyCharacters } from '../typed-text';
import { findPart } from './number-symbols';

/** In some languages the word depends on the count; these between them call for every form. */
const COUNTS = [1, 2, 5];
const POWERS = [3, 4, 5, 6, 7, 8, 9, 10, 11];
const WIDTHS = ['short', 'long'] as const;

/** People write these in several languages, also where the platform has no short word for thousands. */
const COMMON_WORDS = ['Tsd', 'Mio', 'Mrd'];

/** Single letters are mostly units: "5 K" and "5m" are neither thousands nor millions. */
const LETTER = /\d(?: ?k|[KM])(?![\p{L}\p{N}])/u;

/** Money has no units besides: "5 T¤", "¤2bn", "3 Md¤". */
const LETTERS_OF_MONEY = /\d ?(?:k|[mbt]n?|md) ?¤|¤ ?[\d.,]+ ?(?:k|[mbt]n?|md)$/i;

/** By locale. */
const expressions = new Map<string, RegExp>();

/** Finds a number before one of the locale's words for thousands and more, such as "Mio." or "Millionen". */
function getExpression(locale: string): RegExp {
  let expression = expressions.get(locale);
  if (!expression) {
    const words = new Set(COMMON_WORDS);
    for (const compactDisplay of WIDTHS) {
      for (const power of POWERS) {
        for (const count of COUNTS) {
          const options = { notation: 'compact', compactDisplay } as const;
          const word = findPart(locale, options, count * 10 ** power, 'compact') ?? '';
          words.add(unifyCharacters(word).replace('.', ''));
        }
      }
    }
    // Short ones are units, too: "mM" stands for milliards in Portugal, where "5 mm" is a length.
    const source = [...words].filter((word) => !/^[\p{Lu}\p{Ll}]{0,2}$/u.test(word)).join('|');
    // Scripts without capitals may go on without a blank: "5万円".
    expression = new RegExp(`\\d ?(?:${source})(?![\\p{Lu}\\p{Ll}])`, 'iu');
    expressions.set(locale, expression);
  }
  return expression;
}

/**
 * Whether a number in a text counts thousands or more, as in "5k" and "1,5 Mio.".
 * @param text with "¤" for any currency
 */
export function hasLargeCount(text: string, locale: string): boolean {
  return LETTER.test(text) || LETTERS_OF_MONEY.test(text) || getExpression(locale).test(text);
}
