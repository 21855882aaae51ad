/** What fields with choices of other kinds are built on. */
export { CHOICE_METADATA } from './field/choice-options';
export { ChosenWidget } from './field/chosen-widget';
export { DropDown, type DropDownOwner } from './list/drop-down';
export { TypedQuery } from './list/typed-query';
export { SearchBox } from './select/search-box';
export { type ChoiceSource, findByLabel, type ValueOption } from './sources/choices';
export { ProviderChoices } from './sources/provider-choices';
