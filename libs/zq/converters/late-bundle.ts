import { Config } from 'zqs/zqconfig';
import { Context } from 'zqs/zqcontext';
import { BUNDLE_PREFIX, loadModule } from 'zqs/zqloader';

/**
 * Loads data of the locale that the page may have switched to long before it needs them. The page is busy until they
 * are in use.
 * @param name follows the locale in the id of the bundle
 */
export async function loadCurrentBundle<B>(name: string, use: (bundle: B) => void): Promise<void> {
  const busyContext = Context.getPageContext().getBusyContext();
  const resolve = busyContext.addBusyState({ description: `loading "${name}" of the locale` });
  try {
    use(await loadModule<B>(BUNDLE_PREFIX + Config.getLocale() + name));
  } finally {
    resolve();
  }
}
