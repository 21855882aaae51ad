import { makeSkeleton } from '../rows/table-rest';
import type { Table } from '../table';

/**
 * Shows that a row waits for the page, and keeps what was entered as it is.
 * @returns gives the row back to the user
 */
export function showPending({ theme }: Table, row: HTMLTableRowElement): () => void {
  const skeleton = theme.hasSkeletons() ? makeSkeleton() : undefined;
  if (skeleton) row.append(skeleton);
  row.classList.add('zq-table-row-pending');
  row.inert = true;
  return () => {
    skeleton?.remove();
    row.classList.remove('zq-table-row-pending');
    row.inert = false;
  };
}
