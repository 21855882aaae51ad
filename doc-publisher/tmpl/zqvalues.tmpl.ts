/*
 * Renders values as a plain list of names, or as a table once one of them has an argument note, a
 * default, a description, nested values or a deprecation. The columns are chosen over the whole
 * list before any row is written. Dotted names don't get rows of their own after their owner: they
 * become a table of properties inside its description.
 */
import type { Doclet, ValueDoclet } from '../../component-compiler/output/doclet';
import { getDeprecatedClass } from '../deprecations';
import { renderLine } from '../markdown';
import { classes, html, type Markup } from '../markup';
import { nestValues } from '../value-rows';
import type { View } from '../view';
import { renderDeprecationBlock } from './deprecated.tmpl';
import { renderProperties } from './properties.tmpl';
import { findColumns, renderArgument, renderDefault } from './value-cells';

/** The values that something may have: a table only where there is more to say than their names. */
export function renderValues(view: View, values: readonly ValueDoclet[], place?: Doclet): Markup {
  const { hasName, hasArgument, hasDefault } = findColumns(values);
  // Order matters: a value joins only the row right before it. "a", "a.b" gives one row with a
  // child, but "a", "c", "a.b" gives three rows.
  const rows = nestValues(values);
  // Nested values are shown in the description cell, so they need that column even if nothing is
  // described.
  const hasDescription = rows.some(({ value, children }) => value.description || children.length > 0);
  if (!hasArgument && !hasDefault && !hasDescription && !values.some(({ tydeprecated }) => tydeprecated)) {
    return html`<ul class="values">${rows.map(({ name }) => html`<li><code>${name}</code></li>`)}</ul>`;
  }
  return html`<table class="values">
    <thead><tr>
      ${hasName && html`<th>Value</th>`}
      ${hasArgument && html`<th>Argument</th>`}${hasDefault && html`<th>Default</th>`}
      ${hasDescription && html`<th>Description</th>`}
    </tr></thead>
    <tbody>${rows.map(
      ({ value, name, children }) => html`<tr${classes(getDeprecatedClass(value))}>
        ${hasName && html`<td class="name"><code>${name}</code></td>`}
        ${hasArgument && html`<td class="attributes">${renderArgument(value)}</td>`}
        ${hasDefault && html`<td class="default">${renderDefault(value)}</td>`}
        ${
          (hasDescription || value.tydeprecated) &&
          html`<td class="description">
            ${renderLine(value.description)}
            ${renderDeprecationBlock(
              (value.tydeprecated ?? []).filter(({ target }) => target !== 'propertyType'),
            )}
            ${children.length > 0 && html`<h6>Properties</h6>${renderProperties(view, children, place)}`}
          </td>`
        }
      </tr>`,
    )}</tbody>
  </table>`;
}
