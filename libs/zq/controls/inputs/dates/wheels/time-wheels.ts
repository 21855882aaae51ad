/** The wheels of a time picker, side by side in the order of the language. It knows no field. */
import type { ConverterInstance } from 'zqs/zqconverter';
import { getFieldName } from '../calendar/calendar-texts';
import { getTimeLayout } from './time-layout';
import { TimePickerModel, type TimeSettings, type WheelName } from './time-model';
import { Wheel } from './wheel';

const CLASSES: Record<WheelName, string> = {
  hour: 'zq-timepicker-hour',
  minute: 'zq-timepicker-minute',
  ampm: 'zq-timepicker-meridian',
};
const FIELDS = { hour: 'hour', minute: 'minute', ampm: 'dayPeriod' } as const;

/** What tests and automation find in a picker with wheels, by its class. */
export const WHEEL_PARTS = [
  'zq-timepicker-content',
  'zq-timepicker-cancel-button',
  'zq-timepicker-ok-button',
  ...Object.values(CLASSES),
  'zq-timepicker-now',
];

export class TimeWheels {
  readonly element = document.createElement('div');
  readonly model: TimePickerModel;
  readonly #wheels: Wheel[];

  /** @param converter writes times as the wheels shall show them */
  constructor(converter: ConverterInstance) {
    const layout = getTimeLayout(converter);
    this.model = new TimePickerModel(layout);
    this.#wheels = layout.wheels.map(({ name, place }) => {
      const wheel = new Wheel(this.model.getWheelModel(name)!, name !== 'ampm', CLASSES[name]);
      wheel.element.setAttribute('aria-label', getFieldName(FIELDS[name]));
      wheel.element.style.order = String(place);
      return wheel;
    });
    this.element.className = 'zq-timepicker-wheels';
    this.element.dir = layout.isFromRight ? 'rtl' : 'ltr';
    this.element.append(...this.#wheels.map(({ element }) => element));
  }

  /** Shows a time at once, whatever the wheels were turned to before. */
  open(settings: TimeSettings): void {
    this.model.reset();
    this.model.setProperties(settings);
    for (const wheel of this.#wheels) wheel.jump();
  }

  focus(options?: FocusOptions): void {
    this.#wheels[0].element.focus(options);
  }

  destroy(): void {
    for (const wheel of this.#wheels) wheel.destroy();
  }
}
