import { ThemeUtils } from 'zqs/zqthemeutils';

/** A name for a value of the theme, with what to take where there is none of that name. */
const VARIABLE = /^var\(\s*(--[\w-]+)\s*(?:,(.*))?\)$/;

/** The value that "var(--zq-color-text)" stands for. Any other text stands for itself. */
export function resolveVariable(text: string): string {
  const [, name, fallback = ''] = VARIABLE.exec(text) ?? [];
  return name ? ThemeUtils.getCachedCSSVarValues([name])[0] || resolveVariable(fallback.trim()) : text;
}
