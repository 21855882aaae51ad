/*
 * Adapts the general list to a listbox of choices. It turns the plain set of selected keys into
 * the record that the list takes, and supplies a renderer that marks the search text in each item.
 */
import { useCallback, useMemo } from 'preact/hooks';
import { HighlightText } from '../basics/text';
import { Flex } from '../layout/primitives';
import { List, type ListItemContext, type ListProps } from '../lists/list';
import { selectKeys } from '../selection/keys';
import { type ItemText, renderItemText } from './item-text';
import css from './selects.module.css';

type PassedOn =
  | 'id'
  | 'accessibleSummary'
  | 'currentItemVariant'
  | 'currentKey'
  | 'onCurrentKeyChange'
  | 'onItemAction'
  | 'onLoadRange'
  | 'onSelectionChange'
  | 'selectionMode';

export interface DefaultListProps<K, D> extends Pick<ListProps<K, D>, PassedOn> {
  data?: ListProps<K, D>['data'];
  itemText: ItemText<K, D>;
  /** What the user has typed to find a choice. It is marked in the texts. */
  searchText?: string;
  selectedKeys?: Set<K>;
}

/** The choices of a select. */
export function DefaultList<K, D>(props: DefaultListProps<K, D>) {
  // What remains in `passedOn` is spread first, so the role and the other props set below win over
  // it.
  const { data = null, itemText, searchText, selectedKeys, ...passedOn } = props;
  // Without a set this gives an empty selection. The record is rebuilt only for a new set, so keys
  // added to the same one go unnoticed.
  const selection = useMemo(() => selectKeys(selectedKeys), [selectedKeys]);
  // Stays the same function until the texts or the search change.
  const renderItem = useCallback(
    ({ data: itemData, metadata, selector }: ListItemContext<K, D>) => (
      <Flex align="center">
        {selector && <span class={css.selector}>{selector()}</span>}
        <div class={css.item}>
          <HighlightText matchText={searchText}>
            {renderItemText({ data: itemData, key: metadata.key, metadata }, itemText)}
          </HighlightText>
        </div>
      </Flex>
    ),
    [itemText, searchText],
  );
  return (
    <List {...passedOn} data={data} role="listbox" allowTabbableMode={false} selectedKeys={selection}>
      {renderItem}
    </List>
  );
}
