import type { Doclet } from '../../component-compiler/output/doclet';
import { renderText } from '../markdown';
import { html, type Markup } from '../markup';
import type { View } from '../view';

export function renderMainPage(view: View, { name, version, description }: Doclet): Markup {
  const { torviksite } = view.settings;
  return html`<h3>${name} ${version}</h3>
    <section class="readme">
      <img src="images/logo.svg" alt="" width="64" height="64">
      <h1>Torvik API Reference</h1>
      <p>These pages document the toolkit's component API.</p>
      ${renderText(description)}
      ${torviksite && html`<p><a href="${torviksite}">The toolkit's web site</a></p>`}
    </section>`;
}
