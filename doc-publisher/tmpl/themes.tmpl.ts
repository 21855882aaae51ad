/*
 * Writes a note that names the themes in which a thing isn't supported, or nothing if the list is
 * empty or absent.
 */
import type { Doclet } from '../../component-compiler/output/doclet';
import { html, type Markup } from '../markup';

function getKindWord(doclet: Doclet): string {
  if (doclet.kind === 'class' && doclet.zqcomponent) return 'component';
  // The checks after it concern members alone, and their order matters: a member that is both slot
  // and style class is called a slot.
  if (doclet.kind !== 'member') return doclet.kind;
  if (doclet.zqslot || doclet.zqchild) return 'slot';
  if (doclet.isstyleclass) return 'styleclass';
  if (doclet.isstyleset || doclet.isstyletemplate) return 'category of style classes';
  return 'attribute';
}

/** Says which themes lack a thing. */
export function renderThemes(doclet: Doclet): Markup | undefined {
  const { zqunsupportedthemes: themes = [] } = doclet;
  if (themes.length === 0) return undefined;
  return html`<p class="themes-note">This ${getKindWord(doclet)} is not supported in the following
    themes: <code>${themes.join(',')}</code></p>`;
}
