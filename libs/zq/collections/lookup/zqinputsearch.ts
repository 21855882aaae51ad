/** A search field that suggests what the user may look for. */
export { InputSearch } from './input-search';
export type { InputSearchMethods, InputSearchProps } from './input-search-props';
