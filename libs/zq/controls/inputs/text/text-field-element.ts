import type { MetadataOf } from 'zqs/zqcomponentcore';
import {
  ALIASED_PROPS,
  EDITABLE_VALUE_METHODS,
  EDITABLE_VALUE_PROPERTIES,
  type EditableValueMethods,
  type EditableValueProps,
} from 'zqs/zqeditablevalue';
import type { LengthOptions } from './length-counter';

/** What the elements of all text fields have in common. */
type Texts = NonNullable<EditableValueProps['translations']>;

export interface TextFieldProps extends Omit<EditableValueProps, 'translations'> {
  /** Shown while the field is empty. */
  placeholder?: string | null;
  /** A regular expression for the whole text, without delimiters. */
  pattern?: string;
  /** Limits how much can be typed, and counts it. */
  length?: LengthOptions;
  /** Texts that replace the toolkit's own. `regexp` holds those for the pattern. */
  translations?: Texts & { regexp?: Texts['required'] };
}

export type TextFieldMethods = EditableValueMethods;

const { translations } = EDITABLE_VALUE_PROPERTIES;
const REQUIRED_TEXTS = translations.properties!.required!;

export const TEXT_FIELD_METADATA: MetadataOf<TextFieldProps, TextFieldMethods> = {
  properties: {
    ...EDITABLE_VALUE_PROPERTIES,
    placeholder: { type: 'string|null' },
    pattern: { type: 'string' },
    length: {
      type: 'object',
      properties: {
        max: { type: 'number|null' },
        counter: { type: 'string', enumValues: ['remaining', 'none'] },
      },
    },
    translations: { ...translations, properties: { required: REQUIRED_TEXTS, regexp: REQUIRED_TEXTS } },
  },
  methods: EDITABLE_VALUE_METHODS,
};

export const TEXT_FIELD_EXTENSION = {
  _ALIASED_PROPS: ALIASED_PROPS,
  /** Attributes of the page that only mean something on the input. */
  _GLOBAL_TRANSFER_ATTRS: [
    'accesskey',
    'aria-label',
    'autocapitalize',
    'autocomplete',
    'autofocus',
    'name',
    'spellcheck',
    'tabindex',
  ],
};
