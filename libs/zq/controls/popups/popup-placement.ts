import { PopupFrame } from './popup-frame';
import { PopupService } from './popup-service';
import { placeApart } from './position/place-apart';
import type { AnyPosition } from './position/position';
import { PositionUtils } from './position/position-utils';

/** For a popup that nothing launched. */
const MIDDLE_OF_WINDOW: AnyPosition = { my: 'center', at: 'center', of: 'window', collision: 'fit' };

/** Keeps an open popup at its launcher, or wherever the page wants it. */
export abstract class PopupPlacement extends PopupFrame {
  declare _launcher?: HTMLElement;
  /** The position that `open` was given, until the popup closes or gets another. */
  declare _openPosition?: AnyPosition | null;
  /** The size that the popup was placed for, in pixels. */
  declare _placedSize?: { width: number; height: number };
  /** Whether what the popup stands at has been scrolled away. */
  declare _isTargetOutOfSight?: boolean;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._handleResize = this._handleResize.bind(this);
  }

  _getPosition(): AnyPosition {
    // The offset of one position means nothing to the other.
    const openPosition = this._openPosition && { offset: undefined, ...this._openPosition };
    const position = { ...this.options.position, ...openPosition };
    const of = position.of ?? this._launcher;
    return of ? ({ ...position, of } as AnyPosition) : MIDDLE_OF_WINDOW;
  }

  /** Answers false when the page doesn't have what the popup is to stand at. */
  _place(): boolean {
    return placeApart(this.element, this._getPosition(), (place, feedback, edge) => {
      const { width, height } = feedback.element;
      this._placedSize = { width, height };
      this._isTargetOutOfSight = PositionUtils.isTargetOutOfSight(feedback);
      return this._tail?.pointAtTarget(place, feedback, edge) ?? place;
    });
  }

  /** A popup that is larger than the window keeps its place, so that the page can scroll through it. */
  _reposition(): boolean {
    const { width = 0, height = 0 } = this._placedSize ?? {};
    return width <= window.innerWidth && height <= window.innerHeight && this._place();
  }

  override _adjustPosition(): void {
    if (!this.isOpen() || !this._reposition()) return;
    PopupService.getInstance().triggerOnDescendents(this.element, 'refresh');
  }

  _handleResize(width: number, height: number): void {
    const { width: placedWidth = 0, height: placedHeight = 0 } = this._placedSize ?? {};
    // The first call tells the size from before the animation, unless the content has grown since.
    if (Math.abs(width - placedWidth) < 1 && Math.abs(height - placedHeight) < 1) return;
    this._placedSize = { width, height };
    this._adjustPosition();
  }
}
