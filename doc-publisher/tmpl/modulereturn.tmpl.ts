/*
 * Builds the usage part of a page: signature, generic parameters, import samples, links for
 * further reading and notes that hold for some doclets. renderUsage decides which parts apply and
 * gets the generics table and the plain module sample from the two helpers above it. A part that
 * doesn't apply leaves a falsy value in the template instead of markup.
 */
import type { Doclet } from '../../component-compiler/output/doclet';
import { getCallable, getImportDetails, type Usage } from '../import-samples';
import { html, type Markup } from '../markup';
import { isStylingOrOverview } from '../page-kinds';
import type { View } from '../view';
import type { PageKind } from './details.tmpl';
import { renderBookmark } from './members.tmpl';
import { renderCode } from './tyexamples.tmpl';

export function getGenericsDetails({ tytype }: Doclet): Markup | undefined {
  // tytype may be one signature, a list or absent. Wrapping and flattening turns all three into a
  // list whose first entry counts: [a, b] gives a, and undefined gives no signature.
  const [signature] = [tytype ?? []].flat();
  if (!signature?.value || !signature.genericParameters?.length) return undefined;
  return html`<h5>Generic Parameters</h5>
    <table class="keyboard-table">
      <thead><tr><th>Parameter</th><th>Description</th></tr></thead>
      <tbody>${signature.genericParameters.map(
        ({ name, description }) => html`<tr><td><code>${name}</code></td><td>${description}</td></tr>`,
      )}</tbody>
    </table>`;
}

function renderPlainImport(doclet: Doclet, moduleName: string): Markup {
  // Both names come from one call, so the function's parameter and the comment in the sample's
  // body fit the same module.
  const { parameter, callable } = getCallable(doclet, moduleName);
  return html`<h5>Plain module format</h5>${renderCode(
    `define(['zqs/${moduleName}'], function (${parameter}) {\n  // Call the API on ${callable}\n});`,
  )}`;
}

/** How to reach a thing. */
export function renderUsage(view: View, doclet: Doclet, page: PageKind, usage: Usage): Markup {
  const { zqmodulereturn, tyignore, readonly, kind, virtual } = doclet;
  // tyignore turns off the import sample here and the generics below, but not the plain module
  // sample.
  const sample = tyignore ? undefined : getImportDetails(doclet, usage);
  // Decides on two parts below: the link to the elements page and the note on readiness. A styling
  // or overview doclet loses the link but keeps the note.
  const isOwnElement = page.isElement && !virtual && !page.isBinding;
  const link = (name: string, text: string) => html`<li><a href="${view.getOverview(name)}">${text}</a></li>`;
  return html`<h3 id="usage-section">Usage${renderBookmark('usage-section')}</h3>
    <dl>${view.getSignatures(doclet).classsignature}</dl>
    ${!tyignore && getGenericsDetails(doclet)}
    ${zqmodulereturn && usage.moduleName && renderPlainImport(doclet, usage.moduleName)}
    ${sample && html`<h5>Import</h5>${renderCode(sample)}`}
    <p>For additional information visit:</p>
    <ul>
      ${isOwnElement && !isStylingOrOverview(doclet) && link('elements', 'Elements in pages')}
      ${link('types', 'Types')}${link('modules', 'Modules')}
    </ul>
    ${
      readonly &&
      kind === 'class' &&
      html`<h3 id="final-class-section">Final classes in Torvik</h3>
        <p>The toolkit's classes are final: applications use them, but can't extend them.</p>`
    }
    ${
      isOwnElement &&
      html`<p class="note">Wait until the <a href="${view.getOverview('readiness')}">busy context</a> says that the
        element is ready before you use its properties or call its methods.</p>`
    }`;
}
