import type { MetadataOf } from 'zqs/zqcomponentcore';
import type { DataProvider } from 'zqs/zqdataprovider';
import {
  ALIASED_PROPS,
  EDITABLE_VALUE_METHODS,
  EDITABLE_VALUE_PROPERTIES,
  type EditableValueMethods,
  type EditableValueProps,
} from 'zqs/zqeditablevalue';
import type { OptionRenderer, OptionsKeys } from './options-from-data';

/**
 * What the elements of both kinds of sets have in common.
 * @zqmetadata styleClasses [
 *   { name: 'zq-choice-direction-row', description: 'Puts the choices beside each other.' },
 *   { name: 'zq-choice-direction-column', description: 'Puts the choices below each other, as without a class.' },
 * ]
 */
export interface ChoiceSetProps extends EditableValueProps {
  /** The choices as data. More can stand in the element as `zq-option`. */
  options?: DataProvider<unknown, unknown> | null;
  /** The fields of the data that hold the parts of an option. Default: "value" and "label". */
  optionsKeys?: OptionsKeys | null;
  /** Gives the content of an option in place of its label. */
  optionRenderer?: OptionRenderer | null;
}

export const CHOICE_SET_METADATA: MetadataOf<ChoiceSetProps, EditableValueMethods> = {
  properties: {
    ...EDITABLE_VALUE_PROPERTIES,
    options: { type: 'object' },
    optionsKeys: { type: 'object', properties: { label: { type: 'string' }, value: { type: 'string' } } },
    optionRenderer: { type: 'function' },
  },
  methods: EDITABLE_VALUE_METHODS,
};

/** The set is complete once its options are. */
export const CHOICE_SET_EXTENSION = {
  _ALIASED_PROPS: ALIASED_PROPS,
  _TRACK_CHILDREN: 'nearestCustomElement',
} as const;
