/** Lets people change the order of the tabs of a tab bar. */
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import type { _zqListView } from 'zqs/zqlistview';
import { ListViewDndContext } from 'zqs/zqlistviewdnd';

export class NavigationListDndContext extends ListViewDndContext {
  /** @param isRow whether the tabs stand side by side now */
  constructor(
    engine: _zqListView,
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
}

registerLegacyNamespaceProp('NavigationListDndContext', NavigationListDndContext);
