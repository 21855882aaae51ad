import type { Doclet } from '../../component-compiler/output/doclet';
import { getDeprecatedClass } from '../deprecations';
import { type Content, classes, html, type Markup } from '../markup';
import type { Settings } from '../view';

export interface Frame {
  title: string;
  content: Content;
  /** What the page is about, but for modules. */
  docs?: readonly Doclet[];
  /** The module that the page is about. */
  name?: string;
  /** The navigator's entry of the page. */
  currentItem?: string;
}

const STYLES = ['styles/prettify.css', 'styles/docs.css'];
const SCRIPTS = [
  'scripts/prettify.js',
  'scripts/lang-css.js',
  'scripts/navigator.js',
  'scripts/deprecated.js',
];

/** Tells the pages of this tool from others. */
export const SIGNATURE = 'Written by doc-publisher';

export function renderFooter(): Markup {
  const now = new Date();
  return html`<footer>
    ${SIGNATURE} on <time datetime="${now.toISOString()}">${now.toUTCString()}</time><br>
    © 2014–${now.getFullYear()} the authors of Torvik
  </footer>`;
}

export function renderHead(title: string): Markup {
  return html`<meta charset="utf-8">
    <meta name="viewport" content="width=device-width">
    <title>${title}</title>
    ${STYLES.map((file) => html`<link rel="stylesheet" href="${file}">`)}
    ${SCRIPTS.map((file) => html`<script src="${file}" defer></script>`)}`;
}

/** What all pages have around their content. The script of the navigator fills its place. */
export function renderLayout(settings: Settings, frame: Frame): Markup {
  const { title, content, name, docs: [first] = [] } = frame;
  const { torvikVersion, docPartNum } = settings;
  const currentItem = name ?? frame.currentItem ?? (title === 'Global' ? 'navItemGlobal' : 'none');
  return html`<!DOCTYPE html>
<html lang="en">
<head>${renderHead(title)}</head>
<body>
  <a class="skip-link" href="#main">Skip to content</a>
  <details id="nav-panel">
    <summary>All pages</summary>
    <nav id="nav" aria-label="All pages" data-current-item="${currentItem}">
      <h2><a href="index.html">Torvik</a></h2>
      <h2>Component collection</h2>
      <h3>${torvikVersion}</h3>
      <div class="deprecated-choices">
        <label><input type="checkbox" id="deprecated"> Show Deprecated APIs</label>
        <label><input type="checkbox" id="plonly"> Only for plain code</label>
      </div>
      <div id="nav-content"></div>
    </nav>
  </details>
  <main id="main" tabindex="-1">
    <button type="button" id="jump-to-top-btn" title="Go to top">↑</button>
    <div${classes('page-title', !name && first && getDeprecatedClass(first))}><h1>${title}</h1></div>
    <div class="product-docs-header">Torvik Toolkit ${torvikVersion} ${docPartNum}</div>
    ${first?.zqoverviewdoc && !first.zqnotoc && html`<div id="toc"></div>`}
    ${content}
    ${renderFooter()}
  </main>
</body>
</html>
`;
}
