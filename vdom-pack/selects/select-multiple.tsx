import type { Ref } from 'preact';
import { useMemo, useState } from 'preact/hooks';
import { getPressedKey } from 'zqs/zqpressedkey';
import ZqSet, { withKeys, withoutKeys } from 'zqs/zqset';
import { type FieldHandle, useFocusableTextField } from '../fields/state-hooks';
import { type TextFieldProps, useTextField } from '../fields/use-text-field';
import { KEEP_FOCUS } from '../input/keep-focus';
import type { Item } from '../lists/data-state';
import type { ValueUpdateDetail } from '../shared/types';
import { forwardRef } from '../surroundings/forward-ref';
import { SelectedValuesCount } from './dropdown-parts';
import { type ItemContext, useDisplayValues } from './item-text';
import { SelectFrame } from './select-frame';
import { type SelectData, useSelect } from './use-select';

export type { ItemContext, ItemText } from './item-text';

export interface SelectMultipleProps<K, D> extends TextFieldProps, SelectData<K, D> {
  ref?: Ref<FieldHandle>;
  /** The chosen items by their keys, in their order. `data` may not hold them. */
  valueItems?: ReadonlyMap<K, ItemContext<K, D>> | null;
  /** Hears the keys of all items that are chosen now, whenever the user adds one or takes one out. */
  onCommit?(detail: ValueUpdateDetail<Set<K>>): void;
}

/** A field for several of many choices. */
export const SelectMultiple = forwardRef(function SelectMultiple<K, D>({
  ref,
  valueItems,
  onCommit,
  ...props
}: SelectMultipleProps<K, D>) {
  const inputRef = useFocusableTextField<HTMLInputElement>(ref);
  /** The chosen items as they were when the user asked for them. Those that are taken out stay in sight. */
  const [shownItems, setShownItems] = useState<SelectMultipleProps<K, D>['valueItems']>();
  const selectedKeys = useMemo(() => new ZqSet(valueItems?.keys()), [valueItems]);
  const toggle = ({ metadata: { key } }: Pick<Item<K>, 'metadata'>) => {
    const change = selectedKeys.has(key) ? withoutKeys : withKeys;
    onCommit?.({ value: change(selectedKeys, [key]) });
    select.clearSearch();
  };
  const select = useSelect<K, D>({
    ...props,
    shownItems,
    onChoose: (item, isInSight) => {
      // Who enters a name before it shows wants to have it, and may have it already.
      if (isInSight || !selectedKeys.has(item.metadata.key)) toggle(item);
      else select.clearSearch();
    },
    onClose: () => setShownItems(undefined),
  });
  const displayValue = useDisplayValues(props.itemText, valueItems);
  const state = useTextField(props, (select.searchText ?? displayValue) !== '');
  const hasCount = selectedKeys.size > 1 && !state.field.isReadonly;

  const showChosen = () => {
    inputRef.current?.focus();
    setShownItems(valueItems);
    select.open();
  };
  return (
    <SelectFrame
      props={props}
      state={state}
      select={select}
      inputRef={inputRef}
      displayValue={displayValue}
      selectionMode="multiple"
      selectedKeys={selectedKeys}
      end={
        hasCount && (
          <SelectedValuesCount
            {...KEEP_FOCUS}
            accessibleLabel={props.label}
            count={selectedKeys.size}
            isDisabled={state.field.isDisabled}
            onAction={showChosen}
          />
        )
      }
      onItemAction={({ context }) => toggle(context)}
      onKeyDown={(event) => {
        if (getPressedKey(event) !== 'Tab') return;
        select.close();
        // The number is next, whatever a collection around the field makes of the key.
        if (hasCount && !event.shiftKey && event.target === inputRef.current) event.stopPropagation();
      }}
    />
  );
});
