import defaultElements, { locales } from 'zqs/locale-elements';
import { Config } from 'zqs/zqconfig';
import { CollectionUtils, registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { registerBundle } from 'zqs/zqloader';
import { services } from 'zqs/zqservices';
import { loadCurrentBundle } from './late-bundle';
import type { CalendarNode, LocaleElements, NameWidth, WeekData } from './locale-bundle';

export type * from './locale-bundle';

registerBundle('localeElements', { root: defaultElements, locales });

const WORLD = '001';

/** A language, which may name a script, then perhaps a region, of two letters or three digits. */
const LOCALE_TAG = /^([a-z]+(?:[-_][a-z]{4})?)(?:[-_]([a-z]{2}|\d{3}))?(?![a-z\d])/i;

let bundle = CollectionUtils.mergeDeep({}, defaultElements) as LocaleElements;

function getWeekday(fact: keyof WeekData): number {
  const days = bundle.supplemental.weekData[fact];
  return days[LocaleData._getRegion() ?? WORLD] ?? days[WORLD];
}

/**
 * Facts of the current locale. They are English until its data has loaded, for which the page is busy: right after
 * this module, and with each locale switch from then on.
 */
export class LocaleData {
  static __getBundle(): LocaleElements {
    return bundle;
  }

  static __updateBundle(elements: LocaleElements): void {
    bundle = elements;
  }

  /** The names of the twelve months as they stand alone, wide unless another known width is asked for. */
  static getMonthNames(type?: string): string[] {
    const width: NameWidth = type === 'abbreviated' || type === 'narrow' ? type : 'wide';
    const names = LocaleData._getCalendarData().months['stand-alone'][width];
    return Array.from({ length: 12 }, (_, index) => names[index + 1]);
  }

  /** 0 for Sunday to 6 for Saturday, as of the weekend's ends. */
  static getFirstDayOfWeek(): number {
    return getWeekday('firstDay');
  }

  static getWeekendStart(): number {
    return getWeekday('weekendStart');
  }

  static getWeekendEnd(): number {
    return getWeekday('weekendEnd');
  }

  /** The region that the locale names, else the one that stands for its language. */
  static _getRegion(): string | undefined {
    const [, language, region] = LOCALE_TAG.exec(Config.getLocale()) ?? [];
    return region?.toUpperCase() ?? bundle.supplemental.defaultRegion[language];
  }

  static _getCalendarData(): CalendarNode {
    return bundle.main[bundle._zqLocale_].dates.calendars.gregorian;
  }
}

services.localeData = LocaleData;

const initial = bundle;
loadCurrentBundle<LocaleElements>('/localeElements', (elements) => {
  // A switch may have brought newer data. What other modules have added to the first stays.
  if (bundle === initial) bundle = CollectionUtils.mergeDeep({}, initial, elements) as LocaleElements;
});

registerLegacyNamespaceProp('LocaleData', LocaleData);
