import rootTexts from './nls/root/zqtranslations.json';

/** Names each file of a locale by its folder: "./nls/pt-PT/zqtranslations.json" becomes "pt-PT". */
export function byLocale<T>(files: Record<string, T>): Record<string, T> {
  return Object.fromEntries(Object.entries(files).map(([path, load]) => [path.split('/')[2], load]));
}

const files = import.meta.glob('./nls/*/zqtranslations.json', { import: 'default' });

/** The toolkit's own texts in each locale that they are written for. */
export const { root: _, ...locales } = byLocale(files);

export default rootTexts;
