/*
 * Renders what a function returns or throws: a description and a type line. renderReturn works out
 * the best type expression through getTypes and adds the deprecated return types, while
 * renderException takes the type names as they are. Both share renderResult.
 */
import type { Doclet, ReturnDoclet } from '../../component-compiler/output/doclet';
import { renderText } from '../markdown';
import { classes, html, type Markup } from '../markup';
import { getTypeExpression } from '../value-rows';
import type { View } from '../view';
import { renderDeprecations } from './deprecated.tmpl';
import { renderTypes } from './type.tmpl';

function getTypes({ type, tytype }: ReturnDoclet): string[] {
  // The order is a matter of precedence: a tytype value aimed at the type wins, then the
  // expression built from type, then the bare names.
  if (tytype?.target?.toLowerCase() === 'type' && tytype.value) return [tytype.value];
  const expression = getTypeExpression({ name: '', type });
  return expression ? [expression] : (type?.names ?? []);
}

function renderResult(view: View, result: ReturnDoclet, types: readonly string[], place?: Doclet): Markup {
  const { description, type } = result;
  // The type line depends on type.names, not on the types passed in.
  return html`
    ${description && html`<div class="param-desc">${renderText(description)}</div>`}
    ${type?.names.length && html`<dl class="details"><dt>Type</dt><dd>${renderTypes(view, types, place)}</dd></dl>`}`;
}

export function renderReturn(view: View, result: ReturnDoclet, place?: Doclet): Markup {
  const { tydeprecated = [] } = result;
  return html`${renderResult(view, result, getTypes(result), place)}
    ${
      tydeprecated.length > 0 &&
      html`<span${classes('dep-type', 'pldoc-type')}><dl class="deprecated2 deprecated-hidden-only">
        <dt>Deprecated Return Types:</dt>
        <dd>${renderDeprecations(tydeprecated)}</dd>
      </dl></span>`
    }`;
}

export function renderException(view: View, exception: ReturnDoclet, place?: Doclet): Markup {
  return renderResult(view, exception, exception.type?.names ?? [], place);
}
