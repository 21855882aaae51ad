/*
 * Renders what follows the description of a style class or group: its deprecation, a list with
 * version, since and references, and its examples. A part without data is left out. The heading
 * and the examples are rendered apart here, so that the heading can have a class of its own.
 */
import type { Doclet } from '../../component-compiler/output/doclet';
import { getDeprecations } from '../deprecations';
import { html, type Markup } from '../markup';
import type { View } from '../view';
import { renderDeprecations } from './deprecated.tmpl';
import { isDeprecatedStyle } from './styleclasses.tmpl';
import { getExamplesHeading, renderExamples } from './tyexamples.tmpl';

export function renderStyleDetails(view: View, doclet: Doclet): Markup {
  const { version, since, see = [], tyexamples = [], kind } = doclet;
  // Classes, namespaces and interfaces don't get a Since entry here, even if they have the value.
  const hasSince = since && !['class', 'namespace', 'interface'].includes(kind);
  return html`
    ${isDeprecatedStyle(doclet) && html`<b class="important">Deprecated:</b>${renderDeprecations(getDeprecations(doclet))}`}
    ${
      (version || since || see.length > 0) &&
      html`<dl class="details">
        ${version && html`<dt>Version:</dt><dd>${version}</dd>`}
        ${hasSince && html`<dt>Since:</dt><dd>${since}</dd>`}
        ${see.length > 0 && html`<dt>See:</dt><dd><ul>${see.map((name) => html`<li>${view.link(name)}</li>`)}</ul></dd>`}
      </dl>`
    }
    ${
      tyexamples.length > 0 &&
      html`<h5 class="style-example">${getExamplesHeading(doclet)}</h5>${renderExamples(tyexamples)}`
    }`;
}
