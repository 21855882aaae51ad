/*
 * Renders the style classes and CSS variables of a doclet as one definition list.
 * renderStyleClasses starts the items at level 0, and renderItem hands sets and templates to
 * renderGroup, which calls renderItem again for their children one level deeper. The module and
 * styledetails.tmpl import each other; that works because each uses the other's function when
 * rendering and not while loading.
 */
import type { Doclet } from '../../component-compiler/output/doclet';
import { getDeprecations, getWholeDeprecation } from '../deprecations';
import { renderText } from '../markdown';
import { type Content, classes, html, type Markup } from '../markup';
import { STYLE_KINDS, type StyleItem, type StylingItems } from '../utils/styleparserutil';
import type { View } from '../view';
import { renderBookmark } from './members.tmpl';
import { renderStyleDetails } from './styledetails.tmpl';
import { renderStyleTokens } from './styletokens.tmpl';
import { renderStyleType } from './styletype.tmpl';
import { renderThemes } from './themes.tmpl';

export function isDeprecatedStyle(doclet: Doclet): boolean {
  // A list of deprecations is judged by what getDeprecations makes of it, so having the list isn't
  // enough. Without a list the whole doclet's deprecation decides.
  return Array.isArray(doclet.tydeprecated)
    ? getDeprecations(doclet).length > 0
    : getWholeDeprecation(doclet) !== undefined;
}

/**
 * Does two jobs: it gives the class prefix, and the presence of a kind here makes renderItem treat
 * the item as a group.
 */
const CLASS_NAMES: Record<string, string> = {
  [STYLE_KINDS.SET]: 'category',
  [STYLE_KINDS.TEMPLATE]: 'template',
};

/** The name with its tokens marked. */
function markTokens({ doclet, id, tokens = [] }: StyleItem): Content {
  const name = getName(id);
  // Takes the first token in the order of the list that occurs in the name, so tokens should be
  // listed in the order in which they stand there.
  const [first] = tokens.map((token) => token.name).filter((token) => name.includes(token));
  if (!first) return name;
  // For x-[size]-(color) the first token is [size], found at 2 with length 6, so end is 8. The
  // text before it is x-, and -(color) goes on to the next call.
  const end = name.indexOf(first) + first.length;
  // One token fewer is passed on, so the recursion ends at the latest when the list is empty. The
  // kind is there to complete the item; markTokens doesn't read it.
  const rest = { doclet, id: name.slice(end), kind: STYLE_KINDS.TEMPLATE, tokens: tokens.slice(1) };
  return [name.slice(0, end - first.length), html`<i><code>${first}</code></i>`, markTokens(rest)];
}

function getName(id: string): string {
  // Without a dot lastIndexOf gives -1, the slice starts at 0 and the whole id is the name. With
  // a.b the name is b.
  return id.slice(id.lastIndexOf('.') + 1);
}

function renderGroup(view: View, item: StyleItem, level: number): Markup {
  const { doclet, id, kind, styleItems } = item;
  const name = getName(id);
  // A function because the template's name and token tables are wanted just when the group has no
  // styleItems.
  const template = () => html`
    <dt><h5 id="${name}">.${markTokens(item)}</h5></dt>
    <dd><p>Tokens in square brackets are required, those in parentheses optional.</p>
      ${item.tokens?.map(renderStyleTokens)}</dd>`;
  return html`<dt${getClass(item, level)}>
      <h4 id="${name}">Category: ${doclet.zqdisplayname ?? name}${renderBookmark(name)}</h4>
    </dt>
    <dd>
      ${renderThemes(doclet)}${renderText(doclet.description)}
      <h4>${kind === STYLE_KINDS.TEMPLATE ? 'Class template:' : 'Classes:'}</h4>
      <dl>${styleItems ? styleItems.map((child) => renderItem(view, child, level + 1)) : template()}</dl>
      ${renderStyleDetails(view, doclet)}
    </dd>`;
}

function getClass({ kind, doclet }: StyleItem, level: number): Markup | undefined {
  return classes(
    isDeprecatedStyle(doclet) && 'deprecated-hidden',
    `${CLASS_NAMES[kind] ?? 'styleclass'}-${level}`,
  );
}

function renderItem(view: View, item: StyleItem, level: number): Markup {
  if (CLASS_NAMES[item.kind]) return renderGroup(view, item, level);
  const name = getName(item.id);
  // A bookmark is added at the top level; within a group the class has its id but no bookmark.
  return html`<dt${getClass(item, level)}><h5 id="${name}">.${name}${level === 0 && renderBookmark(name)}</h5></dt>
    <dd>
      ${renderThemes(item.doclet)}${renderText(item.doclet.description)}${renderStyleDetails(view, item.doclet)}
    </dd>`;
}

function renderVariables({ zqstylevariables: variables = [] }: Doclet): Markup | undefined {
  // A column appears as soon as one variable has something for it. With no variables the three
  // flags are false and there is no table.
  const hasName = variables.some(({ name }) => name);
  const hasType = variables.some(({ formats, keywords }) => formats || keywords);
  const hasDescription = variables.some(({ description }) => description);
  if (!hasName && !hasType && !hasDescription) return undefined;
  return html`<table class="keyboard-table">
    <thead><tr>
      ${hasName && html`<th>Name</th>`}${hasType && html`<th>Type</th>`}
      ${hasDescription && html`<th>Description</th>`}
    </tr></thead>
    <tbody>${variables.map(
      (variable) => html`<tr>
        ${hasName && html`<td><code>--${variable.name}</code></td>`}
        ${hasType && html`<td>${renderStyleType(variable)}</td>`}
        ${hasDescription && html`<td>${renderText(variable.description)}</td>`}
      </tr>`,
    )}</tbody>
  </table>`;
}

function renderVariableSet({ doclet }: StyleItem): Markup {
  const { zqdisplayname, name } = doclet;
  // The heading carries the id, so a set without a display name has no anchor to link to.
  return html`
    ${zqdisplayname && html`<dt><h5 id="${name}">${zqdisplayname}${renderBookmark(name)}</h5></dt>`}
    <dd>${renderText(doclet.description)}${renderVariables(doclet)}</dd>`;
}

/** The style classes and variables that applications may use. */
export function renderStyleClasses(view: View, { styleClasses, styleVariableSets }: StylingItems): Markup {
  // The scope is checked on the items at the top, so a protected group takes its children with it.
  const items = styleClasses.filter(({ doclet }) => doclet.zqstylescope !== 'protected');
  return html`<dl class="styling">
    ${items.map((item) => renderItem(view, item, 0))}
    ${
      styleVariableSets.length > 0 &&
      html`<dt><h4 id="css-variables">CSS Variables${renderBookmark('css-variables')}</h4></dt>
        <dd>See the <a href="${view.getOverview('theme')}">page on the theme</a> for how to set them.</dd>`
    }
    ${styleVariableSets.map(renderVariableSet)}
  </dl>`;
}
