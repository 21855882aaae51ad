/*
 * Renders code samples and the examples of a doclet, with a caption where there is one.
 * renderExampleBlock adds the heading and gives undefined without examples; renderExamples leaves
 * the heading to its caller.
 */
import type { Doclet, Example } from '../../component-compiler/output/doclet';
import { html, type Markup } from '../markup';

export function renderCode(code: string): Markup {
  return html`<pre class="prettyprint"><code>${code}</code></pre>`;
}

function renderExample({ caption, code }: Example): Markup {
  return html`${caption && html`<p class="code-caption">${caption}</p>`}${renderCode(code)}`;
}

/** Examples without their heading. */
export function renderExamples(examples: readonly Example[]): Markup {
  return html`${examples.map(renderExample)}`;
}

export function getExamplesHeading({ tyexamples = [] }: Doclet): string {
  // An empty list gives the singular too, so callers check for examples first.
  return tyexamples.length > 1 ? 'Examples' : 'Example';
}

export function renderExampleBlock(doclet: Doclet): Markup | undefined {
  const { tyexamples = [] } = doclet;
  if (tyexamples.length === 0) return undefined;
  return html`<h5>${getExamplesHeading(doclet)}</h5>${renderExamples(tyexamples)}`;
}
