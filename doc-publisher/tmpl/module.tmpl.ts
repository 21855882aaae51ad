import type { Doclet } from '../../component-compiler/output/doclet';
import { renderText } from '../markdown';
import { html, type Markup } from '../markup';
import { byText } from '../sorting';
import type { View } from '../view';
import { renderEntries, renderSection, renderTypedefs } from './container.tmpl';
import type { PageKind } from './details.tmpl';
import { renderMember } from './members.tmpl';
import { renderMethod } from './method.tmpl';
import { type QuickNavColumn, renderColumns, renderLinks } from './quick-nav.tmpl';

const PAGE: PageKind = { isElement: false, isBinding: false };

export interface ModulePage {
  name: string;
  /** The module itself, and what it holds that has pages of its own. */
  docs: readonly Doclet[];
}

/** What a module exports. */
export function renderModule(view: View, { name, docs }: ModulePage): Markup {
  const container = docs.find(({ zqmodulecontainer }) => zqmodulecontainer);
  const findExports = (...kinds: Doclet['kind'][]) =>
    view.store
      .getMembers(container?.longname ?? `module:${name}`, ...kinds)
      .filter(({ zqhidden }) => !zqhidden)
      .sort(byText(({ id }) => id));
  const functions = findExports('function').filter(({ zqexports }) => zqexports);
  const plainFunctions = functions.filter(({ zqdecorator }) => !zqdecorator);
  const decorators = functions.filter(({ zqdecorator }) => zqdecorator);
  const variables = findExports('member').filter(({ zqexports }) => zqexports);
  const typedefs = findExports('typedef');
  const others = docs.filter((doclet) => doclet !== container && !doclet.zqhidden);
  const pages = (test: (doclet: Doclet) => unknown) => others.filter((doclet) => test(doclet));
  const getHref = (doclet: Doclet) => view.links.getHref(doclet);
  const getName = (doclet: Doclet) => doclet.name;
  const columns: [doclets: Doclet[], column: QuickNavColumn][] = [
    [
      plainFunctions,
      { title: 'Functions', section: 'methods-section', content: renderLinks(plainFunctions) },
    ],
    [variables, { title: 'Variables', section: 'members-section', content: renderLinks(variables) }],
    [
      decorators,
      {
        title: 'Decorators',
        section: 'decorator-section',
        content: renderLinks(decorators, ({ id }) => `@${id}`),
      },
    ],
    [typedefs, { title: 'Type Definitions', section: 'typedef-section', content: renderLinks(typedefs) }],
  ];
  const lists: [title: string, doclets: Doclet[]][] = [
    ['Classes', pages(({ zqcomponent, kind }) => !zqcomponent && kind === 'class')],
    ['Interfaces', pages(({ kind }) => kind === 'interface')],
    ['Namespaces', pages(({ kind }) => kind === 'namespace')],
  ];
  for (const [title, doclets] of lists) {
    columns.push([doclets, { title, content: renderLinks(doclets, getName, getHref) }]);
  }
  const elements = pages(({ zqcomponent }) => zqcomponent);
  const getTag = ({ tagWithoutBrackets }: Doclet) => `<${tagWithoutBrackets}>`;
  columns.push([elements, { title: 'Elements', content: renderLinks(elements, getTag, getHref) }]);
  const present = columns.filter(([doclets]) => doclets.length > 0).map(([, column]) => column);
  return html`${renderColumns(present)}
    <header>
      <h3>Torvik Modules</h3>
      <p>See <a href="${view.getOverview('modules')}">how modules are loaded</a>.</p>
      ${container?.classdesc && renderSection('description-section', 'Description', renderText(container.classdesc))}
      ${
        present.length === 0 &&
        html`<p class="note">This module returns no value. It is loaded only for its side effects, such as defining
          elements.</p>`
      }
    </header>
    <article>
      ${renderEntries(plainFunctions, 'methods-section', 'Functions', (doclet) => renderMethod(view, doclet, PAGE))}
      ${renderEntries(variables, 'members-section', 'Variables', (doclet) => renderMember(view, doclet, PAGE))}
      ${renderEntries(decorators, 'decorator-section', 'Decorators', (doclet) => renderMethod(view, doclet, PAGE))}
      ${renderTypedefs(view, typedefs, 'typedef-section', PAGE)}
    </article>`;
}
