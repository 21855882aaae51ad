import type { Doclet } from '../../component-compiler/output/doclet';
import { getDeprecatedClass, getDeprecations } from '../deprecations';
import { replaceTokens } from '../fragments';
import { renderText } from '../markdown';
import { type Content, classes, html, Markup } from '../markup';
import { findPageMembers, hasStyles, type PageMembers } from '../members';
import { getModuleName, isBindingElement, isStylingOrOverview } from '../page-kinds';
import { getStylingItems } from '../utils/styleparserutil';
import type { View } from '../view';
import { renderDeprecations } from './deprecated.tmpl';
import { type PageKind, renderDetails } from './details.tmpl';
import { renderMainPage } from './mainpage.tmpl';
import { renderBookmark, renderDeprecatedDescriptions, renderMember } from './members.tmpl';
import { renderMethod } from './method.tmpl';
import { renderUsage } from './modulereturn.tmpl';
import { renderProperties } from './properties.tmpl';
import { renderQuickNav } from './quick-nav.tmpl';
import { renderStyleClasses } from './styleclasses.tmpl';
import { renderThemes } from './themes.tmpl';
import { getExamplesHeading, renderExamples } from './tyexamples.tmpl';

export function renderSection(id: string, title: string, content: Content): Markup {
  return html`<h3 id="${id}">${title}${renderBookmark(id)}</h3>${content}`;
}

export function renderEntries(
  doclets: readonly Doclet[],
  id: string,
  title: string,
  render: (doclet: Doclet) => Markup,
): Markup | undefined {
  if (doclets.length === 0) return undefined;
  const section = renderSection(id, title, html`<dl>${doclets.map(render)}</dl>`);
  // A heading goes when all below it does.
  const [className, ...others] = new Set(doclets.map(getDeprecatedClass));
  return className && others.length === 0
    ? html`<section${classes(className)}>${section}</section>`
    : section;
}

/** The page of one class, element, interface, namespace or overview. */
class ContainerPage {
  readonly #view: View;
  readonly #doclet: Doclet;
  readonly #contents: PageMembers;
  readonly #kind: PageKind;
  readonly #isText: boolean;

  constructor(view: View, doclet: Doclet) {
    this.#view = view;
    this.#doclet = doclet;
    this.#contents = findPageMembers(view.store, doclet);
    this.#kind = { isElement: Boolean(doclet.zqcomponent), isBinding: isBindingElement(doclet) };
    this.#isText = isStylingOrOverview(doclet);
  }

  render(): Markup {
    const doclet = this.#doclet;
    this.#noteSearchWords();
    return html`
      ${!doclet.zqoverviewdoc && this.#renderFacts()}
      ${renderThemes(doclet)}
      ${!this.#isText && renderQuickNav(this.#view, doclet, this.#contents, this.#kind)}
      <section${classes(getDeprecatedClass(doclet))}>
        ${this.#renderDescription()}
        ${!this.#isText && html`<article>${this.#renderOverview()}${this.#renderSections()}</article>`}
        ${doclet.zqstylingdoc && this.#renderStyles()}
      </section>`;
  }

  #renderFacts(): Markup | undefined {
    const { since, meta } = this.#doclet;
    const moduleName = getModuleName(this.#doclet);
    const hasModule = moduleName && meta?.filename.includes('/') && !this.#isText;
    if (!since && !hasModule) return undefined;
    return html`<dl class="details">
      ${since && html`<dt>Since:</dt><dd>${since}</dd>`}
      ${hasModule && html`<dt>Module:</dt><dd>${this.#view.link(`module:${moduleName}`, moduleName)}</dd>`}
    </dl>`;
  }

  #renderDescription(): Markup | undefined {
    const doclet = this.#doclet;
    const description = doclet.classdesc || doclet.description;
    const hasHeading = !doclet.zqoverviewdoc && !doclet.zqcomponent;
    const deprecations = doclet.zqstylingdoc ? getDeprecations(doclet) : [];
    if (!description && deprecations.length === 0) return undefined;
    return html`<header>
      ${
        description &&
        html`${hasHeading && html`<h3 id="description-section">Description${renderBookmark('description-section')}</h3>`}
          <div class="class-description">${this.#resolveTokens(renderText(description))}</div>`
      }
      ${deprecations.length > 0 && html`<b class="important">Deprecated:</b>${renderDeprecations(deprecations)}`}
    </header>`;
  }

  /** Descriptions may show what a type holds by naming it, and the pieces that components share. */
  #resolveTokens(text: Markup | undefined): Markup | undefined {
    return text && new Markup(replaceTokens(text.text, (name) => this.#renderToken(name)));
  }

  #renderToken(name: string): Markup | undefined {
    const fragment = this.#contents.members.fragments.find((member) => member.name === name);
    if (fragment) return renderText(fragment.description);
    const { store } = this.#view;
    const typedef =
      store.get(name) ?? store.all.find((doclet) => doclet.kind === 'typedef' && doclet.name === name);
    return typedef?.kind === 'typedef' ? renderDetails(this.#view, typedef, this.#kind) : undefined;
  }

  #renderOverview(): Content {
    const doclet = this.#doclet;
    const { functions } = this.#contents;
    const usage = { moduleName: getModuleName(doclet), decorators: functions.decorators };
    const isPlainClass = doclet.kind === 'class' && !this.#kind.isElement;
    const examples = doclet.tyexamples ?? [];
    return html`<div class="container-overview">
      ${renderUsage(this.#view, doclet, this.#kind, usage)}
      ${
        isPlainClass
          ? html`<dl>${renderMethod(this.#view, { ...doclet, description: undefined }, this.#kind)}</dl>`
          : html`${doclet.classdesc && renderText(doclet.description)}
              ${renderDeprecatedDescriptions(doclet)}
              ${renderDetails(this.#view, doclet, this.#kind)}
              ${examples.length > 0 && renderSection('examples-section', getExamplesHeading(doclet), renderExamples(examples))}`
      }
    </div>`;
  }

  #renderLinks(id: string, title: string, longnames: readonly string[] = []): Markup | undefined {
    if (longnames.length === 0) return undefined;
    const items = longnames.map((name) => {
      const summary = this.#view.store.get(name)?.summary;
      return html`<li>${this.#view.link(name)}${summary && html`: ${summary}`}</li>`;
    });
    return renderSection(id, title, html`<ul>${items}</ul>`);
  }

  #renderSections(): Content {
    const { mixes, requires, kind, longname } = this.#doclet;
    const { members, functions, events, typedefs } = this.#contents;
    const list = (id: string, title: string, doclets: readonly Doclet[]) =>
      renderEntries(doclets, id, title, (doclet) => renderMember(this.#view, doclet, this.#kind));
    const listMethods = (id: string, title: string, doclets: readonly Doclet[]) =>
      renderEntries(doclets, id, title, (doclet) => renderMethod(this.#view, doclet, this.#kind));
    const findInner = (inner: 'class' | 'namespace') =>
      kind === 'globalobj'
        ? []
        : this.#view.store.getMembers(longname, inner).map((doclet) => doclet.longname);
    return [
      this.#renderLinks('mixesIn-section', 'Mixes In', mixes),
      this.#renderLinks('requires-section', 'Requires', requires),
      this.#renderLinks('classes-section', 'Classes', findInner('class')),
      this.#renderLinks('namespaces-section', 'Namespaces', findInner('namespace')),
      hasStyles(members) &&
        renderSection(
          'styling-section',
          members.styleClasses.length > 0 ? 'Styling Classes' : 'Styling',
          this.#renderStyles(),
        ),
      this.#renderSlots(),
      list('members-section', this.#kind.isElement ? 'Attributes' : 'Fields', members.public),
      members.bindingOnly.length > 0 && [
        list('bindingonly-section', 'Binding Attributes', members.bindingOnly),
        html`<p class="note">These are set only through the component binding.</p>`,
      ],
      this.#renderContextObjects(),
      listMethods('events-section', 'Events', events),
      listMethods('methods-section', 'Methods', functions.public),
      renderTypedefs(this.#view, typedefs, 'typedefs-section', this.#kind),
      listMethods('decorator-section', 'Decorators', functions.decorators),
    ];
  }

  #renderSlots(): Markup | undefined {
    const { defaultSlots, slots } = this.#contents.members;
    const all = [...defaultSlots, ...slots];
    if (all.length === 0) return undefined;
    return renderSection(
      'slots-section',
      'Slots',
      html`<p>Slots take content of the page. See the
          <a href="${this.#view.getOverview('elements')}#slots">section on slots</a>.</p>
        <dl>${all.map((slot) => renderMember(this.#view, slot, this.#kind))}</dl>`,
    );
  }

  #renderContextObjects(): Markup | undefined {
    const { contextObjects } = this.#contents.members;
    if (contextObjects.length === 0) return undefined;
    const subId = {
      name: 'subId',
      type: { names: ['string'] },
      description: 'Names a part of the element.',
    };
    return renderSection(
      'contextobjects-section',
      'Context Objects',
      html`<p>Each context object has at least the property <code>subId</code>, which names a node of the element.</p>
        ${renderProperties(this.#view, [subId])}
        <p>Following are the valid subIds:</p>
        <dl>${contextObjects.map((doclet) =>
          renderMember(this.#view, doclet, this.#kind, `contextObject:${doclet.id}`),
        )}</dl>`,
    );
  }

  #renderStyles(): Markup {
    const { members } = this.#contents;
    const items = getStylingItems({
      classes: members.styleClasses,
      sets: members.styleSets,
      templates: members.styleTemplates,
      variablesets: members.styleVariableSets,
      tokens: this.#view.store.getMembers('StylingTemplateTokens', 'member'),
    });
    return renderStyleClasses(this.#view, items);
  }

  #noteSearchWords(): void {
    const record = this.#view.searchMetadata.get(this.#doclet.longname);
    if (!record) return;
    const { members, functions, events } = this.#contents;
    const list = (doclets: readonly Doclet[]) => doclets.map(({ id }) => ` ${id}`).join('');
    record.members = list([...members.defaultSlots, ...members.slots, ...members.public]);
    record.events = list(events);
    record.methods = list(functions.public);
    record.decorators = list(functions.decorators);
  }
}

/** Types, some of which have a signature and others fields. */
export function renderTypedefs(
  view: View,
  typedefs: readonly Doclet[],
  id: string,
  page: PageKind,
): Markup | undefined {
  return renderEntries(typedefs, id, 'Type Definitions', (doclet) => {
    const { signature, classsignature } = view.getSignatures(doclet);
    const render = signature || classsignature ? renderMethod : renderMember;
    return render(view, doclet, page);
  });
}

export function renderContainer(view: View, doclet: Doclet): Markup {
  return doclet.kind === 'mainpage' ? renderMainPage(view, doclet) : new ContainerPage(view, doclet).render();
}
