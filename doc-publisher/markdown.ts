import { Marked } from 'marked';
import { escapeHtml } from '../component-compiler/template';
import { Markup } from './markup';

/** What descriptions may use. Any other "<…>" is a type that its author has not marked as code: `Array<number>`. */
const ELEMENTS = new Set(
  (
    'a abbr b blockquote br caption code col colgroup dd del details div dl dt em h1 h2 h3 h4 h5 h6 hr i img ins ' +
    'kbd li mark ol p pre q s samp small span strong sub summary sup table tbody td tfoot th thead tr u ul var'
  ).split(' '),
);

function isElement(markup: string): boolean {
  const [, name] = markup.match(/^\s*<\/?([a-z][a-z0-9]*)[\s/>]/i) ?? [];
  return markup.startsWith('<!--') || (name !== undefined && ELEMENTS.has(name.toLowerCase()));
}

/** Inline links stay as they are until the page is written. Their addresses aren't links of their own. */
const INLINE_LINK = {
  name: 'inlineLink',
  level: 'inline' as const,
  start: (text: string) => text.indexOf('{@link'),
  tokenizer(text: string) {
    const [raw] = text.match(/^\{@link\s[^}]*\}/) ?? [];
    return raw ? { type: 'inlineLink', raw } : undefined;
  },
  renderer: ({ raw }: { raw: string }) => raw,
};

const parser = new Marked({
  extensions: [INLINE_LINK],
  renderer: {
    html({ text }) {
      return isElement(text) ? text : escapeHtml(text);
    },
    code({ text, lang }) {
      return `<pre class="prettyprint${lang ? ` lang-${escapeHtml(lang)}` : ''}"><code>${escapeHtml(text)}</code></pre>`;
    },
  },
});

/** A description of several paragraphs. */
export function renderText(text = ''): Markup | undefined {
  return text ? new Markup(parser.parse(text, { async: false })) : undefined;
}

/** A description within a line or a cell. */
export function renderLine(text = ''): Markup | undefined {
  if (!text) return undefined;
  const isShort = !/\n\s*\n|^\s*([-*]|\d+\.)\s|^\s*</m.test(text);
  return isShort ? new Markup(parser.parseInline(text, { async: false })) : renderText(text);
}
