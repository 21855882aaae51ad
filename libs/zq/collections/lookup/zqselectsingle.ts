/** `zq-select-single`, and the widget `zqSelectSingle`. */
import {
  __registerWidget,
  type Action,
  CustomElementBridge,
  type PropertyChanged,
  type ReadOnlyPropertyChanged,
  setDefaultOptions,
} from 'zqs/zqcomponentcore';
import type { PageData } from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import {
  ALIASED_PROPS,
  EDITABLE_VALUE_METHODS,
  EDITABLE_VALUE_PROPERTIES,
  type EditableValueMethods,
  type EditableValueProps,
  EditableValueWidget,
} from 'zqs/zqeditablevalue';
import type { VirtualKeyboard } from 'zqs/zqinputtext';
import type { ItemContext } from 'zqs/zqlistview';
import type { ValueItem } from './lov-utils';
import type { ItemText } from './select-base';
import { SelectSingleWidget } from './select-single';
import type { CollectionContext } from './template-collection';

export interface SelectSingleProps extends EditableValueProps {
  /** The rows to choose from, also those of a tree. */
  data?: DataProvider | null;
  /** The field of a row that names it, or a function that gives its name. Default: "label". */
  itemText?: ItemText;
  /** Shown while nothing is chosen. */
  placeholder?: string | null;
  /** The keyboard that a phone offers to look for a row. Default: "auto". */
  virtualKeyboard?: VirtualKeyboard;
  /** The key of the chosen row; null when none is. */
  value?: unknown;
  onValueChanged?: PropertyChanged<unknown>;
  /** What the field shows. */
  onRawValueChanged?: ReadOnlyPropertyChanged<string>;
  /** The chosen row. A page that sets it need not set `value`, and spares the field to fetch the row. */
  valueItem?: ValueItem | null;
  onValueItemChanged?: PropertyChanged<ValueItem>;
  /** The user has chosen a row. */
  onZqValueAction?: Action<{ value: PageData; itemContext: ValueItem; previousValue: PageData }>;
}

type Methods = EditableValueMethods & Pick<SelectSingleWidget, '_selectItemByValue'>;

// What the rows say is enough of a hint.
setDefaultOptions({ zqSelectSingle: { displayOptions: { converterHint: ['none'] } } });
__registerWidget('zq.zqSelectSingle', EditableValueWidget, SelectSingleWidget);

declare global {
  interface TorvikComponents {
    /** A field that looks up one row of a data provider. */
    'zq-select-single': { props: SelectSingleProps; methods: Methods };
  }
}

CustomElementBridge.register('zq-select-single', {
  metadata: {
    properties: {
      ...EDITABLE_VALUE_PROPERTIES,
      data: { type: 'object' },
      itemText: { type: 'string|number|function' },
      placeholder: { type: 'string|null' },
      virtualKeyboard: {
        type: 'string',
        enumValues: ['auto', 'email', 'number', 'search', 'tel', 'text', 'url'],
      },
      value: { type: 'any', writeback: true },
      rawValue: { type: 'string', writeback: true, readOnly: true },
      valueItem: {
        type: 'object',
        writeback: true,
        properties: { key: { type: 'any' }, data: { type: 'any' }, metadata: { type: 'object' } },
      },
    },
    events: { zqValueAction: {} },
    methods: { ...EDITABLE_VALUE_METHODS, _selectItemByValue: {} },
    slots: {
      /** Fills a suggestion. */
      itemTemplate: { data: {} as ItemContext & { searchText: string } },
      /** Shows the rows in a collection of the page's own, such as a table. */
      collectionTemplate: { data: {} as CollectionContext },
      contextMenu: {},
    },
    extension: {
      _WIDGET_NAME: 'zqSelectSingle',
      _INNER_ELEM: 'input',
      _GLOBAL_TRANSFER_ATTRS: ['accesskey', 'aria-label', 'autofocus', 'tabindex'],
      _ALIASED_PROPS: ALIASED_PROPS,
    },
  },
});
