/*
 * Builds the quick navigation of a page as a row of titled columns. renderQuickNav turns the
 * page's members into columns, drops those without entries and hands the rest to renderColumns.
 * Public members pass through buildAttributeTree and renderBranches, which show nested properties
 * as lists that fold; the other columns are flat and mostly come from renderLinks.
 */
import type { Doclet } from '../../component-compiler/output/doclet';
import { getDeprecatedClass } from '../deprecations';
import { type Content, classes, html, type Markup } from '../markup';
import { getSortPath, getTopics, type PageMembers } from '../members';
import { getAttributeName } from '../names';
import type { View } from '../view';
import type { PageKind } from './details.tmpl';
import { isInList } from './members.tmpl';

/**
 * A column without a section gets a plain title instead of a link.
 */
export interface QuickNavColumn {
  title: string;
  /** The section that the title leads to. */
  section?: string;
  content: Content;
}

export function renderColumns(columns: readonly QuickNavColumn[], className?: string): Markup | undefined {
  if (columns.length === 0) return undefined;
  // The number of columns becomes part of the class name: with three columns the class is
  // quick-nav-section3, so styles can depend on the count.
  return html`<section id="quick-nav"${classes(className)}>
    <h3>QuickNav</h3>
    <div class="quick-nav-columns">${columns.map(
      ({ title, section, content }) => html`<div class="quick-nav-section${columns.length}">
        <h4>${section ? html`<a href="#${section}">${title}</a>` : title}</h4>
        ${content}
      </div>`,
    )}</div>
  </section>`;
}

/**
 * By default the id is both the text and the target. It is encoded for the fragment, so a/b leads
 * to #a%2Fb.
 */
export function renderLinks(
  doclets: readonly Doclet[],
  getText: (doclet: Doclet) => Content = ({ id }) => id,
  getHref: (doclet: Doclet) => string = ({ id }) => `#${encodeURIComponent(id)}`,
): Markup {
  return html`<ul>${doclets.map(
    (doclet) =>
      html`<li${classes(getDeprecatedClass(doclet))}><a href="${getHref(doclet)}">${getText(doclet)}</a></li>`,
  )}</ul>`;
}

/**
 * A node of the attribute tree. Its branches start empty and are filled as later doclets find
 * their parent.
 */
interface Branch {
  doclet: Doclet;
  /** The last part of the path. */
  name: string;
  branches: Branch[];
}

function getPath(doclet: Doclet): string[] {
  const path = doclet.alias ?? getSortPath(doclet);
  // The dot in a name like [Symbol.iterator] doesn't mean nesting, so such a path stays whole,
  // while a.b becomes a and b.
  return path.startsWith('[Symbol.') ? [path] : path.split('.');
}

/** Each nested property below its parent, which must be there. */
export function buildAttributeTree(attributes: readonly Doclet[], page: Doclet): Branch[] {
  const roots: Branch[] = [];
  // Finds a parent by its full dotted path. Parents must come before their children in the list,
  // as a child looks for its parent at once.
  const byPath = new Map<string, Branch>();
  for (const doclet of attributes) {
    const path = getPath(doclet);
    const branch = { doclet, name: path[path.length - 1], branches: [] };
    // For a.b.c the key is a.b. A path of one part has no parent and becomes a root.
    const parent = byPath.get(path.slice(0, -1).join('.'));
    if (path.length > 1 && !parent) {
      const message = `Parent doc entry is required for nested property's field. "${doclet.id}"`;
      throw new Error(`${message} in ${page.id}`);
    }
    (parent?.branches ?? roots).push(branch);
    // If a path occurs twice, both branches stay in the tree, but children that follow go to the
    // later one.
    byPath.set(path.join('.'), branch);
  }
  return roots;
}

function renderBranches(
  view: View,
  branches: readonly Branch[],
  page: PageKind,
  names: readonly string[],
): Markup {
  const renderBranch = ({ doclet, name, branches: inner }: Branch): Markup => {
    // On an element's page the name is shown in its attribute form, unless isInList holds for the
    // doclet.
    const text = page.isElement && !isInList(doclet) ? getAttributeName(name) : name;
    const link = (content: Content) => html`<a href="#${encodeURIComponent(doclet.id)}">${content}</a>`;
    const signature = view.getSignatures(doclet).signature?.text ?? '';
    // Used for leaves: the text is bold when the signature mentions one of the page's typedefs.
    const isTyped = names.some((longname) => signature.indexOf(longname) > 0);
    // A click on the summary folds the list, so the link to the parent's own entry moves into the
    // list as (all).
    const content =
      inner.length === 0
        ? link(isTyped ? html`<b>${text}</b>` : text)
        : html`<details>
            <summary>${text}</summary>
            <ul class="optionsInnerSubList"><li>${link('(all)')}</li>${inner.map(renderBranch)}</ul>
          </details>`;
    return html`<li${classes(getDeprecatedClass(doclet))}>${content}</li>`;
  };
  return html`${branches.map(renderBranch)}`;
}

/** Leads to all that a page tells. */
export function renderQuickNav(
  view: View,
  doclet: Doclet,
  { members, functions, typedefs, events }: PageMembers,
  page: PageKind,
): Markup | undefined {
  const slots = [...members.defaultSlots, ...members.slots];
  const topics = getTopics(doclet, members);
  const hasFunctions = Object.values(functions).some((list) => list.length > 0);
  // A function, so that the tree, which throws when a parent is absent, is built just for a page
  // with public members.
  const attributes = () => html`<ul>
    ${renderBranches(
      view,
      buildAttributeTree(members.public, doclet),
      page,
      typedefs.map(({ name }) => name),
    )}
    ${members.bindingOnly.length > 0 && html`<li><a href="#bindingonly-section">Binding Attributes</a></li>`}
    ${members.contextObjects.length > 0 && html`<li><a href="#contextobjects-section">Context Objects</a></li>`}
  </ul>`;
  // The order here is the order on the page. An entry is false when its list is empty.
  const columns: (QuickNavColumn | false)[] = [
    slots.length > 0 && { title: 'Slots', section: 'slots-section', content: renderLinks(slots) },
    members.public.length > 0 && {
      title: page.isElement ? 'Attributes' : 'Fields',
      section: 'members-section',
      content: attributes(),
    },
    events.length > 0 && {
      title: 'Events',
      section: 'events-section',
      content: renderLinks(events, ({ name }) => name),
    },
    hasFunctions && { title: 'Methods', section: 'methods-section', content: renderLinks(functions.public) },
    typedefs.length > 0 && {
      title: 'Type Definitions',
      section: 'typedefs-section',
      content: renderLinks(typedefs, ({ name }) => name),
    },
    functions.decorators.length > 0 && {
      title: 'Decorators',
      section: 'decorator-section',
      content: renderLinks(functions.decorators, ({ id }) => `@${id}`),
    },
    topics.length > 0 && {
      title: 'Other Topics',
      content: html`<ul>${topics.map(({ id, text }) => html`<li><a href="#${id}">${text}</a></li>`)}</ul>`,
    },
  ];
  // The false entries must go before renderColumns counts the columns for its class names. If none
  // is left, the result is undefined.
  return renderColumns(
    columns.filter((column) => column !== false),
    getDeprecatedClass(doclet),
  );
}
