/** Fields to choose one or several values from a list. */
import './combobox/combobox-widget';
import './search/search-widget';
import './select/select-widget';
import './zqoptgroup';
import 'zqs/zqoption';

export type { ComboboxManyProps, ComboboxOneProps } from './combobox/combobox-widget';
export { _zqChoiceDefaults } from './field/choice-options';
export type { ValueOption } from './sources/choices';
