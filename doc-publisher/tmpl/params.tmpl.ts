/*
 * Renders a table of parameters in which a parameter with children holds a further table of the
 * same form in its description cell. findColumns looks at the values first, and its flags steer
 * both the heading and the rows, so the two must test the same flags or the cells shift.
 * nestValues then groups the values into rows, and the recursion ends at rows without children.
 */
import type { Doclet, ValueDoclet } from '../../component-compiler/output/doclet';
import { getDeprecatedClass, isTypeDeprecation } from '../deprecations';
import { renderLine } from '../markdown';
import { classes, html, type Markup } from '../markup';
import { nestValues, type ValueRow } from '../value-rows';
import type { View } from '../view';
import { renderDeprecationBlock } from './deprecated.tmpl';
import { findColumns, isNamedType, renderArgument, renderDefault, renderValueType } from './value-cells';

export function renderParameters(view: View, parameters: readonly ValueDoclet[], place?: Doclet): Markup {
  const { hasName, hasArgument, hasDefault } = findColumns(parameters);
  const renderRow = ({ value, name, children }: ValueRow) => {
    // Type deprecations are kept out of the description. The whole value, with its full
    // tydeprecated, still goes to renderValueType for the type cell.
    const others = (value.tydeprecated ?? []).filter((record) => !isTypeDeprecation(record));
    return html`<tr${classes(getDeprecatedClass(value))}>
      ${hasName && html`<td class="name"><code>${name}</code></td>`}
      <td class="type">${renderValueType(view, value, place)}</td>
      ${hasArgument && html`<td class="attributes">${renderArgument(value)}</td>`}
      ${hasDefault && html`<td class="default">${renderDefault(value)}</td>`}
      <td class="description">
        ${renderLine(value.description)}
        ${renderDeprecationBlock(others)}
        ${
          children.length > 0 &&
          !isNamedType(view, value, place) &&
          html`<h6>Properties</h6>${renderParameters(view, children, place)}`
        }
      </td>
    </tr>`;
  };
  return html`<table class="params">
    <thead><tr>
      ${hasName && html`<th>Name</th>`}<th>Type</th>
      ${hasArgument && html`<th>Argument</th>`}${hasDefault && html`<th>Default</th>`}
      <th>Description</th>
    </tr></thead>
    <tbody>${nestValues(parameters).map(renderRow)}</tbody>
  </table>`;
}
