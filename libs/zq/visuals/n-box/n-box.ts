import { Logger } from 'zqs/zqlogger';
import { ItemComponent, placeKeyboardFocus } from 'zqs/zqlumo-items';
import {
  type ComponentCallback,
  ComponentEventType,
  type Container,
  type Context,
  CSSStyle,
  type DataAnimationHandler,
  EventFactory,
  type FiredEvent,
  type LogicalObject,
  type Rect,
  Rectangle,
  ResourceUtils,
  type SelectionEvent,
} from 'zqs/zqlumo-toolkit';
import { LumoNBoxDataAnimationHandler } from './n-box-animation';
import { LumoNBoxAutomation } from './n-box-automation';
import { LumoNBoxCell } from './n-box-cell';
import { NBoxData } from './n-box-data';
import { LumoNBoxDefaults } from './n-box-defaults';
import { NBoxDrawing } from './n-box-drawing';
import { LumoNBoxEventManager } from './n-box-events';
import { selectGroups, selectMembers } from './n-box-groups';
import { LumoNBoxKeyboardHandler } from './n-box-keyboard';
import { NBoxObject } from './n-box-object';
import type { NBoxOptions } from './n-box-options';
import { LumoNBoxRenderer, renderBodyCountLabels } from './n-box-renderer';

/** What the user changes by himself. */
type UserChanges = Partial<Pick<NBoxOptions, 'maximizedRow' | 'maximizedColumn' | '_drawer'>>;

/** Sorts nodes into the cells of a grid, singly or in groups. */
export class NBox extends ItemComponent<NBoxOptions> {
  /** What can be seen. There from the first render on. */
  drawing!: NBoxDrawing;
  /** What could be seen before, while a render goes on. */
  previousDrawing: NBoxDrawing | null = null;
  _dropSiteFeedback: Rect | null = null;
  #animationHandler: LumoNBoxDataAnimationHandler | null = null;
  #automation?: LumoNBoxAutomation;
  /** Whether the log says already that some nodes have no place. */
  #hasReported = false;

  constructor(context: Context, callback?: ComponentCallback | null, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    const manager = new LumoNBoxEventManager(this);
    manager.addListeners(this);
    manager.setKeyboardHandler(new LumoNBoxKeyboardHandler(manager));
    this.EventManager = manager;
    this.Defaults = new LumoNBoxDefaults(context);
  }

  override render(options?: Partial<NBoxOptions> | null, width?: number, height?: number): void {
    this.StopAnimation(true);
    this.getCache().clearCache();
    this.SetOptions(options);
    this.Width = width ?? this.Width;
    this.Height = height ?? this.Height;
    this.Redraw(`${this.Width}x${this.Height}`, (container) => this.#draw(container), this.OnRenderEnd);
  }

  OnRenderEnd(): void {
    this.#animationHandler?.restore();
    this.#animationHandler = null;
    this.previousDrawing = null;
    this.RemoveOldDrawing();
    this._updateKeyboardFocusEffect();
    this.ReportRenderEnd();
  }

  override highlight(categories?: readonly string[] | null): void {
    super.highlight(categories);
    this.#updateCounts();
  }

  /** Follows what happens to the nodes, and passes it on. */
  override processEvent(event: FiredEvent, source?: unknown): void {
    const isSelection = event.type === ComponentEventType.SELECTION;
    super.processEvent(isSelection ? this._processSelectionEvent(event as SelectionEvent) : event, source);
    if (isSelection) this.drawing.drawer?.UpdateAccessibilityAttr();
  }

  /** Outside, only nodes can be selected, and no groups. */
  _processSelectionEvent({ selection }: SelectionEvent): SelectionEvent {
    const { data } = this.drawing;
    const nodeIds = selectMembers(selection ?? [], data.getGroups(), (index) => data.getNodeId(index));
    return EventFactory.newSelectionEvent(nodeIds);
  }

  protected override ShowSelection(): void {
    const { data, drawer } = this.drawing;
    const groups = data.getGroups().filter((group) => group !== drawer?.getData());
    const selection = selectGroups(this.Options.selection ?? [], groups, (index) => data.getNodeId(index));
    this.SelectionHandler?.processInitialSelections(selection, this.getObjects());
    drawer?.UpdateAccessibilityAttr();
  }

  override getObjects(): readonly LogicalObject[] {
    const { drawer } = this.drawing;
    return [...this.drawing.getItems(), ...(drawer ? [drawer] : [])];
  }

  override getAutomation(): LumoNBoxAutomation {
    this.#automation ??= new LumoNBoxAutomation(this);
    return this.#automation;
  }

  override GetComponentDescription(): string {
    const { translations } = this.Options;
    const { cells } = this.drawing.data.grid;
    if (cells.length === 0) return translations?.labelInvalidData ?? '';
    return ResourceUtils.format(translations?.componentName ?? '', [this.formatCount(cells.length)]);
  }

  // What the user opens and closes

  /** Maximizes a cell, or restores the grid. */
  toggleCell(cellIndex: number): void {
    const { grid } = this.drawing.data;
    const { row, column } = grid.cells[cellIndex];
    const isMaximized = grid.isCellMaximized(cellIndex);
    const maximized = {
      maximizedRow: isMaximized ? null : row,
      maximizedColumn: isMaximized ? null : column,
    };
    // The list may belong to a cell that can't be seen any more.
    this.#change(this.drawing.drawer ? { ...maximized, _drawer: null } : maximized);
  }

  /** Lists the nodes of a group. @param id of what is drawn for it */
  openDrawer(id: string): void {
    this.#change({ _drawer: { id } });
  }

  closeDrawer(): void {
    this.#change({ _drawer: null });
  }

  // Dropping

  /** @param x in the coordinates of the n-box, as is `y` */
  __getCellUnderPoint(x: number, y: number): LumoNBoxCell | null {
    const { cells, drawer } = this.drawing;
    // Nobody sees what an open list covers.
    if (drawer?.containsPoint(x, y)) return null;
    return cells.find((cell) => cell.containsPoint(x, y)) ?? null;
  }

  /** Shows on one cell that something can be dropped there. */
  __showDropSiteFeedback(cell?: LumoNBoxCell | null): Rect | null {
    this._dropSiteFeedback?.removeFromParent();
    this._dropSiteFeedback?.destroy();
    this._dropSiteFeedback = cell?.renderDropSiteFeedback() ?? null;
    return this._dropSiteFeedback;
  }

  // Animations

  override GetAnimatedItems() {
    return this.drawing?.getItems() ?? [];
  }

  override GetAnimationDuration(): number {
    return CSSStyle.getTimeMilliseconds(this.Options.styleDefaults.animationDuration);
  }

  override GetHoverDelay(): number {
    return CSSStyle.getTimeMilliseconds(this.Options.styleDefaults.hoverBehaviorDelay);
  }

  protected override CreateAnimationHandler(deleteContainer: Container): DataAnimationHandler {
    this.#animationHandler = new LumoNBoxDataAnimationHandler(
      this.context,
      deleteContainer,
      this.previousDrawing ?? new NBoxDrawing(this.drawing.data),
      this.drawing,
      this.GetAnimationDuration() / 1000,
    );
    return this.#animationHandler;
  }

  protected override AnimateItems(): void {
    this.#animationHandler?.animateUpdate();
  }

  /** Leaves the keyboard at what stands now for the same thing. */
  _updateKeyboardFocusEffect(): void {
    const focus = this.EventManager?.getFocus();
    const { cells, categoryNodes, data } = this.drawing;
    const [firstGroup] = categoryNodes.values();
    const first = data.groups.has(null) ? firstGroup : cells[0];
    const successor = focus instanceof NBoxObject ? focus.getKeyboardFocusDisplayable() : null;
    placeKeyboardFocus(this.EventManager, [], successor ?? first);
  }

  #draw(container: Container): void {
    this.previousDrawing = this.drawing ?? null;
    const dropCell = this._dropSiteFeedback?.getParent();
    this._dropSiteFeedback = null;
    const data = new NBoxData(this.Options);
    this.drawing = new NBoxDrawing(data);
    this.#reportLostNodes(data);
    new LumoNBoxRenderer(this, container, new Rectangle(0, 0, this.Width, this.Height)).render();
    if (dropCell instanceof LumoNBoxCell) {
      this.__showDropSiteFeedback(this.drawing.cells[dropCell.cellIndex]);
    }
    const { highlightedCategories, _drawer } = this.Options;
    if (highlightedCategories?.length) super.highlight(highlightedCategories);
    const { list } = this.drawing;
    if (list) list.onLateNodes = () => this.#showLateNodes();
    // While there are no nodes at all, they may be on their way.
    if (_drawer && !this.drawing.drawer && data.nodes.length > 0) this.#report({ _drawer: null });
  }

  #reportLostNodes({ grid, lostNode }: NBoxData): void {
    const isLost = grid.hasValidData() && lostNode !== undefined;
    if (isLost && !this.#hasReported) {
      Logger.warn('The n-box has no such row or column, and leaves out: %o', lostNode);
    }
    this.#hasReported = isLost;
  }

  /** Has nodes that come into sight look as those do that were there. */
  #showLateNodes(): void {
    const { highlightedCategories } = this.Options;
    this.ShowSelection();
    if (highlightedCategories?.length) super.highlight(highlightedCategories);
  }

  #updateCounts(): void {
    const { cells, data } = this.drawing;
    data.setHighlightedCategories(this.Options.highlightedCategories);
    for (const cell of cells) cell.updateCounts();
    if (data.options.cellContent === 'counts' && data.nodes.length > 0) renderBodyCountLabels(this.drawing);
  }

  /** Has the host take over what the user has changed, and draw it. */
  #change(changes: UserChanges): void {
    this.#report(changes);
    this.dispatchEvent(EventFactory.newEvent(ComponentEventType.RENDER));
  }

  #report(changes: UserChanges): void {
    // The options that were drawn stay as they were, since an animation may begin from them.
    this.Options = { ...this.Options, ...changes };
    for (const [key, value] of Object.entries(changes)) {
      this.dispatchEvent(EventFactory.newOptionChangeEvent(key, value));
    }
  }
}
