import { makeFailureNotice } from 'zqs/zqfailurenotice';
import { LoadingStatus, makeLoadingIcon } from 'zqs/zqloadingstatus';
import type { Table } from '../table';
import { TABLE_CLASSES } from '../table-names';

/** Rows that stand for more to come. */
const MORE_SKELETONS = 3;
const LOADING_ICON_CLASS = 'zq-table-loading-icon';

type Kind = 'late' | 'more' | 'failure' | 'noData';

/** Stands for one row. */
export function makeSkeleton(): HTMLElement {
  const skeleton = document.createElement('div');
  skeleton.className = 'zq-table-skeleton-container';
  const line = document.createElement('div');
  line.className = 'zq-table-skeleton zq-animation-skeleton';
  skeleton.append(line);
  return skeleton;
}

const makeSkeletons = (count: number) => Array.from({ length: count }, makeSkeleton);

/** What stands in the place of rows: signs that they are on their way, or why there are none. */
export class TableRest {
  readonly status = new LoadingStatus('zq-table-status-message', LOADING_ICON_CLASS);
  #kind?: Kind;

  constructor(private readonly table: Table) {}

  /**
   * Tells that rows are on their way when they don't come at once.
   * @param replacesRows whether the old rows are none of the new data
   */
  wait(replacesRows: boolean): void {
    const { rows, component, theme } = this.table;
    const showSkeletons = () => {
      if (replacesRows) {
        this.table.scrolling.goToTop();
        this.table.removeRows([...rows]);
      }
      this.#showSkeletons();
    };
    const isEmpty = replacesRows || rows.size === 0;
    this.status.show(
      component.getTranslatedString('msgFetchingData'),
      theme.getStatusDelay(),
      isEmpty && theme.hasSkeletons() ? showSkeletons : undefined,
    );
  }

  /** Brings the signs that rows are late in line with the table's size. */
  fit(): void {
    if (this.#kind === 'late') this.#showSkeletons();
  }

  /** Takes away what stands for rows that have come. */
  endWait(): void {
    this.status.hide();
    if (this.#kind === 'late') this.clear();
  }

  /** Tells that the rows go on. It becomes visible only when the next ones are late. */
  showMore(): void {
    if (this.#kind === 'more') return;
    const hasSkeletons = this.table.theme.hasSkeletons();
    const signs = hasSkeletons ? makeSkeletons(MORE_SKELETONS) : [makeLoadingIcon(LOADING_ICON_CLASS)];
    this.#show('more', ...signs);
  }

  /** Says that rows are missing. It stays in sight, also where other rows go on below. */
  showFailure(tryAgain: () => void): void {
    const { component, element } = this.table;
    const press = () => {
      // The button that has the focus is about to go.
      element.focus({ preventScroll: true });
      this.clear();
      tryAgain();
    };
    this.#show('failure', makeFailureNotice(press, component.getTranslatedString('msgFetchFailed')));
  }

  /** An empty table says so, in the page's own words when there are some. */
  showNoData(): void {
    if (this.#kind === 'noData') return;
    const { templates, component, contexts } = this.table;
    const template = templates.get('noData');
    const cell = this.#show('noData');
    if (template) templates.fill(cell, { template }, () => contexts.forAddRow(), 'an empty table');
    else cell.textContent = component.getTranslatedString('msgNoData');
  }

  clear(): void {
    const { rest } = this.table.structure;
    this.#kind = undefined;
    this.table.templates.clean(rest);
    rest.replaceChildren();
  }

  hasFailure(): boolean {
    return this.#kind === 'failure';
  }

  /** The row of a message, which the keyboard can go to. */
  getMessage(): HTMLElement | undefined {
    return this.#kind === 'noData' ? (this.table.structure.rest.rows[0] ?? undefined) : undefined;
  }

  getHeight(): number {
    return this.#kind === 'more' ? this.table.structure.rest.offsetHeight : 0;
  }

  /** Shows as many as can be seen, and no more, or the table would scroll. */
  #showSkeletons(): void {
    // Without widths the header couldn't be seen.
    this.table.layout.update();
    const skeleton = makeSkeleton();
    const cell = this.#show('late', skeleton);
    const room = this.table.structure.scroller.clientHeight - this.table.layout.getCovered().top;
    const height = skeleton.offsetHeight;
    // A table without a height of its own gets what a first look needs.
    const count = height > 0 ? Math.max(Math.floor(room / height), MORE_SKELETONS) : MORE_SKELETONS;
    cell.append(...makeSkeletons(count - 1));
  }

  #show(kind: Kind, ...content: Node[]): HTMLElement {
    this.clear();
    this.#kind = kind;
    const row = this.table.structure.rest.insertRow();
    row.className = `zq-table-rest-row zq-table-rest-${kind === 'noData' ? 'no-data' : kind}`;
    const cell = row.insertCell();
    cell.className = TABLE_CLASSES.message;
    cell.append(...content);
    return cell;
  }
}
