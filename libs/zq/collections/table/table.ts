import { BusyTasks } from 'zqs/zqbusytasks';
import type { BaseComponent } from 'zqs/zqcomponentcore';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { getFocusArrival, getRowClick } from 'zqs/zqfocusway';
import { ColumnList } from './columns/column-list';
import { HeaderRendering } from './columns/header-rendering';
import { Sorting } from './columns/sorting';
import { ColumnDrag } from './dnd/column-drag';
import { RowDrag } from './dnd/row-drag';
import { AddRow } from './editing/add-row';
import { RowEditing } from './editing/row-editing';
import { ActivePart, nameRow } from './input/active-part';
import { EarlyKeys } from './input/early-keys';
import { Keyboard } from './input/keyboard';
import { lockWhileDisabled } from './input/lock';
import { PointerInput } from './input/pointer-input';
import { SpokenStatus } from './input/spoken-status';
import { ColumnResize } from './layout/column-resize';
import { Scrolling } from './layout/scrolling';
import { Sight } from './layout/sight';
import { TableLayout } from './layout/table-layout';
import { TableMenu } from './menu/table-menu';
import { RenderQueue } from './render-queue';
import { RenderContexts } from './rows/contexts';
import { FarRows } from './rows/far-rows';
import { RowChanges } from './rows/row-changes';
import { RowEdges } from './rows/row-edges';
import { RowFeed } from './rows/row-feed';
import { RowList, type TableRow } from './rows/row-list';
import { RowRendering } from './rows/row-rendering';
import { TabStops } from './rows/tab-stops';
import { TableRest } from './rows/table-rest';
import { Templates } from './rows/templates';
import { SelectionGestures } from './selection/gestures';
import { RowBoxes } from './selection/row-boxes';
import { Selection } from './selection/selection';
import { TouchHandles } from './selection/touch-handles';
import type { TableOptions } from './table-options';
import { TableStructure } from './table-structure';
import { TableTheme } from './table-theme';

/** What holds for a row that the page says nothing about. */
const ROW_DEFAULTS = { rowEditable: 'on', rowSelectable: 'on', rowSticky: 'off' } as const;

/** A table at work. Each part has one task, and finds the others here. */
export class Table {
  readonly structure: TableStructure;
  /** Begins the ids of everything in the table. */
  readonly id: string;
  readonly tasks: BusyTasks;
  readonly queue: RenderQueue;
  readonly theme = new TableTheme();

  readonly columns = new ColumnList();
  readonly header = new HeaderRendering(this);
  readonly sorting = new Sorting(this);
  readonly layout = new TableLayout(this);
  readonly sight = new Sight(this);

  readonly rows = new RowList();
  readonly farRows = new FarRows(this);
  readonly edges = new RowEdges(this);
  readonly contexts = new RenderContexts(this);
  readonly templates = new Templates(this);
  readonly rendering = new RowRendering(this);
  readonly tabStops = new TabStops(this);
  readonly rest = new TableRest(this);
  readonly feed = new RowFeed(this);
  readonly changes = new RowChanges(this);

  readonly selection = new Selection(this);
  readonly gestures = new SelectionGestures(this);
  readonly boxes = new RowBoxes(this);
  readonly touchHandles = new TouchHandles(this);
  readonly earlyKeys = new EarlyKeys(this);
  readonly editing = new RowEditing(this);
  readonly addRow = new AddRow(this);

  readonly scrolling: Scrolling;
  readonly spoken: SpokenStatus;
  readonly active: ActivePart;
  readonly pointer: PointerInput;
  readonly columnResize: ColumnResize;
  readonly rowDrag: RowDrag;
  readonly columnDrag: ColumnDrag;
  readonly menu: TableMenu;
  /** Whether the page has changed the columns, or what their cells show, and the table is still to follow. */
  areColumnsDue = false;
  #isConnected = false;
  #hasBeenConnected = false;

  constructor(readonly component: BaseComponent) {
    const [element] = component.element;
    const container = component.OuterWrapper ?? document.createElement('div');
    this.id = ElementUtils.getUniqueId(container.id || element.id);
    this.structure = new TableStructure(container, element as HTMLTableElement, this.theme.hasStickyLayout());
    this.rows.bodies.attach(this.structure.rest);
    this.tasks = new BusyTasks(container, 'Table');
    this.queue = new RenderQueue(this.tasks, () => {
      this.settle();
      if (this.queue.isIdle()) component._trigger('ready');
    });
    container.append(this.rest.status.element);
    this.scrolling = new Scrolling(this);
    this.spoken = new SpokenStatus(this);
    this.active = new ActivePart(this);
    this.pointer = new PointerInput(this);
    this.columnResize = new ColumnResize(this);
    this.rowDrag = new RowDrag(this);
    this.columnDrag = new ColumnDrag(this);
    this.menu = new TableMenu(this);
    new Keyboard(this);
    lockWhileDisabled(this);
  }

  get element(): HTMLTableElement {
    return this.structure.element;
  }

  getOption<K extends keyof TableOptions>(name: K): TableOptions[K] {
    return (this.component.options as TableOptions)[name];
  }

  /** Stores and announces what the table itself has changed. */
  setOption<K extends keyof TableOptions>(
    name: K,
    value: TableOptions[K],
    originalEvent: Event | null = null,
    context: { readOnly?: boolean } = {},
  ): void {
    const _context = { internalSet: true, writeback: true, originalEvent, ...context };
    this.component._internalSetOptions({ [name]: value }, { _context });
  }

  /** Whether people may only read and scroll the table. */
  isDisabled(): boolean {
    return this.component._IsEffectivelyDisabled();
  }

  /** What can be dragged and dropped now. */
  getDnd(): TableOptions['dnd'] {
    return this.isDisabled() ? undefined : this.getOption('dnd');
  }

  askRow(name: keyof typeof ROW_DEFAULTS, { key, data, metadata }: KeyedItem): 'on' | 'off' {
    if (name === 'rowSticky' && !this.structure.isSticky) return 'off';
    return this.getOption(name)?.({ key, data, metadata }) ?? ROW_DEFAULTS[name];
  }

  /** Tells the page that the user wants to do something with a row. */
  fireRowAction({ key, data, metadata }: TableRow, event: Event): void {
    if (this.active.actionableMode.isOn()) return;
    this.component._trigger('rowAction', event, { context: { key, data, metadata } });
  }

  // The table's life

  /** Runs each time the table has come into the page. */
  connect(): void {
    this.#isConnected = true;
    this.structure.takeBottomSlot();
    this.layout.connect();
    this.scrolling.connect();
    this.farRows.connect();
    this.sight.connect();
    this.columnResize.connect();
    this.showLook();
    const isFirst = !this.#hasBeenConnected;
    this.#hasBeenConnected = true;
    this.queue.run('is making its columns', async () => {
      await this.templates.load();
      // Those that were made without templates are missing parts.
      this.takeInColumns(isFirst || this.areColumnsDue);
    });
    this.takeInData();
  }

  /** Runs each time the table has left the page. */
  disconnect(): void {
    this.#isConnected = false;
    this.feed.disconnect();
    this.sorting.disconnect();
    this.columnResize.disconnect();
    this.scrolling.disconnect();
    this.farRows.disconnect();
    this.sight.disconnect();
    this.layout.disconnect();
    this.active.loseFocus();
    this.rest.status.hide();
  }

  /** Called each time when nothing more is to be done to the rows. It may find something. */
  settle(): void {
    const { rows, feed, rest } = this;
    if (rest.hasFailure()) {
      // It stays until somebody tries again.
    } else if (feed.hasMore()) rest.showMore();
    else if (rows.size === 0) rest.showNoData();
    else rest.clear();
    this.spoken.showRowCount();
    this.header.updateFooter();
    this.active.refresh();
    this.sight.update();
    this.layout.update();
    this.selection.update();
    this.touchHandles.update();
    this.editing.continue();
    this.scrolling.continue();
    this.farRows.update();
    feed.fillViewport(this.scrolling.wantsMore());
  }

  /** Called each time when the table may have got another size, as when it is shown. */
  fit(): void {
    if (this.queue.isIdle()) this.settle();
    else this.rest.fit();
  }

  // What changes the rows

  /**
   * @param mayReturn the data still have them, only further down than the table has read
   * @param coming the keys of rows that take their place at once
   */
  removeRows(rows: readonly TableRow[], mayReturn = false, coming?: ReadonlySet<unknown>): void {
    if (rows.length === 0) return;
    const gone = new Set(rows);
    this.editing.abandon(gone);
    const next = this.active.leave(gone, mayReturn, coming);
    this.rows.remove(gone);
    // Pages that hear of it look the row up by its place, which is the right one only now.
    if (next) this.setOption('currentRow', nameRow(this, next));
    for (const { made } of rows) if (made) this.rows.bodies.drop(made, () => this.rendering.discard(made));
    if (this.areColumnsDue && this.rows.size === 0) this.takeInColumns(true);
  }

  moveColumns(indexes: readonly number[], destination: number): void {
    this.columns.move(indexes, destination);
    this.queue.run('is putting its columns in another order', () => this.renderColumns());
  }

  // What the page changes

  /** Makes everything anew that the page may have changed without an option saying so. */
  refresh(): void {
    this.templates.forget();
    this.queue.run('is making its columns anew', async () => {
      await this.templates.load();
      this.takeInColumns(true);
    });
    this.feed.read('refresh');
  }

  takeInData(): void {
    if (!this.#isConnected) return;
    this.feed.disconnect();
    this.sorting.disconnect();
    this.sorting.connect(this.getOption('data'));
    this.feed.connect();
  }

  /** Takes in another scroller, or how many rows are to be fetched. */
  takeInScrollPolicy(): void {
    if (!this.#isConnected) return;
    this.scrolling.disconnect();
    this.layout.forgetScroller();
    this.scrolling.connect();
    this.feed.read('refresh');
  }

  /** Takes in other columns or cells, once the page has also given the data that it may have for them. */
  expectColumns(isForced = false): void {
    this.areColumnsDue = true;
    queueMicrotask(async () => {
      const click = getRowClick(this.element);
      if (click) {
        const endTask = this.tasks.start('waiting for a click');
        await click.finally(endTask);
      }
      // A table that has left the page takes them in when it is back.
      if (this.#isConnected) this.takeInColumns(isForced);
    });
  }

  /** @param isForced whether to make them anew even if the page has changed none */
  takeInColumns(isForced = false): void {
    // The rows of other data are on their way, and the old ones may have nothing for new columns.
    this.areColumnsDue = this.feed.isOutdated() && this.rows.size > 0;
    if (this.areColumnsDue) return;
    const old = this.columns.all;
    const isNew = this.columns.set(this.getOption('columns'));
    if (isNew && !isForced && this.columns.needSameCells(old)) {
      this.#renewHeaders();
      return;
    }
    if (isNew || isForced) this.renderColumns();
    if (isNew) this.menu.offerAnew();
  }

  /**
   * Cells may show the same news, such as another language. Those in use follow once people have gone on. The others
   * don't wait in the queue for rows that are on their way, or they would contradict their headers.
   */
  async #renewHeaders(): Promise<void> {
    this.header.render();
    this.layout.forgetContent();
    this.sorting.checkColumns();
    await getFocusArrival();
    for (const row of [...this.rows.made()]) this.rendering.update(row, row, this.rows.indexOf(row), true);
  }

  /** Makes all cells anew. The rows stay, and needn't be fetched. */
  renderColumns(): void {
    const restorePlace = this.sight.holdPlace();
    this.edges.forget();
    this.rendering.forget();
    this.header.render();
    this.addRow.render();
    for (const row of [...this.rows]) this.rendering.stick(row);
    for (const row of [...this.rows.made()]) {
      if (this.editing.isAt(row)) this.editing.renew(row);
      else this.rendering.renew(row, this.rows.indexOf(row), 'navigation');
    }
    this.layout.forgetContent();
    restorePlace();
    this.sorting.checkColumns();
  }

  /** Tells the style sheet what the options say. */
  showLook(): void {
    const { classList } = this.structure.container;
    const isGrid = this.getOption('display') === 'grid';
    const [horizontal, vertical] = [
      this.getOption('horizontalGridVisible'),
      this.getOption('verticalGridVisible'),
    ];
    const hasLines = isGrid || this.theme.get('horizontalGridVisible') === 'enabled';
    classList.toggle(
      'zq-table-horizontal-lines',
      horizontal === 'auto' ? hasLines : horizontal === 'enabled',
    );
    classList.toggle('zq-table-vertical-lines', vertical === 'auto' ? isGrid : vertical === 'enabled');
    classList.toggle('zq-table-scrolled-outside', this.layout.isScrolledOutside());
    this.element.ariaDisabled = String(this.isDisabled());
    const offsets = this.getOption('scrollPolicyOptions');
    for (const edge of ['top', 'bottom', 'start', 'end'] as const) {
      const name = `scrollerOffset${edge[0].toUpperCase()}${edge.slice(1)}` as 'scrollerOffsetTop';
      this.element.style.setProperty(`--zq-table-offset-${edge}`, `${offsets?.[name] ?? 0}px`);
    }
  }
}
