const DIGIT = /\p{Nd}/u;

/** Every script's digits stand in Unicode in rows from zero to nine. */
function getDigitValue(digit: string): number {
  const code = digit.codePointAt(0)!;
  let position = 0;
  while (DIGIT.test(String.fromCodePoint(code - position - 1))) position++;
  return position % 10;
}

/**
 * Latin digits in place of those of any other script, whichever the user's keyboard writes.
 * @param digits Latin ones for further characters that Unicode doesn't count as digits, like the Chinese numerals
 */
export function toLatinDigits(text: string, digits?: Map<string, string>): string {
  return text.replace(/[^\0-\x7f]/gu, (character) => {
    if (DIGIT.test(character)) return String(getDigitValue(character));
    return digits?.get(character) ?? character;
  });
}

/**
 * Brings together what looks alike, such as the kinds of blanks and minus signs, so that it doesn't matter which
 * one a keyboard writes. Marks for the reading direction, which nobody types, go.
 */
export function unifyCharacters(text: string): string {
  return text
    .replace(/[\u061c\u200e\u200f]/g, '')
    .replace(/[\uff01-\uff5e]/g, (wide) => String.fromCharCode(wide.charCodeAt(0) - 0xfee0))
    .replace(/\s/g, ' ')
    .replace(/\u2212/g, '-')
    .replace(/\u2019/g, "'");
}
