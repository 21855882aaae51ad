import { CollectionUtils } from 'zqs/zqcore-base';
import type { NameForms, Names, NameWidth } from '../locale-bundle';
import { LocaleData } from '../zqlocaledata';
import { getDateTimeFormat } from './platform-formatters';

/** The names that the platform writes into dates, by which typed ones are recognised. */
export interface CalendarNames {
  locale: string;
  months: NameForms;
  days: NameForms;
  dayPeriods: DayPeriods;
  eras: EraNames;
}

interface DayPeriods {
  format: { wide: { am?: string; pm?: string } };
}

/** Each width holds the name of the present era, under both "0" and "1". */
type EraNames = Record<'eraNarrow' | 'eraAbbr' | 'eraName', Names>;

interface MonthAndDayNames {
  monthsNode: Partial<NameForms>;
  daysNode: Partial<NameForms>;
}

type PlatformWidth = 'short' | 'narrow' | 'long';
type FormatOptions = Intl.DateTimeFormatOptions;

const WIDTHS: PlatformWidth[] = ['short', 'narrow', 'long'];
const MONTHS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '10', '11', '12'];
const WEEKDAYS = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'];

const calendars = new Map<string, CalendarNames>();

/** Names that the platform writes for a part of dates, by key; each key stands for the time at its position. */
function findNames(
  locale: string,
  options: FormatOptions,
  type: Intl.DateTimeFormatPartTypes,
  keys: string[],
  getTime: (position: number) => number,
): Names {
  const formatter = getDateTimeFormat(locale, { ...options, timeZone: 'UTC' });
  const names = keys.map((key, position) => {
    const part = formatter.formatToParts(getTime(position)).find((candidate) => candidate.type === type);
    return [key, part?.value];
  });
  return Object.fromEntries(names);
}

function fillWidths(
  locale: string,
  calendar: string,
  standAlone: boolean,
  getOptions: (width: PlatformWidth) => FormatOptions,
): MonthAndDayNames {
  const names = WIDTHS.map((width) => {
    const nameWidth = CalendarUtils._monthNamesFormatMap[width];
    return CalendarUtils._fillMonthAndDays(locale, calendar, nameWidth, getOptions(width), standAlone);
  });
  return CollectionUtils.mergeDeep({} as MonthAndDayNames, ...names);
}

/** In some languages the platform writes months as numbers beside days or years. Their names are in the locale data. */
function nameMonths(months: NameForms): NameForms {
  const data = LocaleData._getCalendarData().months;
  const nameForm = (form: keyof NameForms) => {
    const widths = Object.entries(months[form]) as [NameWidth, Names][];
    return Object.fromEntries(
      widths.map(([width, names]) => [width, /^\d+$/.test(names['1']) ? data[form][width] : names]),
    ) as Record<NameWidth, Names>;
  };
  return { format: nameForm('format'), 'stand-alone': nameForm('stand-alone') };
}

/** Month, weekday and other names of a calendar, taken from what the platform's formatter writes. */
export class CalendarUtils {
  static readonly _monthNamesFormatMap: Record<PlatformWidth, NameWidth> = {
    short: 'abbreviated',
    narrow: 'narrow',
    long: 'wide',
  };

  static getCalendar(locale: string, calendar: string): CalendarNames {
    const key = `${locale} ${calendar} ${LocaleData.__getBundle()._zqLocale_}`;
    let names = calendars.get(key);
    if (!names) {
      const format = CalendarUtils._getFormatMonthAndDays(locale, calendar);
      names = {
        locale,
        months: nameMonths({
          ...format.monthsNode,
          ...CalendarUtils._getStandAloneMonths(locale, calendar).monthsNode,
        } as NameForms),
        days: { ...format.daysNode, ...CalendarUtils._getStandAloneDays(locale, calendar).daysNode },
        dayPeriods: CalendarUtils._getDayPeriods(locale, calendar),
        eras: CalendarUtils._getEras(locale, calendar),
      } as CalendarNames;
      calendars.set(key, names);
    }
    return names;
  }

  /** The tag under which the platform writes dates of the locale in the calendar, such as "gregory". */
  static getFormatterLocale(locale: string, calendar: string): string {
    return new Intl.Locale(locale, { calendar }).toString();
  }

  static _getDayPeriods(locale: string, calendar: string): DayPeriods {
    const tag = CalendarUtils.getFormatterLocale(locale, calendar);
    const options: FormatOptions = { hour: 'numeric', hour12: true };
    const hours = [0, 20];
    return {
      format: {
        wide: findNames(tag, options, 'dayPeriod', ['am', 'pm'], (i) => Date.UTC(2019, 0, 1, hours[i])),
      },
    };
  }

  static _getEras(locale: string, calendar: string): EraNames {
    const tag = CalendarUtils.getFormatterLocale(locale, calendar);
    const getNames = (era: PlatformWidth) => {
      const options: FormatOptions = { year: 'numeric', month: 'numeric', day: 'numeric', era };
      return findNames(tag, options, 'era', ['0', '1'], () => Date.UTC(2000, 1, 11));
    };
    return { eraNarrow: getNames('narrow'), eraAbbr: getNames('short'), eraName: getNames('long') };
  }

  static _getFormatMonthAndDays(locale: string, calendar: string): MonthAndDayNames {
    const names = fillWidths(locale, calendar, false, (width) => ({
      month: width,
      weekday: width,
      year: 'numeric',
      day: 'numeric',
    }));
    // They stand alone too, unless other names take their place there.
    names.monthsNode['stand-alone'] = names.monthsNode.format;
    names.daysNode['stand-alone'] = names.daysNode.format;
    return names;
  }

  static _getStandAloneDays(locale: string, calendar: string): Pick<MonthAndDayNames, 'daysNode'> {
    const { daysNode } = fillWidths(locale, calendar, true, (weekday) => ({ weekday }));
    return { daysNode };
  }

  static _getStandAloneMonths(locale: string, calendar: string): Pick<MonthAndDayNames, 'monthsNode'> {
    // With the year, since Greek has the same form as within dates for a month that is quite alone.
    const { monthsNode } = fillWidths(locale, calendar, true, (month) => ({ month, year: 'numeric' }));
    return { monthsNode };
  }

  /** The month and weekday names of one width, as the platform writes them under the options. */
  static _fillMonthAndDays(
    locale: string,
    calendar: string,
    width: NameWidth,
    options: FormatOptions,
    standAlone: boolean,
  ): MonthAndDayNames {
    const tag = CalendarUtils.getFormatterLocale(locale, calendar);
    const months = findNames(tag, options, 'month', MONTHS, (month) => Date.UTC(2019, month, 1));
    // The first of September 2019 is a Sunday.
    const days = findNames(tag, options, 'weekday', WEEKDAYS, (day) => Date.UTC(2019, 8, day + 1));
    const form = standAlone ? 'stand-alone' : 'format';
    return { monthsNode: { [form]: { [width]: months } }, daysNode: { [form]: { [width]: days } } };
  }
}
