import * as isoComparison from './dates/iso-comparison';
import * as isoStrings from './dates/iso-strings';
import type { LocaleElements, LocaleNode } from './locale-bundle';
import { getGetOption } from './option-reader';
import { toShownClock } from './validators/shown-clock';

export type { IsoFormat, IsoFormatInfo, IsoParts } from './dates/iso-strings';
export type { OptionReader } from './option-reader';

/** The numbering system that the locale's tag names, if its data knows it; "latn" otherwise. */
function getNumberingSystemKey(bundle: LocaleElements, localeTag?: string | null): string {
  if (!localeTag) return 'latn';
  const { numberingSystem } = new Intl.Locale(localeTag);
  const isKnown = `symbols-numberSystem-${numberingSystem}` in getLocaleElementsMainNode(bundle).numbers;
  return numberingSystem && isKnown ? numberingSystem : 'latn';
}

function getLocaleElementsMainNodeKey(bundle: LocaleElements): string {
  return bundle._zqLocale_;
}

function getLocaleElementsMainNode(bundle: LocaleElements): LocaleNode {
  return bundle.main[getLocaleElementsMainNodeKey(bundle)];
}

/** What the converters need of date and time strings, their options and the locale's data. */
export const KesI18nUtils = {
  ...isoStrings,
  getGetOption,
  getLocaleElementsMainNode,
  getLocaleElementsMainNodeKey,
  getNumberingSystemKey,
};

/** What components need to compare dates with their limits, and to change them part by part. */
export const IntlConverterUtils = {
  ...isoComparison,
  dateToLocalIso: isoStrings.dateToLocalIso,
  isoToLocalDate: isoStrings.isoToLocalDate,
  _copyTimeOver: isoStrings._copyTimeOver,
  _getISOStrFormatType: isoStrings.getISOStrFormatType,
  toShownClock,
};
