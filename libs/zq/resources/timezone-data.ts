import rootData from './nls/root/timezoneData.json';
import { byLocale } from './texts';

const files = import.meta.glob('./nls/*/timezoneData.json', { import: 'default' });

/** Names of time zones in each locale. `npm run locale-data` writes them. */
export const { root: _, ...locales } = byLocale(files);

export default rootData;
