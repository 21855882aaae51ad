/**
 * The platform's formatters, shared by all converters. Making one costs more than a thousand uses, so each is
 * made once for its locale and options.
 */
const LIMIT = 500;

function shareFormatters<O, F>(make: (locale: string, options: O) => F): (locale: string, options: O) => F {
  const formatters = new Map<string, F>();
  return (locale, options) => {
    const key = locale + JSON.stringify(options);
    let formatter = formatters.get(key);
    if (!formatter) {
      // Far more than a page needs at a time; who holds a formatter keeps it.
      if (formatters.size === LIMIT) formatters.clear();
      formatter = make(locale, options);
      formatters.set(key, formatter);
    }
    return formatter;
  };
}

export const getNumberFormat = shareFormatters(
  (locale: string, options: Intl.NumberFormatOptions) => new Intl.NumberFormat(locale, options),
);

/** The options must name a time zone: without one, a formatter keeps the zone that the device was in at first. */
export const getDateTimeFormat = shareFormatters(
  (locale: string, options: Intl.DateTimeFormatOptions) => new Intl.DateTimeFormat(locale, options),
);

/** The types of the language don't know the numbering system here yet. */
type RelativeTimeOptions = Intl.RelativeTimeFormatOptions & { numberingSystem?: string };

export const getRelativeTimeFormat = shareFormatters(
  (locale: string, options: RelativeTimeOptions) => new Intl.RelativeTimeFormat(locale, options),
);
