import type { ComponentChildren } from 'preact';
import { useEffect, useRef, useState } from 'preact/hooks';
import { useViewportIntersect } from '../input/viewport';
import { Collection } from './collection';
import { type DataState, type Item, isDataStateValid, type Range } from './data-state';

/** Pixels around the viewport in which the end of the rows counts as seen. */
const DEFAULT_MARGIN = 1;
const DEFAULT_FETCH_SIZE = 25;
const LOADMORE_STYLE_CLASS = 'zq-collection-loadmore';

export interface LoadMoreCollectionProps<K, D> {
  data: DataState<K, D> | null;
  children(context: { index: number; data: Item<K, D> }): ComponentChildren;
  /** Asks for the next rows whenever the user comes to the end of those that are held. */
  onLoadRange?(range: Range): void;
  /** What shows there meanwhile. */
  loadMoreIndicator?: ComponentChildren;
  /** Default: 25 rows. */
  fetchSize?: number;
}

interface LoadMoreProps {
  children?: ComponentChildren;
  /** Where the rows end that are held. They may change all the time while others are on their way. */
  end: number;
  onReached(): void;
}

function LoadMore({ children, end, onReached }: LoadMoreProps) {
  const ref = useRef<HTMLDivElement>(null);
  const [isInSight, setIsInSight] = useState(false);
  useViewportIntersect(ref, setIsInSight, { margin: `${DEFAULT_MARGIN}px` });
  useEffect(() => {
    // It stays in sight when the rows that came don't fill the viewport.
    if (isInSight) onReached();
  }, [isInSight, end]);
  return (
    <div ref={ref} class={LOADMORE_STYLE_CLASS}>
      {children}
    </div>
  );
}

/** Renders rows, and asks for more while the user comes to their end. */
export function LoadMoreCollection<K, D>({
  data: dataState,
  children,
  onLoadRange,
  loadMoreIndicator,
  fetchSize = DEFAULT_FETCH_SIZE,
}: LoadMoreCollectionProps<K, D>) {
  if (!dataState || !isDataStateValid(dataState)) return null;
  const { offset, data, totalSize, sizePrecision } = dataState;
  const end = offset + data.length;
  const hasMore = end < totalSize || sizePrecision === 'atLeast';
  return (
    <>
      <Collection items={data}>
        {({ index, data: item }) => children({ index: offset + index, data: item })}
      </Collection>
      {hasMore && (
        <LoadMore end={end} onReached={() => onLoadRange?.({ offset: end, count: fetchSize })}>
          {loadMoreIndicator}
        </LoadMore>
      )}
    </>
  );
}
