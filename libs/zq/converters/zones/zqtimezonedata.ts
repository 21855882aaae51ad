import defaultData, { locales } from 'zqs/timezone-data';
import { Config } from 'zqs/zqconfig';
import { Context } from 'zqs/zqcontext';
import { CollectionUtils, registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { BUNDLE_PREFIX, type Bundle, loadModule, registerBundle } from 'zqs/zqloader';
import { services } from 'zqs/zqservices';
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

/** Brings the names of the locale that the page may have switched to long before it needs time zones. */
async function loadCurrentNames(): Promise<void> {
  const busyContext = Context.getPageContext().getBusyContext();
  const resolve = busyContext.addBusyState({ description: 'loading the names of time zones' });
  try {
    const data = await loadModule<Bundle>(BUNDLE_PREFIX + Config.getLocale() + DATA_NAME);
    TimezoneData.__mergeIntoLocaleElements(data);
  } finally {
    resolve();
  }
}

TimezoneData.__mergeIntoLocaleElements(defaultData);
loadCurrentNames();
services.timezoneData = TimezoneData;
registerLegacyNamespaceProp('TimezoneData', TimezoneData);
