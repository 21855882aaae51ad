import type { ComponentChildren } from 'preact';
import { SvgIcoCaretDown } from '../basics/icons';
import { Chip, type ChipProps } from '../buttons/chip';
import { InlineUserAssistance, type InlineUserAssistanceProps } from '../fields/user-assistance';
import { KEEP_FOCUS } from '../input/keep-focus';
import { usePress } from '../input/press';
import { classNames } from '../style/class-names';
import { FormFieldContext } from '../surroundings/forms';
import { usePackTexts } from '../surroundings/texts';
import css from './selects.module.css';

export interface DropdownArrowProps {
  isDisabled?: boolean;
  onClick?(): void;
  /** Default: "md". */
  size?: 'sm' | 'md';
  /** Whether the drop-down is open. */
  isOpen?: boolean;
}

/** Opens the drop-down for those who press there. Others have the field for that. */
export function DropdownArrow({ isDisabled = false, onClick, size = 'md', isOpen }: DropdownArrowProps) {
  const { pressProps } = usePress(onClick, { isDisabled });
  const classes = [css.arrow, size === 'sm' && css.sm, isDisabled && css.disabled, isOpen && css.turned];
  return (
    <span {...pressProps} {...KEEP_FOCUS} class={classNames(classes)} tabIndex={-1} aria-hidden="true">
      <SvgIcoCaretDown size="4.5x" />
    </span>
  );
}

/** Keeps the focus in the field when the user presses between the items. */
const KEEP_FOCUS_BETWEEN = {
  onMouseDown: (event: MouseEvent) => event.target === event.currentTarget && event.preventDefault(),
};

export interface DropdownListProps {
  hasBottomGap?: boolean;
  isLoading?: boolean;
  /** The list. */
  children?: ComponentChildren;
}

export function DropdownList({ hasBottomGap = true, isLoading = false, children }: DropdownListProps) {
  return (
    <div
      {...KEEP_FOCUS_BETWEEN}
      class={classNames([css.list, hasBottomGap && css.bottomGap, isLoading && css.loading])}
    >
      {children}
    </div>
  );
}

/** Nothing that can be chosen matches what the user has typed. */
export function EmptyResults() {
  const texts = usePackTexts();
  return (
    <div {...KEEP_FOCUS_BETWEEN} class={css.empty} role="status">
      {texts.select_noMatchesFound()}
    </div>
  );
}

const FOCUSED = { isFocused: true };

/** What the field tells below it, which the drop-down covers. */
export function DropdownUserAssistance(props: InlineUserAssistanceProps) {
  const handlers = {
    onMouseDown: (event: MouseEvent) => (event.target as Element).tagName !== 'A' && event.preventDefault(),
  };
  return (
    <div {...handlers} class={css.assistance}>
      <FormFieldContext.Provider value={FOCUSED}>
        <InlineUserAssistance {...props} />
      </FormFieldContext.Provider>
    </div>
  );
}

/** Beyond this nobody counts. */
const MOST_COUNTED = 99;

export interface SelectedValuesCountProps extends Omit<ChipProps, 'children'> {
  count?: number;
}

/** How many values are selected. It leads to them. */
export function SelectedValuesCount({
  accessibleLabel,
  count = 0,
  onKeyDown,
  onKeyUp,
  onMouseDown,
  ...chip
}: SelectedValuesCountProps) {
  const texts = usePackTexts();
  const label = [
    texts.selectMultiple_valuesSelected({ VALUE_COUNT: String(count) }),
    texts.selectMultiple_showSelectedValues(),
  ].join(' ');
  const handlers = { onKeyDown, onKeyUp, onMouseDown } as object;
  return (
    <div {...handlers} class={css.count}>
      <Chip {...chip} accessibleLabel={accessibleLabel ? `${accessibleLabel}. ${label}` : label}>
        {count > MOST_COUNTED ? texts.selectMultiple_countPlus({ COUNT: String(MOST_COUNTED) }) : count}
      </Chip>
    </div>
  );
}
