/**
 * The locale data in force, in the layout of the CLDR. Under a locale that has no data of its own stands the
 * English one; what a locale lacks is read from English too, so `main` holds both.
 */
export interface LocaleElements {
  /** The tag of the locale that the data is for, a key of `main`. */
  _zqLocale_: string;
  main: Record<string, LocaleNode>;
  supplemental: {
    /** The region that stands for a language, by tag: "de" gives "DE". */
    defaultRegion: Record<string, string>;
    weekData: WeekData;
    /** Comes with the time-zone data. */
    metaZones?: { metazoneInfo: { timezone: MetazonePeriods } };
  };
}

export interface LocaleNode {
  dates: DatesNode;
  /** One record for each numbering system, under "symbols-numberSystem-" and its key. */
  numbers: Record<string, NumberSymbols>;
}

export interface DatesNode {
  calendars: { gregorian: CalendarNode };
  /** Comes with the time-zone data. */
  timeZoneNames?: TimeZoneNames;
}

/** Names by key: months by "1" to "12", weekdays by "sun" to "sat", in calendar order. */
export type Names = Record<string, string>;
export type NameWidth = 'abbreviated' | 'narrow' | 'wide';

export interface NameForms {
  /** As they stand within a date. */
  format: Record<NameWidth, Names>;
  'stand-alone': Record<NameWidth, Names>;
}

export interface CalendarNode {
  months: NameForms;
  days: NameForms;
  dayPeriods: { format: { wide: { am: string; pm: string } } };
  /** Keyed "0" for before and "1" for after the beginning of the calendar. */
  eras: Record<'eraNames' | 'eraAbbr' | 'eraNarrow', Names>;
}

export interface NumberSymbols {
  decimal: string;
  group: string;
  percentSign: string;
  plusSign: string;
  minusSign: string;
  exponential: string;
  perMille: string;
}

/** Weekdays by region, 0 for Sunday to 6 for Saturday; "001" holds for regions without an entry. */
export interface WeekData {
  firstDay: Record<string, number>;
  weekendStart: Record<string, number>;
  weekendEnd: Record<string, number>;
}

export interface TimeZoneNames {
  /** Cities by the parts of the zone's name. A city whose name in the locale is that of the zone is absent. */
  zone: ZoneTree<{ exemplarCity: string }>;
  metazone: Record<string, { long: { generic?: string; standard?: string } }>;
}

/** Something for each time zone, under the parts of its name: "Europe/Rome" under Europe and Rome. */
export interface ZoneTree<T> {
  [part: string]: ZoneTree<T> | T;
}

/** A stretch of time in which a zone uses the names of a metazone. Dates read as "2016-09-06 21:00". */
export interface MetazonePeriod {
  usesMetazone: { _mzone: string; _from?: string; _to?: string };
}

export type MetazonePeriods = ZoneTree<MetazonePeriod[]>;
