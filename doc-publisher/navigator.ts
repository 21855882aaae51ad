/*
 * Builds the navigation list that the pages have in common. The constructor sorts doclets into
 * concepts, elements, modules and styling; render then turns these lists into markup. On the way
 * writeLink gives entries their ids and remembers them in entryIds, and the view's searchMetadata
 * learns the page and category of what is listed. Whoever reads either of them has to call render
 * first. buildMemberNav stands apart: it writes one heading with links and shares the set of what
 * was seen with its caller.
 */
import type { Doclet } from '../component-compiler/output/doclet';
import { getDeprecatedClass } from './deprecations';
import { classes, html, type Markup } from './markup';
import { getModuleName } from './page-kinds';
import { getPageName } from './page-names';
import { byText } from './sorting';
import type { View } from './view';

type MakeLink = (longname: string, text: string) => Markup;

/**
 * content holds what the module has besides its own doclet; exports holds the part of it that is
 * marked with zqexports.
 */
interface ModuleEntry {
  content: Doclet[];
  exports: Doclet[];
  /** The module's own doclet. */
  modulecontainer: Doclet[];
}

const SUB_CATEGORIES: Partial<Record<Doclet['kind'], string>> = {
  interface: 'Interface',
  namespace: 'Namespace',
  class: 'Class',
};

/** What the classes of several entries say of the one that holds them. */
const VARIATIONS = ['', 'pldeprecated-hidden', 'deprecated-hidden', 'deprecated-hidden'];

/** A list of links under a heading. Each thing stands in one such list only. */
export function buildMemberNav(
  items: readonly Doclet[],
  itemHeading: string,
  itemsSeen: Set<string>,
  linktoFn: MakeLink,
  useLongnameInNav = false,
): Markup | undefined {
  // An item without a long name can't be recognised again, so it is listed without a check. For
  // others the caller's set decides, and it grows here: passing the same set to the next call
  // keeps a thing out of the second list.
  const links = items.flatMap((item) => {
    if (!item.longname) return html`<li>${linktoFn('', item.name)}</li>`;
    if (itemsSeen.has(item.longname)) return [];
    itemsSeen.add(item.longname);
    // "module:ui/dialog" is shown as "ui/dialog", while the link still gets the full long name.
    const text = (useLongnameInNav ? item.longname : item.name).replace(/\b(module|event):/g, '');
    return html`<li${classes(getDeprecatedClass(item))}>${linktoFn(item.longname, text)}</li>`;
  });
  return links.length > 0 ? html`<h3>${itemHeading}</h3><ul>${links}</ul>` : undefined;
}

/** The list of all pages, by elements or by modules. It is the same on each page, so it stands in one script. */
export class Navigator {
  readonly categories = {
    Concepts: [] as Doclet[],
    Elements: [] as Doclet[],
    Modules: new Map<string, ModuleEntry>(),
    'Non Component Styling': [] as Doclet[],
    Globals: [] as Doclet[],
  };
  /** The id of each page's entry, by long name. */
  readonly entryIds = new Map<string, string>();
  readonly #view: View;
  readonly #seen = new Set<string>();
  #counter = 0;

  constructor(view: View, doclets: readonly Doclet[]) {
    this.#view = view;
    for (const doclet of doclets) {
      // Of several doclets with one long name the first is filed and the rest are ignored, so the
      // order of the input matters.
      if (!this.#seen.has(doclet.longname)) this.#classify(doclet);
      this.#seen.add(doclet.longname);
    }
  }

  #classify(doclet: Doclet): void {
    const { Concepts, Elements, Modules, 'Non Component Styling': styling } = this.categories;
    const moduleName = getModuleName(doclet);
    if (doclet.zqstylingdoc) styling.push(doclet);
    // Styling texts are listed even without a module. Anything else that has no module name goes
    // no further.
    if (doclet.zqstylingdoc || !moduleName) return;
    const entry = Modules.get(moduleName) ?? { content: [], exports: [], modulecontainer: [] };
    if (doclet.zqoverviewdoc) Concepts.push(doclet);
    else {
      // The entry is stored here and not where it is made, so that an overview alone doesn't bring
      // an empty module into the list. A virtual doclet does register its module, but is itself
      // left out.
      Modules.set(moduleName, entry);
      if (doclet.virtual) return;
      if (doclet.zqcomponent) Elements.push(doclet);
      if (doclet.zqmodulecontainer) entry.modulecontainer.push(doclet);
      else {
        entry.content.push(doclet);
        if (doclet.zqexports) entry.exports.push(doclet);
      }
    }
  }

  writeLink(
    member: Doclet,
    longname: string,
    linktext: string,
    linktoFn: MakeLink,
    className?: string,
  ): Markup {
    // The number grows with each link, so ids stay unique within one navigator. Rendering a second
    // time would hand out new ids and overwrite the remembered ones.
    const id = `navItem${this.#counter++}`;
    this.entryIds.set(longname, id);
    return html`<li id="${id}"${classes(className ?? getDeprecatedClass(member))}>${linktoFn(longname, linktext)}</li>`;
  }

  processNavigatorArrayMembers(
    items: readonly Doclet[],
    linktoFn: MakeLink,
    category: string,
    sortFn?: (a: Doclet, b: Doclet) => number,
  ): Markup[] {
    const sorted = sortFn ? items.toSorted(sortFn) : items;
    return sorted
      .filter(({ zqhidden }) => !zqhidden)
      .map((item) => {
        // Within modules the kind is told more closely: a class is found as "Class", while a
        // function, which the table above doesn't name, is found as "Module".
        const subCategory = category === 'Module' ? (SUB_CATEGORIES[item.kind] ?? category) : category;
        this.#view.searchMetadata.set(item.longname, { ref: getPageName(item.longname), subCategory });
        return this.writeLink(item, item.longname, item.zqPageTitle || item.name, linktoFn);
      });
  }

  /** All that stands in modules but isn't an element. */
  processNavigatorObjMembersAsOneContent(
    modules: ReadonlyMap<string, ModuleEntry>,
    linktoFn: MakeLink,
    category: string,
  ): Markup[] {
    const contents = [...modules.values()].flatMap(({ content }) => content);
    const others = contents.filter(({ zqcomponent }) => !zqcomponent);
    return this.processNavigatorArrayMembers(
      others,
      linktoFn,
      category,
      byText(({ name }) => name),
    );
  }

  /** Whether a module has nothing but what is deprecated. */
  getContentHiddenInfo({ content }: Pick<ModuleEntry, 'content'>): {
    hidden: boolean;
    classVariation: number;
  } {
    const names = content.map(getDeprecatedClass);
    // The two classes count as bits, 1 for the first and 2 for the second, so both together give
    // 3; the result is the index into VARIATIONS. A module is hidden if it has content and no
    // entry lacks a class; an empty one stays visible.
    const plain = names.includes('pldeprecated-hidden') ? 1 : 0;
    const typed = names.includes('deprecated-hidden') ? 2 : 0;
    return { hidden: names.length > 0 && !names.includes(undefined), classVariation: plain | typed };
  }

  getToggleForm(): Markup {
    const choice = (id: string, value: string, isChosen: boolean) =>
      html`<input type="radio" name="toggle" id="${id}" value="${value}"${isChosen && html` checked`}>
        <label for="${id}">${value}</label>`;
    return html`<li><form>${choice('elements_rb', 'Elements', true)}${choice('modules_rb', 'Modules', false)}</form></li>`;
  }

  render(): Markup {
    const linktoFn: MakeLink = (longname, text) => this.#view.link(longname, text);
    const { Concepts, Elements, Modules, Globals, 'Non Component Styling': styling } = this.categories;
    const byName = byText<Doclet>(({ zqPageTitle, name }) => zqPageTitle ?? name);
    const list = (title: string, entries: readonly Markup[]) =>
      entries.length > 0 && html`<h3>${title}</h3><ul>${entries}</ul>`;
    // A module whose own doclet is absent yields no entry here, though its contents may still
    // stand in the other lists.
    const modules = [...Modules]
      .sort(byText(([name]) => name))
      .flatMap(([name, entry]) =>
        entry.modulecontainer.map((container) => this.#renderModule(name, container, entry)),
      );
    return html`<ul class="nav-groups">
      ${list('Concepts', this.processNavigatorArrayMembers(Concepts, linktoFn, 'Concept', byName))}
      ${this.getToggleForm()}
      <li id="nav_elements">${list('Elements', this.processNavigatorArrayMembers(Elements, linktoFn, 'Element', byName))}</li>
      <li id="nav_non_elements">
        ${list('Classes', this.processNavigatorObjMembersAsOneContent(Modules, linktoFn, 'Module'))}
      </li>
      <li id="nav_modules">${list('Modules', modules)}</li>
      ${list('Non Component Styling', this.processNavigatorArrayMembers(styling, linktoFn, 'Styling', byName))}
      ${buildMemberNav(Globals, 'Globals', new Set(), linktoFn)}
    </ul>`;
  }

  #renderModule(name: string, container: Doclet, entry: ModuleEntry): Markup {
    const { hidden, classVariation } = this.getContentHiddenInfo(entry);
    this.#view.searchMetadata.set(container.longname, {
      ref: getPageName(container.longname),
      subCategory: 'Module',
    });
    const linktoFn = (_longname: string, text: string) =>
      html`<a href="${this.#view.links.getHref(container)}" data-module="${name}">${text}</a>`;
    // For a module that isn't hidden the class is undefined, and writeLink falls back on that of
    // the container's own doclet.
    return this.writeLink(
      container,
      container.longname,
      name,
      linktoFn,
      hidden ? VARIATIONS[classVariation] : undefined,
    );
  }
}
