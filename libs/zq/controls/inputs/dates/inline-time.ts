import type { OptionCallback, OptionChange, SubIdLocator } from 'zqs/zqcomponentcore';
import type { ConverterInstance } from 'zqs/zqconverter';
import { type PlainRecord, ZqObject } from 'zqs/zqcore-base';
import $ from 'zqs/zqjquery';
import type { Clock } from './clock';
import type { PickerOptions, WheelProps } from './picker/picker-options';
import './time-input';
import { _getTimePickerConverter } from './wheels/time-converter';

/** The field for dates and times whose time it is. It has the limits, and checks the value. */
export interface TimeKeeper {
  options: PickerOptions & Pick<WheelProps, 'timePicker'>;
  _findConverter(): ConverterInstance | undefined;
  _getClock(converter: ConverterInstance): Clock;
  getTranslatedString(key: string): string;
  timeSelected(value: string | null, event: Event): void;
}

type TimeField = { zqInputTime(...args: unknown[]): unknown };

/** A field of its own for the time, right after a calendar that stands in the page. */
export class InlineTime {
  readonly input = document.createElement('input');
  /** What the field was given last, so that it only gets what has changed: its user may be typing. */
  #given: PlainRecord = {};
  #dateTimeConverter?: ConverterInstance;

  constructor(
    private readonly keeper: TimeKeeper,
    calendar: Element,
  ) {
    calendar.after(this.input);
    this.#name();
    const optionChange: OptionCallback<OptionChange> = (event, { option, value, optionMetadata }) => {
      const isByUser = option === 'value' && optionMetadata.writeback === 'shouldWrite';
      if (isByUser) keeper.timeSelected(value as string | null, event as unknown as Event);
    };
    this.#call({ ...this.#takeChanges(), datePickerComp: { widget: keeper }, optionChange });
  }

  /** Takes in what has changed in the field that it belongs to. */
  update(): void {
    this.#name();
    this.#call('option', this.#takeChanges());
  }

  /** Shows the time of the value again in place of what was entered. */
  restore(): void {
    this.#call('option', 'value', this.keeper.options.value);
  }

  refresh(): void {
    // Another language may have another clock.
    this.#dateTimeConverter = undefined;
    this.update();
    this.#call('refresh');
  }

  getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    return this.#call('getNodeBySubId', locator) as Element | null;
  }

  getSubIdByNode(node: Node): SubIdLocator | null {
    return this.#call('getSubIdByNode', node) as SubIdLocator | null;
  }

  destroy(): void {
    this.#call('destroy');
    this.input.remove();
  }

  #name(): void {
    this.input.setAttribute('aria-label', this.keeper.getTranslatedString('time'));
  }

  #takeChanges(): PlainRecord {
    const { value, disabled, readOnly, ...others } = this.keeper.options;
    const { keyboardEdit, renderMode, pickerAttributes, timePicker, translations } = others;
    const converter = this.keeper._findConverter();
    const options: PlainRecord = {
      value,
      disabled: Boolean(disabled),
      // Without the converter nobody knows the time of the value.
      readOnly: !converter || Boolean(readOnly),
      timePicker,
      keyboardEdit,
      renderMode,
      pickerAttributes,
      translations,
    };
    const changes = Object.entries(options).filter(
      ([name, option]) => !ZqObject.compareValues(this.#given[name], option),
    );
    this.#given = options;
    if (converter && converter !== this.#dateTimeConverter) {
      this.#dateTimeConverter = converter;
      changes.unshift(['converter', _getTimePickerConverter(converter)]);
    }
    return Object.fromEntries(changes);
  }

  #call(...args: unknown[]): unknown {
    return ($(this.input) as unknown as TimeField).zqInputTime(...args);
  }
}
