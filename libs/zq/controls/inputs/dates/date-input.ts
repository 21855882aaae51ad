/** `zq-input-date`, and the widget `zqInputDate`. */
import {
  __registerWidget,
  CustomElementBridge,
  createDynamicPropertyGetter,
  setDefaultOptions,
} from 'zqs/zqcomponentcore';
import type { ConverterInstance } from 'zqs/zqconverter';
import { IntlConverterUtils } from 'zqs/zqconverterutils-i18n';
import type { EditableValueProps } from 'zqs/zqeditablevalue';
import { LocaleData } from 'zqs/zqlocaledata';
import { DateRestrictionValidator, type DayInfo } from 'zqs/zqvalidator-daterestriction';
import { TEXT_FIELD_EXTENSION } from '../text/text-field-element';
import type { CalendarOwner } from './calendar/calendar';
import type { CalendarSettings, DayLook } from './calendar/calendar-settings';
import { CalendarView } from './calendar/calendar-view';
import { _getMetaData } from './calendar/day-meta-data';
import { type Clock, findShownClock, getPresentClock } from './clock';
import { getDayRange, getReach } from './date-limits';
import { type Day, dayToIso, getDayParts, isoToDay } from './date-parts';
import { type DateTimeKind, getDefaultConverter } from './default-converters';
import { getNativeLimits, type NativePickerOptions } from './picker/native-picker';
import { PickerFieldWidget } from './picker/picker-field';
import type { PickerDescription } from './picker/picker-holder';
import {
  CALENDAR_PROPERTIES,
  CALENDAR_TEXTS,
  type CalendarProps,
  type CalendarTexts,
  PICKER_METHODS,
  PICKER_PROPERTIES,
  type PickerMethods,
  type PickerOptions,
  type PickerProps,
  type ShowOn,
} from './picker/picker-options';
import { isSmallScreen } from './picker/picker-popup';
import type { PickerView } from './picker/picker-view';

export interface InputDateProps extends PickerProps, CalendarProps {
  /** Texts that replace the toolkit's own. */
  translations?: EditableValueProps['translations'] & CalendarTexts;
}

const { _copyTimeOver } = IntlConverterUtils;

/**
 * The date-time field spreads this description and its parts into its own, so a part added here
 * reaches that picker too.
 */
export const CALENDAR: PickerDescription = {
  icon: 'zq-inputdatetime-calendar-icon',
  label: 'tooltipCalendar',
  root: 'zq-datepicker-popup',
  parts: [
    'zq-datepicker-content',
    'zq-inputdatetime-calendar-icon',
    'zq-datepicker-prev-icon',
    'zq-datepicker-next-icon',
    'zq-datepicker-month',
    'zq-datepicker-year',
    'zq-datepicker-current',
  ],
};

/** The months that show at once. A number alone stands for one row. */
function readLayout(numberOfMonths: unknown): readonly [rows: number, columns: number] {
  // An array is taken as it stands, rows first: [2, 3] means two rows of three months.
  if (Array.isArray(numberOfMonths)) return numberOfMonths as [number, number];
  // Text counts like a number, so "3" gives [1, 3]. Null, 0 and text without a number fall back to
  // one month, and a negative number is raised to 1.
  return [1, Math.max(1, Number.parseInt(String(numberOfMonths ?? 1), 10) || 1)];
}

/**
 * A field for a date, which can be typed or picked in a calendar. On an element of the page that is no input, the
 * calendar itself stands there.
 */
export class InputDateWidget extends PickerFieldWidget implements CalendarOwner {
  declare options: PickerOptions & CalendarProps;

  override get _KIND(): DateTimeKind {
    return 'date';
  }

  override get _PICKER(): PickerDescription {
    return CALENDAR;
  }

  /**
   * Without a setting the picker opens on focus.
   */
  override _getShowOn(): ShowOn {
    return this.options.datePicker?.showOn ?? 'focus';
  }

  override _createView(): PickerView {
    return new CalendarView(this);
  }

  // What the calendar shows

  getCalendarSettings(): CalendarSettings {
    const { disabled, monthWide, readOnly } = this.options;
    const datePicker = this.options.datePicker ?? {};
    // The calendar can be drawn even while the field has no converter of its own at hand.
    // `chooseDay` is stricter and does nothing then.
    const converter = this._findConverter() ?? getDefaultConverter(this._KIND);
    // The value, the limits and the present day all go through the same converter, so that the day
    // numbers made from them can be compared with each other.
    const clock = findShownClock(this._getShownValue(), converter);
    const range = getDayRange(this.options, converter);
    const today = isoToDay(getPresentClock(converter));
    // `range` holds the limits alone, while `reach` also cuts them to the offered years. With the
    // year 2024 and a `yearRange` of "-10:+5", the calendar goes from 1 January 2014 to 31
    // December 2029, unless the limits are narrower.
    return {
      range,
      reach: getReach(range, datePicker.yearRange, getDayParts(today).fullYear),
      today,
      selected: clock ? isoToDay(clock) : undefined,
      isDisabled: disabled === true,
      isReadOnly: readOnly === true,
      // More than one would have to be scrolled there.
      layout: !this._isInline && isSmallScreen() ? [1, 1] : readLayout(datePicker.numberOfMonths),
      leadingMonths: datePicker.currentMonthPos ?? 0,
      yearRange: datePicker.yearRange,
      monthNames: monthWide ?? LocaleData.getMonthNames(),
      hasWeekNumbers: datePicker.weekDisplay === 'number',
      hasTodayButton: (datePicker.footerLayout ?? 'today').includes('today'),
      // `getDayParts` counts months from 0 and the application from 1, hence the addition: 14 May
      // has month 4 here and is handed on with month 5.
      getDayLook: (day) => {
        const { fullYear, month, date } = getDayParts(day);
        return this._getDayLook({ fullYear, month: month + 1, date });
      },
    };
  }

  /** What the application says of a day. Its months count from 1. */
  _getDayLook(day: DayInfo): DayLook {
    // The metadata and the formatter are both asked, and either may be missing or have nothing to
    // say of the day.
    const { dayFormatter, dayMetaData } = this.options;
    const looks = [
      _getMetaData<DayLook>(dayMetaData, 0, [day.fullYear, day.month, day.date]),
      dayFormatter?.(day) as DayLook | undefined,
    ];
    // One source is enough to disable a day, and the other cannot enable it again. The class names
    // of both are joined, so neither replaces the other.
    return {
      disabled: looks.some((look) => look?.disabled === true),
      className: looks.flatMap((look) => look?.className ?? []).join(' '),
    };
  }

  override _getRuleValidators(
    converter: ConverterInstance,
  ): ReturnType<PickerFieldWidget['_getRuleValidators']> {
    const rules = super._getRuleValidators(converter);
    const { dayFormatter, dayMetaData, translations } = this.options;
    // Without a formatter or metadata no day can be restricted, so the inherited rules are enough.
    if (!dayFormatter && !dayMetaData) return rules;
    const { dateRestriction: texts } = (translations ?? {}) as CalendarTexts;
    // The validator asks `_getDayLook`, as the calendar does, so a typed date is judged by the
    // same rule as a day that is picked.
    const restriction = { dayFormatter: (day: DayInfo) => this._getDayLook(day), converter };
    // The restriction is spread last, so that no entry among the texts can take the place of the
    // formatter or the converter.
    return { ...rules, dateRestriction: new DateRestrictionValidator({ ...texts, ...restriction }) };
  }

  /** The time of the value stays, as far as the converter shows it. */
  chooseDay(day: Day, event: Event): void {
    const converter = this._findConverter();
    if (!converter || !this._canPick()) return;
    this._hide();
    // The first argument gives the time and the second the day. With a value of
    // 2024-05-14T09:30:00, choosing 20 May enters 2024-05-20T09:30:00. Swapped, the chosen day
    // would be lost.
    this._enterClock(_copyTimeOver(this._getClock(converter), dayToIso(day)), event);
  }

  override _getNativeOptions(_clock: Clock, converter: ConverterInstance): Omit<NativePickerOptions, 'date'> {
    return { mode: 'date', ...getNativeLimits(this.options, converter) };
  }

  /** The phone tells midnight of the day. */
  override _takeNative(clock: Clock, picked: Clock): Clock {
    // The field's own clock gives the time and the picked one only the day. Taking `picked` whole
    // would set the time of the value to midnight.
    return _copyTimeOver(clock, picked);
  }
}

__registerWidget('zq.zqInputDate', PickerFieldWidget, InputDateWidget);
// The getter puts off the call until the option is asked for, so the converter follows the user's
// preferences at that moment and not those at the time the module was loaded.
setDefaultOptions({
  zqInputDate: { converter: createDynamicPropertyGetter(() => getDefaultConverter('date')) },
});

declare global {
  interface TorvikComponents {
    /** A field for a date, typed or picked. */
    'zq-input-date': { props: InputDateProps; methods: PickerMethods };
  }
}

// `_WIDGET_NAME` has to match the name that the widget is registered with above, less its prefix.
CustomElementBridge.register('zq-input-date', {
  metadata: {
    properties: {
      ...PICKER_PROPERTIES,
      ...CALENDAR_PROPERTIES,
      translations: { type: 'object', properties: CALENDAR_TEXTS },
    },
    methods: PICKER_METHODS,
    slots: { contextMenu: {} },
    extension: { ...TEXT_FIELD_EXTENSION, _WIDGET_NAME: 'zqInputDate', _INNER_ELEM: 'input' },
  },
});
