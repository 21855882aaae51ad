/*
 * Lets the user choose one item, and reports its key through `onCommit`. Clicks, Enter and Tab all
 * end in `commit`, which tells the owner and closes the drop-down. The value itself stays with the
 * owner: the field shows the new choice once `valueItem` changes.
 */
import type { Ref } from 'preact';
import { useMemo } from 'preact/hooks';
import { KeyUtils } from 'zqs/zqcore-base';
import { getPressedKey } from 'zqs/zqpressedkey';
import ZqSet from 'zqs/zqset';
import { type FieldHandle, useFocusableTextField } from '../fields/state-hooks';
import { type TextFieldProps, useTextField } from '../fields/use-text-field';
import type { ValueUpdateDetail } from '../shared/types';
import { forwardRef } from '../surroundings/forward-ref';
import { type ItemContext, useDisplayValue } from './item-text';
import { SelectFrame } from './select-frame';
import { type SelectData, useSelect } from './use-select';

export type { ItemContext, ItemText } from './item-text';

export interface SelectSingleProps<K, D> extends TextFieldProps, SelectData<K, D> {
  ref?: Ref<FieldHandle>;
  /** The chosen item, which `data` may not hold. */
  valueItem?: ItemContext<K, D> | null;
  /** Hears the key of the item that the user has chosen; none when they have emptied a field that isn't required. */
  onCommit?(detail: ValueUpdateDetail<K | undefined>): void;
}

/** A field for one of many choices. */
export const SelectSingle = forwardRef(function SelectSingle<K, D>({
  ref,
  valueItem,
  onCommit,
  ...props
}: SelectSingleProps<K, D>) {
  const inputRef = useFocusableTextField<HTMLInputElement>(ref);
  const chosenKey = valueItem?.key;
  const commit = (key?: K) => {
    // Choosing the chosen item again just closes the list. As `onClear`, this runs without a key,
    // so the owner hears undefined, unless nothing was chosen before.
    if (!KeyUtils.equals(key, chosenKey)) onCommit?.({ value: key });
    select.close();
  };
  const select = useSelect<K, D>({
    ...props,
    chosenKey,
    onChoose: ({ metadata }) => commit(metadata.key),
    onClear: props.isRequired ? undefined : commit,
  });
  const displayValue = useDisplayValue(props.itemText, valueItem);
  const state = useTextField(props, (select.searchText ?? displayValue) !== '');
  // Without a choice the set must be empty, rather than hold undefined as a key.
  const selectedKeys = useMemo(() => new ZqSet(chosenKey === undefined ? [] : [chosenKey]), [chosenKey]);
  return (
    <SelectFrame
      props={props}
      state={state}
      select={select}
      inputRef={inputRef}
      displayValue={displayValue}
      selectionMode="single"
      selectedKeys={selectedKeys}
      onItemAction={({ context }) => commit(context.metadata.key)}
      onKeyDown={(event) => {
        if (getPressedKey(event) !== 'Tab') return;
        // Has to come before `close`, which drops the current key and the search text that this
        // reads. The event isn't prevented, so the focus still moves on.
        select.enterCurrent();
        select.close();
      }}
    />
  );
});
