import { IntlDateTimeConverter } from 'zqs/zqconverter-datetime';

/** What writes times in the language of the page. */
export interface TimeConverter {
  /** @param value an ISO text */
  format(value: string): string;
}

export type ConvertersByScale = Partial<Record<string, TimeConverter>>;

/** One for all scales, or some by the names of scales. */
export type AxisConverter = TimeConverter | ConvertersByScale;

interface DefaultConverters {
  byScale: ConvertersByScale;
  /** For axes from top to bottom, beside which there is less room. */
  byScaleVertical: ConvertersByScale;
  date: TimeConverter;
  dateTime: TimeConverter;
}

/** They follow the language by themselves, so all elements share them. */
let defaults: DefaultConverters | undefined;

function makeDefaults(): DefaultConverters {
  const [days, months] = [
    new IntlDateTimeConverter({ month: 'numeric', day: '2-digit' }),
    new IntlDateTimeConverter({ month: 'long' }),
  ];
  const byScale = {
    seconds: new IntlDateTimeConverter({ hour: 'numeric', minute: '2-digit', second: '2-digit' }),
    minutes: new IntlDateTimeConverter({ hour: 'numeric', minute: '2-digit' }),
    hours: new IntlDateTimeConverter({ hour: 'numeric' }),
    days,
    weeks: days,
    months,
    quarters: months,
    years: new IntlDateTimeConverter({ year: 'numeric' }),
  };
  const shortMonths = new IntlDateTimeConverter({ month: 'short' });
  const shortYears = new IntlDateTimeConverter({ year: '2-digit' });
  return {
    byScale,
    byScaleVertical: { ...byScale, months: shortMonths, quarters: shortMonths, years: shortYears },
    date: new IntlDateTimeConverter({ formatType: 'date', dateFormat: 'medium' }),
    dateTime: new IntlDateTimeConverter({
      formatType: 'datetime',
      dateFormat: 'medium',
      timeFormat: 'medium',
    }),
  };
}

export function getDefaultConverters(): DefaultConverters {
  defaults ??= makeDefaults();
  return defaults;
}
