/*
 * Renders the type of a style variable as its formats followed by its keywords, with a bar between
 * them. For the format length and the keyword auto, that is length in angle brackets, a bar and
 * auto.
 */
import type { StyleVariable } from '../../component-compiler/output/doclet';
import { html, join, type Markup } from '../markup';

const REFERENCE = 'https://developer.mozilla.org/docs/Web/CSS/';

/** The pages that describe the formats of values. */
const FORMAT_PAGES = new Map([
  ['color', `${REFERENCE}color_value`],
  ['font_weight', `${REFERENCE}font-weight`],
  ['length', `${REFERENCE}length`],
  ['number', `${REFERENCE}number`],
  ['percentage', `${REFERENCE}percentage`],
  ['time', `${REFERENCE}time`],
  ['rgb_values', 'theme.html#usingpalette'],
]);

function renderFormat(format: string): Markup {
  const page = FORMAT_PAGES.get(format);
  // A format without a page is still shown, but without a link. The brackets are entities because
  // the browser would otherwise read a tag.
  return page ? html`<a href="${page}">&lt;${format}&gt;</a>` : html`&lt;${format}&gt;`;
}

/** What a style variable may hold. */
export function renderStyleType({ formats = [], keywords = [] }: StyleVariable): Markup {
  return join([...formats.map(renderFormat), ...keywords], '|');
}
