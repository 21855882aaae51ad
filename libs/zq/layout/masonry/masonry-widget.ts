import { AnimationUtils, type EffectDescription } from 'zqs/zqanimation';
import { getRuns } from 'zqs/zqbindslots';
import { BaseComponent, type ComponentOptions, type Menu, type OptionFlags } from 'zqs/zqcomponentcore';
import { Context } from 'zqs/zqcontext';
import { DomUtils } from 'zqs/zqdomutils';
import { FocusUtils } from 'zqs/zqfocusutils';
import type { ContextMenuGesture } from 'zqs/zqgestureutils';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import { ThemeUtils } from 'zqs/zqthemeutils';
import { LayoutCycle, MasonryLayoutCommon } from './masonry-layout-common';
import type { MasonryLayoutProps } from './masonry-props';
import { TileDragging } from './tile-dragging';
import { TileMenu } from './tile-menu';
import { TileOrder } from './tile-order';
import { getSizeClass } from './tile-packing';

type MasonryLayoutOptions = ComponentOptions & Required<Pick<MasonryLayoutProps, 'reorderHandle'>>;

interface Requests {
  removed: HTMLElement[];
  inserted: { tile: HTMLElement; index: number }[];
  resized: { tile: HTMLElement; sizeStyleClass: string }[];
}

const TILE_CLASS = 'zq-masonrylayout-tile';
const WAITING_CLASS = 'zq-masonrylayout-waiting';
const HANDLE_CLASS = 'zq-draggable';
const DISABLED_WARNING = "MasonryLayout does not support the 'disabled' option.";

export class MasonryLayoutWidget extends BaseComponent {
  static override options: Partial<MasonryLayoutOptions> = { reorderHandle: null };
  declare options: MasonryLayoutOptions;
  declare _mlCommon: MasonryLayoutCommon;
  declare _order: TileOrder;
  declare _menu: TileMenu;
  declare _dragging?: TileDragging;
  declare _observer: MutationObserver;
  declare _sizeListener: (width: number) => void;
  declare _width: number;
  declare _requests: Requests;
  declare _timer?: ReturnType<typeof setTimeout>;
  declare _cycle?: LayoutCycle;
  /** Something was asked for while a cycle was under way. */
  declare _isCycleDue: boolean;
  declare _endBusyState?: () => void;
  declare _eventsToFire: [type: string, detail: object][];
  /** Takes the focus of a tile that goes. */
  declare _focusHeir?: HTMLElement;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    const [root] = this.element;
    if (this.options.disabled) Logger.warn(DISABLED_WARNING);
    this.element.addClass('zq-masonrylayout zq-component');
    this._mlCommon = new MasonryLayoutCommon(root);
    this._order = new TileOrder();
    this._menu = new TileMenu({
      getTranslatedString: (key) => this.getTranslatedString(key),
      findTile: (tile) => this._order.findPresent(tile),
      paste: (tile, target, isBefore) => this._paste(tile, target, isBefore),
    });
    this._requests = { removed: [], inserted: [], resized: [] };
    this._eventsToFire = [];
    this._isCycleDue = false;
    this._width = 0;
    this._observer = new MutationObserver((changes) => this._handleChanges(changes));
    this._sizeListener = (width) => {
      // The layout itself gives the root its height.
      if (width !== this._width) this._layOut(this._width > 0);
      this._width = width;
    };
  }

  override _SetupResources(): void {
    super._SetupResources();
    const [root] = this.element;
    // After the report: browsers call it an error to change other sizes meanwhile.
    DomUtils.addResizeListener(root, this._sizeListener, 1, true);
    this._followTiles(new Set());
    this._observe();
    this._layOut(false);
    this._startDragging();
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this._observer.disconnect();
    DomUtils.removeResizeListener(this.element[0], this._sizeListener);
    this._stopDragging();
    this._menu.release();
    this._finishCycle();
  }

  // Tiles that the page adds, moves and takes away

  _observe(): void {
    // Handles may come to tiles that are there already.
    const subtree = Boolean(this.options.reorderHandle);
    this._observer.observe(this.element[0], { childList: true, subtree });
    for (const tile of this._order.tiles) {
      const attributeFilter = ['class', 'style', 'hidden'];
      this._observer.observe(tile, { attributeFilter, attributeOldValue: true });
    }
  }

  _handleChanges(changes: MutationRecord[]): void {
    const [root] = this.element;
    const moved = new Set(changes.flatMap(({ addedNodes }) => [...addedNodes]));
    // A binding writes all classes anew, ours included.
    const isResized = ({ target, attributeName, oldValue }: MutationRecord) => {
      const tile = target as HTMLElement;
      if (tile.parentElement !== root) return false;
      if (this._mlCommon.isOutdated(tile)) return true;
      if (attributeName !== 'class') return false;
      const isSame = oldValue?.split(/\s+/).includes(getSizeClass(tile) ?? '');
      return !isSame || !tile.classList.contains(TILE_CLASS);
    };
    const isChanged = (change: MutationRecord) =>
      change.type === 'childList' ? change.target === root : isResized(change);
    if (!changes.some(isChanged)) {
      if (changes.length > 0) this._markHandles();
      return;
    }
    this._followTiles(moved);
    this._observe();
    // Before the page is painted: a tile that only takes the place of another one must not blink.
    this._layOut(true);
  }

  _followTiles(moved: ReadonlySet<Node>): void {
    const children = [...this.element[0].children] as HTMLElement[];
    const tiles = children.filter((child) => getSizeClass(child));
    for (const tile of tiles) tile.classList.add(TILE_CLASS);
    this._order.follow(tiles, moved);
    this._dragging?.follow();
    this._menu.follow();
    this._markHandles();
  }

  /** Changes nodes without hearing of it. */
  _changeNodes(change: () => void): void {
    this._handleChanges(this._observer.takeRecords());
    change();
    this._observer.takeRecords();
  }

  /** Puts a tile where its place in the order is, unless a binding keeps it. */
  _placeNode(tile: HTMLElement): void {
    const [root] = this.element;
    const runs = getRuns(root.childNodes);
    const findRun = (node?: Node) => runs.find((run) => run.includes(node as ChildNode));
    const isBound = (findRun(tile)?.length ?? 1) > 1;
    const next = findRun(this._order.tiles[this._order.indexOf(tile) + 1]);
    if (!isBound) this._changeNodes(() => root.insertBefore(tile, next?.[0] ?? null));
  }

  // Layout

  /** Shows the present order. */
  _layOut(isAnimated: boolean): void {
    const moves = this._mlCommon.layOut(this._order.tiles, isAnimated);
    if (moves.length === 0) return;
    const endBusyState = this._addBusyState('performing layout');
    Promise.allSettled(moves).then(endBusyState);
  }

  _addBusyState(reason: string): () => void {
    const [root] = this.element;
    const description = `MasonryLayout (id='${root.id}'): ${reason}`;
    return Context.getContext(root).getBusyContext().addBusyState({ description });
  }

  /** All that is asked for in one task happens together. */
  _queueCycle(): void {
    if (this._cycle) this._isCycleDue = true;
    if (this._cycle || this._timer !== undefined) return;
    this._endBusyState = this._addBusyState('performing layout');
    this._timer = setTimeout(() => this._startCycle());
  }

  _startCycle(): void {
    this._timer = undefined;
    const { removed, inserted, resized } = this._requests;
    this._requests = { removed: [], inserted: [], resized: [] };
    const cycle = new LayoutCycle([
      () => removed.map((tile) => this._startAnimation(tile, 'remove')),
      () => {
        for (const tile of removed) this._takeAway(tile);
        for (const { tile, sizeStyleClass } of resized) this._resize(tile, sizeStyleClass);
        return this._mlCommon.layOut(this._order.tiles, true);
      },
      () => {
        for (const { tile } of inserted) tile.classList.remove(WAITING_CLASS);
        return inserted.map(({ tile }) => this._startAnimation(tile, 'insert'));
      },
      () => {
        for (const detail of inserted) this._eventsToFire.push(['insert', detail]);
        this._endCycle();
        return [];
      },
    ]);
    this._cycle = cycle;
    cycle.start();
  }

  _endCycle(): void {
    const endBusyState = this._endBusyState;
    const events = this._eventsToFire;
    this._cycle = undefined;
    this._endBusyState = undefined;
    this._eventsToFire = [];
    try {
      if (this._focusHeir) FocusUtils.getFirstTabStop(this._focusHeir)?.focus();
      this._focusHeir = undefined;
      for (const [type, detail] of events) this._trigger(type, null, detail);
      if (this._isCycleDue) this._queueCycle();
      this._isCycleDue = false;
    } finally {
      endBusyState?.();
    }
  }

  /** Brings what is under way to its end at once. */
  _finishCycle(): void {
    if (this._timer !== undefined) {
      clearTimeout(this._timer);
      this._startCycle();
    }
    this._cycle?.finish();
  }

  _startAnimation(tile: HTMLElement, action: 'insert' | 'remove'): Promise<void> {
    const defaults = ThemeUtils.parseJSONFromFontFamily<{ animation?: Record<string, EffectDescription> }>(
      'zq-masonrylayout-option-defaults',
    );
    return AnimationUtils.startAnimation(tile, action, defaults?.animation?.[action], this);
  }

  _takeAway(tile: HTMLElement): void {
    const { tiles } = this._order;
    const index = this._order.indexOf(tile);
    if (tile.contains(document.activeElement)) {
      const others = [...tiles.slice(0, index).reverse(), ...tiles.slice(index + 1)];
      this._focusHeir = others.find((other) => FocusUtils.getFirstTabStop(other));
    }
    this._order.set(tiles.filter((other) => other !== tile));
    this._unmarkHandles(tile);
    this._changeNodes(() => tile.remove());
    this._mlCommon.release(tile);
    tile.classList.remove(TILE_CLASS);
    this._eventsToFire.push(['remove', { tile }]);
  }

  _resize(tile: HTMLElement, sizeStyleClass: string): void {
    const previousSizeStyleClass = getSizeClass(tile) ?? '';
    this._changeNodes(() => tile.classList.replace(previousSizeStyleClass, sizeStyleClass));
    this._eventsToFire.push(['resize', { tile, previousSizeStyleClass, sizeStyleClass }]);
  }

  /** Listeners on a plain element get the tile wrapped by the DOM utility library. */
  override _trigger(...[type, event, data]: Parameters<BaseComponent['_trigger']>): boolean {
    const { tile } = (data ?? {}) as { tile?: HTMLElement };
    const isWrapped = tile && !this._IsCustomElement();
    return super._trigger(type, event, isWrapped ? { ...(data as object), tile: $(tile) } : data);
  }

  // What the page can do

  _findTile(tile: string | HTMLElement, action: string): HTMLElement {
    this._handleChanges(this._observer.takeRecords());
    const isMeant = (other: HTMLElement) => (typeof tile === 'string' ? other.matches(tile) : other === tile);
    const found = this._order.tiles.find(isMeant);
    if (found) return found;
    throw new Error(`Torvik MasonryLayout: Unable to ${action} tile because there is no such tile: ${tile}`);
  }

  /**
   * Adds a tile, which needs a size class.
   * @param tile the new element, or a selector that finds it in the page
   * @param index its place among the tiles; at the end when it is negative or left out
   */
  insertTile(tile: string | HTMLElement, index = -1): void {
    const element = typeof tile === 'string' ? document.querySelector<HTMLElement>(tile) : tile;
    if (!element || !getSizeClass(element)) {
      throw new Error(`Torvik MasonryLayout: Unable to insert tile because there is no such tile: ${tile}`);
    }
    this._changeNodes(() => {
      element.classList.add(TILE_CLASS, WAITING_CLASS);
      this.element.append(element);
    });
    this._order.move(element, index);
    this._placeNode(element);
    this._markHandles();
    this._observe();
    this._requests.inserted.push({ tile: element, index: this._order.indexOf(element) });
    this._queueCycle();
  }

  /**
   * Takes a tile out, with an animation.
   * @param tile the element, or a selector for it among the tiles
   */
  removeTile(tile: string | HTMLElement): void {
    // What is asked for in the same task still belongs together.
    this._cycle?.finish();
    const element = this._findTile(tile, 'remove');
    if (this._requests.removed.includes(element)) return;
    if (!this._trigger('beforeRemove', null, { tile: element })) return;
    this._requests.removed.push(element);
    this._queueCycle();
  }

  /**
   * Gives a tile the style class of another size, with an animation.
   * @param tile the element, or a selector for it among the tiles
   * @param sizeStyleClass such as "zq-masonrylayout-tile-2x1"
   */
  resizeTile(tile: string | HTMLElement, sizeStyleClass: string): void {
    this._requests.resized.push({ tile: this._findTile(tile, 'resize'), sizeStyleClass });
    this._queueCycle();
  }

  override refresh(): void {
    super.refresh();
    this._followTiles(new Set());
    this._layOut(true);
  }

  // What the user can do

  /** What the handle selector finds inside the layout; nothing for a text that is no selector. */
  _findHandles(): HTMLElement[] {
    const { reorderHandle } = this.options;
    if (!reorderHandle) return [];
    const [root] = this.element;
    // A layout inside a tile has handles of its own.
    const isOwn = ({ parentElement }: Element) => parentElement?.closest('.zq-masonrylayout') === root;
    try {
      return [...root.querySelectorAll<HTMLElement>(reorderHandle)].filter(isOwn);
    } catch {
      Logger.error(`The reorder handle of a masonry layout is no selector: ${reorderHandle}`);
      return [];
    }
  }

  _markHandles(): void {
    for (const handle of this._findHandles()) {
      if (handle.draggable && handle.classList.contains(HANDLE_CLASS)) continue;
      handle.draggable = true;
      handle.classList.add(HANDLE_CLASS);
    }
  }

  /** @param area the tile whose handles they are; by default the layout with all tiles */
  _unmarkHandles(area: HTMLElement = this.element[0]): void {
    for (const handle of this._findHandles()) {
      if (!area.contains(handle)) continue;
      handle.removeAttribute('draggable');
      handle.classList.remove(HANDLE_CLASS);
    }
  }

  /** The tile that an element inside one of its handles is in. */
  _findHandledTile(element: Element): HTMLElement | undefined {
    const isHandled = this._findHandles().some((handle) => handle.contains(element));
    return isHandled ? this._order.tiles.find((tile) => tile.contains(element)) : undefined;
  }

  /** Without handles, what is dragged across the layout is none of its business. */
  _startDragging(): void {
    if (!this.options.reorderHandle) return;
    this._dragging = new TileDragging({
      root: this.element[0],
      layout: this._mlCommon,
      order: this._order,
      findTile: (element) => this._findHandledTile(element),
      ask: (tile) => this._askToReorder(tile),
      show: () => this._layOut(true),
      drop: (tile, fromIndex) => this._reportReorder(tile, fromIndex),
    });
  }

  _stopDragging(): void {
    this._dragging?.release();
    this._dragging = undefined;
  }

  _askToReorder(tile: HTMLElement): boolean {
    return this._trigger('beforeReorder', null, { tile, fromIndex: this._order.indexOf(tile) });
  }

  _reportReorder(tile: HTMLElement, fromIndex: number): void {
    this._finishCycle();
    const focused = document.activeElement as HTMLElement | null;
    const hasFocus = tile.contains(focused);
    this._placeNode(tile);
    // It has lost the focus on its way.
    if (hasFocus) focused?.focus({ preventScroll: true });
    this._trigger('reorder', null, { tile, fromIndex, toIndex: this._order.indexOf(tile) });
  }

  _paste(tile: HTMLElement, target: HTMLElement, isBefore: boolean): void {
    if (!this._askToReorder(tile)) return;
    const fromIndex = this._order.indexOf(tile);
    const others = this._order.tiles.filter((other) => other !== tile);
    this._order.move(tile, others.indexOf(target) + (isBefore ? 0 : 1));
    this._layOut(false);
    this._reportReorder(tile, fromIndex);
  }

  override _NotifyContextMenuGesture(_menu: Menu, event: Event, gesture: ContextMenuGesture): void {
    const target = event.target as Element;
    const menu = this._contextMenuGestureInit;
    if (!menu || !this._menu.prepare(menu, this._findHandledTile(target))) return;
    const launcher = target.closest('a[href], button, input, [tabindex]') ?? this.element;
    this._OpenContextMenu(event, gesture, { launcher });
  }

  override _setOption(name: string, value: unknown, flags?: OptionFlags): this {
    if (name === 'disabled') Logger.warn(DISABLED_WARNING);
    if (name === 'reorderHandle') {
      this._stopDragging();
      this._unmarkHandles();
    }
    super._setOption(name, value, flags);
    if (name === 'reorderHandle') {
      this._markHandles();
      if (this.element[0].isConnected) {
        this._observe();
        this._startDragging();
      }
    }
    if (name === 'translations') this._menu.refresh();
    return this;
  }

  override _destroy(): void {
    this._unmarkHandles();
    this._mlCommon.destroy();
    for (const tile of this._order.tiles) tile.classList.remove(TILE_CLASS);
  }
}
