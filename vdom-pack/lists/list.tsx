import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useMemo, useRef, useState } from 'preact/hooks';
import { useId } from '../focus/use-id';
import { mergeProps } from '../input/merge-props';
import { Skeleton } from '../layout/primitives';
import { containsKey, type SelectedKeys } from '../selection/keys';
import type { SelectionMode } from '../selection/use-selection';
import type { ValueUpdateDetail } from '../shared/types';
import {
  type DataState,
  findIndex,
  findSuggestions,
  type Gridlines,
  type ItemMetadata,
  type Range,
  showGridline,
} from './data-state';
import css from './list.module.css';
import { type ListItemContext, ListRow } from './list-row';
import { SkeletonContainer } from './skeleton-container';
import { Sparkle } from './sparkle';
import { useRowNavigation } from './use-row-navigation';
import { useRowSelection } from './use-row-selection';
import { VirtualizedCollection, type VirtualizedRowContext } from './virtualized-collection';

export type { DataState, Gridlines, Item, Range } from './data-state';
export { adjustDataState, findSuggestions, handleSelectionRange, showGridline } from './data-state';
export type { ListItemContext } from './list-row';
export { SkeletonContainer } from './skeleton-container';
export { Sparkle } from './sparkle';
export { scrollToVisible } from './virtual-range';

export interface ListProps<K, D> {
  /** Null while nobody knows yet what there is. */
  data: DataState<K, D> | null;
  /** Renders an item. As long as this stays the same function, only rows render in which something changes. */
  children(context: ListItemContext<K, D>): ComponentChildren;
  /** The id of the list's element. Those of the rows follow from it: see `getRowId`. */
  id?: string;
  /** Default: "grid". */
  role?: 'grid' | 'listbox';
  /** What screen readers call the list. */
  accessibleSummary?: string;
  /** Without a mode nothing can be selected. */
  selectionMode?: SelectionMode;
  selectedKeys?: SelectedKeys<K>;
  onSelectionChange?(detail: ValueUpdateDetail<SelectedKeys<K>>): void;
  /** The item that the keyboard is at, or null for none. Without it the list keeps that itself. */
  currentKey?: K | null;
  onCurrentKeyChange?(detail: ValueUpdateDetail<K | undefined>): void;
  /** Whether the current row has a ground of its own. Default: "none". */
  currentItemVariant?: 'highlight' | 'none';
  /** Hears of every click on a row, and of Enter and Space. */
  onItemAction?(detail: {
    reason: 'click' | 'keyboard';
    context: { data: D; metadata: ItemMetadata<K> };
  }): void;
  /** Asks for rows that are to show and that `data` doesn't hold. */
  onLoadRange?(range: Range): void;
  gridlines?: Gridlines;
  /** Whether the keyboard gets at the controls in the rows. Default: true. */
  allowTabbableMode?: boolean;
  /** What shows as long as there are no data. Default: rows that stand for others. */
  loadingIndicator?: ComponentChildren;
  /** Whether only rows near the viewport are rendered. Default: true. */
  isVirtualized?: boolean;
}

const SKELETON_ROWS = 5;

/** The id of the row at an index, for a field that tells which one is active. */
export function getRowId(listId: string, index: number): string {
  return `${listId}-${index}`;
}

function renderLoadingRow(index: number, height?: number) {
  return (
    <div
      key={`loading ${index}`}
      role="presentation"
      class={`${css.row} ${css.loadingRow}`}
      style={{ height }}
    >
      <Skeleton width={index % 2 === 0 ? '60%' : '45%'} />
    </div>
  );
}

/** Rows of any number, which people walk through, select and work in. It is one tab stop. */
export function List<K, D>(props: ListProps<K, D>) {
  const { data, children, role = 'grid', selectionMode, gridlines, onItemAction } = props;
  const ownId = useId();
  const { id = ownId } = props;
  const root = useRef<HTMLDivElement>(null);
  const collection = useRef<VirtualizedCollection<K, D>>(null);
  const navigation = useRowNavigation(root, collection, props);
  const { currentIndex, getCurrentKey } = navigation;
  const { selectedKeys, selectionProps } = useRowSelection(root, { ...props, getCurrentKey });
  const suggestions = useMemo(() => data && findSuggestions(data), [data]);
  const [sparkleHeight, setSparkleHeight] = useState(0);

  useLayoutEffect(() => {
    const [lastKey] = suggestions ? [...suggestions.keys()].slice(-1) : [];
    const row = suggestions && collection.current?.getRow(findIndex(data, lastKey));
    if (row) setSparkleHeight(row.offsetTop + row.offsetHeight);
    else if (!suggestions) setSparkleHeight(0);
  });

  const size = data?.sizePrecision === 'atLeast' ? -1 : (data?.totalSize ?? -1);
  const renderRow = ({ index, data: item, estimateItemSize }: VirtualizedRowContext<K, D>) => {
    if (!item) return renderLoadingRow(index, estimateItemSize);
    const { key } = item.metadata;
    const isTabbable = navigation.isTabbable(key);
    const isCurrent = index === currentIndex;
    return (
      <ListRow
        key={key}
        id={getRowId(id, index)}
        item={item}
        itemIndex={index}
        size={size}
        role={role}
        selectionMode={selectionMode}
        isActionable={onItemAction !== undefined}
        isSelected={containsKey(selectedKeys, key)}
        isHighlighted={isCurrent && props.currentItemVariant === 'highlight'}
        isFocusRingVisible={isCurrent && !isTabbable && navigation.isFocusRingVisible}
        isTabbable={isTabbable}
        isGridlineVisible={showGridline(index, gridlines, data)}
        isTopGridlineVisible={index === 0 && gridlines?.top === 'visible'}
        suggestion={suggestions?.get(key)}
      >
        {children}
      </ListRow>
    );
  };

  return (
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: a list box counts no rows, and gets no number
    <div
      {...mergeProps<object>(navigation.navigationProps, selectionProps)}
      ref={root}
      id={id}
      role={role}
      class={css.list}
      tabIndex={0}
      aria-label={props.accessibleSummary}
      aria-activedescendant={currentIndex === -1 ? undefined : getRowId(id, currentIndex)}
      aria-multiselectable={selectionMode === 'multiple' || undefined}
      aria-rowcount={role === 'grid' ? size : undefined}
      aria-busy={data === null || undefined}
    >
      <Sparkle sparkleHeight={sparkleHeight} />
      {data ? (
        <VirtualizedCollection
          ref={collection}
          data={data}
          isVirtualized={props.isVirtualized}
          keptIndex={navigation.keptIndex}
          onLoadRange={props.onLoadRange}
        >
          {renderRow}
        </VirtualizedCollection>
      ) : (
        (props.loadingIndicator ?? (
          <SkeletonContainer minimumCount={SKELETON_ROWS}>{(row) => renderLoadingRow(row)}</SkeletonContainer>
        ))
      )}
    </div>
  );
}

/** A list that renders every row that it holds. */
export function ListView<K, D>(props: ListProps<K, D>) {
  return <List isVirtualized={false} {...props} />;
}

/** A list that renders the rows near the viewport. */
export function VirtualizedListView<K, D>(props: ListProps<K, D>) {
  return <List {...props} />;
}
