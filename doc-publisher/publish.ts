/*
 * Writes the documentation site from doclets, tutorials and settings. publish makes one
 * Publication and runs it once. The constructor readies the data: doclets go into the store as
 * copies with short ids, the view is set up around it, inherited types are filled in, and the
 * navigator gets the doclets that have pages. run then writes the files. A template renders a
 * page's content, renderLayout frames it, and #writePage resolves its links before #write saves
 * it; source pages go to #write directly. The violations that gather on the way decide what
 * publish returns.
 */
import { cpSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Doclet } from '../component-compiler/output/doclet';
import { getDeprecations, isTypeDeprecation } from './deprecations';
import { type Content, html } from './markup';
import { Navigator } from './navigator';
import { getModuleName } from './page-kinds';
import { getPageName } from './page-names';
import { DocletStore, hasPage } from './store';
import { type DeprecatedApi, renderDeprecatedApis } from './tmpl/alldeprecatedapi.tmpl';
import { renderContainer } from './tmpl/container.tmpl';
import { renderLayout, SIGNATURE } from './tmpl/layout.tmpl';
import { renderModule } from './tmpl/module.tmpl';
import { renderSource } from './tmpl/source.tmpl';
import { renderTutorial, type Tutorial } from './tmpl/tutorial.tmpl';
import type { TypeNames } from './type-links';
import { type Settings, View } from './view';
import { ANCHOR_HREF_EXP, LINK_HREF_EXP, parseInlineLink, Violations } from './violations';

/**
 * Found from this module's own location, so the folder where the command was started doesn't
 * matter.
 */
const STATIC_FILES = fileURLToPath(new URL('static', import.meta.url));

/** The place of an entry on its page. Doclets of components come with their long names, so that they can be merged. */
function shortenId(doclet: Doclet): string {
  if (doclet.kind === 'event') return doclet.name;
  // An id that repeats the long name is cut to the name, but only for a member; a doclet without
  // an owner keeps its id.
  return doclet.id === doclet.longname && doclet.memberof ? doclet.name : doclet.id;
}

/**
 * The copy spares the caller's doclet at the top level, while nested objects are shared with it.
 * Encoded ids are read back, so "items%5B%5D.label" becomes "items[].label". A stray percent sign
 * makes decodeURIComponent throw, and nothing is published.
 */
function prepare(doclet: Doclet): Doclet {
  return { ...doclet, id: decodeURIComponent(shortenId(doclet).replaceAll('%5B%5D', '[]')) };
}

/** One run, which writes the whole site. */
class Publication {
  readonly violations: Violations;
  readonly #view: View;
  readonly #navigator: Navigator;
  readonly #tutorials: readonly Tutorial[];
  readonly #root: string;

  constructor(contents: Contents, settings: Settings, violations: Violations) {
    const { doclets, tutorials = [], typeNames, root = '.' } = contents;
    const store = new DocletStore(doclets.map(prepare));
    this.violations = violations;
    this.#tutorials = tutorials;
    this.#root = root;
    const destination = path.resolve(settings.destination);
    this.#view = new View(store, { ...settings, destination }, typeNames);
    // This has to come before any rendering, since it adds to the stored doclets, and it needs the
    // whole store to find the entries that they inherit from.
    for (const doclet of store.all) this.#view.signatures.augmentInheritedTypes(doclet);
    this.#navigator = new Navigator(this.#view, store.all.filter(hasPage));
  }

  /**
   * The order matters. The folder must exist before it is searched for old pages, and those go
   * before new ones arrive. The navigator is rendered before the pages, because they look up the
   * ids of their entries in it, and before the search data is written, because rendering fills
   * that in. Violations are printed last, when the pages have been checked.
   */
  run(): void {
    const { store, settings, searchMetadata } = this.#view;
    mkdirSync(settings.destination, { recursive: true });
    this.#removeOldPages();
    cpSync(STATIC_FILES, settings.destination, { recursive: true });
    const navigator = html`${this.#renderTutorialLinks()}${this.#navigator.render()}`;
    // JSON.stringify turns the markup into a string literal for the script, with its quotes and
    // line breaks escaped.
    this.#write(
      'scripts/navigator.js',
      `document.querySelector('#nav-content')?.insertAdjacentHTML('beforeend', ${JSON.stringify(navigator.text)});`,
    );
    this.violations.checkViolations(this.#view);
    for (const doclet of store.all.filter(hasPage)) {
      if (doclet.zqmodulecontainer) this.#generateModule(doclet);
      else this.#generate(doclet);
    }
    for (const tutorial of this.#tutorials) this.#generateTutorial(tutorial);
    if (settings.debug) this.#generateSourceFiles();
    const title = 'Deprecated API';
    this.#writePage(
      'deprecated-api.html',
      renderDeprecatedApis(settings, title, this.#listDeprecations()).text,
    );
    this.#write('search.json', JSON.stringify(Object.fromEntries(searchMetadata), null, 2));
    this.violations.printViolations(settings.violationLevel);
  }

  /** What an earlier run has written may be about things that are gone. Other files in the folder stay. */
  #removeOldPages(): void {
    const { destination } = this.#view.settings;
    const pages = readdirSync(destination).filter((name) => name.endsWith('.html'));
    for (const page of pages.map((name) => path.join(destination, name)))
      if (readFileSync(page, 'utf8').includes(SIGNATURE)) rmSync(page);
  }

  #write(filename: string, text: string): void {
    const file = path.join(this.#view.settings.destination, filename);
    mkdirSync(path.dirname(file), { recursive: true });
    writeFileSync(file, text);
  }

  #writePage(filename: string, page: string, place?: { module: string; file: string }): void {
    // The check sees the page before links are resolved, while the targets are still as written. A
    // page without a place, such as the list of deprecations, isn't checked.
    if (place) this.violations.checkBrokenLinks(page, this.#view, place);
    this.#write(filename, this.#resolveLinks(page));
  }

  #resolveLinks(page: string): string {
    return page
      .replace(LINK_HREF_EXP, (_link, content: string) => {
        const { target, text } = parseInlineLink(content);
        return this.#view.link(target, text).text;
      })
      .replace(ANCHOR_HREF_EXP, (anchor, target: string) => {
        // An anchor whose target can't be found is put back unchanged.
        const doclet = this.#view.links.find(target);
        return doclet ? `<a href="${this.#view.links.getHref(doclet)}">` : anchor;
      });
  }

  #generate(doclet: Doclet): void {
    const place = { module: getModuleName(doclet) ?? '', file: doclet.meta?.filename ?? '' };
    const frame = {
      title: doclet.zqPageTitle ?? doclet.name,
      content: renderContainer(this.#view, doclet),
      docs: [doclet],
      currentItem: this.#navigator.entryIds.get(doclet.longname),
    };
    const filename = doclet.kind === 'mainpage' ? 'index.html' : getPageName(doclet.longname);
    this.#writePage(filename, renderLayout(this.#view.settings, frame).text, place);
  }

  #generateModule(container: Doclet): void {
    const name = getModuleName(container) ?? container.name;
    const { content = [] } = this.#navigator.categories.Modules.get(name) ?? {};
    // Long names that the store doesn't know drop out here instead of leaving gaps in the list.
    const exported = (container.zqpages ?? []).flatMap((page) => this.#view.store.get(page) ?? []);
    // The container comes first. The set removes a class that is both in the module's content and
    // among its exported pages.
    const page = renderModule(this.#view, { name, docs: [...new Set([container, ...content, ...exported])] });
    const frame = renderLayout(this.#view.settings, { title: name, name, content: page });
    const place = { module: name, file: container.meta?.filename ?? '' };
    this.#writePage(getPageName(container.longname), frame.text, place);
  }

  #renderTutorialLinks(): Content {
    if (this.#tutorials.length === 0) return undefined;
    const links = this.#tutorials.map(
      ({ name, title }) => html`<li><a href="${getPageName(`tutorial:${name}`)}">${title}</a></li>`,
    );
    return html`<h3>Tutorials</h3><ul>${links}</ul>`;
  }

  #generateTutorial(tutorial: Tutorial): void {
    const page = renderLayout(this.#view.settings, {
      title: tutorial.title,
      content: renderTutorial(tutorial),
    });
    // The prefix keeps the page of a tutorial apart from that of a thing with the same name:
    // "tutorial:start" becomes "tutorial-start.html".
    this.#writePage(getPageName(`tutorial:${tutorial.name}`), page.text, {
      module: '',
      file: `${tutorial.name}.md`,
    });
    // The list of links names the top level alone, but children get their pages at any depth.
    for (const child of tutorial.children) this.#generateTutorial(child);
  }

  /** Links in sources stay as they are written there. */
  #generateSourceFiles(): void {
    const files = new Set(
      this.#view.store.all.map(({ meta }) => meta?.filename).filter((file) => file !== undefined),
    );
    for (const file of files) {
      // A file that can't be read costs its own page: the error is printed and the loop goes on
      // with the next one.
      try {
        const content = renderSource(readFileSync(path.resolve(this.#root, file), 'utf8'));
        const page = renderLayout(this.#view.settings, { title: `Source: ${file}`, content });
        this.#write(getPageName(`source:${file}`), page.text);
      } catch (error) {
        console.error('Error while generating source file %s: %s', file, (error as Error).message);
      }
    }
  }

  #listDeprecations(): DeprecatedApi[] {
    // A doclet may give several rows or none. A list of values is joined, so that 'a' and 'b' read
    // "a|b", and a record that names no target gets "type" if it is the deprecation of a type.
    return this.#view.store.all.flatMap((doclet) => {
      const owner = doclet.memberof ? `${doclet.memberof}: ` : '';
      return getDeprecations(doclet).map((record) => ({
        ...record,
        kind: doclet.kind,
        apiname: `${owner}${doclet.name}`,
        target: record.target ?? (isTypeDeprecation(record) ? 'type' : undefined),
        value: record.value === undefined ? undefined : [record.value].flat().join('|'),
      }));
    });
  }
}

export interface Contents {
  doclets: readonly Doclet[];
  tutorials?: readonly Tutorial[];
  typeNames?: TypeNames;
  /** The folder that the paths of sources begin at. Default: the current one. */
  root?: string;
}

/** Writes the site, and tells whether the documentation is sound. */
export function publish(contents: Contents, settings: Settings, violations = new Violations()): boolean {
  new Publication(contents, settings, violations).run();
  return !violations.isBuildStopped;
}
