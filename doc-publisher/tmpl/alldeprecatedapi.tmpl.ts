/*
 * Renders the deprecated things as a page of its own, one table row for each entry in the order
 * given, with their number below.
 */
import { renderLine } from '../markdown';
import { html, type Markup } from '../markup';
import type { Settings } from '../view';
import { renderFooter, renderHead } from './layout.tmpl';

/** Something that applications should no longer use. */
export interface DeprecatedApi {
  kind: string;
  apiname: string;
  target?: string;
  for?: string;
  value?: string;
  since?: string;
  until?: string;
  description?: string;
}

/**
 * Parsing stops at the first dot, so 11.0.0 gives 11. A missing version gives NaN.
 */
function getMajor(version = ''): number {
  return Number.parseInt(version, 10);
}

/** Everything that is deprecated, on one page. What is so for long stands out, since it may go soon. */
export function renderDeprecatedApis(
  { torvikVersion }: Settings,
  title: string,
  deprObjects: readonly DeprecatedApi[],
): Markup {
  // With 11.0.0 this is 9: a row since 8.0.0 is marked, one since 9.1.0 is not. A row without
  // since is not marked either, because a comparison with NaN is false.
  const lastMajor = getMajor(torvikVersion) - 2;
  const headings = ['API Type', 'API name', 'Target', 'For', 'Value', 'Since', 'Until', 'Description'];
  // An absent text is passed on as it is, so that no empty code element is made for it.
  const code = (text: string | undefined) => text && html`<code>${text}</code>`;
  return html`<!DOCTYPE html>
<html lang="en">
<head>${renderHead(title)}</head>
<body class="all-deprecated">
  <main id="main">
    <h2>Torvik Toolkit ${torvikVersion}</h2>
    <h4>Deprecated API</h4>
    <table>
      <thead><tr>${headings.map((heading) => html`<th>${heading}</th>`)}</tr></thead>
      <tbody>${deprObjects.map(
        (api) => html`<tr>
          <td>${api.kind}</td><td>${code(api.apiname)}</td><td>${api.target}</td><td>${code(api.for)}</td>
          <td>${api.value}</td>
          <td${getMajor(api.since) < lastMajor && html` class="important"`}>${code(api.since)}</td>
          <td>${code(api.until)}</td><td>${renderLine(api.description)}</td>
        </tr>`,
      )}</tbody>
    </table>
    <p>Total rows: ${deprObjects.length}</p>
    ${renderFooter()}
  </main>
</body>
</html>
`;
}
