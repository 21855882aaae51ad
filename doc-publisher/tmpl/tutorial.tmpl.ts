import { renderText } from '../markdown';
import { html, type Markup } from '../markup';
import { getPageName } from '../page-names';

export interface Tutorial {
  /** The name of its file. */
  name: string;
  title: string;
  /** Markdown. */
  content: string;
  children: readonly Tutorial[];
}

/** The page's frame shows the title. */
export function renderTutorial({ content, children }: Tutorial): Markup {
  const links = children.map(
    (child) => html`<li><a href="${getPageName(`tutorial:${child.name}`)}">${child.title}</a></li>`,
  );
  return html`${links.length > 0 && html`<ul>${links}</ul>`}${renderText(content)}`;
}
