import type { GridAxis, GridExtent, GridIndexes } from 'zqs/zqgriddatasource';
import { CLASSES } from '../style-classes';
import { type GridBlock, type GridSource, readBlock } from './block-reader';
import type { LumoDataGrid } from './data-grid-engine';
import { type GridItem, getDirection, HEADER_AXES, readExtent } from './grid-items';
import type { LoadingView, ShowMode, Spans } from './loading';
import { glideRows } from './row-animation';
import { learnLevels, learnSizes, learnUsualSizes } from './sizing';

/** Brings the blocks that were read into the page, and takes out what is far away. */
export class BlockView implements LoadingView {
  constructor(private readonly grid: LumoDataGrid) {}

  read(spans: Spans): Promise<GridBlock> {
    const { source, frame } = this.grid;
    const holders = { ...frame.bands, databody: frame.databody };
    return readBlock(source as GridSource, spans, holders, this.grid.receivers);
  }

  async load(read: (spans: Spans) => Promise<GridBlock | null>): Promise<boolean> {
    const { grid } = this;
    for (const feature of grid.features) feature.followReorder?.();
    // Changes that waited for their turn are in the data already. The order that users want isn't.
    await grid.sorting.fulfil();
    await grid.content.load();
    grid.frame.databody.classList.remove(CLASSES.cleared);
    if (grid.frame.measure().height === 0) {
      grid.awaitSize();
      return false;
    }
    learnUsualSizes(grid);
    const start = await grid.scrolling.findStart();
    let spans = this.#getFirstSpans(start);
    let block = await read(spans);
    if (block && block.cells.getCount('row') === 0 && spans.row.start > 0) {
      // What the page wanted lies behind the last row by now.
      const count = grid.getCount('row');
      const row = Number.isFinite(count) ? Math.max(count - grid.getVisibleLength('row'), 0) : 0;
      spans = this.#getFirstSpans({ ...start, row });
      block = await read(spans);
    }
    if (block && grid.editing.isOutside(spans)) {
      // Who has begun to type meanwhile goes on there.
      grid.scrolling.report();
      spans = this.#getFirstSpans(await grid.scrolling.findStart());
      block = await read(spans);
    }
    if (!block) return false;
    // Those of the rows until now. Other rows may stand in their places.
    grid.sizes.row.clear();
    this.show(block, spans, 'replace');
    await grid.scrolling.goToWanted();
    return true;
  }

  show(block: GridBlock, wanted: Spans, mode: ShowMode, isJump = false): void {
    const { grid } = this;
    const { cells, headers } = block;
    if (mode === 'update' && hasSpans(block)) {
      // Rows have joined that were single before.
      grid.loading.markStale();
      return;
    }
    if (mode === 'replace' && !grid.editing.makeWay(wanted)) return;
    grid.notice.hide();
    if (mode !== 'update') grid.counts.learn(cells, wanted);
    grid.keepFocus(() => {
      // Unlike what a block replaces, cells that are trimmed have told of what was typed there.
      if (isJump) this.#trimCells(wanted);
      if (mode === 'replace') learnLevels(grid, headers);
      learnSizes(grid, cells, headers);
      let made: GridItem[] = [];
      const change = () => {
        made = this.#change(block, mode);
      };
      if (mode === 'add') change();
      else glideRows(grid, change);
      if (mode === 'replace') grid.labels.show(headers);
      grid.layOut();
      grid.placeFeatures();
      grid.tame(made);
    });
  }

  trim(keep: Spans): void {
    const { grid } = this;
    if (!grid.editing.makeWay(keep)) return;
    grid.keepFocus(() => {
      this.#trimCells(keep);
      for (const axis of HEADER_AXES) grid.headers[axis].trim(keep[getDirection(axis)]);
      grid.placeFeatures();
    });
  }

  #trimCells({ row, column }: Spans): void {
    const { cells } = this.grid;
    cells.trimRows(row);
    cells.trimColumns(column);
  }

  settle(): void {
    this.grid.settle();
  }

  showFailure(): void {
    this.grid.showFailure();
  }

  showGap(isPartial: boolean): void {
    this.grid.notice.showFailure(() => this.grid.loading.follow(), isPartial);
  }

  hideGap(): void {
    this.grid.notice.hideFailure();
  }

  /** Gives the cells and headers that are new or painted anew. */
  #change({ cells, headers }: GridBlock, mode: ShowMode): GridItem[] {
    const { grid } = this;
    const changeBand = (axis: (typeof HEADER_AXES)[number]) => {
      const [band, set] = [grid.headers[axis], headers[axis]];
      if (mode === 'replace') return band.replace(set);
      return mode === 'add' ? band.add(set) : band.update(set);
    };
    const painted = mode === 'update' ? grid.cells.update(cells) : [];
    const made = mode === 'replace' ? grid.cells.replace(cells) : grid.cells.add(cells);
    return [...painted, ...made, ...HEADER_AXES.flatMap(changeBand)];
  }

  /** What the user will see, and some more. Where rows only come, all before them belong to it. */
  #getFirstSpans(start: GridIndexes): Spans {
    const { grid } = this;
    const { width, height } = grid.frame.viewport;
    const getSpan = (axis: GridAxis, length: number) => {
      const count = Math.ceil(length / grid.sizes[axis].getUsualSize()) + 1;
      const margin = count >> 1;
      const first = grid.isVirtual() ? Math.max(start[axis] - margin, 0) : 0;
      const end = start[axis] + count + margin;
      return { start: first, end: Math.min(end, Math.max(grid.getCount(axis), first + 1)) };
    };
    return { row: getSpan('row', height), column: getSpan('column', width) };
  }
}

/** Whether a cell, or a header beside the rows, covers more than one place. */
function hasSpans({ cells, headers }: GridBlock): boolean {
  const isWide = (extent: number | GridExtent | undefined) => {
    const { extent: count, more } = readExtent(extent);
    return count > 1 || more.before || more.after;
  };
  const [start, firstColumn] = [cells.getStart('row'), cells.getStart('column')];
  const columns = Array.from({ length: cells.getCount('column') }, (_, i) => firstColumn + i);
  return Array.from({ length: cells.getCount('row') }, (_, i) => start + i).some((row) => {
    const isInCells =
      cells.getExtent !== undefined &&
      columns.some((column) => Object.values(cells.getExtent?.({ row, column }) ?? {}).some(isWide));
    const isInHeaders = [headers.row, headers.rowEnd].some((set) =>
      Array.from({ length: set?.getLevelCount() ?? 0 }, (_, level) => set?.getExtent(row, level)).some(
        isWide,
      ),
    );
    return isInCells || isInHeaders;
  });
}
