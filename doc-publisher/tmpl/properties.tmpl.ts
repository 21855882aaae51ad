/*
 * Renders property tables that can hold further tables, in the type cell as well as in the
 * description cell. renderProperties creates a PropertyTable and calls render, which asks
 * #renderType and #renderDescription for the cells; both can lead back to render for nested
 * properties. The view, place and options stay fixed for one instance. A typedef named in a
 * description is expanded by a new instance whose inside list is longer by one, which keeps types
 * that refer to each other from recursing without end.
 */
import type { Doclet, ValueDoclet } from '../../component-compiler/output/doclet';
import { getDeprecatedClass, isTypeDeprecation } from '../deprecations';
import { replaceTokens } from '../fragments';
import { renderLine } from '../markdown';
import { classes, html, Markup } from '../markup';
import { nestValues, type ValueRow } from '../value-rows';
import type { View } from '../view';
import { renderDeprecationBlock } from './deprecated.tmpl';
import { findColumns, isNamedType, renderArgument, renderDefault, renderValueType } from './value-cells';

/**
 * Needs at least two parts with a dot between them: a.b-c matches, but a single word such as
 * properties doesn't.
 */
const TYPE_NAME = /^([\w-]+\.)+[\w-]+$/;

export interface PropertyTableOptions {
  /**
   * Counts as true when left out.
   */
  sortmembers?: boolean;
  /** The types that this table stands inside of, by long name. Within itself a type is a link. */
  inside?: readonly string[];
}

class PropertyTable {
  readonly #view: View;
  readonly #place?: Doclet;
  readonly #options: PropertyTableOptions;

  constructor(view: View, place: Doclet | undefined, options: PropertyTableOptions) {
    this.#view = view;
    this.#place = place;
    this.#options = options;
  }

  render(properties: readonly ValueDoclet[], options = this.#options): Markup {
    const { hasName, hasArgument, hasDefault } = findColumns(properties);
    // One property with zqruntime is enough to add the runtime column for the whole table and to
    // change the heading from Name to Key.
    const hasRuntime = properties.some(({ zqruntime }) => zqruntime);
    const rows = nestValues(properties, options.sortmembers ?? true);
    // Looks at the nested rows, so children ask for the column even if no row has a text of its
    // own.
    const hasDescription = rows.some(
      ({ value, children }) =>
        value.description || value.tydeprecated || value.properties || children.length > 0,
    );
    const renderRow = (row: ValueRow) => {
      const { value, name } = row;
      return html`<tr${classes(getDeprecatedClass(value))}>
        ${hasName && html`<td class="${hasRuntime && value.zqruntime ? 'rt' : 'name'}"><code>${name}</code></td>`}
        ${hasRuntime && html`<td>${value.zqruntime ? 'yes' : 'no'}</td>`}
        <td class="type">${this.#renderType(value)}</td>
        ${hasArgument && html`<td class="attributes">${renderArgument(value)}</td>`}
        ${hasDefault && html`<td class="default">${renderDefault(value)}</td>`}
        ${hasDescription && html`<td class="description">${this.#renderDescription(row)}</td>`}
      </tr>`;
    };
    return html`<table class="props">
      <thead><tr>
        ${hasName && html`<th>${hasRuntime ? 'Key' : 'Name'}</th>`}
        ${hasRuntime && html`<th>Used at Runtime</th>`}<th>Type</th>
        ${hasArgument && html`<th>Argument</th>`}${hasDefault && html`<th>Default</th>`}
        ${hasDescription && html`<th>Description</th>`}
      </tr></thead>
      <tbody>${rows.map(renderRow)}</tbody>
    </table>`;
  }

  #renderType(value: ValueDoclet) {
    const { properties, type } = value;
    if (!type?.names.length) return undefined;
    // Properties of an unnamed type take the place of the type's name as a table in the cell. A
    // named type goes on to renderValueType instead.
    if (properties && !isNamedType(this.#view, value, this.#place)) return this.render(properties);
    return renderValueType(this.#view, value, this.#place, /[fF]unction/);
  }

  #renderDescription({ value, children }: ValueRow) {
    // True from the start when there are no children or when the type has a name; in both cases no
    // table is appended at the end.
    let isShown = children.length === 0 || isNamedType(this.#view, value, this.#place);
    // A token called properties puts the children's table at its own place in the text, even for a
    // named type. Setting isShown then keeps the same table from being appended again, so the
    // replacing must be done before isShown is read below.
    const description = replaceTokens(renderLine(value.description)?.text ?? '', (name) => {
      if (name === 'properties') {
        if (children.length === 0) return undefined;
        isShown = true;
        return this.#renderSection(children);
      }
      return TYPE_NAME.test(name) ? this.#renderTypedef(name) : undefined;
    });
    const others = (value.tydeprecated ?? []).filter((record) => !isTypeDeprecation(record));
    return [
      new Markup(description),
      renderDeprecationBlock(others),
      isShown ? undefined : this.#renderSection(children),
    ];
  }

  #renderTypedef(longname: string): Markup | undefined {
    const typedef = this.#view.store.get(longname);
    if (typedef?.kind !== 'typedef' || !typedef.properties) return undefined;
    const { inside = [] } = this.#options;
    // Without this check a type that mentions itself would expand forever. If a.A mentions a.B and
    // a.B mentions a.A, the inner a.A becomes a link.
    if (inside.includes(longname)) return this.#view.link(longname);
    // A new instance leaves this table's own list as it is, so a later row can expand the same
    // typedef again.
    const table = new PropertyTable(this.#view, this.#place, {
      ...this.#options,
      inside: [...inside, longname],
    });
    return table.#renderSection(typedef.properties);
  }

  #renderSection(properties: readonly ValueDoclet[]): Markup {
    return html`<h6>Properties</h6>${this.render(properties)}`;
  }
}

export function renderProperties(
  view: View,
  properties: readonly ValueDoclet[],
  place?: Doclet,
  options: PropertyTableOptions = {},
): Markup {
  return new PropertyTable(view, place, options).render(properties);
}
