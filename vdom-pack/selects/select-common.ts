/** The parts that the pack's selects share. */
export { DefaultList } from './default-list';
export {
  DropdownArrow,
  DropdownList,
  DropdownUserAssistance,
  EmptyResults,
  SelectedValuesCount,
} from './dropdown-parts';
export { renderItemText } from './item-text';
export { useOutsideMousedown } from './outside-mousedown';
