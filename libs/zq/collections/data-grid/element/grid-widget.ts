import {
  __registerWidget,
  BaseComponent,
  Components,
  CustomElementBridge,
  DataProviderFeatureChecker,
  type Menu,
  type OptionFlags,
  type SubIdLocator,
} from 'zqs/zqcomponentcore';
import { KeyUtils } from 'zqs/zqcore-base';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import type { DataGridProvider } from 'zqs/zqdatagridprovider';
import { DataGridProviderDataGridDataSource } from 'zqs/zqdatagridproviderdatagriddatasource';
import type { DataProvider } from 'zqs/zqdataprovider';
import { DataProviderDataGridDataSource } from 'zqs/zqdataproviderdatagriddatasource';
import { DomUtils } from 'zqs/zqdomutils';
import type { ContextMenuGesture } from 'zqs/zqgestureutils';
import { Logger } from 'zqs/zqlogger';
import type { GridSource } from '../engine/block-reader';
import { LumoDataGrid } from '../engine/data-grid-engine';
import type { AccessibleContext } from '../features/spoken-labels';
import { getContextByNode, getNodeBySubId, getSubIdByNode } from './grid-locators';
import { GridMenu } from './grid-menu';
import { GRID_METADATA } from './grid-metadata';
import type { DataGridMethods, DataGridProps, GridNodeContext, GridOptions } from './grid-options';

const NO_JUMPS = `zq.DataProvider does not support fetchByOffset and scrollPolicy is set to scroll. scrollPolicy will fall back to auto.`;
const BOTH_MODES = 'Torvik DataGrid does not support selectionMode on cell and row simultaneously.';

/** Options whose change shows in every cell or header. */
const REPAINTING = new Set(['bandingInterval', 'cell', 'header']);
/** Options that say what is read. */
const RELOADING = new Set(['data', 'scrollPolicy', 'scrollPolicyOptions']);
/** Options that say what users may do. */
const OFFERING = new Set(['cell', 'data', 'dnd', 'header', 'selectionMode']);

/** The adapter that the grid has made itself, and has to end. */
type Adapter = GridSource & { Destroy(): void };

function isDataGridProvider(data: unknown): data is DataGridProvider {
  return typeof data === 'object' && data !== null && 'fetchByOffset' in data && !('fetchFirst' in data);
}

/** Shows data far larger than the page can hold, under headers on all sides. */
class DataGridWidget extends BaseComponent implements DataGridMethods {
  static override options: Partial<GridOptions> = {
    data: null,
    scrollPolicy: 'auto',
    selection: [],
    selectionMode: {},
    editMode: 'none',
  };
  declare options: GridOptions;
  declare engine: LumoDataGrid;
  declare _adapter?: Adapter;
  declare _menu: GridMenu;
  declare _handleResize: () => void;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._checkSelectionMode(this.options);
    this.element.addClass('zq-datagrid zq-component').attr(Components._ZQ_CONTAINER_ATTR, this.widgetName);
    const [root] = this.element;
    this.engine = new LumoDataGrid(root, this);
    for (const [name, value] of Object.entries({
      role: 'grid',
      'aria-describedby': this.engine.spokenTexts.summary.id,
    })) {
      if (!root.hasAttribute(name)) root.setAttribute(name, value);
    }
    // Two grids without an id must not share what is named by it.
    this._menu = new GridMenu(this.engine, ElementUtils.getUniqueId(root.id));
    this._handleResize = () => this.engine.handleResize();
  }

  /** Begins anew at the place where the user was. */
  override _SetupResources(): void {
    super._SetupResources();
    this.engine.handleResize();
    this._setDataSource();
    // What the grid's own menu offers depends on the data.
    if (!this._GetContextMenu()) this._RestartContextMenu();
    this.engine.drags.connect();
    this._watchSize();
  }

  /** Begins anew when the grid was hidden for a moment, or a change back within the same frame would go unnoticed. */
  _watchSize(): void {
    const [root] = this.element;
    DomUtils.removeResizeListener(root, this._handleResize);
    DomUtils.addResizeListener(root, this._handleResize, 0, true);
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    DomUtils.removeResizeListener(this.element[0], this._handleResize);
    this.engine.drags.disconnect();
    this.engine.disconnect();
    this._menu.release();
    this._releaseAdapter();
  }

  /** A grid that only moves keeps its cells. */
  override _VerifyConnectedForSetup(): boolean {
    return true;
  }

  override __handleConnected(): void {
    super.__handleConnected();
    this.engine.scrolling.restore();
  }

  _setDataSource(): void {
    this._releaseAdapter();
    const { data } = this.options;
    this.engine.connect(this._makeSource(data), isDataGridProvider(data));
  }

  _makeSource(data: unknown): GridSource | null {
    const { _adapter: previous } = this;
    this._adapter = undefined;
    if (!data) return null;
    if (isDataGridProvider(data)) {
      this._adapter = new DataGridProviderDataGridDataSource(data) as unknown as Adapter;
    } else if (DataProviderFeatureChecker.isDataProvider(data)) {
      const provider = data as DataProvider;
      const isRandomAccess = provider.getCapability('fetchByOffset')?.implementation === 'randomAccess';
      if (!isRandomAccess && this.options.scrollPolicy === 'scroll') {
        Logger.error(NO_JUMPS);
        this.options.scrollPolicy = 'auto';
      }
      const adapter = new DataProviderDataGridDataSource(provider);
      if (previous instanceof DataProviderDataGridDataSource) adapter.__keepOrder(previous);
      this._adapter = adapter as unknown as Adapter;
    }
    return this._adapter ?? (data as GridSource);
  }

  /** The application goes on with its own sources. */
  _releaseAdapter(): void {
    this._adapter?.Destroy();
  }

  _checkSelectionMode({ selectionMode }: Partial<GridOptions>): void {
    const { row, cell } = selectionMode ?? {};
    if ((row ?? 'none') !== 'none' && (cell ?? 'none') !== 'none') throw new Error(BOTH_MODES);
  }

  override _setOptions(options: Partial<GridOptions>, flags?: OptionFlags): this {
    this._checkSelectionMode(options);
    super._setOptions(options, flags);
    if ('scrollPosition' in options) this.engine.scrolling.overrule();
    const names = Object.keys(options);
    if (names.some((name) => RELOADING.has(name))) this._setDataSource();
    else if (names.some((name) => REPAINTING.has(name))) this.engine.repaint();
    this.engine.followOptions(options);
    // What users may do decides what the grid's own menu offers.
    if (!this._GetContextMenu() && names.some((name) => OFFERING.has(name))) this._RestartContextMenu();
    this._menu.refresh();
    this.engine.notice.refresh();
    return this;
  }

  /** Write-backs come as new records, which may say the same. */
  override _CompareOptionValues(option: string, value1: unknown, value2: unknown): boolean {
    const isWrittenBack = ['selection', 'currentCell', 'scrollPosition'].includes(option);
    return isWrittenBack
      ? KeyUtils.equals(value1, value2)
      : super._CompareOptionValues(option, value1, value2);
  }

  /** New data begins at what is selected, or else at its first row. Columns stay where users have scrolled to. */
  _updateScrollPositionOnRefresh(): void {
    const range = this.options.selection?.at(-1);
    const { row: rowKey, column: columnKey } = range?.startKey ?? {};
    const { x } = this.engine.scrolling.place;
    const position =
      rowKey == null ? { x, y: 0 } : { rowKey, ...(columnKey == null ? { x } : { columnKey }) };
    this.option('scrollPosition', position, { _context: { internalSet: true }, changed: false });
  }

  /** Takes in what the content of a cell tells of it for screen readers, such as a row expander. */
  SetAccessibleContext(context: AccessibleContext): void {
    this.engine.SetAccessibleContext(context);
  }

  override refresh(): void {
    super.refresh();
    this._setDataSource();
  }

  override GetFocusElement(): HTMLElement {
    const [root] = this.element;
    // While it is the tab stop itself, it leads the focus on to what is active.
    return (root.tabIndex < 0 && this.engine.active.getFocusElement()) || root;
  }

  override _GetDefaultContextMenu(): Element | null {
    return this._menu.getOwn();
  }

  override _NotifyContextMenuGesture(_menu: Menu, event: Event, gesture: ContextMenuGesture): void {
    this._menu.open(this._contextMenuGestureInit as Element, event, gesture);
  }

  getContextByNode(node: Node): GridNodeContext | null {
    return getContextByNode(this.engine, node);
  }

  override getNodeBySubId(locator: SubIdLocator | null): Element | null {
    return locator ? getNodeBySubId(this.engine, locator) : super.getNodeBySubId(locator);
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    return getSubIdByNode(this.engine, node);
  }

  override _destroy(): void {
    this.engine.clear();
    this.element.removeAttr(Components._ZQ_CONTAINER_ATTR).empty();
    super._destroy();
  }
}

declare global {
  interface TorvikComponents {
    /**
     * Shows data far larger than the page can hold, under headers on all sides.
     *
     * In a pane beside others, as next to a sidebar, its columns may make the page wider than the window. Give such a pane
     * `min-width: 0` where it is part of a flexible box, and `minmax(0, 1fr)` in place of `1fr` where it is a column of a
     * grid: then the data grid scrolls.
     */
    'zq-data-grid': { props: DataGridProps; methods: DataGridMethods };
  }
}

__registerWidget('zq.zqDataGrid', BaseComponent, DataGridWidget);
CustomElementBridge.register('zq-data-grid', { metadata: GRID_METADATA });
