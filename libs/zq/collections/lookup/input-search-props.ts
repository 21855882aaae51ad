import type { PageData } from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import type {
  Action,
  MetadataOf,
  PropertyChanged,
  ReadOnlyPropertyChanged,
  TemplateSlot,
} from 'zqs/zqvcomponent';
import type { InputSearch } from './input-search';
import type { SuggestionText } from './suggestions';

export interface InputSearchProps {
  /** What the field may suggest while the user types. */
  suggestions?: DataProvider | null;
  /** The field of a suggestion that holds its text, or a function that gives the text. Default: "label". */
  suggestionItemText?: SuggestionText;
  /** Shown while the field is empty. */
  placeholder?: string;
  /** What was looked for last. */
  value?: string | null;
  onValueChanged?: PropertyChanged<string>;
  /** What the field holds while the user types. */
  onRawValueChanged?: ReadOnlyPropertyChanged<string>;
  /** Shows a suggestion. */
  suggestionItemTemplate?: TemplateSlot<KeyedItem & { searchText: string }>;
  /** The user wants to look for a text. `itemContext` is the suggestion that it comes from, if any. */
  onZqValueAction?: Action<{
    value: string;
    itemContext: KeyedItem<PageData, PageData> | null;
    previousValue: string | null;
  }>;
}

export type InputSearchMethods = Pick<
  InputSearch,
  'focus' | 'blur' | '_testChangeValue' | '_testChangeValueByKey'
>;

export const INPUT_SEARCH_METADATA: MetadataOf<InputSearchProps, InputSearchMethods> = {
  properties: {
    suggestions: { type: 'object' },
    suggestionItemText: { type: 'string|number|function' },
    placeholder: { type: 'string' },
    rawValue: { type: 'string', readOnly: true, writeback: true },
    value: { type: 'string', writeback: true },
  },
  events: { zqValueAction: {} },
  methods: { focus: {}, blur: {}, _testChangeValue: {}, _testChangeValueByKey: {} },
  slots: { suggestionItemTemplate: { data: {} } },
  extension: {
    _WRITEBACK_PROPS: ['rawValue', 'value'],
    _READ_ONLY_PROPS: ['rawValue'],
    _OBSERVED_GLOBAL_PROPS: ['aria-label', 'id'],
  },
};

declare global {
  interface TorvikComponents {
    /**
     * A field for a search, with suggestions.
     * @zqmetadata styleClasses [
     *   { name: 'zq-form-control-full-width', description: 'Gives the field all the width that there is.' },
     * ]
     */
    'zq-input-search': { props: InputSearchProps; methods: InputSearchMethods };
  }
}
