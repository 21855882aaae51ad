import type { Doclet } from '../component-compiler/output/doclet';
import { html, type Markup } from './markup';
import { getPageName } from './page-names';
import { type RenderedSignatures, SignatureWriter } from './signatures';
import type { DocletStore } from './store';
import { TypeLinks, type TypeNames } from './type-links';

export interface Settings {
  /** The folder that the site goes to. */
  destination: string;
  /** The level of violations that are printed besides errors. */
  violationLevel?: string;
  /** The toolkit's version, which the pages show. */
  torvikVersion: string;
  /** The address before those of the overview pages. By default they stand beside the others. */
  apidocLink?: string;
  /** The part number of the documentation. */
  docPartNum?: string;
  /** The address of the toolkit's own site. */
  torviksite?: string;
  /** Shows where in the sources things stand, and the sources themselves. */
  debug?: boolean;
}

/** What search engines and tools may know of a page. */
export interface SearchRecord {
  ref: string;
  subCategory: string;
  members?: string;
  events?: string;
  methods?: string;
  decorators?: string;
}

/** What all templates read. */
export class View {
  readonly links: TypeLinks;
  readonly signatures: SignatureWriter;
  /** By long name. */
  readonly searchMetadata = new Map<string, SearchRecord>();
  readonly #rendered = new Map<Doclet, RenderedSignatures>();

  constructor(
    readonly store: DocletStore,
    readonly settings: Settings,
    typeNames?: TypeNames,
  ) {
    this.links = new TypeLinks(store, typeNames);
    this.signatures = new SignatureWriter(this.links, store);
  }

  getSignatures(doclet: Doclet): RenderedSignatures {
    let rendered = this.#rendered.get(doclet);
    if (!rendered) {
      rendered = this.signatures.render(doclet);
      this.#rendered.set(doclet, rendered);
    }
    return rendered;
  }

  /** The address of an overview page. */
  getOverview(name: string): string {
    return `${this.settings.apidocLink ?? ''}${name}.html`;
  }

  /** A link to the page that shows a source. */
  linkSource(filename: string): Markup {
    return html`<a href="${getPageName(`source:${filename}`)}">${filename}</a>`;
  }

  link(longname: string, text?: string): Markup {
    return this.links.link(longname, text);
  }
}
