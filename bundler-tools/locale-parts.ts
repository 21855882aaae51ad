/** The regions that write Chinese in traditional characters. */
const TRADITIONAL_REGIONS = ['TW', 'MO', 'HK'];

/** Chinese is written in two scripts, so that its locales always name one. */
export function _normalizeLocaleParts(parts: string[]): void {
  const [language, next] = parts;
  if (language !== 'zh' || next?.length === 4) return;
  parts.splice(1, 0, TRADITIONAL_REGIONS.includes(next) ? 'Hant' : 'Hans');
}

/** The language, script, region and variants of a locale id, each as it is usually written. Extensions are left out. */
export function _getLocaleParts(locale: string): string[] {
  const [language, ...tokens] = locale.toLowerCase().split(/[-_]/);
  const extension = tokens.findIndex((token) => token.length === 1);
  const [first = '', ...others] = extension < 0 ? tokens : tokens.slice(0, extension);
  const script = first.length === 4 ? [first.charAt(0).toUpperCase() + first.slice(1)] : [];
  const [region, ...variants] = script.length > 0 ? others : [first, ...others];
  const parts = [language, ...script, ...(region ? [region.toUpperCase()] : []), ...variants];
  _normalizeLocaleParts(parts);
  return parts;
}
