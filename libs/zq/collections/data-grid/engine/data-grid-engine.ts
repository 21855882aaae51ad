import { Announcer } from 'zqs/zqannouncer';
import { BusyTasks } from 'zqs/zqbusytasks';
import type { BaseComponent } from 'zqs/zqcomponentcore';
import { type PlainRecord, registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { getRowClick } from 'zqs/zqfocusway';
import type { GridAxis } from 'zqs/zqgriddatasource';
import { getShowLoadingDelay, LoadingStatus } from 'zqs/zqloadingstatus';
import { afterMousePress } from 'zqs/zqmousepress';
import type { GridOptions, HeaderAxis } from '../element/grid-options';
import { ActiveCell } from '../features/active-cell';
import { CellTransfer } from '../features/cell-transfer';
import { GridDisclosure } from '../features/disclosure';
import { GridDragAndDrop } from '../features/drag-and-drop';
import { GridDrags } from '../features/drags';
import { GridEditing } from '../features/editing';
import { FloodFill } from '../features/flood-fill';
import { GridMoves } from '../features/focus-moves';
import { HeldCells } from '../features/held-cells';
import { GridKeys } from '../features/keys';
import { GridPointer } from '../features/pointer';
import { GridResizing } from '../features/resizing';
import { RowMove } from '../features/row-move';
import { GridSelection } from '../features/selection';
import { GridSorting } from '../features/sorting';
import {
  type AccessibleContext,
  describeSize,
  joinHeaders,
  SpokenTexts,
  takeContext,
} from '../features/spoken-labels';
import { TouchHandles } from '../features/touch-handles';
import { CLASSES } from '../style-classes';
import { AxisSizes } from './axis-sizes';
import type { GridBlock, GridSource } from './block-reader';
import { BlockView } from './block-view';
import { CellWindow } from './cell-window';
import { type ContentHost, GridContent } from './content';
import { GridCounts } from './counts';
import { GridFrame } from './frame';
import type { AxisMove, GridFeature } from './grid-feature';
import { findItem, type GridCell, type GridItem, HEADER_AXES } from './grid-items';
import { HeaderBand } from './header-band';
import { GridLabels } from './labels';
import { GridLoading, type LoadingHost, type Spans } from './loading';
import { ModelChanges } from './model-changes';
import { GridNotice } from './notice';
import { GridPainter } from './painter';
import { GridScrolling } from './scrolling';
import { SizeCache } from './size-cache';
import { learnLevelsAnew, learnSizesAnew } from './sizing';
import { getLength } from './spans';

/** The widget around the engine. */
export interface GridComponent extends BaseComponent {
  /** Says where the grid begins when all of its data may be new. */
  _updateScrollPositionOnRefresh(): void;
  _watchSize(): void;
}

/** The engine of the data grid. What users do with it is in features, which it tells what happens. */
export class LumoDataGrid implements LoadingHost {
  readonly frame = new GridFrame();
  readonly sizes: Record<GridAxis, AxisSizes> = { row: new AxisSizes(1), column: new AxisSizes(1) };
  readonly levels: Record<HeaderAxis, number[]> = { row: [], column: [], rowEnd: [], columnEnd: [] };
  readonly sizeCache: SizeCache;
  readonly content: GridContent;
  readonly cells: CellWindow;
  readonly headers: Record<HeaderAxis, HeaderBand>;
  readonly labels = new GridLabels(this);
  readonly scrolling = new GridScrolling(this);
  readonly counts = new GridCounts(this);
  readonly notice = new GridNotice(this);
  readonly loading = new GridLoading(this, new BlockView(this));
  readonly announcer = new Announcer();
  readonly spokenTexts = new SpokenTexts();
  readonly painter: GridPainter;
  readonly contextHost: ContentHost;
  /** What sources call back on. */
  readonly receivers = { success: this, error: this };
  /** Leads the keyboard and the pointer to the features. */
  readonly drags = new GridDrags(this);
  readonly moves = new GridMoves(this);
  readonly active: ActiveCell;
  readonly selection: GridSelection;
  readonly resizing: GridResizing;
  readonly dragAndDrop: GridDragAndDrop;
  readonly rowMove: RowMove;
  readonly touchHandles: TouchHandles;
  readonly fill: FloodFill;
  readonly editing: GridEditing;
  readonly heldCells: HeldCells;
  readonly sorting: GridSorting;
  readonly disclosure: GridDisclosure;
  readonly transfer: CellTransfer;
  readonly features: GridFeature[];
  source: GridSource | null = null;
  /** Where the cells in the page come from. They stay until those of another source are there. */
  #shownSource: GridSource | null = null;
  isProvided = false;
  readonly #tasks: BusyTasks;
  readonly #changes = new ModelChanges(this);
  readonly #status = new LoadingStatus(CLASSES.status, CLASSES.loadingicon);
  /** The state of all sizes when everything was brought to its place. */
  #layout = { rows: 0, others: '' };
  #isShown = false;
  #isReady = false;
  /** Whether the data has changed while nobody could see the grid. */
  #needsRefresh = false;
  /** The same for its looks. What is hidden has no sizes. */
  #needsRepaint = false;

  readonly #handleExpand = () => this.#tellOfDisclosure('expanded');
  readonly #handleCollapse = () => this.#tellOfDisclosure('collapsed');

  constructor(
    readonly root: HTMLElement,
    readonly component: GridComponent,
  ) {
    this.#tasks = new BusyTasks(root, 'Data grid');
    this.sizeCache = new SizeCache(root);
    this.contextHost = this.#makeContentHost();
    this.content = new GridContent(this.contextHost);
    const painter = new GridPainter(this);
    this.painter = painter;
    this.cells = new CellWindow(painter);
    const makeBand = (axis: HeaderAxis) => new HeaderBand(axis, painter);
    this.headers = {
      ...{ row: makeBand('row'), column: makeBand('column') },
      ...{ rowEnd: makeBand('rowEnd'), columnEnd: makeBand('columnEnd') },
    };
    root.append(
      this.frame.databody,
      this.#status.element,
      this.announcer.element,
      ...this.spokenTexts.elements,
    );
    this.frame.databody.addEventListener('scroll', () => this.scrolling.follow(), { passive: true });

    // Those whose handles lie over the others' are asked first what a drag is for.
    this.resizing = new GridResizing(this);
    this.touchHandles = new TouchHandles(this);
    this.fill = new FloodFill(this);
    this.dragAndDrop = new GridDragAndDrop(this);
    this.rowMove = new RowMove(this);
    this.selection = new GridSelection(this);
    this.active = new ActiveCell(this);
    this.editing = new GridEditing(this);
    this.heldCells = new HeldCells(this);
    this.sorting = new GridSorting(this);
    this.disclosure = new GridDisclosure(this);
    this.transfer = new CellTransfer(this);
    this.features = [
      ...[this.disclosure, this.sorting, this.resizing, this.selection, this.transfer, this.rowMove],
      ...[this.dragAndDrop, this.touchHandles, this.fill, this.active, this.editing],
    ];
    new GridPointer(this);
    new GridKeys(this);
  }

  get options(): GridOptions {
    return this.component.options as GridOptions;
  }

  // Life

  /**
   * Begins to show what a source has.
   * @param isProvided whether it leads to a data grid provider, whose application sorts, moves and changes the data
   */
  connect(source: GridSource | null, isProvided: boolean): void {
    this.disconnect();
    this.source = source;
    this.isProvided = isProvided;
    source?.on('change', this.#changes.handle);
    source?.on('expand', this.#handleExpand);
    source?.on('collapse', this.#handleCollapse);
    this.#needsRefresh = false;
    this.#forgetLooks();
    this.#showGridlines();
    this.#resetData();
    if (source) this.loading.reload();
    else {
      this.clear();
      this.settle();
    }
  }

  disconnect(): void {
    this.source?.off('change', this.#changes.handle);
    this.source?.off('expand', this.#handleExpand);
    this.source?.off('collapse', this.#handleCollapse);
    this.source = null;
    this.scrolling.stop();
    this.loading.stop();
    this.#status.hide();
    for (const feature of this.features) feature.reset?.();
    this.#tasks.clear();
  }

  /** Takes everything out of the page that the data has brought. */
  clear(): void {
    this.cells.clear();
    this.labels.clear();
    for (const axis of HEADER_AXES) this.headers[axis].clear();
    this.notice.hide();
    this.frame.databody.classList.add(CLASSES.cleared);
  }

  /** Follows the size of the grid, which is 0 while it is hidden. */
  handleResize(): void {
    const { headerWay } = this.frame;
    const { width, height } = this.frame.measure();
    const wasShown = this.#isShown;
    this.#isShown = width > 0 && height > 0;
    if (!this.#isShown) return;
    if (this.#needsRefresh) {
      this.#needsRefresh = false;
      this.counts.forget();
      this.loading.reload();
    }
    if (this.#needsRepaint) {
      this.#repaint();
      learnLevelsAnew(this);
    }
    if (this.loading.isLoaded()) this.layOut();
    // What moves while it is hidden loses its place. With another width other headers make way, and the user's cells
    // would lie elsewhere.
    if (!wasShown || this.frame.headerWay !== headerWay) this.scrolling.restore();
    this.loading.follow();
  }

  /** Nothing can be measured while the grid is hidden, so that it takes in its data when it is shown again. */
  markForRefresh(): void {
    this.#needsRefresh = true;
  }

  /** Lets the grid, which was hidden since the last frame, read its data once it is shown. */
  awaitSize(): void {
    this.#isShown = false;
    this.component._watchSize();
  }

  isShown(): boolean {
    return this.#isShown;
  }

  /** All of the data may be new. What users type comes first. */
  refreshData(): void {
    this.editing.whenClosed(() => {
      this.#resetData();
      this.loading.reload();
      // From now on the place that is wanted waits for the answer, and the rows in sight stay until then.
      this.component._updateScrollPositionOnRefresh();
    });
  }

  // What the loading asks

  startTask(description: string): () => void {
    this.#status.show(this.getText('msgFetchingData'), getShowLoadingDelay());
    const endTask = this.#tasks.start(description);
    return () => {
      this.#status.hide();
      endTask();
    };
  }

  canLoad(): boolean {
    return this.source !== null && this.#isShown;
  }

  getVisible(): Spans {
    return this.scrolling.getVisible();
  }

  getLoaded(): Spans {
    return { row: this.cells.getSpan('row'), column: this.cells.getSpan('column') };
  }

  getCount(axis: GridAxis): number {
    return this.counts.get(axis);
  }

  isVirtual(): boolean {
    return this.options.scrollPolicy === 'scroll';
  }

  getClick({ cells }: GridBlock): Promise<void> | undefined {
    const row = this.cells.rows.find(({ element }) => getRowClick(element));
    return row && !this.cells.isKept(row, cells) ? getRowClick(row.element) : undefined;
  }

  hasSpans(): boolean {
    const { row, rowEnd } = this.headers;
    return this.cells.hasSpanning() || row.hasGroups() || rowEnd.hasGroups();
  }

  // What has happened

  /** Everything is there that the user could see. */
  settle(): void {
    const isFirst = !this.#isReady;
    this.#isReady = true;
    this.#shownSource = this.source;
    this.#changes.settle();
    if (this.cells.rows.length === 0) this.notice.showEmpty();
    describeSize(this);
    joinHeaders(this);
    for (const feature of this.features) feature.settle?.(isFirst);
    if (isFirst) this.fireEvent('ready', null, {});
  }

  showFailure(): void {
    this.sorting.giveUp();
    // Rows that were there before can still be read.
    const isPartial = this.source === this.#shownSource && this.cells.rows.length > 0;
    if (isPartial) this.scrolling.report();
    else this.clear();
    this.notice.showFailure(() => {
      this.#isReady = false;
      this.loading.reload();
    }, isPartial);
    this.settle();
  }

  // Places

  isRightToLeft(): boolean {
    return this.component._GetReadingDirection() === 'rtl';
  }

  getShift(): number {
    return this.scrolling.space.shift;
  }

  getVisibleLength(axis: GridAxis): number {
    return getLength(this.getVisible()[axis]);
  }

  /** What all rows and columns take, in pixels. Where nobody knows the end, there is some room behind the last ones. */
  getContentSize(): { width: number; height: number } {
    const getSize = (axis: GridAxis, room: number) => {
      const count = this.getCount(axis);
      const end = axis === 'row' ? this.cells.getEndOfRows() : this.cells.getSpan(axis).end;
      const sizes = this.sizes[axis];
      if (!this.isVirtual()) return sizes.getStart(end);
      if (Number.isFinite(count)) return sizes.getStart(count);
      return Math.max(sizes.getStart(end) + room, sizes.getStart(this.counts.getEstimate(axis)));
    };
    const { width, height } = this.frame.viewport;
    return { width: getSize('column', width), height: getSize('row', height) };
  }

  /** Makes room for what is there, and brings it to its place where sizes have changed. */
  layOut(): void {
    const { width, height } = this.getContentSize();
    this.scrolling.space.setSizes(height, this.frame.viewport.height);
    this.frame.setContentSize(width, this.scrolling.space.size);
    const { row, column } = this.sizes;
    const [rows, others] = [row.version, [column.version, ...Object.values(this.levels)].join()];
    if (others !== this.#layout.others) {
      this.cells.placeAll();
      for (const axis of HEADER_AXES) this.headers[axis].placeAll();
      this.labels.place();
      this.placeFeatures();
    } else if (rows !== this.#layout.rows) this.placeRows();
    this.#layout = { rows, others };
  }

  placeRows(): void {
    this.cells.placeRows();
    for (const axis of ['row', 'rowEnd'] as const) this.headers[axis].placeAll();
    this.placeFeatures();
  }

  /** Brings what lies over the cells to its place, which depends on what is in the page and in sight. */
  placeFeatures(): void {
    for (const feature of this.features) feature.place?.();
  }

  // Features

  /** The cell, header or label that a node is in. */
  findItem(node: EventTarget | null): GridItem | undefined {
    const item = findItem(node, this.root);
    // Rows that were set aside are still in sight, but have no place.
    const isAside = item?.type === 'cell' && this.cells.aside.has(item.row) && !this.editing.isEdited(item);
    return isAside ? undefined : item;
  }

  isHeld(cell: GridCell, hasNewValue: boolean): boolean {
    return this.editing.isEdited(cell) || this.heldCells.hold(cell, hasNewValue);
  }

  /** Whether the user is in the middle of something that the grid must not move away. */
  isInUse(): boolean {
    return this.editing.isOpen() || this.drags.isDragging() || this.dragAndDrop.isDragging();
  }

  dress(item: GridItem): void {
    for (const feature of this.features) feature.dress?.(item);
  }

  leave(item: GridItem): void {
    for (const feature of this.features) feature.leave?.(item);
  }

  followMove(move: AxisMove): void {
    for (const feature of this.features) feature.followMove?.(move);
  }

  /** All rows may stand elsewhere. What users type comes first. */
  followReorder(): void {
    this.editing.whenClosed(() => {
      this.counts.forget();
      this.loading.markStale();
      for (const feature of this.features) feature.followReorder?.();
    });
  }

  /** Users have selected something else. */
  followSelection(): void {
    this.touchHandles.followSelection();
    this.fill.followSelection();
  }

  /** Shows everything anew, as after a change of what cells and headers look like. Under a press, its click would miss. */
  repaint(): void {
    afterMousePress(this.#repaint);
  }

  readonly #repaint = (): void => {
    this.#needsRepaint = this.frame.measure().height === 0;
    if (!this.loading.isLoaded()) {
      this.#forgetLooks();
      return;
    }
    if (this.#needsRepaint) {
      this.awaitSize();
      return;
    }
    this.keepFocus(() => {
      this.sizeCache.clear();
      learnSizesAnew(this);
      const cells = [...this.cells.getCells()].filter((cell) => !this.isHeld(cell, false));
      const headers = HEADER_AXES.flatMap((axis) => [...this.headers[axis].getAll()]);
      for (const cell of cells) this.painter.repaintCell(cell);
      for (const header of headers) this.painter.repaintHeader(header);
      this.labels.repaint();
      this.tame([...cells, ...headers]);
    });
    this.cells.placeAll();
    this.layOut();
    this.editing.prepare();
    // There may be room for more.
    this.loading.request();
  };

  /** Takes in options that the page has set, where the cells can stay. */
  followOptions(options: Partial<GridOptions>): void {
    if ('gridlines' in options) this.#showGridlines();
    if ('header' in options) {
      // With the next answer, all of them are measured.
      if (!this.loading.isLoaded()) for (const axis of HEADER_AXES) this.levels[axis] = [];
      else if (this.frame.measure().height > 0) learnLevelsAnew(this);
    }
    for (const feature of this.features) feature.followOptions?.(options);
    if ('scrollPosition' in options && this.loading.isLoaded()) this.#scrollToWanted();
  }

  /** Takes in what the content of a cell tells of it for screen readers. */
  SetAccessibleContext(context: AccessibleContext): void {
    takeContext(this, context);
  }

  keepFocus(change: () => void): void {
    this.active.keepFocus(change);
  }

  async #scrollToWanted(): Promise<void> {
    const endTask = this.startQuietTask('scrolling');
    await this.scrolling.goToWanted();
    endTask();
  }

  /** Keeps the page busy with something that users needn't be told of. */
  startQuietTask(description: string): () => void {
    return this.#tasks.start(description);
  }

  /** Takes the controls in new items out of the tab order, when they are there. */
  async tame(items: GridItem[]): Promise<void> {
    if (!items.some(({ isRendered }) => isRendered)) return;
    const endTask = this.#tasks.start('waiting for the content of cells');
    try {
      await this.content.tame(items);
    } finally {
      endTask();
    }
  }

  // The component

  getText(key: string, parameters?: PlainRecord): string {
    return parameters
      ? this.component.getTranslatedString(key, parameters)
      : this.component.getTranslatedString(key);
  }

  /** False when a listener refuses what the event announces. */
  fireEvent(type: string, event: Event | null, detail: PlainRecord): boolean {
    return this.component._trigger(type, event, detail);
  }

  /** Stores and announces what users have changed. */
  setOption<K extends keyof GridOptions>(name: K, value: GridOptions[K], event: Event | null = null): void {
    const _context = { internalSet: true, originalEvent: event };
    this.component._internalSetOptions({ [name]: value }, { _context });
  }

  #makeContentHost(): ContentHost {
    const { component, root, frame } = this;
    const grid = this;
    return {
      root,
      content: frame.content,
      component: component._IsCustomElement() ? undefined : component.element,
      isCustomElement: component._IsCustomElement(),
      get options() {
        return grid.options;
      },
      get datasource() {
        return grid.options.data;
      },
      get isProvided() {
        return grid.isProvided;
      },
      fix: (context: PlainRecord) => component._FixRendererContext(context),
    };
  }

  #resetData(): void {
    this.#isReady = false;
    this.counts.forget();
  }

  /** Has the next answer show everything anew. */
  #forgetLooks(): void {
    this.sizeCache.clear();
    this.painter.forgetLooks();
    this.labels.forgetLooks();
  }

  #showGridlines(): void {
    const { horizontal, vertical } = this.options.gridlines ?? {};
    this.root.classList.toggle('zq-datagrid-no-horizontal-lines', horizontal === 'hidden');
    this.root.classList.toggle('zq-datagrid-no-vertical-lines', vertical === 'hidden');
  }

  #tellOfDisclosure(state: 'expanded' | 'collapsed'): void {
    this.loading.add({ movesRows: false, run: () => this.disclosure.follow(state) });
  }
}

registerLegacyNamespaceProp('LumoDataGrid', LumoDataGrid);
