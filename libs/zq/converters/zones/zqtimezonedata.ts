import defaultData, { locales } from 'zqs/timezone-data';
import { CollectionUtils, registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { type Bundle, registerBundle } from 'zqs/zqloader';
import { services } from 'zqs/zqservices';
import { loadCurrentBundle } from '../late-bundle';
import { LocaleData } from '../zqlocaledata';

registerBundle('timezoneData', { root: defaultData, locales });

const DATA_NAME = '/timezoneData';
const bundleNames = [DATA_NAME];

/**
 * Time-zone names, laid over the locale data. Once this module is loaded, each locale switch brings the names of
 * the new locale.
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
loadCurrentBundle(DATA_NAME, TimezoneData.__mergeIntoLocaleElements);
services.timezoneData = TimezoneData;
registerLegacyNamespaceProp('TimezoneData', TimezoneData);
