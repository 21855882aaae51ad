import type { Deprecation } from '../../component-compiler/output/doclet';
import { renderLine } from '../markdown';
import { classes, html, type Markup } from '../markup';

export function renderDeprecations(records: readonly Deprecation[]): Markup {
  const hasValue = records[0]?.value !== undefined;
  return html`<table class="deprecations">
    <thead><tr><th>Since</th>${hasValue && html`<th>Value</th>`}<th>Description</th></tr></thead>
    <tbody>${records.map(
      ({ since, value, description }) => html`<tr>
        <td>${since && html`<code>${since}</code>`}</td>
        ${hasValue && html`<td>${value && [value].flat().join('|')}</td>`}
        <td>${renderLine(description)}</td>
      </tr>`,
    )}</tbody>
  </table>`;
}

/** The table under its label. */
export function renderDeprecationBlock(
  records: readonly Deprecation[],
  className?: string,
): Markup | undefined {
  if (records.length === 0) return undefined;
  return html`<dl${classes('deprecated', className)}>
    <dt class="important">Deprecated:</dt>
    <dd>${renderDeprecations(records)}</dd>
  </dl>`;
}
