/** What pages can set of date and time fields. */
import type { MetadataOf, PropertyChanged, ReadOnlyPropertyChanged } from 'zqs/zqcomponentcore';
import type { DateRestrictionValidatorOptions } from 'zqs/zqvalidator-daterestriction';
import type { DateTimeRangeValidatorOptions } from 'zqs/zqvalidator-datetimerange';
import type { InputOptions } from '../../text/input-base';
import {
  TEXT_FIELD_METADATA,
  type TextFieldMethods,
  type TextFieldProps,
} from '../../text/text-field-element';
import type { DayLook } from '../calendar/calendar-settings';
import type { PickerFieldWidget } from './picker-field';

/**
 * What opens a picker: the "focus", only the "userFocus" and not that which a script gives, or only a press on the
 * "image" in the field.
 */
export type ShowOn = 'focus' | 'userFocus' | 'image';

/** What an application says of single days: by year, month (from 1) and day. "*" stands for any of them. */
export type DayMetaData = Record<string, Record<string, Record<string, DayLook>>>;

interface PickerTexts {
  /** Texts for a value outside the limits. */
  dateTimeRange?: Pick<DateTimeRangeValidatorOptions, 'hint' | 'messageSummary' | 'messageDetail'>;
}

export interface CalendarTexts extends PickerTexts {
  /** Texts for a day that is disabled. */
  dateRestriction?: Pick<DateRestrictionValidatorOptions, 'messageSummary' | 'messageDetail'>;
  /** The button that goes to the present day. */
  currentText?: string;
}

export interface WheelTexts extends PickerTexts {
  cancelText?: string;
  okText?: string;
  /** The button that chooses the present time. */
  currentTimeText?: string;
}

export interface DateTimeTexts extends CalendarTexts {
  /** The button that turns the wheels to the present time. */
  currentTimeText?: string;
  cancel?: string;
  done?: string;
  setDate?: string;
  setTime?: string;
}

/** What the elements of all fields with a picker have in common. */
export interface PickerProps extends Omit<TextFieldProps, 'length' | 'pattern' | 'translations'> {
  /** The value as an ISO string, such as "2024-05-14T09:30:00Z"; null while the field is empty. */
  value?: string | null;
  onValueChanged?: PropertyChanged<string | null>;
  onRawValueChanged?: ReadOnlyPropertyChanged<string>;
  /** Null, which the application may set, is replaced by the converter that takes its place. */
  onConverterChanged?: PropertyChanged<TextFieldProps['converter']>;
  /**
   * The first value that the field takes, as an ISO string. One that is only a time holds for each day. A new limit
   * isn't held against a value that was valid. One that another field sets comes a moment later: await the page's
   * `whenReady()`, and save both only if `validate()` then answers "valid".
   */
  min?: string | null;
  /** The last value that the field takes. What `min` says of new limits holds here, too. */
  max?: string | null;
  /** "disabled" lets the user pick the value, but not write it. Default: what the theme says, else "enabled". */
  keyboardEdit?: 'enabled' | 'disabled';
  /**
   * "native" uses the phone's own picker, where the app has a bridge to it. Default: what the theme says, else
   * "torvik".
   */
  renderMode?: 'torvik' | 'native';
  /** Classes for the picker. */
  pickerAttributes?: { class?: string; style?: string } | null;
}

export interface CalendarProps {
  /** How the calendar shows. */
  datePicker?: {
    /** What opens the calendar. Default: "focus". */
    showOn?: ShowOn;
    /** The months that show at once: how many beside each other, or rows and columns of them. Default: 1. */
    numberOfMonths?: number | string | readonly [rows: number, columns: number];
    /** How many months show before the one of the value. Default: 0. */
    currentMonthPos?: number;
    /**
     * The years that the calendar goes to, such as "1990:2030", "-10:+5" from the present year, or "c-10:c+10" from the
     * one that shows. Default: all.
     */
    yearRange?: string | null;
    /** "today" offers a button that goes to the present day. Default: "today". */
    footerLayout?: string;
    /** "number" numbers the weeks. Default: "none". */
    weekDisplay?: 'none' | 'number';
  };
  /** Tells what is special about a day. One that it disables can't be chosen, nor typed. */
  dayFormatter?: DateRestrictionValidatorOptions['dayFormatter'];
  /** The same as a record. */
  dayMetaData?: DayMetaData | null;
  /** The names of the months, from January on. Default: those of the language. */
  monthWide?: readonly string[] | null;
}

export interface WheelProps {
  /** How the wheels of the time show. */
  timePicker?: {
    /** What opens the wheels. Default: "focus". */
    showOn?: ShowOn;
    /** The step between the times on the wheels, as hh:mm:ss:SSS. Default: what the theme says. */
    timeIncrement?: string;
    /** "now" offers a button that chooses the present time. Default: "now". */
    footerLayout?: string;
  };
}

/** What pages can ask of the elements. */
export type PickerMethods = TextFieldMethods & Pick<PickerFieldWidget, 'show'>;

export const PICKER_METHODS = { ...TEXT_FIELD_METADATA.methods!, show: {} };

/** What the widgets of all of them have. */
export type PickerOptions = InputOptions & Omit<PickerProps, keyof InputOptions>;

const SHOW_ON = { type: 'string', enumValues: ['focus', 'userFocus', 'image'] } as {
  type: 'string';
  enumValues: ShowOn[];
};

const { length: _length, pattern: _pattern, translations, ...others } = TEXT_FIELD_METADATA.properties;
const REQUIRED_TEXTS = translations.properties!.required!;

/** Without the texts, which differ. */
export const PICKER_PROPERTIES: Omit<MetadataOf<PickerProps>['properties'], 'translations'> = {
  ...others,
  converter: { ...others.converter, writeback: true },
  value: { type: 'string|null', writeback: true },
  rawValue: { type: 'string', writeback: true, readOnly: true },
  min: { type: 'string|null' },
  max: { type: 'string|null' },
  keyboardEdit: { type: 'string', enumValues: ['enabled', 'disabled'] },
  renderMode: { type: 'string', enumValues: ['torvik', 'native'] },
  pickerAttributes: {
    type: 'object|null',
    properties: { class: { type: 'string' }, style: { type: 'string' } },
  },
};

export const CALENDAR_PROPERTIES: MetadataOf<CalendarProps>['properties'] = {
  datePicker: {
    type: 'object',
    properties: {
      showOn: SHOW_ON,
      numberOfMonths: { type: 'number|string|Array<number>' },
      currentMonthPos: { type: 'number' },
      yearRange: { type: 'string|null' },
      footerLayout: { type: 'string' },
      weekDisplay: { type: 'string', enumValues: ['none', 'number'] },
    },
  },
  dayFormatter: { type: 'function|null' },
  dayMetaData: { type: 'object|null' },
  monthWide: { type: 'Array<string>|null' },
};

export const WHEEL_PROPERTIES: MetadataOf<WheelProps>['properties'] = {
  timePicker: {
    type: 'object',
    properties: {
      showOn: SHOW_ON,
      timeIncrement: { type: 'string' },
      footerLayout: { type: 'string' },
    },
  },
};

export const CALENDAR_TEXTS = {
  required: REQUIRED_TEXTS,
  dateTimeRange: { type: 'object' },
  dateRestriction: { type: 'object' },
  currentText: { type: 'string' },
} as const;

export const WHEEL_TEXTS = {
  required: REQUIRED_TEXTS,
  dateTimeRange: { type: 'object' },
  cancelText: { type: 'string' },
  okText: { type: 'string' },
  currentTimeText: { type: 'string' },
} as const;

export const DATE_TIME_TEXTS = {
  ...CALENDAR_TEXTS,
  currentTimeText: { type: 'string' },
  cancel: { type: 'string' },
  done: { type: 'string' },
  setDate: { type: 'string' },
  setTime: { type: 'string' },
} as const;
