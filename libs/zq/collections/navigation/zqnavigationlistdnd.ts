/** Lets people change the order of the tabs of a tab bar. */
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import type { _zqListView } from 'zqs/zqlistview';
import { ListViewDndContext } from 'zqs/zqlistviewdnd';

/** The tab that the mouse has pressed, until it drags elsewhere. */
let pressed: HTMLElement | null = null;

document.addEventListener(
  'dragenter',
  ({ target }) => {
    if (!pressed?.contains(target as Node)) pressed = null;
  },
  { capture: true, passive: true },
);

export class NavigationListDndContext extends ListViewDndContext {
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
    pressed = this.engine.FindItem(event.target as Node);
    super._handleDragStart(event);
  }

  /** Browsers make no click of a press that slips on what can be dragged. */
  override _handleDragEnd(event: DragEvent): void {
    super._handleDragEnd(event);
    const isDropped = event.dataTransfer?.dropEffect !== 'none';
    if (pressed && !isDropped) this.engine.SelectAndFocus(pressed, event, false);
  }
}

registerLegacyNamespaceProp('NavigationListDndContext', NavigationListDndContext);
