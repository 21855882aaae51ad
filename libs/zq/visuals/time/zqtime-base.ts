/** The base of the elements that show a range of time. */
import { __registerWidget } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { LocaleData } from 'zqs/zqlocaledata';
import { LumoBaseComponent, type StyleDefinitions, type VisualEvent } from 'zqs/zqlumo-base';
import type { NoCloneMap } from 'zqs/zqlumo-toolkit';
import { type ConvertersByScale, getDefaultConverters, type TimeConverter } from './converters';
import { getScaleName, type Scale } from './time-scales';

interface AxisOptions {
  scale?: Scale | null;
  zoomOrder?: Scale[] | null;
}

/** What a time axis takes from the theme. @param path where its options stand, such as "minorAxis/" */
export function getAxisStyleClasses(...paths: string[]): StyleDefinitions {
  const define = (name: string, property: string) => paths.map((path) => ({ path: path + name, property }));
  return {
    'zq-timeaxis-label': define('labelStyle', 'TEXT'),
    'zq-timeaxis-separator': define('separatorColor', 'color'),
    'zq-timeaxis-border': define('borderColor', 'color'),
  };
}

/** What a time axis needs of the page for its labels. It adds to what is there. */
export function loadTimeResources(options: { _resources?: PlainRecord }): void {
  const { byScale, date, dateTime } = getDefaultConverters();
  options._resources = {
    ...options._resources,
    converter: { ...byScale },
    defaultDateTimeConverter: dateTime,
    defaultDateConverter: date,
    firstDayOfWeek: LocaleData.getFirstDayOfWeek(),
  };
}

/** For what shows time from top to bottom. */
export function getVerticalConverters(): ConvertersByScale {
  return { ...getDefaultConverters().byScaleVertical };
}

/** Stands where the page sets no converter for an axis. Each scale then has one of its own. */
export function getDefaultDateConverter(): TimeConverter {
  return getDefaultConverters().date;
}

/** Writes back which part of the time the user looks at, and has the axes write it in his language. */
export abstract class LumoTimeComponent extends LumoBaseComponent {
  static override options: object = {};
  declare options: LumoBaseComponent['options'] & {
    viewportStart?: string;
    viewportEnd?: string;
    majorAxis?: AxisOptions;
    minorAxis?: AxisOptions;
  };

  override _HandleEvent(event: VisualEvent): void {
    if (event.type !== 'viewportChange') {
      super._HandleEvent(event);
      return;
    }
    this._trigger('viewportChange', null, this._writeViewport(event));
  }

  /** Gives what listeners hear of, who then read the same from the element. */
  _writeViewport({ viewportStart, viewportEnd, minorAxisScale }: VisualEvent) {
    const detail = {
      viewportStart: new Date(viewportStart as number).toISOString(),
      viewportEnd: new Date(viewportEnd as number).toISOString(),
      minorAxisScale: minorAxisScale as string,
    };
    this._UserOptionChange('viewportStart', detail.viewportStart);
    this._UserOptionChange('viewportEnd', detail.viewportEnd);
    this._writeScale('minorAxis', detail.minorAxisScale);
    return detail;
  }

  /** Events only name a scale. One of the application's own stays what it is. */
  _writeScale(axis: 'majorAxis' | 'minorAxis', name: string): void {
    const { scale, zoomOrder } = this.options[axis] ?? {};
    const known = [scale, ...(zoomOrder ?? [])].find((candidate) => getScaleName(candidate) === name);
    this._UserOptionChange(`${axis}.scale`, known ?? name);
  }

  override _LoadResources(): void {
    loadTimeResources(this.options);
  }

  override _GetComponentNoClonePaths(): NoCloneMap {
    const paths = super._GetComponentNoClonePaths();
    paths._resources ??= { converter: true, defaultDateConverter: true, defaultDateTimeConverter: true };
    return paths;
  }
}

__registerWidget('zq.lumoTimeComponent', LumoBaseComponent, LumoTimeComponent, true);
