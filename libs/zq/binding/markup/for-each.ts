/** `zq-bind-for-each` repeats its template for the items of a list or the rows of a data provider. */
import ko, { type Observable } from 'knockout';
import { followUntilCleaned } from '../observables/following';
import { BindingProviderImpl, createRowContext } from '../provider/zqbindingprovider';
import { getRowsExpression, requireRowTemplate } from './binding-attributes';
import { getAliasExpression, replaceWithVirtualElement, takeTemplate } from './binding-elements';
import { addBusyState } from './busy-state';
import { ProvidedRows } from './provided-rows';
import { RepeatedRows, type RowSource } from './repeated-rows';
import { stampTemplate } from './stamping';

/** What the template knows as `$current`. */
interface Row {
  readonly data: unknown;
  /** Only rows of a data provider have one. */
  key?: unknown;
  /** The item's place in the list, from 0. It stays right when items come and go. */
  readonly index: number;
  observableIndex: Observable<number>;
}

declare global {
  interface TorvikBindingElements {
    /**
     * Repeats the `template` that it holds for each item of a list, or for each row of a data provider. What the
     * template reads is in `$current`: `data`, the item's place `index`, which counts from 0, and for rows of a data
     * provider `key`. Elements stay as long as their item does, and while people work in a row also when the page saves
     * that by putting a new record in the old one's place.
     *
     * ```html
     * <zq-bind-for-each data="[[machines]]">
     *   <template data-zq-as="machine">
     *     <zq-bind-text value="[[machine.data.name]]"></zq-bind-text>
     *   </template>
     * </zq-bind-for-each>
     * ```
     */
    'zq-bind-for-each': {
      props: {
        /** An expression that gives the list or the data provider, or a list as JSON. */
        data: unknown[] | object;
        /** Another name for `$current`. The attribute `data-zq-as` of the template goes before it. */
        as?: string;
      };
    };
  }
}

BindingProviderImpl.addPreprocessor('zq-bind-for-each', (element) => {
  const data = getRowsExpression(element);
  const alias = element.getAttribute('as');
  const as = alias === null ? '' : `,as:${getAliasExpression(alias)}`;
  return replaceWithVirtualElement(element, `_zqBindForEach_:{data:${data}${as}}`);
});

/** The names by which the template's expressions know a row. */
function nameRow(source: RowSource, place: Observable<number>, alias?: string): object {
  const row: Row = {
    get data() {
      return source.data;
    },
    key: source.key,
    observableIndex: place,
    get index() {
      return place();
    },
  };
  return alias ? { $current: row, [alias]: row } : { $current: row };
}

const CONTROL = /<(?:button|input|select|textarea|(?!zq-bind-)\w+-)|contenteditable|tabindex/;

/** Whether people may work in the rows. Components with `params` would get an observable in place of the record. */
function hasControls({ innerHTML }: HTMLTemplateElement): boolean {
  return CONTROL.test(innerHTML) && !innerHTML.includes(' params="');
}

ko.virtualElements.allowedBindings._zqBindForEach_ = true;
ko.bindingHandlers._zqBindForEach_ = {
  init(element: Node, valueAccessor, _allBindings, _viewModel, context) {
    const template = requireRowTemplate(takeTemplate(element));
    const alias = template.getAttribute('data-zq-as') ?? ko.unwrap(valueAccessor().as);
    const stamp = (source: RowSource, place: Observable<number>) => {
      const names = nameRow(source, place, alias);
      return stampTemplate(template, createRowContext(context, names), element.parentElement);
    };
    const rows = new RepeatedRows(element, stamp, hasControls(template));
    let provided: ProvidedRows | undefined;
    const readProvider = (provider: object) => {
      provided ??= new ProvidedRows((description) => addBusyState(element.parentElement, description));
      return provided.read(provider);
    };
    followUntilCleaned(element, () => {
      const source: unknown[] | object = ko.unwrap(valueAccessor().data) ?? [];
      rows.show(Array.isArray(source) ? source : readProvider(source));
    });
    ko.utils.domNodeDisposal.addDisposeCallback(element, () => {
      rows.stop();
      provided?.release();
    });
    return { controlsDescendantBindings: true };
  },
};
