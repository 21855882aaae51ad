/** `zq-input-time`, and the widget `zqInputTime`. */
import {
  __registerWidget,
  CustomElementBridge,
  createDynamicPropertyGetter,
  setDefaultOptions,
} from 'zqs/zqcomponentcore';
import { IntlConverterUtils } from 'zqs/zqconverterutils-i18n';
import { clamp } from 'zqs/zqcore-base';
import type { EditableValueProps } from 'zqs/zqeditablevalue';
import { TEXT_FIELD_EXTENSION } from '../text/text-field-element';
import { type Clock, getPresentClock } from './clock';
import { getTimeRange, type Range } from './date-limits';
import { type DateTimeKind, getDefaultConverter } from './default-converters';
import type { TimeKeeper } from './inline-time';
import { clockToNative, type NativePickerOptions } from './picker/native-picker';
import { PickerFieldWidget } from './picker/picker-field';
import type { PickerDescription } from './picker/picker-holder';
import {
  PICKER_METHODS,
  PICKER_PROPERTIES,
  type PickerMethods,
  type PickerOptions,
  type PickerProps,
  type ShowOn,
  WHEEL_PROPERTIES,
  WHEEL_TEXTS,
  type WheelProps,
  type WheelTexts,
} from './picker/picker-options';
import { getPickerTheme } from './picker/picker-theme';
import type { PickerView } from './picker/picker-view';
import { getIncrementMinutes, getMinuteInterval } from './wheels/time-increment';
import { getOfferedNow, isoToMinutes, setMinutes, type TimeSettings } from './wheels/time-model';
import { type TimeOwner, TimeView } from './wheels/time-view';
import { WHEEL_PARTS } from './wheels/time-wheels';

export interface InputTimeProps extends PickerProps, WheelProps {
  /** Texts that replace the toolkit's own. */
  translations?: EditableValueProps['translations'] & WheelTexts;
}

type TimeOptions = PickerOptions &
  WheelProps & {
    /** The field for dates and times that this one is the time of. It has the limits, and checks the value. */
    datePickerComp?: { widget: TimeKeeper } | null;
  };

const { _copyTimeOver } = IntlConverterUtils;

const WHEELS: PickerDescription = {
  icon: 'zq-inputdatetime-time-icon',
  label: 'tooltipTime',
  root: 'zq-timepicker-popup',
  parts: ['zq-inputdatetime-time-icon', ...WHEEL_PARTS],
};

/** A field for a time, which can be typed or picked on wheels. */
export class InputTimeWidget extends PickerFieldWidget implements TimeOwner {
  /**
   * Null stands for a field on its own. Once another field's widget is set here, limits and clock
   * for the range come from that one, and the clear button goes.
   */
  static override options: object = { datePickerComp: null };
  /**
   * Only narrows the type. Without "declare", a class field could be emitted that overwrites the
   * options the base class has set.
   */
  declare options: TimeOptions;

  override get _KIND(): DateTimeKind {
    return 'time';
  }

  override get _PICKER(): PickerDescription {
    return WHEELS;
  }

  override _getShowOn(): ShowOn {
    return this._getWithDefaults('timePicker')?.showOn ?? 'focus';
  }

  /** The time of a date can't be missing. */
  override _needsClearButton(): boolean {
    return !this.options.datePickerComp && super._needsClearButton();
  }

  /** Whoever types what can't be read stays at that. */
  override _openByKey(event: JQuery.TriggeredEvent): void {
    if (this._isReadable(this._GetEntry())) super._openByKey(event);
  }

  // What the wheels show

  override _createView(): PickerView {
    return new TimeView(this, this._findConverter()!);
  }

  /** Who has the limits: the field itself, unless it is a part of another one. */
  _getTimeKeeper(): Pick<TimeKeeper, 'options' | '_findConverter' | '_getClock'> {
    return this.options.datePickerComp?.widget ?? this;
  }

  /**
   * In minutes, as the wheels count. Limits, clock and converter all come from the same keeper, so
   * that they fit together. The result depends on the keeper's clock, so it is worked out for each
   * use and not kept.
   */
  _getTimeRange(): Range {
    const keeper = this._getTimeKeeper();
    const converter = keeper._findConverter() ?? getDefaultConverter(this._KIND);
    return getTimeRange(keeper.options, keeper._getClock(converter), converter);
  }

  /**
   * With a range from 540 to 1020 (9:00 to 17:00), an empty field whose clock says 8:00 starts the
   * wheels at 540, not 480, while a value of 8:00 that is shown stays at 480. An increment of
   * "01:30:00:000" gives 90, and none at all gives 1. A text without four parts, or with nothing
   * but zeros, throws.
   */
  getTimeSettings(): TimeSettings {
    const range = this._getTimeRange();
    const time = isoToMinutes(this._getClock(this._findConverter()!));
    return {
      range,
      // What isn't there yet begins where it may.
      value: this._getShownValue() ? time : clamp(time, range.first, range.last),
      increment: getIncrementMinutes(this._getWithDefaults('timePicker')?.timeIncrement),
    };
  }

  hasNowButton(): boolean {
    const range = this._getTimeRange();
    return getOfferedNow(this._getWithDefaults('timePicker'), range, this._findConverter()!) !== undefined;
  }

  chooseTime(time: number | undefined, event: Event): void {
    // Comes before the checks, so the picker closes even if nothing is entered.
    this._hide();
    // Compared with undefined because 0 is a time, too: midnight.
    if (time === undefined || !this._canPick()) return;
    this._enterClock(setMinutes(this._getClock(this._findConverter()!), time), event);
  }

  chooseNow(event: Event): void {
    this._hide();
    const converter = this._findConverter()!;
    // Asked again at the moment of choosing, as in chooseTime: an open picker doesn't mean that
    // the value may change.
    if (!this._canPick()) return;
    // Both clocks are made with the same converter. The one that gives the time goes first, the
    // field's own second.
    this._enterClock(_copyTimeOver(getPresentClock(converter), this._getClock(converter)), event);
  }

  // The phone's picker

  override _getNativeOptions(clock: Clock): Omit<NativePickerOptions, 'date'> {
    const { min, max } = this._getTimeKeeper().options;
    // Min and max only tell whether there is a limit; its time comes from the range, put on the
    // day of the given clock. A first of 540 becomes 9:00 on that day. Without a min or max, the
    // phone's picker gets no bound on that side.
    const { first, last } = this._getTimeRange();
    const toTime = (minutes: number) => clockToNative(setMinutes(clock, minutes)).getTime();
    return {
      mode: 'time',
      minuteInterval: getMinuteInterval(this._getWithDefaults('timePicker')?.timeIncrement),
      ...(min && { minDate: toTime(first) }),
      ...(max && { maxDate: toTime(last) }),
    };
  }

  /**
   * The phone hands back a whole date, of which only the time counts here.
   */
  override _takeNative(clock: Clock, picked: Clock): Clock {
    return _copyTimeOver(picked, clock);
  }
}

__registerWidget('zq.zqInputTime', PickerFieldWidget, InputTimeWidget);
// Both are getters, so that language and theme are asked when the option is read, not when this
// module loads.
setDefaultOptions({
  zqInputTime: {
    converter: createDynamicPropertyGetter(() => getDefaultConverter('time')),
    timePicker: createDynamicPropertyGetter(() => getPickerTheme().timePicker),
  },
});

declare global {
  interface TorvikComponents {
    /** A field for a time, typed or picked. */
    'zq-input-time': { props: InputTimeProps; methods: PickerMethods };
  }
}

// The widget name must be the one registered above. The option datePickerComp isn't among the
// properties, as it is meant for widgets, not for pages.
CustomElementBridge.register('zq-input-time', {
  metadata: {
    properties: {
      ...PICKER_PROPERTIES,
      ...WHEEL_PROPERTIES,
      translations: { type: 'object', properties: WHEEL_TEXTS },
    },
    methods: PICKER_METHODS,
    slots: { contextMenu: {} },
    extension: { ...TEXT_FIELD_EXTENSION, _WIDGET_NAME: 'zqInputTime', _INNER_ELEM: 'input' },
  },
});
