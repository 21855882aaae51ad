import type { Markup } from './markup';

/** Puts markup in the place of names between "<%" and "%>". A name that gives none stays as it is. */
export function replaceTokens(text: string, find: (name: string) => Markup | undefined): string {
  // Markdown has escaped the brackets by now.
  return text.replace(
    /(?:<|&lt;)%(.*?)%(?:>|&gt;)/gs,
    (token, name: string) => find(name.trim())?.text ?? token,
  );
}
