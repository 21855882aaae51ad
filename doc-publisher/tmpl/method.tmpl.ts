import type { Doclet, ReturnDoclet, ValueDoclet } from '../../component-compiler/output/doclet';
import { getAttribs } from '../attribs';
import { getDeprecatedClass } from '../deprecations';
import { renderText } from '../markdown';
import { type Content, classes, html, type Markup } from '../markup';
import { writeParameters } from '../value-rows';
import type { View } from '../view';
import { type PageKind, renderDetails } from './details.tmpl';
import { renderBookmark, renderDeprecatedDescriptions, renderFlavours } from './members.tmpl';
import { renderParameters } from './params.tmpl';
import { renderException, renderReturn } from './returns.tmpl';
import { renderThemes } from './themes.tmpl';
import { renderExampleBlock } from './tyexamples.tmpl';
import { renderTypes } from './type.tmpl';

function getTitle(doclet: Doclet): string {
  const name = (doclet.fullName ?? doclet.name).replace(/^#+/, '');
  if (!doclet.zqexports && !doclet.zqdecorator) return name;
  const bare = name.replace(/^\./, '');
  return doclet.zqdecorator && !doclet.zqexports ? `@${bare}` : bare;
}

function renderHeading(view: View, doclet: Doclet): Markup {
  const attribs = getAttribs(doclet);
  const { genericSignature } = view.getSignatures(doclet);
  const write = (signature: Markup | undefined, isClean: boolean) => [
    attribs && html`<span class="type-attribute">${attribs} </span>`,
    doclet.kind === 'class' && 'new ',
    getTitle(doclet),
    doclet.optional && '?',
    isClean && genericSignature,
    doclet.kind === 'class' && renderConstructorParameters(view, doclet),
    doclet.kind !== 'event' && signature,
  ];
  return html`<h4 class="name" id="${doclet.id}">${renderFlavours(view, doclet, write)}${renderBookmark(doclet.id)}</h4>`;
}

function renderResults(
  heading: string,
  results: readonly ReturnDoclet[] | undefined,
  render: (result: ReturnDoclet) => Markup,
): Content {
  if (!results?.length) return undefined;
  const list = html`<ul>${results.map((result) => html`<li>${render(result)}</li>`)}</ul>`;
  return html`<h5>${heading}</h5>${results.length > 1 ? list : render(results[0])}`;
}

/** Whether a parameter or result has more to it than the name and type that stand in the signature. */
function saysMore({ description, tydeprecated, ...others }: ValueDoclet | ReturnDoclet): boolean {
  if (description || tydeprecated) return true;
  if (!('name' in others)) return false;
  return others.defaultvalue !== undefined || others.nullable !== undefined || others.name.includes('.');
}

/** What a class is made with. Its own signature doesn't tell. */
function renderConstructorParameters(view: View, doclet: Doclet): Markup {
  const pieces = view.links.tryToFindAllPossibleLinks(writeParameters(doclet.params ?? []), doclet);
  return html`<span class="type-signature">${pieces}</span>`;
}

/** A function, event, constructor or decorator, or a type with a signature. */
export function renderMethod(view: View, doclet: Doclet, page: PageKind): Markup {
  const { kind, hideconstructor, fires = [], this: context, tytype } = doclet;
  const { params = [], returns = [] } = doclet;
  const needsTable = !hideconstructor && (tytype ? params.some(saysMore) : params.length > 0);
  const isPart = kind !== 'class';
  const deprecatedClass = classes(getDeprecatedClass(doclet));
  const typeNames = kind === 'event' ? (doclet.type?.names ?? []) : [];
  return html`<dt${deprecatedClass}>
      ${
        !isPart &&
        !hideconstructor &&
        html`<h3 id="constructor-section">Constructor${renderBookmark('constructor-section')}</h3>`
      }
      ${!hideconstructor && renderHeading(view, doclet)}
      ${
        doclet.zqpreview &&
        html`<p class="preview"><b>PREVIEW:</b> This is a preview API. Preview APIs are production quality, but may
          change in a major version without a deprecation path.</p>`
      }
      ${doclet.summary && html`<p class="summary">${doclet.summary}</p>`}
    </dt>
    <dd${deprecatedClass}>
      ${isPart && renderThemes(doclet)}
      ${doclet.description && html`<div class="description">${renderText(doclet.description)}</div>`}
      ${
        kind === 'event' &&
        !doclet.properties &&
        html`<p>See the <a href="${view.getOverview('elements')}#events">events section</a> for how pages listen.</p>`
      }
      ${renderDeprecatedDescriptions(doclet)}
      ${kind === 'typedef' && view.getSignatures(doclet).classsignature}
      ${typeNames.length > 0 && html`<h5>Type:</h5><ul><li>${renderTypes(view, typeNames, doclet)}</li></ul>`}
      ${context && html`<h5>This:</h5><ul><li>${view.link(context)}</li></ul>`}
      ${needsTable && html`<h5>Parameters:</h5>${renderParameters(view, params, doclet)}`}
      ${renderDetails(view, doclet, page)}
      ${fires.length > 0 && html`<h5>Fires:</h5><ul>${fires.map((name) => html`<li>${view.link(name)}</li>`)}</ul>`}
      ${renderResults('Throws:', doclet.exceptions, (result) => renderException(view, result, doclet))}
      ${!doclet.zqdecorator && renderResults('Returns:', tytype ? returns.filter(saysMore) : returns, (result) => renderReturn(view, result, doclet))}
      ${renderExampleBlock(doclet)}
    </dd>`;
}
