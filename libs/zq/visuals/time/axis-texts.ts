import { type Context, CSSStyle, type Rectangle, TextUtils } from 'zqs/zqlumo-toolkit';
import type { TimeResources } from './axis-options';
import type { ListedScale } from './calendar';
import type { AxisConverter, TimeConverter } from './converters';
import { getScaleName, type Scale } from './time-scales';

/** Scales whose intervals can't be told apart by the day alone. */
const SCALES_OF_DAY = ['milliseconds', 'seconds', 'minutes', 'hours'];

interface TextSettings {
  converter?: AxisConverter | null;
  resources?: TimeResources;
  /** By the names of scales, texts that the application gives for certain times. */
  listedTexts?: Record<string, ListedScale>;
  isVertical?: boolean;
  style: CSSStyle;
}

function isConverter(value?: AxisConverter | null): value is TimeConverter {
  return typeof value?.format === 'function';
}

/** Writes the times of an axis, and knows how large they come out. */
export class AxisTexts {
  #settings: TextSettings = { style: new CSSStyle() };

  constructor(private readonly context: Context) {}

  set(settings: TextSettings): void {
    this.#settings = settings;
  }

  get style(): CSSStyle {
    return this.#settings.style;
  }

  /** The label of the interval that begins then: the application's text, else that of the scale. */
  getLabel(time: number, scale: Scale): string {
    const { converter, resources = {}, listedTexts, isVertical } = this.#settings;
    const name = getScaleName(scale);
    const listed = listedTexts?.[name];
    const index = listed?.times.indexOf(time) ?? -1;
    if (listed && index >= 0) return listed.labels[index] ?? '';
    // The default for all scales would write all hours of a day alike.
    const own = converter === resources.defaultDateConverter ? null : converter;
    const byScale = (isVertical && resources.converterVert) || resources.converter;
    const chosen = isConverter(own)
      ? own
      : (own?.[name] ?? byScale?.[name] ?? resources.defaultDateConverter);
    return this.#write(new Date(time), chosen);
  }

  /** What tips and screen readers say of a time. @param scale that of the axis */
  getText(date: Date, converter: TimeConverter | null | undefined, scale: Scale | null): string {
    const { defaultDateConverter, defaultDateTimeConverter } = this.#settings.resources ?? {};
    const hasTime = date.getHours() + date.getMinutes() + date.getSeconds() > 0;
    const isOfDay = SCALES_OF_DAY.includes(getScaleName(scale) ?? '');
    return this.#write(
      date,
      converter ?? (hasTime || isOfDay ? defaultDateTimeConverter : defaultDateConverter),
    );
  }

  measure(text: string): Rectangle {
    return TextUtils.getTextStringDimensions(this.context, text, this.#settings.style);
  }

  #write(date: Date, converter?: TimeConverter): string {
    const toIso = this.context.getLocaleHelpers?.().dateToIsoWithTimeZoneConverter as
      | ((date: Date) => string)
      | undefined;
    return converter?.format(toIso?.(date) ?? date.toISOString()) ?? date.toLocaleString();
  }
}
