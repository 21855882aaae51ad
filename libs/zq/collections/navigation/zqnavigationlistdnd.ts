/** Lets people change the order of the tabs of a tab bar. */
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import type { _zqListView } from 'zqs/zqlistview';
import { ListViewDndContext } from 'zqs/zqlistviewdnd';

export class NavigationListDndContext extends ListViewDndContext {
  /** The tab that the mouse has pressed, until it goes elsewhere. */
  #pressed: HTMLElement | null = null;

  /** @param isRow whether the tabs stand side by side now */
  constructor(
    private readonly engine: _zqListView,
    private readonly isRow: () => boolean,
  ) {
    super(engine);
  }

  override _isSideways(): boolean {
    return this.isRow();
  }

  /** Whoever selects a tab goes there. */
  override _dragsSelection(): boolean {
    return false;
  }

  override _handleDragStart(event: DragEvent): void {
    this.#pressed = this.engine.FindItem(event.target as Node);
    super._handleDragStart(event);
  }

  override _handleDragLeave(event: DragEvent): void {
    super._handleDragLeave(event);
    const next = event.relatedTarget as Node | null;
    // At its end, a drag leaves for nowhere.
    if (next && !this.#pressed?.contains(next)) this.#pressed = null;
  }

  /** Browsers make no click of a press that slips on what can be dragged. */
  override _handleDragEnd(event: DragEvent): void {
    super._handleDragEnd(event);
    const isDropped = event.dataTransfer?.dropEffect !== 'none';
    if (this.#pressed && !isDropped) this.engine.SelectAndFocus(this.#pressed, event, false);
  }
}

registerLegacyNamespaceProp('NavigationListDndContext', NavigationListDndContext);
