import type { Doclet } from '../../component-compiler/output/doclet';
import { classes, html, join, type Markup } from '../markup';
import type { View } from '../view';

/** A type, and the class that tells of its deprecation. */
export type TypeItem = string | { text: string; className: string };

/** Types of which something may have any. */
export function renderTypes(view: View, items: readonly TypeItem[], place?: Doclet): Markup {
  const types = items.map((item) => {
    const { text, className } = typeof item === 'string' ? { text: item, className: undefined } : item;
    const pieces = view.links.tryToFindAllPossibleLinks(text, place);
    return html`<span${classes('param-type', className)}>${pieces}</span>`;
  });
  return join(types, '|');
}
