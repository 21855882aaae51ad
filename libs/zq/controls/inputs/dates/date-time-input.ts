/** `zq-input-date-time`, and the widget `zqInputDateTime`. */
import {
  __registerWidget,
  CustomElementBridge,
  createDynamicPropertyGetter,
  type SubIdLocator,
  setDefaultOptions,
} from 'zqs/zqcomponentcore';
import type { ConverterInstance } from 'zqs/zqconverter';
import { IntlConverterUtils } from 'zqs/zqconverterutils-i18n';
import { clamp } from 'zqs/zqcore-base';
import type { EditableValueProps } from 'zqs/zqeditablevalue';
import { FocusUtils } from 'zqs/zqfocusutils';
import { TEXT_FIELD_EXTENSION } from '../text/text-field-element';
import { type Clock, getShownClock } from './clock';
import { CALENDAR, InputDateWidget } from './date-input';
import { getTimeRange, type Range } from './date-limits';
import { type Day, dayToIso } from './date-parts';
import { type DateTimeOwner, DateTimeView } from './date-time-view';
import { type DateTimeKind, getDefaultConverter } from './default-converters';
import { InlineTime } from './inline-time';
import { getNativeLimits, type NativePickerOptions } from './picker/native-picker';
import type { PickerDescription } from './picker/picker-holder';
import {
  CALENDAR_PROPERTIES,
  type CalendarProps,
  DATE_TIME_TEXTS,
  type DateTimeTexts,
  PICKER_METHODS,
  PICKER_PROPERTIES,
  type PickerMethods,
  type PickerOptions,
  type PickerProps,
  WHEEL_PROPERTIES,
  type WheelProps,
} from './picker/picker-options';
import { getPickerTheme } from './picker/picker-theme';
import type { PickerView } from './picker/picker-view';
import { _getTimePickerConverter } from './wheels/time-converter';
import { getIncrementMinutes, getMinuteInterval } from './wheels/time-increment';
import { getOfferedNow, isoToMinutes, setMinutes, type TimeSettings } from './wheels/time-model';
import { WHEEL_PARTS } from './wheels/time-wheels';

export interface InputDateTimeProps extends PickerProps, CalendarProps, WheelProps {
  /** Texts that replace the toolkit's own. */
  translations?: EditableValueProps['translations'] & DateTimeTexts;
}

const { _copyTimeOver } = IntlConverterUtils;

/**
 * The spread has to come first, since the icon, label and parts below it replace those of the
 * calendar. The root stays the calendar's.
 */
const CALENDAR_AND_WHEELS: PickerDescription = {
  ...CALENDAR,
  icon: 'zq-inputdatetime-calendar-clock-icon',
  label: 'tooltipCalendarTime',
  parts: ['zq-inputdatetime-calendar-clock-icon', ...CALENDAR.parts, ...WHEEL_PARTS],
};

/** A field for a date with a time, which can be typed or picked in a calendar and on wheels. */
export class InputDateTimeWidget extends InputDateWidget implements DateTimeOwner {
  declare options: PickerOptions & CalendarProps & WheelProps;
  /** The field for the time beside a calendar that stands in the page. */
  declare _inlineTime?: InlineTime;

  override get _KIND(): DateTimeKind {
    return 'datetime';
  }

  override get _PICKER(): PickerDescription {
    return CALENDAR_AND_WHEELS;
  }

  /** Throws when the converter shows no time. */
  _getTimeConverter(): ConverterInstance {
    // With no converter set, the default one for this kind is used, which shows a time.
    return _getTimePickerConverter(this._findConverter() ?? getDefaultConverter(this._KIND));
  }

  /**
   * The result is not needed here. The call is made for its exception, so that a converter without
   * a time fails as soon as it is taken up and not only when the picker opens.
   */
  override _AfterCreateConverterCached(): void {
    this._getTimeConverter();
    super._AfterCreateConverterCached();
  }

  // What the picker shows

  override _createView(): PickerView {
    // In the page the plain calendar is enough, because the time has a field of its own beside it
    // and each chosen day is entered at once. In a popup one view holds both sides, and its choice
    // is entered through `chooseDateTime`.
    return this._isInline ? super._createView() : new DateTimeView(this, this._getTimeConverter());
  }

  getStartDay(): Day {
    const { selected, today, range } = this.getCalendarSettings();
    // Without a value the picker begins with today, moved to the nearest day within the limits: on
    // 14 May with a minimum of 1 June it begins with 1 June.
    return selected ?? clamp(today, range.first, range.last);
  }

  getTimeSettings(day?: Day): TimeSettings {
    const converter = this._findConverter() ?? getDefaultConverter(this._KIND);
    const clock = this._getClock(converter);
    // The limits for the time depend on the day, so the clock is moved to that day first. With a
    // minimum of 2024-05-14T10:00:00 the range begins at 600 minutes on 14 May, but at 0 on 15
    // May.
    const range = getTimeRange(
      this.options,
      _copyTimeOver(clock, dayToIso(day ?? this.getStartDay())),
      converter,
    );
    const time = isoToMinutes(clock);
    // The time of the value may be out of the limits of another day.
    const isGiven = this._getShownValue() && day === undefined;
    // The value's own time is shown as it is, even outside the limits. For a day just chosen, or
    // with no value, it is brought inside: 08:00, or 480, becomes 600 when that day starts at
    // 10:00.
    return {
      range,
      value: isGiven ? time : clamp(time, range.first, range.last),
      increment: getIncrementMinutes(this._getWithDefaults('timePicker')?.timeIncrement),
    };
  }

  /**
   * Undefined means that the present time is not on offer, and `DateTimeView` then hides its
   * button. The call inside goes to the imported function of the same name, not back to this
   * method.
   */
  getOfferedNow(range: Range): number | undefined {
    const converter = this._findConverter() ?? getDefaultConverter(this._KIND);
    return getOfferedNow(this._getWithDefaults('timePicker'), range, converter);
  }

  chooseDateTime(choice: { day: Day; time: number } | undefined, event: Event): void {
    // The picker closes in each case, also when the user cancels. Without a choice nothing is
    // entered and the value stays.
    this._hide();
    const converter = this._findConverter();
    if (!choice || !converter || !this._canPick()) return;
    // The day is replaced first and the time after it: for a value of 2024-05-14T09:30:00, a
    // choice of 20 May and 600 minutes gives 10:00 on 20 May.
    const clock = _copyTimeOver(this._getClock(converter), dayToIso(choice.day));
    this._enterClock(setMinutes(clock, choice.time), event);
  }

  /** With Shift the arrow keys lead to the time. */
  override _handlePickerKey(key: string, event: JQuery.TriggeredEvent): boolean {
    // The inherited handling goes first, and only a key that it has taken can lead to the time.
    // The view is read after that.
    const isHandled = super._handlePickerKey(key, event);
    const isForTime = isHandled && event.shiftKey && key.startsWith('Arrow');
    // A calendar in the page is no `DateTimeView` and has no other side to show.
    if (isForTime && this._view instanceof DateTimeView) {
      // This is asked before the sides change, as the focus may be in the calendar that is about
      // to be put away. It moves to the wheels only if it was in the picker, so someone typing in
      // the field stays there.
      const isInPicker = FocusUtils.containsFocus(this._view.element);
      this._view.showSide('time');
      if (isInPicker) this._view.focus();
    }
    return isHandled;
  }

  // The phone's picker

  override _getNativeOptions(_clock: Clock, converter: ConverterInstance): Omit<NativePickerOptions, 'date'> {
    return {
      mode: 'datetime',
      minuteInterval: getMinuteInterval(this._getWithDefaults('timePicker')?.timeIncrement),
      ...getNativeLimits(this.options, converter),
    };
  }

  /**
   * Unlike in the date field, the time was picked too, so the picked clock is taken whole.
   */
  override _takeNative(_clock: Clock, picked: Clock): Clock {
    return picked;
  }

  // The time beside a calendar in the page

  override _SetupResources(): void {
    super._SetupResources();
    // Only a calendar in the page gets this field; elsewhere it stays undefined, and the calls
    // with `?.` below do nothing.
    if (this._isInline) this._inlineTime = new InlineTime(this, this.element[0]);
  }

  override _ReleaseResources(): void {
    this._inlineTime?.destroy();
    // Cleared so that later updates do not reach a destroyed field, and a new setup can make
    // another.
    this._inlineTime = undefined;
    super._ReleaseResources();
  }

  /** The user has entered a time. An empty one leaves that of the value as it is. */
  timeSelected(value: string | null, event: Event): void {
    const converter = this._findConverter();
    if (!converter) return;
    // The roles are the reverse of those in `chooseDay`: the entry gives the time and the field's
    // clock the day. Entering 10:00 for 2024-05-14T09:30:00 gives 2024-05-14T10:00:00.
    const clock = _copyTimeOver(getShownClock(value, converter), this._getClock(converter));
    if (value) this._enterClock(clock, event);
    else this._inlineTime?.restore();
  }

  override refresh(): void {
    // The field itself comes first, because the time field reads its options and converter from
    // it.
    super.refresh();
    this._inlineTime?.refresh();
  }

  override _updatePicker(): void {
    super._updatePicker();
    this._inlineTime?.update();
  }

  override _AfterSetOption(...change: Parameters<InputDateWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    // An option change may also reach the time field through `_updatePicker`. Updating twice does
    // no harm, since `InlineTime` hands on only what differs from last time.
    this._inlineTime?.update();
  }

  override getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    const input = this._inlineTime?.input;
    // This id stands for the input of the time field and is answered here. Other ids go to the
    // time field first and to the calendar's field when it returns null.
    if (input && locator?.subId === 'zq-inputdatetime-date-input') return input;
    return this._inlineTime?.getNodeBySubId(locator) ?? super.getNodeBySubId(locator);
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    // Mirrors `getNodeBySubId`, so that a node and its id lead to each other. The two have to
    // change together.
    if (node === this._inlineTime?.input) return { subId: 'zq-inputdatetime-date-input' };
    return this._inlineTime?.getSubIdByNode(node) ?? super.getSubIdByNode(node);
  }
}

__registerWidget('zq.zqInputDateTime', InputDateWidget, InputDateTimeWidget);
// Both defaults are worked out when asked for, so the time picker's settings come from the theme
// in use then.
setDefaultOptions({
  zqInputDateTime: {
    converter: createDynamicPropertyGetter(() => getDefaultConverter('datetime')),
    timePicker: createDynamicPropertyGetter(() => getPickerTheme().timePicker),
  },
});

declare global {
  interface TorvikComponents {
    /** A field for a date with its time, typed or picked. */
    'zq-input-date-time': { props: InputDateTimeProps; methods: PickerMethods };
  }
}

CustomElementBridge.register('zq-input-date-time', {
  metadata: {
    properties: {
      ...PICKER_PROPERTIES,
      ...CALENDAR_PROPERTIES,
      ...WHEEL_PROPERTIES,
      translations: { type: 'object', properties: DATE_TIME_TEXTS },
    },
    methods: PICKER_METHODS,
    slots: { contextMenu: {} },
    extension: { ...TEXT_FIELD_EXTENSION, _WIDGET_NAME: 'zqInputDateTime', _INNER_ELEM: 'input' },
  },
});
