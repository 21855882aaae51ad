/*
 * Wraps source text in a preformatted block with the prettyprint class.
 */
import { html, type Markup } from '../markup';

export function renderSource(code: string): Markup {
  return html`<pre class="prettyprint source"><code>${code}</code></pre>`;
}
