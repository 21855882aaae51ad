/*
 * Renders the table of values that can stand for one token in a class template. The columns for
 * names and descriptions are there when at least one value fills them, and heading and rows share
 * the same flags to stay in line.
 */
import { getDeprecatedClass } from '../deprecations';
import { renderLine } from '../markdown';
import { classes, html, type Markup } from '../markup';
import type { StyleToken } from '../utils/styleparserutil';
import { renderDeprecationBlock } from './deprecated.tmpl';

/** What may stand for a token. */
export function renderStyleTokens({ name, values }: StyleToken): Markup {
  // The brackets are part of the token's name: (color) is optional, while [size] fails the pattern
  // and counts as required.
  const isOptional = /^\(.*\)$/.test(name);
  const hasName = values.some(({ displayName }) => displayName);
  const hasDescription = values.some(({ description }) => description);
  return html`<h4>Values for <i><code>${name}</code></i></h4>
    <table class="keyboard-table">
      <thead><tr>
        <th>${isOptional ? 'Value (optional)' : 'Value (required)'}</th>
        ${hasName && html`<th>Name</th>`}${hasDescription && html`<th>Description</th>`}
      </tr></thead>
      <tbody>${values.map(
        (value) => html`<tr${classes(getDeprecatedClass(value))}>
          <td><code>${value.name}</code></td>
          ${hasName && html`<td>${value.displayName}</td>`}
          ${
            hasDescription &&
            html`<td>${renderLine(value.description)}${renderDeprecationBlock(value.tydeprecated ?? [])}</td>`
          }
        </tr>`,
      )}</tbody>
    </table>`;
}
