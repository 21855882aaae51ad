import type { CancelableAction, MetadataOf } from 'zqs/zqcomponentcore';
import type { DataProvider } from 'zqs/zqdataprovider';
import {
  ALIASED_PROPS,
  EDITABLE_VALUE_METHODS,
  EDITABLE_VALUE_PROPERTIES,
  type EditableValueMethods,
  type EditableValueProps,
  type EditableValueWidget,
} from 'zqs/zqeditablevalue';
import type { RenderChoice } from '../list/result-content';
import type { ValueOption } from '../sources/choices';
import { containsTerm, type Matcher } from '../sources/local-choices';
import type { OptionsKeys } from '../sources/option-records';
import type { FetchChoices } from '../sources/remote-choices';
import type { ChoiceWidget } from './choice-widget';

/** The texts of a control with choices. */
export interface ChoiceTexts {
  noMatchesFound?: string;
  /** Said when everything is chosen already. */
  noMoreResults?: string;
  oneMatchesFound?: string;
  /** `num` is how many. */
  moreMatchesFound?: string;
}

/** What the elements with choices have in common. Each adds its `value`, whose type differs. */
export interface ChoiceProps extends Omit<EditableValueProps, 'translations'> {
  /**
   * The choices: records with `value`, `label` and, for groups, `children`, the rows of a data provider, whose keys are
   * the values, or a function that fetches records. Without it they are the `zq-option` elements in the element.
   */
  options?: readonly object[] | DataProvider | FetchChoices | null;
  /** The fields of the records that hold value and label, where they have other names. */
  optionsKeys?: OptionsKeys | null;
  /** Shows a choice in the list. */
  optionRenderer?: RenderChoice | null;
  /**
   * How many rows of a data provider show at once; less than 1 shows all. Without it, further rows are read as the user
   * gets to them.
   */
  maximumResultCount?: number | null;
  /** Shown while nothing is chosen. */
  placeholder?: string | null;
  /** Texts that replace the toolkit's own. */
  translations?: EditableValueProps['translations'] & ChoiceTexts;
  /** Raised before the choices show. A listener that cancels it keeps them closed. */
  onZqBeforeExpand?: CancelableAction;
}

/** What all controls with choices do unless their page says otherwise. */
export const _zqChoiceDefaults = {
  /** Whether the list closes once something is chosen. */
  closeOnSelect: true,
  /** Whether Enter opens the list of a field that nobody writes into. */
  openOnEnter: true,
  /** Tells which of the choices fit what was typed, where they are all there. */
  matcher: containsTerm as Matcher,
  /** Between the values in an attribute. */
  separator: ',',
  formatNoMatches: (widget: EditableValueWidget) => widget.getTranslatedString('noMatchesFound'),
  formatNoMoreResults: (widget: EditableValueWidget) => widget.getTranslatedString('noMoreResults'),
  formatMoreMatches: (widget: EditableValueWidget, count: number) =>
    count === 1
      ? widget.getTranslatedString('oneMatchesFound')
      : widget.getTranslatedString('moreMatchesFound', { num: String(count) }),
};

export type ChoiceOptions = EditableValueWidget['options'] &
  typeof _zqChoiceDefaults &
  Omit<ChoiceProps, keyof EditableValueProps> & {
    /** What is chosen, with its label: of a control for one choice, and of one for several. */
    valueOption?: ValueOption | null;
    valueOptions?: readonly ValueOption[] | null;
    /** How long the text must be for which choices are looked for. */
    minLength?: number | null;
    /** Only on a plain element: whether several can be chosen. */
    multiple?: boolean;
    /** Only on a plain element: the id of a list whose items are the choices. */
    list?: string;
  };

type Properties = MetadataOf<ChoiceProps>['properties'];

const { translations } = EDITABLE_VALUE_PROPERTIES;

const VALUE_OPTION = {
  value: { type: 'any' },
  label: { type: 'string' },
  data: { type: 'any' },
  metadata: { type: 'object' },
} as const;

export const VALUE_OPTION_METADATA = { type: 'object', writeback: true, properties: VALUE_OPTION } as const;

export const CHOICE_PROPERTIES: Properties = {
  ...EDITABLE_VALUE_PROPERTIES,
  options: { type: 'Array<object>|object|function' },
  optionsKeys: {
    type: 'object',
    properties: {
      label: { type: 'string' },
      value: { type: 'string' },
      children: { type: 'string' },
      childKeys: { type: 'object' },
    },
  },
  optionRenderer: { type: 'function' },
  maximumResultCount: { type: 'number' },
  placeholder: { type: 'string|null' },
  translations: {
    ...translations,
    properties: {
      required: translations.properties!.required!,
      noMatchesFound: { type: 'string' },
      noMoreResults: { type: 'string' },
      oneMatchesFound: { type: 'string' },
      moreMatchesFound: { type: 'string' },
    },
  },
};

/** What page authors can ask of the elements. */
export type ChoiceMethods = EditableValueMethods & Pick<ChoiceWidget, '_selectItemByValue'>;

export const CHOICE_METADATA = {
  events: { zqBeforeExpand: { bubbles: true, cancelable: true } },
  methods: { ...EDITABLE_VALUE_METHODS, _selectItemByValue: {} },
  slots: {
    /** The choices, each a `zq-option`, also in groups: `zq-optgroup`. */
    '': {},
    contextMenu: {},
  },
  extension: {
    _ALIASED_PROPS: ALIASED_PROPS,
    // The labels of what is chosen may stand in the options.
    _TRACK_CHILDREN: 'nearestCustomElement',
  },
} as const;
