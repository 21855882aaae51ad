import rootElements from './nls/root/localeElements.json';
import { byLocale } from './texts';

const files = import.meta.glob('./nls/*/localeElements.json', { import: 'default' });

/** Names, number symbols and week data of each locale. `npm run locale-data` writes them. */
export const { root: _, ...locales } = byLocale(files);

export default rootElements;
