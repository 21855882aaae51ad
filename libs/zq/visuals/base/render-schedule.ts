import { DomUtils } from 'zqs/zqdomutils';
import { RenderPassWidget } from './render-pass';
import { enqueueDrawing } from './render-queue';
import { lookAgain, watchView } from './view-watch';

/** Smaller changes of the size, in pixels of width and height together, are not worth a new drawing. */
const RESIZE_THRESHOLD = 5;

/** Decides when the component draws: once for all that changes in a task, and when the element has another size. */
export abstract class RenderScheduleWidget extends RenderPassWidget {
  static override options: object = {};
  declare options: RenderPassWidget['options'] & { trackResize?: 'on' | 'off' };
  declare _resizeListener: (() => void) | null;
  declare _isRenderRequested: boolean;
  /** Whether people would have to scroll far to see the drawing. Until they do, it isn't drawn anew. */
  declare _isFarAway: boolean;

  override _ComponentCreate(): void {
    this._isFarAway = false;
    this._resizeListener = null;
    this._isRenderRequested = false;
    super._ComponentCreate();
  }

  /** Has the component draw soon, with all that changes together. Until then the element counts as busy. */
  _RequestRender(): void {
    if (this._isRenderRequested) return;
    if (this._isFarAway) {
      this._renderNeeded = true;
      this._MakeReady();
      return;
    }
    this._isRenderRequested = true;
    this._NotReady();
    // Bindings hold changes back for a moment, and this one may belong to those.
    enqueueDrawing(this, this._GetThrottlePromise());
  }

  /** Elements do here what the page must be laid out for before they are measured, all of them at once. */
  _prepareLook(): void {}

  _renderQueued(): void {
    if (this._isRenderRequested) this._Render();
    this._room = undefined;
  }

  override _Render(isResize = false): void {
    this._isRenderRequested = false;
    super._Render(isResize);
  }

  override _takeRoom(): boolean {
    const hasRoom = super._takeRoom();
    if (!hasRoom) lookAgain(this.element[0]);
    this._followSize();
    return hasRoom;
  }

  _watchView(): void {
    // What is drawn in another drawing is to be seen there. Its own element never is.
    if (this._context?.getContainer() !== this.element[0]) return;
    watchView(this.element[0], {
      onMove: (isNear) => {
        this._isFarAway = !isNear;
        if (isNear && this._renderNeeded) this._Render();
      },
      onPrint: (isOnPaper) => this._followMedium(isOnPaper),
    });
  }

  /** All of the page may come on paper, where nothing moves. What nobody sees on the screen can wait again afterwards. */
  _followMedium(isOnPaper: boolean): void {
    const isFarAway = this._isFarAway;
    this._isFarAway &&= !isOnPaper;
    if (this._resizeListener || this._renderNeeded) this._handleResize();
    this._isFarAway = isFarAway;
    // By its own `StopAnimation`, the component would leave it to another render to report that it is ready.
    if (isOnPaper) this._component?.Animation?.stop(true);
  }

  /** Whether the component has been given all that it is to draw. */
  _isUpToDate(): boolean {
    return !this._isRenderRequested && this._numDeferredObjs === 0;
  }

  /** A drawing that keeps its size still waits for one while it has none. */
  _followSize(): void {
    const isFollowed = this.options.trackResize !== 'off' || this._renderNeeded;
    if (isFollowed === Boolean(this._resizeListener)) return;
    if (isFollowed) {
      this._resizeListener = () => this._handleResize();
      DomUtils.addResizeListener(this.element[0], this._resizeListener, 0, true);
    } else {
      this._removeResizeListener();
    }
  }

  _removeResizeListener(): void {
    if (this._resizeListener) DomUtils.removeResizeListener(this.element[0], this._resizeListener);
    this._resizeListener = null;
  }

  _handleResize(): void {
    if (!this._context?.isReadyToRender()) return;
    if (this._isFarAway) {
      this._renderNeeded = true;
      return;
    }
    if (this._renderNeeded || this._width === null || this._height === null) {
      this._Render();
      return;
    }
    const { width, height } = this._getSize();
    const isResize = Math.abs(width - this._width) + Math.abs(height - this._height) >= RESIZE_THRESHOLD;
    // What still waits to be drawn comes with the new size.
    if (isResize) this._Render(!this._followTextSize() && this._isUpToDate());
  }
}
