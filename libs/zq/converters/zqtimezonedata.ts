import defaultData, { locales } from 'zqs/timezone-data';
import { CollectionUtils, registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { type Bundle, registerBundle } from 'zqs/zqloader';
import { LocaleData } from './zqlocaledata';

registerBundle('timezoneData', { root: defaultData, locales });

const bundleNames = ['/timezoneData'];

/**
 * Time-zone names, laid over the locale data. Once this module is loaded, each locale switch brings the names of
 * the new locale; until the next one they are English.
 */
export const TimezoneData = {
  __mergeIntoLocaleElements(bundle: Bundle): void {
    CollectionUtils.copyInto(LocaleData.__getBundle(), bundle, null, true);
  },

  /** What follows the locale in the ids of the bundles that a locale switch loads. */
  __getBundleNames(): string[] {
    return bundleNames;
  },

  __registerBundleName(name: string): void {
    bundleNames.push(name);
  },
};

TimezoneData.__mergeIntoLocaleElements(defaultData);
registerLegacyNamespaceProp('TimezoneData', TimezoneData);
