import type { PlainRecord } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import { describeHeader } from '../engine/contexts';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import type { GridFeature } from '../engine/grid-feature';
import { type GridHeader, type GridItem, getValue } from '../engine/grid-items';
import { CLASSES } from '../style-classes';

type Order = 'ascending' | 'descending';

interface Wish {
  header: GridHeader;
  direction: Order;
}

/** Lets users sort by headers. */
export class GridSorting implements GridFeature {
  /** What the user wants, while an earlier wish is still being fulfilled. */
  #wanted?: Wish;
  /** What the user has wanted last, as long as the headers don't show what has come of it. */
  #latest?: Wish;

  constructor(private readonly grid: LumoDataGrid) {}

  isSortable(header: GridHeader): boolean {
    const { source, options, isProvided, content } = this.grid;
    const { axis, metadata } = header;
    if (!source || (axis !== 'row' && axis !== 'column')) return false;
    const option = options.header?.[axis]?.sortable ?? 'auto';
    const answer = typeof option === 'function' ? option(content.getContext(header)) : option;
    if (answer !== 'auto' && answer !== 'enable') return false;
    const capability = source.getCapability('sort');
    if (capability !== 'full' && capability !== axis) return false;
    return !isProvided || 'sortDirection' in ((metadata.metadata ?? {}) as PlainRecord);
  }

  /** Sorts by a header, and the other way round when that is the order already, or about to be. */
  toggle(header: GridHeader, event: Event): boolean {
    // A page may still be sorting when the grid is idle.
    const isUnderWay = this.grid.isProvided || this.grid.loading.isBusy();
    const order = isUnderWay && this.#latest?.header === header ? this.#latest.direction : getOrder(header);
    return this.sort(header, order === 'ascending' ? 'descending' : 'ascending', event);
  }

  sort(header: GridHeader, direction: Order, event: Event): boolean {
    const { grid } = this;
    if (!this.isSortable(header) || grid.cells.rows.length === 0) return false;
    const text = grid.getText(
      direction === 'ascending' ? 'accessibleSortAscending' : 'accessibleSortDescending',
      { id: getValue(header.data) ?? header.key },
    );
    grid.announcer.announce(text);
    const axis = header.axis as 'row' | 'column';
    this.#latest = { header, direction };
    if (grid.isProvided) {
      grid.fireEvent('sortRequest', event, { direction, item: describeHeader(header), axis });
      return true;
    }
    const isWaiting = this.#wanted !== undefined;
    this.#wanted = this.#latest;
    if (!isWaiting) grid.loading.add({ movesRows: true, run: () => this.fulfil() });
    return true;
  }

  dress(item: GridItem): void {
    if (item.type !== 'header') return;
    if (item.axis === this.#latest?.header.axis) this.#latest = undefined;
    item.element.querySelector(`:scope > .${CLASSES.sortIcon}`)?.remove();
    if (!this.isSortable(item)) return;
    const order = getOrder(item);
    item.element.ariaSort = order ?? 'none';
    const container = document.createElement('span');
    container.className = CLASSES.sortIcon;
    container.setAttribute('aria-hidden', 'true');
    const icon = document.createElement('span');
    icon.className = `zq-component-icon ${CLASSES[`sort${order ?? 'default'}`]}`;
    container.append(icon);
    item.element.append(container);
  }

  reset(): void {
    this.#wanted = undefined;
    this.#latest = undefined;
  }

  /** The sorted rows could not be read. */
  giveUp(): void {
    this.#latest = undefined;
  }

  /** Brings the rows into the order that the user has asked for last. */
  async fulfil(): Promise<void> {
    const { source, receivers } = this.grid;
    if (!this.#wanted || !source) return;
    const { header, direction } = this.#wanted;
    this.#wanted = undefined;
    const criteria = { axis: header.axis as 'row' | 'column', key: header.key as string, direction };
    try {
      await new Promise<void>((success, error) =>
        source.sort(criteria, { success: () => success(), error }, receivers),
      );
      this.grid.active.isFollowed = this.grid.isVirtual();
      this.grid.followReorder();
    } catch (error) {
      this.#latest = undefined;
      Logger.error('A data grid could not be sorted: %o', error);
    }
  }
}

function getOrder({ metadata }: GridHeader): Order | undefined {
  const { sortDirection } = metadata;
  return sortDirection === 'ascending' || sortDirection === 'descending' ? sortDirection : undefined;
}
