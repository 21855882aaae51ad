import type { Node } from 'typescript/ast';
import type { JSDocTagInfo } from 'typescript/sync';
import { readLiteral } from '../read-literal';
import { TransformerError } from '../reports';

const TEXT_KEYS = new Set(['description', 'displayName', 'dynamicSlotDef', 'help', 'since', 'internalName']);
const TEXT_LIST_KEYS = new Set(['implements', 'translationBundles']);

/**
 * The literal for a value that is meant as text, however it is written: with quotes or without, on one line or more.
 * Text after a closing quote is left out.
 */
function normalizeText(value: string, reportTrimmed: () => void): string {
  const text = value.replace(/\s+/g, ' ').trim();
  const quote = text[0];
  if (quote !== '"' && quote !== "'") return JSON.stringify(text);
  const end = text.lastIndexOf(quote);
  if (end === 0) return JSON.stringify(text);
  if (end < text.length - 1) reportTrimmed();
  const content = text.slice(1, end);
  // What is escaped stays so; a quote within needs it.
  return `"${content.replace(/\\.|"/g, (part) => (part === '"' ? '\\"' : part))}"`;
}

function readAnnotation(text: string, componentName: string, node?: Node): [key: string, value: unknown] {
  const [, key, value] = text.trim().match(/^([^ ]*)(?: (.*))?$/s) as RegExpMatchArray;
  if (value === undefined) return [key, true];
  const written = value.trim();
  const isText = TEXT_KEYS.has(key) || (TEXT_LIST_KEYS.has(key) && !/^\[.*\]$/s.test(written));
  const literal = isText
    ? normalizeText(written, () => {
        const message = `'${key}' text beyond the matching quote character was trimmed for metadata value: ${written}`;
        TransformerError.reportException('TRIMMED_METADATA_STRING', componentName, message, node);
      })
    : written;
  try {
    return [key, readLiteral(literal)];
  } catch {
    const message = `Malformed metadata value '${written}' for key '${key}'.`;
    TransformerError.reportException('MALFORMED_METADATA_VALUE', componentName, message, node);
    return [key, written];
  }
}

/** What the `@zqmetadata` tags of a comment say, by key. */
export function readAnnotations(
  tags: readonly JSDocTagInfo[],
  componentName: string,
  node?: Node,
): Record<string, unknown> {
  const texts = tags.filter(({ name, text }) => name === 'zqmetadata' && text?.trim());
  return Object.fromEntries(texts.map(({ text }) => readAnnotation(text ?? '', componentName, node)));
}
