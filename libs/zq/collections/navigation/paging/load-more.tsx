import type { GetText } from './page-navigation';

interface LoadMoreProps {
  /** Rows that are shown, all in all, and at most. */
  size: number;
  total: number;
  isExact: boolean;
  maxCount: number;
  /** Which of the rows are shown. */
  rows: string;
  getText: GetText;
  onLoad(): void;
}

/** Brings more rows as long as there are any. */
export function LoadMore({ size, total, isExact, maxCount, rows, getText, onLoad }: LoadMoreProps) {
  const isComplete = total === 0 || (isExact && size === total);
  return (
    <div class="zq-pagingcontrol-loadmore" hidden={isComplete}>
      {size > 0 && size < maxCount && (
        <>
          <button type="button" class="zq-pagingcontrol-loadmore-link" onClick={onLoad}>
            {getText('labelLoadMore')}
          </button>
          <span class="zq-pagingcontrol-loadmore-range">{rows}</span>
        </>
      )}
      {size >= maxCount && (
        <span class="zq-pagingcontrol-loadmore-max-rows">
          {getText('labelLoadMoreMaxRows', { maxRows: maxCount })}
        </span>
      )}
    </div>
  );
}
