/** The fields and styles that the platform's formatter shows, and what reading typed dates needs. */
export interface DateEngineOptions extends Intl.DateTimeFormatOptions {
  /** The form of the strings that parsing gives. "auto" leaves times and dates without a zone where none is named. */
  isoStrFormat?: 'auto' | 'local' | 'zulu' | 'offset';
  /** The first of the hundred years in which a year of two digits lies. */
  twoDigitYearStart?: number;
  /** The year of dates that are typed without one. Default: the present one. */
  missingYear?: number;
  /** "none" takes only texts in the exact form of the pattern. */
  lenientParse?: 'full' | 'none';
  /** The layout, in the letters of `date-tokens.ts`, in place of fields and styles. */
  pattern?: string;
}

/** The options in force, with what the platform adds. */
export interface ResolvedDateOptions extends DateEngineOptions {
  locale: string;
  calendar: string;
  numberingSystem: string;
  timeZone: string;
  isoStrFormat: 'auto' | 'local' | 'zulu' | 'offset';
  twoDigitYearStart: number;
  lenientParse: 'full' | 'none';
  /** The pattern that typed texts are read by. */
  patternFromOptions?: string;
}

/** The usual beginning of the hundred years for years of two digits. */
export const FIRST_YEAR = 1950;

export function fillParseOptions({
  isoStrFormat,
  twoDigitYearStart,
  missingYear,
  lenientParse,
}: DateEngineOptions) {
  return {
    isoStrFormat: isoStrFormat || 'auto',
    twoDigitYearStart: twoDigitYearStart || FIRST_YEAR,
    ...(missingYear && { missingYear }),
    lenientParse: lenientParse || 'full',
  } as const;
}
