import type { AnimationDetail } from 'zqs/zqanimation';
import type { Action, CancelableAction } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';

interface TileDetail {
  tile: HTMLElement;
}

/** Places count from 0, in the order of the page and the user. */
export interface ReorderDetail extends TileDetail {
  fromIndex: number;
  toIndex: number;
}

export interface MasonryLayoutProps {
  /**
   * A selector for what tiles can be dragged by, which may be the tiles themselves. Without it they keep their order.
   * Tiles of a binding come to their new place for good when the page moves their record after "zqReorder".
   */
  reorderHandle?: string | null;
  /** Not supported. The layout only warns of it in the log. */
  disabled?: boolean;
  /** Texts for the commands in the context menu: "labelCut", "labelPasteBefore" and "labelPasteAfter". */
  translations?: PlainRecord;
  /** Raised before `removeTile` takes a tile away. A listener that cancels it keeps the tile. */
  onZqBeforeRemove?: CancelableAction<TileDetail>;
  /** A tile was removed. */
  onZqRemove?: Action<TileDetail>;
  /** Raised when a tile shows that came by `insertTile`. */
  onZqInsert?: Action<TileDetail & { index: number }>;
  /** Raised when a tile has its new size from `resizeTile`. */
  onZqResize?: Action<TileDetail & { previousSizeStyleClass: string; sizeStyleClass: string }>;
  /** Raised before the user moves a tile. A listener that cancels it keeps the order. */
  onZqBeforeReorder?: CancelableAction<Omit<ReorderDetail, 'toIndex'>>;
  /** The user has moved a tile to another place. */
  onZqReorder?: Action<ReorderDetail>;
  /** Raised before a tile comes or goes. A listener that cancels it runs its own animation, and calls `endCallback`. */
  onZqAnimateStart?: CancelableAction<AnimationDetail>;
  /** Raised after an animation. A listener that cancels it runs its own, and calls `endCallback` afterwards. */
  onZqAnimateEnd?: Action<AnimationDetail>;
}
