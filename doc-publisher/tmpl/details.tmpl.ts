import type { Doclet, ValueDoclet } from '../../component-compiler/output/doclet';
import { getDeprecations, getWholeDeprecation, splitByAge } from '../deprecations';
import { renderLine } from '../markdown';
import { type Content, classes, html, type Markup } from '../markup';
import { byText, withoutQuotes } from '../sorting';
import type { View } from '../view';
import { renderDeprecationBlock, renderDeprecations } from './deprecated.tmpl';
import { renderProperties } from './properties.tmpl';
import { writeValue } from './value-cells';
import { renderValues } from './zqvalues.tmpl';

/** What a page shows differently for an element. */
export interface PageKind {
  isElement: boolean;
  isBinding: boolean;
}

function renderDeprecation(doclet: Doclet): Markup | undefined {
  const whole = getWholeDeprecation(doclet);
  const records = getDeprecations(doclet);
  if (whole || (doclet.tyignore && records.length > 0)) {
    return html`<h5 class="important">Deprecated:</h5>${renderDeprecations(records)}`;
  }
  const { old, recent } = splitByAge(records);
  const plain = renderDeprecationBlock(old.length > 0 ? records : [], 'pldeprecated-hidden');
  const typed = renderDeprecationBlock(recent, 'deprecated-hidden');
  return html`
    ${plain && html`<span class="pldoc-type pldeprecated-hidden-only">${plain}</span>`}
    ${typed && html`<span${classes('dep-type', 'deprecated-hidden-only', !plain && 'pldoc-type')}>${typed}</span>`}`;
}

/** What a slot's template or a record holds. Several slots may share the description of it. */
function findProperties(view: View, doclet: Doclet): { properties?: ValueDoclet[]; isTemplate: boolean } {
  const name = doclet.zqtemplateslotprops ?? doclet.zqslotitemprops;
  const typedef = name === undefined ? undefined : view.store.get(name);
  if (typedef) return { properties: typedef.properties, isTemplate: true };
  const isTemplate = Boolean(doclet.zqslot || doclet.zqchild || doclet.zqtemplateslotname);
  return { properties: doclet.properties, isTemplate };
}

function renderPropertySection(view: View, doclet: Doclet): Markup | undefined {
  const { properties = [], isTemplate } = findProperties(view, doclet);
  if (properties.length === 0) return undefined;
  const isEvent = doclet.kind === 'event';
  return html`<dt><h5 class="subsection-title notoc">${isTemplate ? 'Properties of $current:' : 'Properties:'}</h5></dt>
    <dd>
      ${
        isEvent &&
        html`<p>All of the event's payload is in its
          <a href="${view.getOverview('elements')}#events"><code>detail</code></a>.</p>`
      }
      ${renderProperties(view, properties, doclet, {
        sortmembers: !doclet.zqkeepsortorder,
        inside: [doclet.longname],
      })}
    </dd>`;
}

export function sortValues(values: readonly ValueDoclet[], keepsOrder: boolean | undefined): ValueDoclet[] {
  return keepsOrder ? [...values] : values.toSorted(byText(({ name }) => withoutQuotes(name)));
}

/** All that is to be said of an entry besides its description. */
export function renderDetails(view: View, doclet: Doclet, page: PageKind): Markup {
  const { zqvalues = [], defaultvalue, zqwriteback, since, kind, inherits, meta } = doclet;
  const entry = (label: string, content: Content) => html`<dt>${label}</dt><dd>${content}</dd>`;
  const list = (label: string, items: readonly Content[] = []) =>
    items.length > 0 && entry(label, html`<ul>${items.map((item) => html`<li>${item}</li>`)}</ul>`);
  const hasSince = since && !['class', 'namespace', 'interface'].includes(kind);
  const entries = [
    renderPropertySection(view, doclet),
    zqvalues.length > 0 &&
      entry('Supported Values:', renderValues(view, sortValues(zqvalues, doclet.zqvalueskeeporder), doclet)),
    defaultvalue !== undefined && entry('Default Value:', html`<code>${writeValue(defaultvalue)}</code>`),
    zqwriteback && entry('Supports writeback:', html`<code>${String(zqwriteback)}</code>`),
    hasSince && entry('Since:', since),
    !page.isElement &&
      doclet.inherited &&
      inherits &&
      entry('Inherited From:', view.link(inherits, inherits)),
    list('Author:', doclet.author),
    doclet.license && entry('License:', doclet.license),
    meta &&
      view.settings.debug &&
      entry('Source:', html`${view.linkSource(meta.filename)}, line ${meta.lineno ?? 1}`),
    list(
      'See:',
      doclet.see?.map((name) => view.link(name)),
    ),
    list(
      'To Do:',
      doclet.todo?.map((text) => renderLine(text)),
    ),
  ].filter(Boolean);
  return html`${renderDeprecation(doclet)}${entries.length > 0 && html`<dl class="details">${entries}</dl>`}`;
}
