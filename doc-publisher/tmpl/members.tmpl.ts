import type { Doclet } from '../../component-compiler/output/doclet';
import { getAttribs } from '../attribs';
import { getDeprecatedClass } from '../deprecations';
import { renderText } from '../markdown';
import { type Content, classes, html, type Markup } from '../markup';
import { getAttributeName } from '../names';
import type { View } from '../view';
import { type PageKind, renderDetails } from './details.tmpl';
import { renderThemes } from './themes.tmpl';
import { renderExampleBlock } from './tyexamples.tmpl';

/** A property of an element's list of records has no attribute of its own. */
export function isInList({ id }: Doclet): boolean {
  return id.includes('[');
}

function hasAttributeName(doclet: Doclet): boolean {
  return !doclet.zqchild && !doclet.zqslot && !isInList(doclet) && doclet.kind !== 'typedef';
}

export function renderBookmark(id: string): Markup {
  return html`<a class="bookmarkable-link" title="Bookmarkable Link" href="#${encodeURIComponent(id)}"></a>`;
}

/** The head of an entry, once for each kind of reader who sees another signature. */
export function renderFlavours(
  view: View,
  doclet: Doclet,
  write: (signature: Markup | undefined, isClean: boolean) => Content,
): Content {
  const { signature, tydepsignature, plsignature } = view.getSignatures(doclet);
  if (!tydepsignature && !plsignature) return write(signature, true);
  return [
    plsignature && html`<span class="pldoc-type">${write(plsignature, false)}</span>`,
    tydepsignature &&
      html`<span${classes('dep-type', !plsignature && 'pldoc-type')}>${write(tydepsignature, false)}</span>`,
    html`<span${classes('clean-only', !tydepsignature && 'dep-type')}>${write(signature, true)}</span>`,
  ];
}

/** What only those see who ask for deprecated parts. */
export function renderDeprecatedDescriptions({ zqdeprecateddescription, zqpldescription }: Doclet): Content {
  return [
    zqdeprecateddescription &&
      html`<div class="deprecated-hidden">${renderText(zqdeprecateddescription)}</div>`,
    zqpldescription && html`<div class="pldeprecated-hidden">${renderText(zqpldescription)}</div>`,
  ];
}

/** What a property is called where. The rest follows from its name, so it only shows on demand. */
function renderNames(view: View, doclet: Doclet, name: string, shownName: string): Markup | undefined {
  const heading = html`<h5>Names</h5> <code>${name}</code>`;
  if (doclet.name.includes('.')) {
    return name === shownName ? undefined : html`<div class="names">${heading}</div>`;
  }
  const row = (item: Content, text: string) => html`<tr><td>${item}</td><td><code>${text}</code></td></tr>`;
  const listener = html`Property change listener attribute (must be a
    <a href="${view.getOverview('elements')}#events">function</a>)`;
  return html`<details class="names">
      <summary>${heading}</summary>
      <table class="keyboard-table">
        <thead><tr><th>Item</th><th>Name</th></tr></thead>
        <tbody>
          ${row('Property', name)}
          ${row('Property change event', `${name}Changed`)}
          ${row(listener, `on-${getAttributeName(name)}-changed`)}
        </tbody>
      </table>
    </details>`;
}

/** An attribute, field, slot or type. */
export function renderMember(view: View, doclet: Doclet, page: PageKind, id = doclet.id): Markup {
  const name = (doclet.alias ?? doclet.name).replace(/^#+/, '');
  const shownName = page.isElement && hasAttributeName(doclet) ? getAttributeName(name) : name;
  const title = doclet.zqexports ? shownName.replace(/^\./, '') : shownName;
  const attribs = getAttribs(doclet);
  const deprecatedClass = classes(getDeprecatedClass(doclet));
  const hasNames =
    page.isElement && !page.isBinding && hasAttributeName(doclet) && !doclet.zqnodecontext && !doclet.zqsubid;
  return html`<dt${deprecatedClass}>
      <h4 class="name" id="${id}">${renderFlavours(view, doclet, (signature) => [
        attribs && html`<span class="type-attribute">${attribs} </span>`,
        title,
        doclet.optional && !page.isElement && '?',
        signature,
        renderBookmark(id),
      ])}</h4>
      ${doclet.summary && html`<p class="summary">${doclet.summary}</p>`}
    </dt>
    ${doclet.zqunsupportedthemes?.length && html`<dd${deprecatedClass}>${renderThemes(doclet)}</dd>`}
    <dd${deprecatedClass}>
      ${doclet.description && html`<div class="description">${renderText(doclet.description)}</div>`}
      ${renderDeprecatedDescriptions(doclet)}
      ${renderAccessors(view, doclet)}
      ${renderDetails(view, doclet, page)}
      ${hasNames && renderNames(view, doclet, name, shownName)}
      ${
        isInList(doclet) &&
        html`<p class="note">Can't be set by itself, in markup or at run time: only the whole list can.</p>`
      }
      ${renderExampleBlock(doclet)}
    </dd>`;
}

function renderAccessors(view: View, doclet: Doclet): Content {
  const { accessortypes } = view.getSignatures(doclet);
  return accessortypes && html`<h5>Type details</h5>${accessortypes}`;
}
